import { inject, Injectable, Injector } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import type { OrganisationDetails } from '../signin/organisation';
import { AppStore } from '../store/app-store';
import { KeyValueStore } from './key-value-store';
import { PopUpService } from './pop-up-service';
import { isSame, isSameList } from './same-list';
import { SecureStore } from './secure-store';
import { inShape } from './shape';
import { keysOfUser, storedShapes, type StoredValues } from './stored-values';

const OFFLINE_MESSAGE = 'You must be online to use this feature.';

/** Lets the app go on without a network: copies of the server's lists, and messages for what cannot be done. */
@Injectable({ providedIn: 'root' })
export class OfflineServiceProvider {
  private readonly alertController = inject(AlertController);
  private readonly injector = inject(Injector);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly secureStore = inject(SecureStore);
  private readonly store = inject(AppStore);

  /** What the device holds, as it was read or written last; null for what was removed. */
  private readonly known: { [Key in keyof StoredValues]?: StoredValues[Key] | null } = {};

  readonly saveUser = this.save('user');
  readonly getUser = this.read('user');

  readonly saveSignedInAccount = this.save('signedInAccount');
  readonly getSignedInAccount = this.read('signedInAccount');
  readonly removeSignedInAccount = this.remove('signedInAccount');

  readonly saveRefusal = this.save('refusal');
  readonly getRefusal = this.read('refusal');
  readonly removeRefusal = this.remove('refusal');

  readonly saveGlobalConstant = this.save('globalConstant');
  readonly getGlobalConstant = this.read('globalConstant');

  readonly saveOrganisation = this.save('organisation');
  readonly getOrganisation = this.read('organisation');

  readonly saveSites = this.save('sites');
  readonly getSites = this.read('sites');

  readonly saveSelectedSiteId = this.save('siteId');
  readonly getSelectedSite = this.read('siteId');

  readonly saveInvitation = this.save('invitation');
  readonly getInvitation = this.read('invitation');
  readonly removeInvitation = this.remove('invitation');

  readonly saveCheckInUserData = this.save('checkInUserData');
  readonly getCheckInUserData = this.read('checkInUserData');

  readonly saveCheckInVisitorData = this.save('checkInVisitorData');
  readonly getCheckInVisitorData = this.read('checkInVisitorData');

  readonly saveCheckInForm = this.save('checkInOutForm');
  readonly getCheckInOutForm = this.read('checkInOutForm');

  readonly saveLastCheckInOutFI = this.save('lastCheckInOutFI');
  readonly getLastCheckInOutFI = this.read('lastCheckInOutFI');
  readonly emptyLastCheckInOutFI = this.remove('lastCheckInOutFI');

  readonly saveAvailableForms = this.save('forms');
  readonly getAvailableForms = this.read('forms');

  readonly saveFormerForms = this.save('formerForms');
  readonly getFormerForms = this.read('formerForms');

  readonly saveTimeoutPeriod = this.save('timeout');
  readonly getTimeoutPeriod = this.read('timeout');

  readonly saveInstances = this.save('formInstances');
  readonly getInstances = this.read('formInstances');

  readonly setPinnedFIList = this.save('pinnedFIList');
  readonly getPinnedFIList = this.read('pinnedFIList');
  readonly removePinnedFIList = this.remove('pinnedFIList');

  readonly setLatestSiteInduction = this.save('latestSiteInduction');
  readonly getLatestSiteInduction = this.read('latestSiteInduction');

  readonly saveHazardBoard = this.save('hazardBoard');
  readonly getHazardBoard = this.read('hazardBoard');

  readonly saveEquipments = this.save('equipments');
  readonly getEquipments = this.read('equipments');

  readonly saveEquipmentCategoryList = this.save('equipmentCategoryList');
  readonly getEquipmentCategoryList = this.read('equipmentCategoryList');

  readonly saveEquipmentSequenceList = this.save('equipmentSequenceList');
  readonly getEquipmentSequenceList = this.read('equipmentSequenceList');

  readonly saveCustomFields = this.save('customFields');
  readonly getCustomFields = this.read('customFields');

  readonly saveStaffs = this.save('staffs');
  readonly getStaffs = this.read('staffs');

  readonly saveRecentStaffList = this.save('recentStaff');
  readonly getRecentStaffList = this.read('recentStaff');

  readonly saveSuppliers = this.save('suppliers');
  readonly getSuppliers = this.read('suppliers');

  readonly saveSentRegisters = this.save('sentRegisters');
  readonly getSentRegisters = this.read('sentRegisters');

  readonly setResources = this.save('resources');
  readonly getResources = this.read('resources');

  readonly saveBulletins = this.save('bulletins');
  readonly getBulletins = this.read('bulletins');

  readonly saveTaskList = this.save('taskList');
  readonly getTaskList = this.read('taskList');

  readonly saveWorkflowContainers = this.save('workflowContainers');
  readonly getWorkflowContainers = this.read('workflowContainers');

  readonly saveReportList = this.save('reportList');
  readonly getReportList = this.read('reportList');

  readonly saveActionListMineFilter = this.save('actionListMineFilter');
  readonly getActionListMineFilter = this.read('actionListMineFilter');
  readonly saveActionListOverdueFilter = this.save('actionListOverdueFilter');
  readonly getActionListOverdueFilter = this.read('actionListOverdueFilter');
  readonly saveActionListActiveFilter = this.save('actionListActiveFilter');
  readonly getActionListActiveFilter = this.read('actionListActiveFilter');

  /** Null for what was never stored or cannot be used. What is as it was stays the same object. */
  async get<Key extends keyof StoredValues>(key: Key): Promise<StoredValues[Key] | null> {
    const before = this.known[key];
    const stored = await this.keyValueStore.get(key);
    const read = stored === null ? null : await inShape(storedShapes[key], stored, key);
    const value = before && (await isSameValue(read, before)) ? before : read;
    // another one may have been written meanwhile
    if (this.known[key] === before) this.known[key] = value;
    return value;
  }

  /** Keeps what the server has sent. Where that is no news, it is what the app has already: nothing is drawn anew. */
  async renew<Key extends keyof StoredValues>(key: Key, value: StoredValues[Key]): Promise<StoredValues[Key]> {
    const known = this.known[key];
    if (await isSameValue(value, known)) return known!;
    void this.keep(key, value);
    return value;
  }

  /** The organisation's password for the customer catalogue is kept apart, encrypted. */
  async saveStaticOrganisationDetails(details: OrganisationDetails): Promise<void> {
    const { drovexApiPassword, ...organisation } = details.organisation;
    await Promise.all([
      this.secureStore.set('drovexApiPassword', drovexApiPassword ?? null),
      this.keyValueStore.set('staticOrganisationDetails', { ...details, organisation }),
    ]);
  }

  async getStaticOrganisationDetails(): Promise<OrganisationDetails | null> {
    const [details, drovexApiPassword] = await Promise.all([
      this.get('staticOrganisationDetails'),
      this.secureStore.get<string>('drovexApiPassword'),
    ]);
    return (
      details && { ...details, organisation: { ...details.organisation, drovexApiPassword: drovexApiPassword ?? '' } }
    );
  }

  /** At sign-out. */
  async removeUserData(): Promise<void> {
    await Promise.all([this.secureStore.remove('drovexApiPassword'), ...keysOfUser.map(key => this.forget(key))]);
  }

  /** For what needs the server: true, once the user has been told, when there is no network. */
  async alertWhenOffline(message = OFFLINE_MESSAGE): Promise<boolean> {
    if (this.store.getState().networkStatus) return false;
    await this.presentOfflineAlert(message);
    return true;
  }

  async presentOfflineAlert(message = OFFLINE_MESSAGE): Promise<HTMLIonAlertElement> {
    const alert = await this.alertController.create({ header: 'No Network Connection', message, buttons: ['OK'] });
    await alert.present();
    return alert;
  }

  async displayToast(message: string): Promise<void> {
    await this.injector.get(PopUpService).showToast({ message }, 3000);
  }

  private save<Key extends keyof StoredValues>(key: Key) {
    return (value: StoredValues[Key]): Promise<void> => this.keep(key, value);
  }

  private read<Key extends keyof StoredValues>(key: Key) {
    return (): Promise<StoredValues[Key] | null> => this.get(key);
  }

  private remove(key: keyof StoredValues) {
    return (): Promise<void> => this.forget(key);
  }

  /** What is there already is not written again. */
  private async keep<Key extends keyof StoredValues>(key: Key, value: StoredValues[Key]): Promise<void> {
    if (value === this.known[key]) return;
    this.known[key] = value;
    await this.keyValueStore.set(key, value);
  }

  private forget(key: keyof StoredValues): Promise<void> {
    this.known[key] = null;
    return this.keyValueStore.remove(key);
  }
}

const isSameValue = async (one: unknown, other: unknown) =>
  Array.isArray(one) && Array.isArray(other) ? isSameList(one, other) : isSame(one, other);
