import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { beforeEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, setOnline, settled } from '../../testing/stand-ins';
import type { Action } from '../store/action';
import type { AppStore } from '../store/app-store';
import { FirstLogin } from './first-login';
// so that a dialog that opens is open at once
import './first-login.page';
import type { Staff } from './staff';
import { StaffActions } from './staff-actions';

vi.mock('./first-login.page', () => ({ FirstLoginPage: class {} }));

/**
 * Closes at once without data, as if the user had put it off.
 */
const modal = { present: async () => undefined, onWillDismiss: async () => ({}) };
const create = vi.fn(async () => modal);
let store: AppStore;

beforeEach(() => {
  create.mockClear();
  TestBed.configureTestingModule({ providers: [deviceAndServer, { provide: ModalController, useValue: { create } }] });
  store = openStore();
  store.dispatch({ type: 'APP_NAME_LOAD', appName: 'Ostrel' } as Action);
  // The staffId matches the one entry that list() sends, which makes it the user's own.
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 1, staffId: 5 } } as Action);
  TestBed.inject(FirstLogin).init();
});

/**
 * isCopy marks a list as the device's own rather than the server's.
 */
async function list(pin: string | null, isCopy: boolean): Promise<void> {
  store.dispatch(TestBed.inject(StaffActions).staffListLoaded([{ staffId: 5, pin } as Staff], isCopy));
  await settled();
}

it('asks nobody for a new PIN who has chosen one elsewhere, which the device does not know yet', async () => {
  await list(null, true);
  await list('2468', false);
  expect(create).not.toHaveBeenCalled();
});

// The copy and the list that arrives offline are both passed over. Only the third, current and
// online, opens the modal.
it('asks once, as soon as the server says that there is none and can take one', async () => {
  await list(null, true);
  setOnline(false);
  await list(null, false);
  expect(create).not.toHaveBeenCalled();
  setOnline(true);
  await list(null, false);
  expect(create).toHaveBeenCalledOnce();
});
