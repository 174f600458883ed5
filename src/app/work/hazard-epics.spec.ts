import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { NEVER, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import type { FormInstance } from '../forms/engine/form';
import { FormSaving } from '../forms/engine/form-saving';
import { OfflineUpload } from '../forms/waiting/offline-upload';
import { PopUpService } from '../services/pop-up-service';
import type { AppStore } from '../store/app-store';
import { calendarDate, type Hazard, type HazardBoard, HazardUtil, placeHazards, putHazards } from './hazard';
import { HazardActions } from './hazard-actions';
import { HazardEpics } from './hazard-epics';

const saveFormInstance = vi.fn<FormSaving['saveFormInstance']>();
const showToast = vi.fn<PopUpService['showToast']>();
const staff = { staffId: 4, initials: 'AB', firstName: 'Ana', lastName: 'Bell' } as never;
const path = '/api/formInstances/loadHazardBoard';
const user = { userId: 8, firstName: 'Ana', lastName: 'Bell', organisationId: 7 } as never;
const hazard = (answerId: number, rest: Partial<Hazard> = {}): Hazard => ({
  answerId,
  questionId: 1,
  repeatId: answerId,
  unitSymbol: 'Ongoing',
  ...rest,
});

let store: AppStore;
let actions: HazardActions;
const state = () => store.getState().hazardState;

beforeEach(async () => {
  vi.resetAllMocks();
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: FormSaving, useValue: { saveFormInstance } },
      { provide: PopUpService, useValue: { showToast } },
    ],
  });
  const epics = TestBed.inject(HazardEpics);
  store = openStore(epics.loadHazardBoard, epics.acknowledgeHazards, epics.saveHazard, epics.keepHazardBoard);
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user } as { type: string });
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u8' } } as { type: string });
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation: {} } } as { type: string });
  actions = TestBed.inject(HazardActions);
  server.reply$ = of({ formInstanceId: 3, formId: 2, answers: [hazard(11), hazard(12)], acknowledgedAnswerIds: '11' });
  actions.hazardBoardLoad(9);
  await settled();
});

it('keeps the board while it is loaded again, and shows no other site hazards that are not its own', async () => {
  server.reply$ = NEVER;
  actions.hazardBoardLoad(9);
  expect(state().hazardBoard?.answers).toHaveLength(2);
  server.reply$ = throwError(() => new Error());
  actions.hazardBoardLoad(10);
  await settled();
  expect(state()).toMatchObject({ hazardBoard: null, loadFailed: true, isLoadingData: false });
});

it('marks hazards as read once the server knows it, and tells when it does not', async () => {
  const acknowledge = async () => {
    actions.acknowledgeHazards(state().hazardBoard!, state().hazardBoard!.answers!, user, 'Pacific/Auckland');
    await settled();
  };
  server.reply$ = throwError(() => new Error());
  await acknowledge();
  expect(state().hazardBoard).toMatchObject({ acknowledgedAnswerIds: '11', unacknowledgedHazardCount: 1 });
  expect(store.getState().alertMessage).toContain('could not be marked as read');

  const lost$ = throwError(() => new HttpErrorResponse({ status: 0 }));
  server.replies = {
    '/api/userAcknowledgement': lost$,
    [path]: of({ formInstanceId: 3, formId: 2, acknowledgedAnswerIds: '11,12' }),
  };
  await acknowledge();
  expect(state().hazardBoard).toMatchObject({ acknowledgedAnswerIds: '11,12', unacknowledgedHazardCount: 0 });
  expect(device.stored['hazardBoard']).toMatchObject({ siteId: 9, acknowledgedAnswerIds: '11,12' });
});

it('keeps hazards marked as read when a board that was on its way does not know it', async () => {
  const board = { formInstanceId: 3, formId: 2, answers: [hazard(11), hazard(12)] };
  const late$ = new Subject();
  server.replies = { [path]: late$, '/api/userAcknowledgement': of({}) };
  actions.hazardBoardLoad(9);
  await settled();
  server.replies[path] = of({ ...board, acknowledgedAnswerIds: '11,12' });
  actions.acknowledgeHazards(state().hazardBoard!, board.answers, user, '');
  await settled();
  late$.next({ ...board, acknowledgedAnswerIds: '11' });
  await settled();
  expect(state().hazardBoard?.acknowledgedAnswerIds).toBe('11,12');
});

it('confirms no text that nobody has seen, and shows it instead', async () => {
  const board = { formInstanceId: 3, formId: 2, acknowledgedAnswerIds: '11' };
  const answers = [hazard(11), hazard(12, { answerText: 'RAIL REMOVED, keep out' }), hazard(13, { whenDeleted: 1 })];
  server.replies = { [path]: of({ ...board, answers }), '/api/userAcknowledgement': of({}) };
  const acknowledge = async () => {
    server.requests = [];
    actions.acknowledgeHazards(state().hazardBoard!, state().hazardBoard!.answers!, user, '');
    await settled();
    return server.requests.map(request => request.split('?')[0]);
  };
  expect(await acknowledge()).toEqual([path]);
  expect(state()).toMatchObject({ isAcknowledging: false, hazardBoard: { siteId: 9, unacknowledgedHazardCount: 1 } });
  expect(state().hazardBoard!.answers).toEqual(answers.slice(0, 2));
  expect(await acknowledge()).toContain('/api/userAcknowledgement');
  expect(state().hazardBoard).toMatchObject({ acknowledgedAnswerIds: '11,12', unacknowledgedHazardCount: 0 });
});

it('keeps the editor open over a hazard that somebody has deleted, and says so', async () => {
  const gone = hazard(11, { answerText: 'Ice', whenDeleted: 7 });
  saveFormInstance.mockReturnValue(of({ formInstanceId: 3, answers: [gone] } as unknown as FormInstance));
  actions.hazardAnswerSave(staff, hazard(11, { answerText: 'Black ice' }));
  await settled();
  expect(state().hazardSave).toBe('failed');
  expect(store.getState().alertMessage).toContain('deleted');
  expect(showToast).not.toHaveBeenCalled();
});

it('has a new hazard looked at again, without the id that another one may bear by then', async () => {
  const looks: FormInstance[] = [];
  TestBed.inject(OfflineUpload).sent$.subscribe(({ instance }) => looks.push(instance));
  for (const answer of [hazard(13, { answerText: 'Ice' }), hazard(11, { answerText: 'Grit' })]) {
    // some servers answer with the whole board
    saveFormInstance.mockReturnValueOnce(
      of({ formInstanceId: 3, answers: [hazard(12), answer] } as unknown as FormInstance),
    );
    actions.hazardAnswerSave(staff, { ...answer, answerId: answer.answerId === 13 ? null : 11 });
    await settled();
  }
  expect(looks.map(({ answers }) => answers)).toEqual([[{ ...hazard(13, { answerText: 'Ice' }), answerId: null }]]);
});

it('sends the saved hazard alone, and reports only what was kept', async () => {
  const added = HazardUtil.createHazard(4, 1, state().hazardBoard);
  saveFormInstance.mockReturnValueOnce(throwError(() => new Error()));
  actions.hazardAnswerSave(staff, added);
  await settled();
  expect(state()).toMatchObject({ hazardSave: 'failed', hazardBoard: { answers: [{}, {}] } });
  expect(showToast).not.toHaveBeenCalled();

  // twice kept on the device, where it gets no id
  saveFormInstance.mockImplementation((instance: FormInstance) => of({ ...instance, isSavedOffline: true }));
  for (const answerText of ['Ice', 'Black ice']) {
    actions.hazardAnswerSave(staff, { ...added, unitSymbol: 'Ongoing', answerText });
    await settled();
  }
  expect(showToast.mock.lastCall![0]).toMatchObject({ message: expect.stringContaining('on this phone') });
  expect(saveFormInstance.mock.lastCall![0]).toMatchObject({
    formInstanceId: 3,
    localId: 3,
    siteId: 9,
    formFrequencyId: -1,
    answers: [{ answerText: 'Black ice', repeatId: 13, staffInitials: 'AB', lastModifiedByStaffId: 4 }],
  });
  expect(state().hazardSave).toBe('saved');
  expect(state().hazardBoard!.answers!.map(({ answerText }) => answerText)).toEqual([
    undefined,
    undefined,
    'Black ice',
  ]);
});

it('leaves others the hazards that they have added, and what they have changed, since the board was loaded', () => {
  const mine = { createdByStaffId: 4, sentAs: ['Ice', 'Black ice'], answerText: 'Black ice' };
  const opened = hazard(11, { notes: 'Salt', answerNumeric: 2, attachments: [{ attachmentId: 1 }] });
  const board = {
    formInstanceId: 3,
    whenDeleted: 7,
    answers: [
      // three new ones, of which the server has the second after a lost reply
      hazard(0, { ...mine, repeatId: 13 }),
      hazard(0, { ...mine, repeatId: 14 }),
      hazard(0, { ...mine, repeatId: 15 }),
      { ...opened, opened, notes: 'Salt|Sand', attachments: [{ attachmentId: 1 }, { value: '1.jpeg' }] },
    ],
  } as HazardBoard;
  const theirs = [
    { ...opened, notes: 'Salt|Grit', answerNumeric: 4, attachments: [{ attachmentId: 1 }, { attachmentId: 2 }] },
    hazard(13, { createdByStaffId: 5, answerText: 'Ice' }),
    hazard(14, { createdByStaffId: 4, answerText: 'Ice' }),
    hazard(15, { createdByStaffId: 4, answerText: 'Crane' }),
  ];
  const placed = placeHazards(board, { answers: theirs } as HazardBoard);
  expect(placed.whenDeleted).toBeUndefined();
  expect(placed.answers).toMatchObject([
    { answerId: 0, repeatId: 16 },
    { answerId: 14, repeatId: 14, answerText: 'Black ice' },
    { answerId: 0, repeatId: 17 },
    {
      notes: 'Salt|Grit|Sand',
      answerNumeric: 4,
      attachments: [{ attachmentId: 1 }, { attachmentId: 2 }, { value: '1.jpeg' }],
    },
  ]);
  // what is kept of that is placed in the same way again
  expect(placeHazards(placed, { answers: theirs } as HazardBoard).answers).toEqual(placed.answers);
  // and shows beside them meanwhile
  expect(putHazards(theirs, board.answers!).map(({ answerText }) => answerText)).toEqual([
    undefined,
    'Ice',
    'Black ice',
    'Crane',
    'Black ice',
    'Black ice',
  ]);
});

it('knows a hazard that has gone up while its editor was open, wherever it went', async () => {
  const opened = { createdByStaffId: 4, answerText: 'Ice', whenLastModifiedInMobile: 1001 };
  saveFormInstance.mockReturnValue(NEVER);
  actions.hazardAnswerSave(staff, hazard(0, { ...opened, repeatId: 13, answerText: 'Black ice' }));
  const held = [hazard(13, { createdByStaffId: 5, answerText: 'Crane' }), hazard(14, opened)];
  const { answers } = placeHazards(saveFormInstance.mock.lastCall![0] as HazardBoard, { answers: held } as HazardBoard);
  expect(answers).toMatchObject([{ answerId: 14, repeatId: 14, answerText: 'Black ice' }]);
});

it('speaks of days as people do', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 11, 12) });
  const spoken = [1, 5, 10, 11, 12, 17, 18].map(day => calendarDate(new Date(2026, 2, day, 15, 5).getTime()));
  vi.useRealTimers();
  expect(spoken).toEqual([
    'Sun Mar 01 2026',
    'last Thursday at 3:05 PM',
    'Yesterday',
    'Today',
    'Tomorrow',
    'Tuesday',
    'Wed Mar 18 2026',
  ]);
});
