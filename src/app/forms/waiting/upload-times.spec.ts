import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LoginActions } from '../../signin/login-actions';
import { OrganisationActions } from '../../signin/organisation-actions';
import { AppActions } from '../../store/app-actions';
import type { AppStore } from '../../store/app-store';
import { openStore } from '../../../testing/stand-ins';
import type { HazardBoard } from '../../work/hazard';
import { HazardActions } from '../../work/hazard-actions';
import type { FormInstance } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { UploadTimes } from './upload-times';

const MINUTE = 60_000;
const form = { localId: 1, organisationId: 7 } as FormInstance;

let store: AppStore;
let actions: AppActions;
let formActions: FormActions;
/** When each upload began, in minutes, and whether it was a quiet one. */
let uploads: [number, boolean][];

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const { uploadAgain, uploadOnceSettled } = TestBed.inject(UploadTimes);
  store = openStore(uploadAgain, uploadOnceSettled);
  actions = TestBed.inject(AppActions);
  formActions = TestBed.inject(FormActions);
  uploads = [];
  vi.spyOn(actions, 'uploadOfflineData').mockImplementation((_, isQuiet = false) => {
    uploads.push([Math.round(Date.now() / MINUTE), isQuiet]);
    return {} as never;
  });
  store.dispatch(TestBed.inject(LoginActions).firebaseLoggedInFromEpic({ uid: 'u1' } as never));
  const details = { organisation: { organisationId: 7 } } as never;
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded(details));
  actions.setCurrentPage('home');
  actions.setOfflineData([form, { ...form, localId: 2, organisationId: 8 }]);
});
afterEach(() => vi.useRealTimers());

it('tries again, more and more rarely, what failed while the phone stayed online', () => {
  vi.advanceTimersByTime(20 * MINUTE);
  expect(uploads).toEqual([[0, false], ...[1, 3, 7, 15].map(minute => [minute, true])]);

  // the next one is not held up by the old one
  actions.setOfflineData([form, { ...form, localId: 3 }]);
  vi.advanceTimersByTime(MINUTE);
  expect(uploads.at(-1)).toEqual([21, true]);
  vi.advanceTimersByTime(10 * MINUTE);
  store.dispatch(TestBed.inject(HazardActions).hazardAnswerSaved({} as HazardBoard));
  vi.advanceTimersByTime(MINUTE);
  expect(uploads.at(-1)).toEqual([32, true]);

  actions.setOfflineData([]);
  vi.advanceTimersByTime(100 * MINUTE);
  expect(uploads).toHaveLength(9);
});

it('goes up from every page, without a word, while nobody fills in a form or has something open', () => {
  const url = vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/workflow-approval-settings');
  actions.setCurrentPage('hazard-board');
  vi.advanceTimersByTime(5 * MINUTE);
  url.mockReturnValue('/hazard-board');
  const editor = Object.assign(document.createElement('ion-modal'), { presented: true });
  document.body.append(editor);
  vi.advanceTimersByTime(MINUTE);
  expect(uploads).toEqual([]);
  editor.remove();
  vi.advanceTimersByTime(5000);
  expect(uploads).toEqual([[6, true]]);

  actions.setCurrentPage('checklist');
  formActions.editingForm();
  vi.advanceTimersByTime(100 * MINUTE);
  formActions.editingFormDone();
  expect(uploads).toHaveLength(1);
  vi.advanceTimersByTime(MINUTE);
  expect(uploads.slice(1)).toEqual([
    [106, false],
    [107, true],
  ]);
});

it('uses a line that drops every few seconds', () => {
  const connect = (isOnline: boolean) =>
    actions.setNetworkConnectionType(isOnline ? 'cellular' : 'none', isOnline, false, null);
  connect(false);
  vi.advanceTimersByTime(MINUTE);
  for (let drop = 0; drop < 2; drop += 1) {
    connect(true);
    vi.advanceTimersByTime(6000);
    connect(false);
    vi.advanceTimersByTime(500);
  }
  expect(uploads).toEqual([[1, false]]);
});
