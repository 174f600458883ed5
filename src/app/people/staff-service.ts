import { inject, Injectable } from '@angular/core';
import { map, type Observable, of, switchMap, tap, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import * as records from '../services/records';
import { OneNewRecord } from '../services/saving';
import { type Known, ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { joinedBy, type JoinedLists, WholeRecords } from '../services/whole-records';
import type { NewUser, User } from '../signin/user';
import { AppStore } from '../store/app-store';
import type { Staff, StaffTraining } from './staff';
import { StaffModel } from './staff-model';

const DETAIL_LIMIT_MSECS = 3000;
const DETAIL_WITH_TRAININGS_LIMIT_MSECS = 10_000;
const SAVE_LIMIT_MSECS = 30_000;
/** For a list that nobody waits for, or of which there is nothing to show yet. */
const LIST_LIMIT_MSECS = 45_000;

const listPath = (organisationId: number) => `/api/staffs?organisationId=${organisationId}`;
const detailPath = (staffId: number) => `/api/staffs?id=${staffId}`;

export const staffLists: JoinedLists<Staff> = { position: joinedBy(',') };

@Injectable({ providedIn: 'root' })
export class StaffService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);
  private readonly savedStaff = new WholeRecords<Staff>(this.store, 'staffId', StaffModel.displayName, staffLists);
  /** Until the server has answered. */
  private readonly newTrainings = new Map<string, OneNewRecord<StaffTraining>>();

  /** The organisation's roster: the people whom the device knows first, then those of the server, once prepared. */
  getStaffs(organisationId: number, prepare: (staffs: Staff[]) => Promise<Staff[]>): Observable<Known<Staff[] | null>> {
    const isShown = !!this.store.getState().staffState.staffList;
    return this.serverOrDevice.follow('staffs', listPath(organisationId), {
      isShown,
      prepare,
      limit: LIST_LIMIT_MSECS,
    });
  }

  /**
   * A list of the one person as the server has them now; as the roster has them when it does not answer in time.
   * Trainings that were asked for are a list, unless there was no reply.
   */
  getStaffDetail(staffId: number, includeTrainingResources = false): Observable<Staff[]> {
    const path = detailPath(staffId) + (includeTrainingResources ? '&includeTrainingResources=1' : '');
    const limit = includeTrainingResources ? DETAIL_WITH_TRAININGS_LIMIT_MSECS : DETAIL_LIMIT_MSECS;
    return this.serverOrDevice
      .ask(path, listOf(records.staff), { limit, copyAfter: 'any' })
      .pipe(
        map(
          staffs =>
            staffs?.map(staff =>
              includeTrainingResources ? { ...staff, staffTrainings: staff.staffTrainings ?? [] } : staff,
            ) ?? this.known(staffId),
        ),
      );
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  addStaff(edited: Staff, opened: Staff): Observable<Staff | null> {
    const path = edited.staffId > 0 ? detailPath(edited.staffId) : listPath(edited.organisationId);
    const { lastModifiedByUserId } = edited;
    return this.savedStaff.save(edited, opened, {
      look: () => this.serverOrDevice.ask(path, listOf(records.staff), { limit: SAVE_LIMIT_MSECS }),
      // whoever saves answers for it, also when it was they the last time
      post: record => this.post('/api/staffs?fromMobile=1', { ...record, lastModifiedByUserId }),
    });
  }

  /**
   * Records that the person has completed a resource; the source is what asked for it, such as a task. Trying again
   * makes no second training, also when the server had made it and only the reply was lost.
   */
  addStaffTraining(
    staffId: number,
    resourceId: number,
    playlistItemId: number | null = null,
    sourceId?: number,
    sourceTypeId?: number,
  ): Observable<StaffTraining | null> {
    const training = {
      staffId,
      resourceId,
      playlistItemId,
      ...(sourceId && { sourceId }),
      ...(sourceTypeId && { sourceTypeId }),
    };
    const key = JSON.stringify(training);
    const record =
      this.newTrainings.get(key) ??
      new OneNewRecord<StaffTraining>({
        idOf: ({ staffTrainingId }) => staffTrainingId,
        nameOf: trained => String(trained.resourceId),
        askForAll: () => this.askForTrainings(staffId),
      });
    this.newTrainings.set(key, record);
    const request$ = this.post<StaffTraining>('/api/staffTrainings', training);
    return record.find().pipe(
      switchMap(made => (made ? of(made) : record.send(String(resourceId), request$))),
      tap(saved => saved && this.newTrainings.delete(key)),
    );
  }

  deleteStaffTraining(staffTrainingId: number, deletedByStaffId: number): Observable<unknown> {
    return this.post('/api/staffTrainings/delete', { id: staffTrainingId, deletedByStaffId });
  }

  /** The server then sends the person an e-mail with which they choose a password of their own. */
  createUser(newUser: NewUser, password: string): Observable<User | null> {
    return this.post('/api/users/createUser?fromMobile=1&sendEmail=true', { ...newUser, password });
  }

  private askForTrainings(staffId: number): Observable<StaffTraining[] | null> {
    const path = `${detailPath(staffId)}&includeTrainingResources=1`;
    return this.serverOrDevice
      .ask(path, listOf(records.staff), { limit: DETAIL_WITH_TRAININGS_LIMIT_MSECS })
      .pipe(map(staffs => staffs && (staffs[0]?.staffTrainings ?? [])));
  }

  private post<Reply>(path: string, body: unknown): Observable<Reply | null> {
    return this.networkService.post<Reply>(this.networkService.serverUrl + path, body).pipe(timeout(SAVE_LIMIT_MSECS));
  }

  private known(staffId: number): Staff[] {
    return (this.store.getState().staffState.staffList ?? []).filter(staff => staff.staffId === staffId);
  }
}
