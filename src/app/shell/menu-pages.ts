import type { PageAccess, UserFeatures } from '../signin/user';

export interface MenuPage {
  /** Null for the user's own record, which opens over the page that they are on. */
  path: string | null;
  icon: string;
  /** A key of the translation file. */
  label: string;
  /** What the organisation calls such things, if it has a word of its own. */
  ownWord?: 'sitePageName' | 'supplierLabel';
  /** Marked for as long as somebody cannot sign. */
  showsMissingPins?: boolean;
}

/** Whose menu it is. */
interface Reader extends PageAccess, Pick<UserFeatures, 'accessStaffList'> {
  isKelvo: boolean;
}

const always = () => true;
const inKelvo = ({ isKelvo }: Reader) => isKelvo;
const inOstrel = ({ isKelvo }: Reader) => !isKelvo;

/** The pages that the menu leads to, from top to bottom, each with who may open it. */
const pages: [page: MenuPage, isOpenTo: (reader: Reader) => boolean][] = [
  [{ path: '/home', icon: 'home', label: 'menuPage.home' }, inKelvo],
  [{ path: '/to-do-list', icon: 'format_list_bulleted', label: 'menuPage.toDoList' }, inKelvo],
  [{ path: '/checklist', icon: 'format_list_bulleted', label: 'menuPage.diaryCheckList' }, inOstrel],
  [
    { path: '/corrective-actions', icon: 'task', label: 'menuPage.actionsKVO' },
    reader => reader.isKelvo && reader.actionsPage,
  ],
  [
    { path: '/corrective-actions', icon: 'task', label: 'menuPage.actionsOZT' },
    reader => !reader.isKelvo && reader.actionsPage,
  ],
  [{ path: '/dashboard', icon: 'dashboard', label: 'menuPage.dashboard' }, inOstrel],
  [{ path: '/messages', icon: 'chat_bubble', label: 'menuPage.messages' }, reader => reader.messagesPage],
  [{ path: '/saved-form-instance-list', icon: 'inventory', label: 'menuPage.completedForms' }, always],
  [
    { path: '/site-list', icon: 'person_pin_circle', label: 'menuPage.sites', ownWord: 'sitePageName' },
    reader => reader.isKelvo && reader.sitesPage,
  ],
  [
    { path: '/supplier', icon: 'local_shipping', label: 'menuPage.suppliers', ownWord: 'supplierLabel' },
    reader => reader.suppliersPage,
  ],
  [{ path: '/resourceList', icon: 'library_books', label: 'menuPage.resources' }, always],
  [
    { path: '/equipment', icon: 'front_loader', label: 'menuPage.maintenance' },
    reader => reader.isKelvo && reader.equipmentPage,
  ],
  [
    { path: '/equipment', icon: 'kitchen', label: 'menuPage.maintenance' },
    reader => !reader.isKelvo && reader.equipmentPage,
  ],
  [
    { path: '/staff-users', icon: 'group', label: 'menuPage.team' },
    reader => reader.isKelvo && reader.accessStaffList && reader.usersPage,
  ],
  [{ path: null, icon: 'group', label: 'menuPage.profile' }, reader => reader.isKelvo && !reader.accessStaffList],
  [{ path: '/staff-users', icon: 'group', label: 'menuPage.people', showsMissingPins: true }, inOstrel],
  [{ path: '/settings', icon: 'settings', label: 'menuPage.settings' }, always],
];

export function menuPages(isKelvo: boolean, { accessStaffList, pageAccess }: UserFeatures): MenuPage[] {
  const reader: Reader = { ...pageAccess, accessStaffList, isKelvo };
  return pages.filter(([, isOpenTo]) => isOpenTo(reader)).map(([page]) => page);
}
