import { firstValueFrom, timeout } from 'rxjs';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type AppOnPhone, organisationId, startAppOnPhone } from '../../testing/app-on-phone';
import { formServer, type Outcome } from '../../testing/form-server';
import { phone } from '../../testing/phone';
import { mergeAnswers } from '../forms/engine/answers';
import type { Answer, FormInstance } from '../forms/engine/form';
import { freeLocalId } from '../forms/engine/instance-identity';
import type { AppState } from '../store/app-state';
import { Logger } from './logger';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));

declare const process: { env: { SEED?: string; ROUNDS?: string } };

const FORMS = 30;
const TEXT = 1;
const PHOTO = 2;
const faults: Outcome[] = ['refused', 'unreachable', 'under maintenance', 'reply lost', 'reply never comes'];

/** What somebody knows of a form that they fill in. Only what the app has confirmed must have been kept. */
interface Paper {
  name: string;
  /** Changes are numbered. */
  tried: number;
  saved: number;
  photos: Set<string>;
  /** Taken or removed when the app died. */
  doubtful: Set<string>;
  isBusy: boolean;
}

// time-outs come when a request is to be left unanswered
vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());
// what the app loads later is there from the start, so that a seed always takes the same course
beforeAll(() => Promise.all([import('./camera-util'), import('@capacitor-community/sqlite')]));

const firstSeed = Number(process.env.SEED ?? Math.floor(Math.random() * 1_000_000));
const seeds = Array.from({ length: Number(process.env.ROUNDS ?? 5) }, (_, index) => firstSeed + index);

// to see one again: SEED=<its number> ROUNDS=1 npx vitest run torture
it.each(seeds)('loses and doubles no form and no photo, whatever breaks (seed %i)', { timeout: 20_000 }, async seed => {
  const random = randomNumbers(seed);
  const chance = (probability: number) => random() < probability;
  const oneOf = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)];
  vi.spyOn(Math, 'random').mockImplementation(random);
  await phone.reset();
  formServer.reset();
  const papers = Array.from({ length: FORMS }, (_, index) => newPaper(`Form ${index}`));

  const start = async (connectionType: 'wifi' | 'none'): Promise<AppOnPhone> => {
    await phone.startApp();
    vi.clearAllTimers();
    papers.forEach(paper => (paper.isBusy = false));
    return (await Promise.race([startAppOnPhone(connectionType), phone.run.death])) ?? start(connectionType);
  };
  let app = await start('none');
  /** Starts the app again when it dies over the work. */
  const survive = async (connectionType: 'wifi' | 'none', work: () => Promise<unknown>) => {
    await Promise.race([work(), phone.run.death]);
    if (phone.run.hasDied) app = await start(connectionType);
  };
  const fillIn = (paper: Paper) => change(app, paper, chance(0.7), chance(0.2));

  phone.fate = () => (chance(0.02) ? oneOf(['dies before', 'dies after']) : 'lives');
  // the last ones are begun while others go up
  for (const paper of papers.slice(0, -5)) {
    while (!paper.saved) await survive('none', () => fillIn(paper));
  }
  formServer.outcome = () => {
    if (chance(0.25)) void fillIn(oneOf(papers));
    const outcome = chance(0.25) ? oneOf(faults) : 'answered';
    if (outcome === 'reply never comes') setTimeout(() => vi.advanceTimersByTime(180_000));
    return outcome;
  };
  app = await start('wifi');
  for (let attempt = 0; attempt < 20; attempt += 1) await survive('wifi', () => upload(app));

  phone.fate = () => 'lives';
  formServer.outcome = () => 'answered';
  app = await start('wifi');
  await upload(app);
  expect(phone.database.exec('SELECT * FROM FORM_INSTANCE')).toEqual([]);
  papers.forEach(expectOnServer);
});

const newPaper = (name: string): Paper => ({
  name,
  tried: 0,
  saved: 0,
  photos: new Set(),
  doubtful: new Set(),
  isBusy: false,
});

/** Gives the form a new text and perhaps a photo more or less, as the form page does. */
async function change(
  { formActions, formSaving, store }: AppOnPhone,
  paper: Paper,
  addsPhoto: boolean,
  removesPhoto: boolean,
): Promise<void> {
  if (paper.isBusy) return;
  paper.isBusy = true;
  const number = (paper.tried += 1);
  const find = () => store.getState().formState.formInstances!.find(({ formName }) => formName === paper.name);
  const held = find() ?? newForm(paper.name, store.getState());
  const answers: Answer[] = [{ questionId: TEXT, repeatId: 0, answerText: `${number}` }];

  const photos = held.answers!.find(({ questionId }) => questionId === PHOTO);
  const removed = removesPhoto ? photos?.attachments?.[0] : undefined;
  const removedPhoto = removed && (formServer.uploads.get(removed.fileName!) ?? phone.files.get(removed.value!));
  const addedPhoto = addsPhoto ? `${paper.name}, photo ${number}` : undefined;
  if (addedPhoto || removed) {
    answers.push({
      ...(photos ?? { questionId: PHOTO, repeatId: 0 }),
      tempAttachments: addedPhoto ? [{ value: phone.takePhoto(addedPhoto), sourceType: 'camera' }] : [],
      attachmentToDelete: removed ? [removed] : [],
    });
  }
  const doubts = [addedPhoto, removedPhoto].filter(photo => photo !== undefined);
  doubts.forEach(photo => paper.doubtful.add(photo));

  const saved = await firstValueFrom(formSaving.saveFormInstance({ ...held, answers }));
  const merged = mergeAnswers(find()?.answers ?? [], saved.answers!);
  store.dispatch(formActions.formInstanceSaved({ ...saved, answers: merged }));
  doubts.forEach(photo => paper.doubtful.delete(photo));
  if (addedPhoto) paper.photos.add(addedPhoto);
  if (removedPhoto) paper.photos.delete(removedPhoto);
  paper.saved = number;
  paper.isBusy = false;
}

let lastCreation = 0;

const newForm = (formName: string, { formState, offlineState }: AppState): FormInstance => ({
  formId: 1,
  formName,
  organisationId,
  localId: freeLocalId(formState.formInstances, offlineState),
  whenCreatedInMobile: (lastCreation += 1),
  answers: [],
});

async function upload({ networkService, offlineUpload }: AppOnPhone): Promise<void> {
  // by which the app notices the end of a maintenance window
  const constants$ = networkService.get('https://server.example/api/globalConstants');
  await firstValueFrom(constants$.pipe(timeout(10_000))).catch(() => undefined);
  await offlineUpload.upload();
}

function expectOnServer({ name, tried, saved, photos, doubtful }: Paper): void {
  const forms = formServer.forms.filter(({ formName }) => formName === name);
  expect(forms.length, `copies of ${name}`).toBeOneOf(saved ? [1] : [0, 1]);
  if (!forms.length) return;
  const number = Number(forms[0].answers!.find(({ questionId }) => questionId === TEXT)!.answerText);
  expect(number >= saved && number <= tried, `${name} has change ${number} of ${saved} to ${tried}`).toBe(true);
  const shown = formServer.photosOf(forms[0]);
  expect(new Set(shown).size, `photos of ${name}, each once`).toBe(shown.length);
  const certain = (list: Iterable<string | undefined>) => [...list].filter(photo => !doubtful.has(photo!)).sort();
  expect(certain(shown), `photos of ${name}`).toEqual(certain(photos));
}

/** The same ones for the same seed, from 0 to 1. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}
