import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { type AppOnPhone, organisationId, startAppOnPhone } from '../../../testing/app-on-phone';
import { formServer } from '../../../testing/form-server';
import { phone } from '../../../testing/phone';
import type { Form, FormInstance } from '../engine/form';
import type { GlobalConstant } from '../../services/global-constant';
import { Logger } from '../../services/logger';
import { AppActions } from '../../store/app-actions';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));

const form = (localId: number, changes: Partial<FormInstance> = {}): FormInstance => ({
  formId: 1,
  formName: `Form ${localId}`,
  organisationId,
  localId,
  whenCreatedInMobile: localId,
  answers: [],
  ...changes,
});

const photos = (...paths: string[]) => ({
  answers: [{ questionId: 1, repeatId: 0, attachments: paths.map(value => ({ value })) }],
});

let app: AppOnPhone;
const sent = () => formServer.forms.map(({ formName }) => formName);
const waiting = () => app.store.getState().offlineState.map(({ formName }) => formName);

beforeEach(async () => {
  vi.spyOn(Logger, 'log').mockReturnValue();
  await phone.reset();
  formServer.reset();
  app = await startAppOnPhone('wifi');
});

it('sends what failed before last, and only forms of this organisation', async () => {
  await app.waitingForms.save(form(1, { failedToUpload: true }));
  await app.waitingForms.save(form(2));
  await app.waitingForms.save(form(3, { organisationId: 99 }));
  expect(await app.offlineUpload.upload()).toBe(2);
  expect(sent()).toEqual(['Form 2', 'Form 1']);
  expect(JSON.parse(formServer.forms[0].saveHistory!)).toMatchObject([{ fromOffline: true }]);
  expect(waiting()).toEqual(['Form 3']);
});

it('sends one form alone, and each form once however often it is asked', async () => {
  for (const localId of [1, 2, 3]) await app.waitingForms.save(form(localId));
  expect(await app.offlineUpload.upload(form(2))).toBe(1);
  expect(sent()).toEqual(['Form 2']);
  expect(await Promise.all([app.offlineUpload.upload(), app.offlineUpload.upload()])).toEqual([2, 0]);
  expect(formServer.requests.filter(({ body }) => body)).toHaveLength(3);
});

it('marks a form that is refused and goes on; what was sent of it is not sent again', async () => {
  await app.waitingForms.save(form(1, photos(phone.takePhoto('hose'), phone.takePhoto('gauge'))));
  await app.waitingForms.save(form(2));
  let uploads = 0;
  formServer.outcome = path => (path === '/api/upload' && (uploads += 1) === 2 ? 'refused' : 'answered');
  expect(await app.offlineUpload.upload()).toBe(1);
  expect(await app.waitingForms.load()).toMatchObject([{ localId: 1, failedToUpload: true }]);

  expect(await app.offlineUpload.upload()).toBe(1);
  expect(formServer.photosOf(formServer.forms[1])).toEqual(['hose', 'gauge']);
  expect(uploads).toBe(3);
});

it('sends a form last whose record does not come, and then waits longer for it', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  formServer.forms = [form(1, { formInstanceId: 500 })];
  await app.waitingForms.save(form(1, { formInstanceId: 500, isComplete: true }));
  await app.waitingForms.save(form(2));
  const order: string[] = [];
  formServer.outcome = (path, body) => {
    if (body) order.push((body as FormInstance[])[0].formName!);
    const isMissing = path.endsWith('/detail') && !order.length;
    if (isMissing) setTimeout(() => vi.advanceTimersByTime(20_000));
    return isMissing ? 'reply never comes' : 'answered';
  };
  expect(await app.offlineUpload.upload()).toBe(2);
  vi.useRealTimers();
  expect(order).toEqual(['Form 2', 'Form 1']);
});

it('finds a photo after an update of the app has moved its folder, and says when one is gone', async () => {
  phone.files.set('file:///app/1.jpeg', 'hose');
  await app.waitingForms.save(form(1, photos('file:///old/place/1.jpeg', 'file:///old/place/2.jpeg')));
  expect(await app.offlineUpload.upload()).toBe(1);
  expect(formServer.photosOf(formServer.forms[0])).toEqual(['hose']);
  expect(app.store.getState().toastMessage).toBe('A photo of Form 1 is no longer on this device');
});

it('holds a form back while its photo cannot be read', async () => {
  await app.waitingForms.save(form(1, photos(phone.takePhoto('hose'))));
  phone.isReadable = () => false;
  expect(await app.offlineUpload.upload()).toBe(0);
  phone.isReadable = () => true;
  expect(await app.offlineUpload.upload()).toBe(1);
  expect(formServer.photosOf(formServer.forms[0])).toEqual(['hose']);
});

it('holds a form back whose photo the server has not recorded, whatever the reply', async () => {
  await app.waitingForms.save(form(1, photos(phone.takePhoto('hose'))));
  formServer.outcome = path => (path === '/api/attachments' ? 'answered by something else' : 'answered');
  expect(await app.offlineUpload.upload()).toBe(0);
  formServer.outcome = () => 'answered';
  expect(await app.offlineUpload.upload()).toBe(1);
  expect(formServer.photosOf(formServer.forms[0])).toEqual(['hose']);
});

it('sends a photo that is added while the form is compared with what others did to it', async () => {
  app.store.dispatch(app.formActions.availableFormListLoaded([{ formId: 1, questions: [] } as unknown as Form]));
  formServer.uploads.set('gauge.jpeg', 'gauge');
  const answers = [{ questionId: 1, repeatId: 0, attachments: [{ attachmentId: 9, fileName: 'gauge.jpeg' }] }];
  formServer.forms = [form(1, { formInstanceId: 500, answers })];
  await app.waitingForms.save(form(1, { formInstanceId: 500, ...photos() }));
  formServer.outcome = () => {
    formServer.outcome = () => 'answered';
    void app.waitingForms.save(form(1, photos(phone.takePhoto('hose'))));
    return 'answered';
  };
  expect(await app.offlineUpload.upload()).toBe(1);
  expect(formServer.photosOf(formServer.forms[0])).toEqual(['gauge', 'hose']);
});

it('sends hazards beside those of others, also of a board that was taken for deleted, but never blind', async () => {
  const constants = { hazardBoardInitialFormId: 7 } as GlobalConstant;
  app.store.dispatch(TestBed.inject(AppActions).globalConstantLoaded(constants, organisationId));
  const hazard = (answerText: string, createdByStaffId: number, answerId?: number) => ({
    answers: [{ answerId, questionId: 1, repeatId: 6, answerText, createdByStaffId }],
  });
  const board = { formInstanceId: 500, initialFormId: 7, siteId: 3 };
  formServer.forms = [form(1, { ...board, ...hazard('Crane', 5, 90) })];
  await app.waitingForms.save(form(1, { ...board, ...hazard('Ice', 4) }));
  await app.waitingForms.save(form(1, { ...board, ...hazard('Crane lift', 5, 90), whenDeleted: 9 }));
  formServer.outcome = path => (path.endsWith('/loadHazardBoard') ? 'unreachable' : 'answered');
  expect(await app.offlineUpload.upload()).toBe(0);
  formServer.outcome = () => 'answered';
  expect(await app.offlineUpload.upload()).toBe(1);
  expect(formServer.forms).toMatchObject([
    { answers: [{ answerText: 'Crane lift' }, { answerText: 'Ice', repeatId: 7 }] },
  ]);
});

it('leaves nothing behind of somebody who signs out meanwhile', async () => {
  await app.waitingForms.save(form(1, photos(phone.takePhoto('hose'))));
  formServer.outcome = () => {
    void app.waitingForms.clear();
    return 'refused';
  };
  expect(await app.offlineUpload.upload()).toBe(0);
  expect(await app.waitingForms.load()).toEqual([]);
});

it('takes a form that somebody else saves under the same number meanwhile for another one', async () => {
  await app.waitingForms.save(form(1));
  formServer.outcome = (_path, body) => {
    if (!body) return 'answered';
    void app.waitingForms.clear();
    void app.waitingForms.save(form(1, { formName: 'Form of the next user', whenCreatedInMobile: 99 }));
    formServer.outcome = () => 'answered';
    return 'answered';
  };
  await app.offlineUpload.upload();
  await app.offlineUpload.upload();
  expect(sent()).toEqual(['Form 1', 'Form of the next user']);
});

it('sends from a phone without room, which keeps what it cannot delete for the next time', async () => {
  await app.waitingForms.save(form(1, photos(phone.takePhoto('hose'), phone.takePhoto('gauge'))));
  await app.waitingForms.save(form(2));
  phone.isFull = () => true;
  expect(await app.offlineUpload.upload()).toBe(0);
  expect(sent()).toEqual(['Form 1', 'Form 2']);
  phone.isFull = () => false;
  expect(await app.offlineUpload.upload()).toBe(2);
  expect(sent()).toEqual(['Form 1', 'Form 2']);
  expect(formServer.photosOf(formServer.forms[0])).toEqual(['hose', 'gauge']);
});
