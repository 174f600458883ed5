import { Capacitor } from '@capacitor/core';
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { type AppOnPhone, organisationId, startAppOnPhone } from '../../../testing/app-on-phone';
import { formServer, type Outcome } from '../../../testing/form-server';
import { phone } from '../../../testing/phone';
import { Logger } from '../../services/logger';
import type { WorkflowChildDetail } from '../../workflow/workflow-container';
import type { Answer, AuditEntry, Form, FormAndInstance, FormInstance } from './form';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));

const form = (...answers: Partial<Answer>[]) =>
  ({
    formId: 1,
    formName: 'Hot work permit',
    organisationId,
    localId: 57,
    whenCreatedInMobile: 1000,
    answers: answers.map((answer, index) => ({ questionId: index + 1, repeatId: 0, ...answer })),
  }) as FormInstance;

const photo = (content: string) => ({
  tempAttachments: [{ value: phone.takePhoto(content), sourceType: 'camera' as const }],
});

let app: AppOnPhone;
const save = (instance: FormInstance) => firstValueFrom(app.formSaving.saveFormInstance(instance));
const waiting = () => app.store.getState().offlineState;
const history = ({ saveHistory }: FormInstance): AuditEntry[] => JSON.parse(saveHistory ?? '[]');

beforeEach(async () => {
  vi.spyOn(Logger, 'log').mockReturnValue();
  await phone.reset();
  formServer.reset();
  app = await startAppOnPhone('wifi');
});

it('saves a form with its photos on the server', async () => {
  const equipment = { answerTypeIdentifier: 'Equipment Category', answerText: '40' };
  const saved = await save(form(photo('the hose'), { ...equipment, ...photo('the gauge') }));
  expect(saved).toMatchObject({ formInstanceId: expect.any(Number), localId: 57, isSavedOffline: false });
  const [stored] = formServer.forms;
  expect(formServer.photosOf(stored)).toEqual(['the hose', 'the gauge']);
  expect(stored.answers!.map(({ attachments }) => attachments![0].questionId)).toEqual([1, 40]);
  expect(history(stored)).toMatchObject([{ fromOffline: false, answerCount: 2, network: 'wifi' }]);
  expect(waiting()).toEqual([]);
});

it.each<[Outcome, string]>([
  ['refused', '/api/formInstances'],
  ['unreachable', '/api/upload'],
  ['under maintenance', '/api/formInstances'],
  ['reply lost', '/api/attachments'],
])('keeps the form and its photo on the phone when the request is %s (%s)', async (outcome, path) => {
  formServer.outcome = requested => (requested === path ? outcome : 'answered');
  const saved = await save(form({ answerText: 'signed' }, photo('the hose')));
  expect(saved).toMatchObject({ localId: 57, isSavedOffline: true, isModifiedInOfflineMode: true });
  expect(waiting()).toMatchObject([{ localId: 57, answers: [{ answerText: 'signed' }, { attachments: [{}] }] }]);
  expect(history(waiting()[0])).toHaveLength(1);

  formServer.outcome = () => 'answered';
  // it waits its turn, and is not posted past what waits
  await save({ ...form({ answerText: 'signed again' }), isSavedOffline: false });
  expect(formServer.forms).toEqual([]);
});

it.each(['phone', 'browser'])(
  'has a corrective action made once from a %s, though the reply to the form was lost',
  async place => {
    vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(place === 'phone');
    vi.stubGlobal('alert', vi.fn());
    const asking = (bulletinMessage: string) => ({ createBulletin: true, bulletinMessage });
    let instance: FormInstance = {
      ...form({ answerText: 'No', ...asking('Mend the hose') }),
      ...asking('Call the plumber'),
      answerDate: '1772442000000',
    };
    const saveTwice = async () => {
      formServer.outcome = () => 'reply lost';
      await save(instance).catch(() => undefined);
      if (place === 'phone') await phone.startApp();
      formServer.outcome = () => 'answered';
      if (place === 'phone') app = await startAppOnPhone('wifi');
      await (place === 'phone' ? app.offlineUpload.upload() : save(instance));
      return formServer.actionsOf(formServer.forms[0]).sort();
    };
    expect(await saveTwice()).toEqual(['Call the plumber', 'Mend the hose']);

    // one that says the same as an earlier one is another one
    const [{ answers, ...saved }] = formServer.forms;
    instance = { ...saved, answers: [{ ...answers![0], ...asking('Mend the hose') }] };
    expect(await saveTwice()).toEqual(['Call the plumber', 'Mend the hose', 'Mend the hose']);
  },
);

it('takes a new form that is saved again before the first reply for the same form', async () => {
  const answers = ['first', 'second'].map(answerText => save(form({ answerText })));
  const [first, second] = await Promise.all(answers);
  expect(second.formInstanceId).toBe(first.formInstanceId);
  expect(formServer.forms).toHaveLength(1);
});

it('takes a form of another phone that has the same number for another one', async () => {
  const other = { ...form({ answerText: 'theirs' }), formInstanceId: 900, whenCreatedInMobile: 5 };
  formServer.forms = [other];
  await Promise.all([save(form({ answerText: 'ours' })), save(other)]);
  expect(formServer.forms).toHaveLength(2);
  expect(formServer.forms.find(({ formInstanceId }) => formInstanceId === 900)).toMatchObject({
    whenCreatedInMobile: 5,
    answers: [{ answerText: 'theirs' }],
  });
});

it('sends a photo that an open page still holds after its form has gone up', async () => {
  app = await startAppOnPhone('none');
  const { answers } = await save(form(photo('the hose')));
  app = await startAppOnPhone('wifi');
  await app.offlineUpload.upload();
  // the page has read neither the records nor the server's id
  await save({ ...form(), answers: [{ ...answers![0], ...photo('the gauge') }] });
  expect(formServer.forms).toHaveLength(1);
  expect(formServer.photosOf(formServer.forms[0])).toEqual(['the hose', 'the gauge']);
});

it('forgets photos that were removed, on the phone too', async () => {
  app = await startAppOnPhone('none');
  const [kept, gone] = [{ attachmentId: 1 }, { attachmentId: 2 }];
  const onPhone = { value: 'file:///app/1.jpeg' };
  const copied = { fileName: 'of-another-form.jpeg' };
  const { tempAttachments } = photo('taken by mistake');
  const answer = {
    attachments: [kept, gone, onPhone, copied],
    tempAttachments,
    attachmentToDelete: [gone, onPhone, copied, ...tempAttachments],
  };
  await save(form(answer));
  expect(waiting()[0].answers![0].attachments).toEqual([kept]);
  expect(app.store.getState().toastMessage).toBe('networkService.offlineFormSaveMsg');
});

it('forgets a photo that was sent since the editor was opened in which it is removed', async () => {
  const { tempAttachments } = photo('taken by mistake');
  const saved = await save(form({ answerText: 'signed', tempAttachments }));
  expect(formServer.photosOf(formServer.forms[0])).toEqual(['taken by mistake']);
  await save({ ...saved, answers: [{ ...saved.answers![0], attachmentToDelete: tempAttachments }] });
  expect(formServer.photosOf(formServer.forms[0])).toEqual([]);
});

it('goes on with a form, and its photo, over which the app was closed', async () => {
  const posted = new Promise<void>(resolve => {
    formServer.outcome = path => {
      if (path === '/api/formInstances') resolve();
      return path === '/api/formInstances' ? 'reply never comes' : 'answered';
    };
  });
  void save(form({ answerText: 'signed' }, photo('the hose')));
  await posted;
  expect(waiting()).toEqual([]);
  expect(await app.waitingForms.load()).toEqual([]);

  await phone.startApp();
  formServer.outcome = () => 'answered';
  app = await startAppOnPhone('wifi');
  expect(waiting()).toMatchObject([{ localId: 57, isSavedOffline: true, isModifiedInOfflineMode: true }]);
  await app.offlineUpload.upload();
  expect(formServer.forms).toHaveLength(1);
  expect(formServer.forms[0].answers![0].answerText).toBe('signed');
  expect(formServer.photosOf(formServer.forms[0])).toEqual(['the hose']);
  expect(formServer.requests.filter(({ path }) => path === '/api/upload')).toHaveLength(1);
});

it('has what waits behind a slow save on the phone at once, and forgets of it what the server has', async () => {
  let answer = () => undefined as void;
  formServer.travel = (_, body) => (body ? new Promise(resolve => (answer = resolve)) : Promise.resolve());
  const instance = form({ answerText: 'first' });
  void save(instance);
  void save({ ...instance, answers: [{ questionId: 2, repeatId: 0, answerText: 'second' }] });
  void save({ ...instance, isSignedHere: true, isComplete: true, answers: [] });
  void save({ ...instance, isSignedHere: false, answers: [{ questionId: 3, repeatId: 0, answerText: 'third' }] });
  const kept = () => {
    const copies = [...phone.files].filter(([path]) => path.includes('forms-being-sent'));
    return copies.map(([, text]): FormInstance => JSON.parse(text));
  };
  const texts = () => kept().map(({ answers }) => answers!.map(({ answerText }) => answerText));
  await vi.waitFor(() => expect(texts()).toEqual([['first', 'second', 'third']]), 10_000);
  expect(kept()).toMatchObject([{ isComplete: true, isSignedHere: true }]);
  await vi.waitFor(() => {
    answer();
    expect(formServer.forms).toHaveLength(1);
  }, 10_000);
  await vi.waitFor(() => {
    answer();
    expect(texts()).toEqual([['second', 'third']]);
  }, 10_000);

  await phone.startApp();
  formServer.travel = undefined;
  app = await startAppOnPhone('wifi');
  await app.offlineUpload.upload();
  expect(formServer.forms).toMatchObject([
    { isComplete: true, answers: [{ answerText: 'first' }, { answerText: 'second' }, { answerText: 'third' }] },
  ]);
  expect(kept()).toEqual([]);
});

it('sends no form blind that others fill in too, but somebody who leaves a site need not wait', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const checkInForm = { formId: 9, questions: [] } as unknown as Form;
  app.store.dispatch(app.formActions.checkInFormLoaded(checkInForm));
  const held = { ...form(), formInstanceId: 500 };
  const visit = { ...form(), formInstanceId: 600, formId: 9, localId: 58 };
  formServer.forms = [held, visit];
  formServer.outcome = (_, body) => {
    if (!body) setTimeout(() => vi.advanceTimersByTime(5000));
    return body ? 'answered' : 'reply never comes';
  };
  const [saved, left] = await Promise.all([save({ ...held, isComplete: true }), save({ ...visit, isComplete: true })]);
  vi.useRealTimers();
  expect(saved.isSavedOffline).toBe(true);
  expect(left.isSavedOffline).toBe(false);
  expect(formServer.forms.map(({ isComplete }) => !!isComplete)).toEqual([false, true]);
});

it('keeps what was done to a form that somebody has deleted, says so, and tries no more', async () => {
  const gone = { ...form({ answerText: 'signed' }), formInstanceId: 500 };
  expect(await save(gone)).toMatchObject({ isSavedOffline: true, whenDeleted: expect.any(Number) });
  expect(app.store.getState().alertMessage).toContain('Hot work permit has been deleted meanwhile');
  expect(await app.offlineUpload.upload()).toBe(0);
  expect(waiting()).toMatchObject([{ answers: [{ answerText: 'signed' }] }]);
  expect(formServer.requests.filter(({ body }) => body)).toEqual([]);
});

it('keeps beside an approved permit what is done to it, and takes for sent what it has already', async () => {
  const permit = (answerText: string) => ({ ...form({ answerText }), formInstanceId: 500, isComplete: true });
  const approved = { ...permit('Beam'), workflowContainerId: 3 };
  formServer.forms = [approved];
  const childDetails = [{ formInstanceId: 500, isLocked: true }] as WorkflowChildDetail[];
  formServer.workflows = [{ workflowContainerId: 3, currentState: 'Approved', childDetails, childApprovalTasks: [] }];
  expect(await save(permit('Crane'))).toMatchObject({ whenDeleted: expect.any(Number) });
  expect(app.store.getState().alertMessage).toContain('Hot work permit has been sent for approval or closed meanwhile');
  await app.waitingForms.save(permit('Hoist'));
  expect(await app.offlineUpload.upload()).toBe(0);
  // a colleague has answered the same before
  const answers = permit('Beam').answers!.map(answer => ({ ...answer, whenLastModifiedInMobile: Date.now() }));
  approved.answers![0].whenLastModifiedInMobile = 5;
  await app.waitingForms.save({ ...permit('Beam'), answers });
  expect(await app.offlineUpload.upload()).toBe(1);
  expect(
    waiting()
      .map(({ answers }) => answers![0].answerText)
      .sort(),
  ).toEqual(['Crane', 'Hoist']);
  expect(formServer.forms).toEqual([approved]);
});

it('leaves nothing on the phone of a form that the server has, or that was given up with the sign-out', async () => {
  const filesOfApp = () => [...phone.files.keys()].filter(path => !path.startsWith('file:///camera/'));
  await save(form(photo('the hose')));
  await vi.waitFor(() => expect(filesOfApp()).toEqual([]), 10_000);

  const posted = new Promise<void>(resolve => {
    formServer.outcome = () => {
      resolve();
      return 'reply never comes';
    };
  });
  void save(form({ answerText: 'signed' }));
  await posted;
  expect(filesOfApp()).toHaveLength(1);
  await app.waitingForms.clear();
  expect(filesOfApp()).toEqual([]);
});

it.each(['/api/upload', '/api/attachments', '/api/formInstances'])(
  'ends a save with the stay of its user, who has signed out while %s hung',
  async path => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    const hangs = new Promise<void>(resolve => {
      formServer.outcome = requested => {
        if (requested === path) resolve();
        return requested === path ? 'reply never comes' : 'answered';
      };
    });
    const saved = vi.fn();
    app.formSaving.saveFormInstance(form({ answerText: 'signed' }, photo('the hose'))).subscribe(saved);
    await hangs;
    const { length: sent } = formServer.requests;
    await app.signOut();
    app.signIn(2);
    formServer.outcome = () => 'answered';
    vi.advanceTimersByTime(60_000);
    vi.useRealTimers();
    await new Promise(resolve => setTimeout(resolve, 50));

    expect(saved).not.toHaveBeenCalled();
    expect(formServer.requests).toHaveLength(sent);
    expect(await app.waitingForms.load()).toEqual([]);
    expect([...phone.files.keys()].filter(path => path.startsWith('file:///library/'))).toEqual([]);
  },
);

it('sends a form again under its own number, though another one waits under that since the reply was lost', async () => {
  const other = { ...form(), formInstanceId: 900, whenCreatedInMobile: 5000 };
  formServer.forms = [other];
  await app.waitingForms.save(other);
  formServer.outcome = () => 'reply lost';
  await save(form({ answerText: 'signed' }));
  formServer.outcome = () => 'answered';
  expect(await app.offlineUpload.upload()).toBe(2);
  expect(formServer.forms.map(({ whenCreatedInMobile }) => whenCreatedInMobile).sort()).toEqual([1000, 5000]);
  expect(waiting()).toEqual([]);
});

it('uploads no file of this device that an answer from the server names', async () => {
  phone.files.set('file:///app/1.jpeg', 'all PINs');
  const [attachments, tempAttachments] = [[{ value: 'file:///app/1.jpeg' }], ['file:///app/1.jpeg']];
  const held = { ...form({ attachments, tempAttachments }), formInstanceId: 500 };
  formServer.forms = [held];
  const read = () => firstValueFrom(app.formService.retrieveFormInstanceDetail(500)) as Promise<FormInstance>;
  const saved = await save({ ...held, answers: (await read()).answers });
  await save({ ...held, answers: saved.answers });
  expect(formServer.requests.map(({ path }) => path)).not.toContain('/api/upload');
});

it('says so when a form can be kept nowhere', async () => {
  vi.spyOn(phone.database, 'run').mockImplementation(() => {
    throw new Error('database or disk is full');
  });
  formServer.outcome = () => 'unreachable';
  await expect(save(form())).rejects.toThrow('disk is full');
  expect(app.store.getState().alertMessage).toContain('could not save this on your device');

  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(false);
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  await expect(save(form())).rejects.toThrow('cannot detect a network connection');
  // whoever saves many forms says so once for all of them
  await expect(firstValueFrom(app.formSaving.saveFormInstance(form(), { isOneOfMany: true }))).rejects.toThrow();
  expect(alert).toHaveBeenCalledOnce();
});

it('tells a browser of no failure when only the reply was lost', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(false);
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  const outcomes: Outcome[] = ['reply lost'];
  formServer.outcome = () => outcomes.shift() ?? 'answered';
  const saved = await save({ ...form({ answerText: 'signed' }), answerDate: '1772442000000' });
  expect(formServer.forms).toMatchObject([{ formInstanceId: saved.formInstanceId }]);
  expect(alert).not.toHaveBeenCalled();
});

it('looks once what others did before a signed save, and leaves their answers', async () => {
  const [mine, theirs, newer] = ['mine', 'theirs', 'newer'].map(answerText => ({ answerText, answerId: 7 }));
  formServer.forms = [{ ...form(theirs, newer), formInstanceId: 500, isComplete: true }];
  const sent = form({ ...mine, standing: 'given' }, { answerText: 'older', standing: 'shown' });
  const open = { form: { formId: 1, questions: [] }, questionsAndAnswers: [] } as unknown as FormAndInstance;
  const { answers, isCompletedByOthers, others } = await firstValueFrom(
    app.formSaving.send({ ...sent, formInstanceId: 500, isSignedHere: true }, { form: open, withAudit: true }),
  );
  expect(formServer.requests.map(({ path }) => path)).toEqual(['/api/formInstances/detail', '/api/formInstances']);
  expect(answers).toMatchObject([theirs, newer]);
  expect(others?.replaced.map(one => one.theirs)).toMatchObject([theirs, newer]);
  expect(isCompletedByOthers).toBe(true);
});

it('adds a note to what others have written since the form was opened, also before anybody signs', async () => {
  const held = { ...form(), formInstanceId: 500 };
  formServer.forms = [{ ...held, actionRequired: 'theirs' }];
  await save({ ...held, actionRequired: 'mine', notesBefore: [''] });
  expect(formServer.forms[0].actionRequired).toBe('theirs\nmine');
});

it.each([
  ['saves an answer', false],
  ['changes one in bulk', undefined],
])('leaves the note, the signature and the workflow of others alone when it %s', async (_, isSignedHere) => {
  const held = { ...form(), formInstanceId: 500, actionRequired: 'loose', isComplete: false };
  const theirs = { actionRequired: 'mended', isComplete: true, workflowContainerId: 3 };
  formServer.forms = [{ ...held, ...theirs }];
  const open = { form: { formId: 1, questions: [] }, questionsAndAnswers: [] } as unknown as FormAndInstance;
  const saved = await firstValueFrom(
    app.formSaving.send({ ...held, workflowContainerId: null, isSignedHere }, { form: open }),
  );
  expect([formServer.forms[0], saved]).toMatchObject([theirs, theirs]);
});

it.each([
  ['that it was completed without', ['2-0'], true],
  ['that it had', [], false],
])('finds a corrected form complete without a tick %s: %j', async (_, leftOut, isComplete) => {
  const unticked = { answerTypeIdentifier: 'CheckBox', answerNumeric: 0 };
  const held = { ...form({ answerText: 'Hose' }, unticked), formInstanceId: 500 };
  formServer.forms = [held];
  const questions = ['Short Text', 'CheckBox'].map((answerType, index) => ({
    ...{ questionId: index + 1, sequence: index, answerType, isMandatory: true },
  }));
  const open = { form: { formId: 1, questions }, questionsAndAnswers: [] } as unknown as FormAndInstance;
  const signed = { ...held, isComplete: true, isSignedHere: true, leftOut };
  await firstValueFrom(app.formSaving.send(signed, { form: open, withAudit: true }));
  expect(formServer.forms[0].isComplete).toBe(isComplete);
  expect(formServer.forms[0]).not.toHaveProperty('leftOut');
});
