import { firstValueFrom, timeout } from 'rxjs';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type AppOnPhone, organisationId, startAppOnPhone } from '../../../testing/app-on-phone';
import { formServer, type Outcome } from '../../../testing/form-server';
import { nextTurn, phone } from '../../../testing/phone';
import { chancesOf, seedsToTry } from '../../../testing/random';
import { mergeAnswers } from '../engine/answers';
import type { Answer, FormInstance, QuestionAndAnswer } from '../engine/form';
import { withChanges } from '../engine/answer-merge';
import { freeLocalId } from '../engine/instance-identity';
import type { AppState } from '../../store/app-state';
import { Logger } from '../../services/logger';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const FORMS = 30;
const OTHER = 'Form of another phone';
const TEXT = 1;
const PHOTO = 2;
const ELSEWHERE = 3;
/** Questions from this one on are asked once for each change. */
const ACTIONS = 10;
const faults: Outcome[] = [
  'refused',
  'unreachable',
  'under maintenance',
  'refused after its work',
  'reply lost',
  'reply never comes',
];
/** Where the app keeps its copy of the forms that it shows. */
const COPY = 'file:///library/storage/formInstances';

/** What somebody knows of a form that they fill in. Only what the app has confirmed must have been kept. */
interface Paper {
  name: string;
  /** Changes are numbered. */
  tried: number;
  saved: number;
  /** The newest change that was on its way to the server: it must arrive, though the app may have died before it did. */
  sent: number;
  /** The phone was full while the form was saved. */
  hadNoRoom: boolean;
  /** Photos and corrective actions, by what they show or say. */
  additions: Set<string>;
  /** Added or removed when the app died, or found no room. */
  doubtful: Set<string>;
  isBusy: boolean;
  /** How often somebody on another phone has answered a question that is nobody's here. */
  elsewhere: number;
  /** A new form, until it is saved: its page stays open. */
  draft?: FormInstance;
  /** What a page that has been open since the last save still shows. */
  page?: Answer;
  /** The text that its page still shows where neither the server nor the phone has confirmed it. */
  unsaved?: Answer;
}

/** Forms that other phones have filled in under the numbers that this one draws. */
let others: FormInstance[];

// time-outs come when a request is to be left unanswered
vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());
// what the app loads later is there from the start, so that a seed always takes the same course
beforeAll(() =>
  Promise.all([import('../../services/camera-util'), import('./safety-copies'), import('@capacitor-community/sqlite')]),
);

const seeds = seedsToTry();

// to see one again: SEED=<its number> ROUNDS=1 npx vitest run torture
it.each(seeds)(
  'loses and doubles no form, photo or action, whatever breaks (seed %i)',
  { timeout: 60_000 },
  async seed => {
    const { chance, oneOf, random } = chancesOf(seed);
    vi.spyOn(Math, 'random').mockImplementation(random);
    await phone.reset();
    formServer.reset();
    const papers = Array.from({ length: FORMS }, (_, index) => newPaper(`Form ${index}`));
    others = [];
    let time = 0;
    vi.spyOn(Date, 'now').mockImplementation(() => (time += 1));

    const start = async (connectionType: 'wifi' | 'none'): Promise<AppOnPhone> => {
      await phone.startApp();
      vi.clearAllTimers();
      // the clock of a phone with an empty battery begins anew
      time = 0;
      papers.forEach(paper =>
        Object.assign(paper, { isBusy: false, draft: undefined, page: undefined, unsaved: undefined }),
      );
      const copy = JSON.parse(phone.files.get(COPY) ?? '[]');
      const app = await Promise.race([startAppOnPhone(connectionType, copy), phone.run.death]);
      if (!app) return start(connectionType);
      keepCopy(app);
      papers.forEach(paper => expectSomewhere(app, paper));
      return app;
    };
    let app = await start('none');
    /** Starts the app again when it dies over the work. */
    const survive = async (connectionType: 'wifi' | 'none', work: () => Promise<unknown>) => {
      await Promise.race([work(), phone.run.death]);
      if (phone.run.hasDied) app = await start(connectionType);
    };
    const fillIn = (paper: Paper) =>
      change(app, paper, chance(0.7), chance(0.2), chance(0.5), chance(0.2), chance(0.1));

    phone.fate = () => (chance(0.02) ? oneOf(['dies before', 'dies after']) : 'lives');
    phone.isFull = () => {
      const isFull = chance(0.02);
      // the user may be told that the form is kept nowhere
      if (isFull)
        papers.filter(({ isBusy }) => isBusy).forEach(paper => Object.assign(paper, { hadNoRoom: true, sent: 0 }));
      return isFull;
    };
    // those that the camera has left are copied at once
    phone.isReadable = path => path.startsWith('file:///camera/') || chance(0.8);
    // the last ones are begun while others go up
    for (const paper of papers.slice(0, -5)) {
      while (!paper.saved) await survive('none', () => fillIn(paper));
    }
    formServer.outcome = (path, body) => {
      if (path === '/api/formInstances' && body) {
        noteSending(papers, body as FormInstance);
        if (chance(0.1)) phone.run.die();
      }
      if (chance(0.25)) void fillIn(oneOf(papers));
      if (chance(0.25)) answerElsewhere(oneOf(papers));
      const outcome = chance(0.25) ? oneOf(faults) : 'answered';
      if (outcome === 'reply never comes') {
        // some would rather close the app than wait
        const givesUp = chance(0.3);
        const { run } = phone;
        void nextTurn().then(() => (givesUp ? run.die() : vi.advanceTimersByTime(180_000)));
      }
      return outcome;
    };
    for (let attempt = 0; attempt < 20; attempt += 1) {
      if (chance(0.2)) {
        app = await start('none');
        // nobody sees the others, and would fill them in anew
        const known = papers.filter(({ saved }) => saved);
        for (let change = 0; change < 5; change += 1) await survive('none', () => fillIn(oneOf(known)));
      }
      if (!app.store.getState().networkStatus) app = await start('wifi');
      await survive('wifi', () => upload(app));
      // those that no longer wait go to the server at once
      for (let change = 0; change < 5; change += 1) await survive('wifi', () => fillIn(oneOf(papers)));
    }

    phone.fate = () => 'lives';
    phone.isFull = () => false;
    phone.isReadable = () => true;
    formServer.outcome = () => 'answered';
    app = await start('wifi');
    await upload(app);
    keepCopy(app);
    await start('wifi');
    expect([...phone.files.keys()].filter(path => path.startsWith('file:///app/'))).toEqual([]);
    expect(phone.database.exec('SELECT * FROM FORM_INSTANCE')).toEqual([]);
    papers.forEach(expectOnServer);
    expect(formServer.forms.filter(({ formName }) => formName === OTHER)).toEqual(others);
  },
);

const newPaper = (name: string): Paper => ({
  name,
  tried: 0,
  saved: 0,
  sent: 0,
  hadNoRoom: false,
  additions: new Set(),
  doubtful: new Set(),
  isBusy: false,
  elsewhere: 0,
});

const keepCopy = ({ store }: AppOnPhone) =>
  phone.files.set(COPY, JSON.stringify(store.getState().formState.formInstances));

/**
 * Gives the form a new text and perhaps a photo more or less, as the form page does, which may stay open, and asks for a
 * corrective action on an answer or on the form as a whole.
 */
async function change(
  app: AppOnPhone,
  paper: Paper,
  addsPhoto: boolean,
  removesPhoto: boolean,
  staysOpen: boolean,
  addsAction: boolean,
  addsActionOnForm: boolean,
): Promise<void> {
  const { formActions, formSaving, store } = app;
  if (paper.isBusy) return;
  paper.isBusy = true;
  paper.hadNoRoom = false;
  const number = (paper.tried += 1);
  const find = () => store.getState().formState.formInstances!.find(({ formName }) => formName === paper.name);
  const held = find() ?? (paper.draft ??= newForm(paper.name, store.getState()));
  const answers: Answer[] = [{ questionId: TEXT, repeatId: 0, answerText: `${number}` }];

  const photos = paper.page ?? held.answers!.find(isAnswerTo(PHOTO));
  const removed = removesPhoto ? photos?.attachments?.[0] : undefined;
  const removedPhoto = removed && (formServer.uploads.get(removed.fileName!) ?? phone.files.get(removed.value!));
  const addedPhoto = addsPhoto ? `${paper.name}, photo ${number}` : undefined;
  const path = addedPhoto && phone.takePhoto(addedPhoto);
  if (path || removed) {
    answers.push({
      ...(photos ?? { questionId: PHOTO, repeatId: 0 }),
      tempAttachments: path ? [{ value: path, sourceType: 'camera' }] : [],
      attachmentToDelete: removed ? [removed] : [],
    });
  }
  const action = { createBulletin: true, bulletinMessage: `${paper.name}, action ${number}` };
  if (addsAction) answers.push({ questionId: ACTIONS + number, repeatId: 0, ...action });
  const actionOnForm = { createBulletin: true, bulletinMessage: `${paper.name}, action ${number} on the form` };
  const addsToForm = addsActionOnForm && !held.createBulletin;
  const added = [
    ...(addedPhoto ? [addedPhoto] : []),
    ...(addsAction ? [action.bulletinMessage] : []),
    ...(addsToForm ? [actionOnForm.bulletinMessage] : []),
  ];
  const doubts = [...added, ...(removedPhoto ? [removedPhoto] : [])];
  doubts.forEach(one => paper.doubtful.add(one));

  const whenLastModifiedInMobile = (lastMoment += 1);
  const changed = answers.map(answer => {
    const unsaved = answer.questionId === TEXT ? paper.unsaved : undefined;
    const kept = answer.questionId === PHOTO ? photos : held.answers!.find(isAnswerTo(answer.questionId));
    const row = { answer: unsaved ?? kept, isDirty: !!unsaved } as QuestionAndAnswer;
    return withChanges(row, { ...answer, whenLastModifiedInMobile });
  });
  const instance = { ...held, ...(addsToForm && actionOnForm), answers: changed };
  const saved = await firstValueFrom(formSaving.saveFormInstance(instance)).catch(() => null);
  paper.unsaved = saved ? undefined : changed.find(isAnswerTo(TEXT));
  if (!saved) {
    paper.isBusy = false;
    return;
  }
  const merged = mergeAnswers(find()?.answers ?? [], saved.answers!);
  store.dispatch(formActions.formInstanceSaved({ ...saved, answers: merged }));
  keepCopy(app);
  paper.page = staysOpen ? merged.find(({ questionId }) => questionId === PHOTO) : undefined;
  // the system soon clears the camera's folder
  phone.files.delete(path ?? '');
  doubts.forEach(one => paper.doubtful.delete(one));
  added.forEach(one => paper.additions.add(one));
  if (removedPhoto) paper.additions.delete(removedPhoto);
  paper.saved = number;
  paper.isBusy = false;
}

const isAnswerTo =
  (question: number) =>
  ({ questionId }: Answer) =>
    questionId === question;

let lastCreation = 0;
let lastMoment = 0;

function newForm(formName: string, { formState, offlineState }: AppState): FormInstance {
  const localId = freeLocalId(formState.formInstances, offlineState);
  const form = { formId: 1, organisationId, localId, answers: [] };
  const other = {
    ...form,
    formName: OTHER,
    formInstanceId: others.length + 1,
    whenCreatedInMobile: -others.length - 1,
  };
  others.push(other);
  formServer.forms.push(other);
  return { ...form, formName, answerDate: String(Date.now()), whenCreatedInMobile: (lastCreation += 1) };
}

async function upload({ networkService, offlineUpload }: AppOnPhone): Promise<void> {
  // by which the app notices the end of a maintenance window
  const constants$ = networkService.get('https://server.example/api/globalConstants');
  await firstValueFrom(constants$.pipe(timeout(10_000))).catch(() => undefined);
  await offlineUpload.upload();
}

function noteSending(papers: Paper[], { formName, answers }: FormInstance): void {
  const paper = papers.find(({ name }) => name === formName)!;
  if (!paper.hadNoRoom) paper.sent = Number(answers!.find(({ questionId }) => questionId === TEXT)!.answerText);
}

function answerElsewhere(paper: Paper): void {
  const form = formServer.forms.find(({ formName }) => formName === paper.name);
  if (!form) return;
  paper.elsewhere += 1;
  const answer = { answerId: 1, questionId: ELSEWHERE, repeatId: 0, answerText: `${paper.elsewhere}` };
  form.answers = mergeAnswers(form.answers!, [answer]);
}

const textOf = (form: FormInstance | undefined, question: number) =>
  Number(form?.answers!.find(({ questionId }) => questionId === question)?.answerText ?? 0);

/** The phone or the server has the newest change, also after the app has died over it. */
function expectSomewhere({ store }: AppOnPhone, { name, saved, sent }: Paper): void {
  const forms = [...formServer.forms, ...store.getState().offlineState].filter(({ formName }) => formName === name);
  const newest = Math.max(0, ...forms.map(form => textOf(form, TEXT)));
  expect(newest, `newest change of ${name}`).toBeGreaterThanOrEqual(Math.max(saved, sent));
}

function expectOnServer({ name, tried, saved, sent, additions, doubtful, elsewhere }: Paper): void {
  const forms = formServer.forms.filter(({ formName }) => formName === name);
  expect(forms.length, `copies of ${name}`).toBeOneOf(saved || sent ? [1] : [0, 1]);
  if (!forms.length) return;
  expect(textOf(forms[0], ELSEWHERE), `${name} as answered elsewhere`).toBe(elsewhere);
  const number = textOf(forms[0], TEXT);
  const newest = Math.max(saved, sent);
  expect(number >= newest && number <= tried, `${name} has change ${number} of ${newest} to ${tried}`).toBe(true);
  const shown = [...formServer.photosOf(forms[0]), ...formServer.actionsOf(forms[0])];
  expect(new Set(shown).size, `photos and actions of ${name}, each once: ${shown}`).toBe(shown.length);
  const certain = (list: Iterable<string | undefined>) => [...list].filter(one => !doubtful.has(one!)).sort();
  expect(certain(shown), `photos and actions of ${name}`).toEqual(certain(additions));
}
