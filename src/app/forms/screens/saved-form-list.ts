import dayjs from 'dayjs';
import { withoutWorkflows } from '../../bulletins/bulletin-list';
import type { FormCategory } from '../../signin/organisation';
import { toSearchText } from '../../store/search-by';
import type { DateRangeSelection } from '../../ui/date-range-service';
import { iconAndColour } from '../engine/available-forms';
import type { FormInstance } from '../engine/form';
import { isDateInRange, momentOf } from '../engine/scheduled-forms';

/** An instance as the list shows it. */
export type SavedForm = FormInstance & { formTypeIcon: string; formTypeColour: string };

/** The last one stands for what may be missing. */
export type SavedFormRow = { header: string } | { nothing: true } | { form: SavedForm } | { rest: true };

export interface SavedFormFilter {
  range: DateRangeSelection;
  /** First milliseconds of this week and of the last one. */
  startOfWeek: number;
  startOfLastWeek: number;
  /** "All" for every one. */
  category: string;
  searchTerm: string;
  /** Only what this staff member created. */
  createdByStaffId: number | null;
  /** By group: complete ones come back one group after the other. */
  hidesComplete: Record<GroupName, boolean>;
  /** The server has listed the whole period. */
  isKnown: boolean;
}

export type GroupName = 'thisWeek' | 'lastWeek' | 'older' | 'month';

/** Which groups each period shows. */
const GROUPS: Record<string, GroupName[]> = {
  thisWeek: ['thisWeek'],
  lastWeek: ['lastWeek'],
  last7: ['thisWeek', 'lastWeek'],
  last30: ['thisWeek', 'lastWeek', 'older'],
};

const newestFirst = (one: FormInstance, other: FormInstance) => momentOf(other) - momentOf(one);

export function buildSavedFormRows(forms: readonly SavedForm[], filter: SavedFormFilter): SavedFormRow[] {
  const { range, category, createdByStaffId, hidesComplete, isKnown } = filter;
  const term = toSearchText(filter.searchTerm.trim());
  const [start, end] = [Number(range.startDate), Number(range.endDate)];
  const groupNames = (GROUPS[range.range] ?? ['month']).filter(
    // at the end of a week, the last seven days hold nothing of the one before
    name => name !== 'lastWeek' || start < filter.startOfWeek,
  );
  const groups = new Map(groupNames.map(name => [name, [] as SavedForm[]]));
  for (const form of forms.toSorted(newestFirst)) {
    const name = groupNames[0] === 'month' ? 'month' : weekOf(form, filter);
    const isWanted =
      isDateInRange(form, start, end) &&
      (category === 'All' || form.formCategory === category) &&
      (!term || toSearchText(form.formName ?? '').includes(term)) &&
      // what a gone form leaves here is of this device, whoever began the form
      (createdByStaffId === null || form.createdByStaffId === createdByStaffId || !!form.whenDeleted);
    if (isWanted && !(hidesComplete[name] && form.isComplete)) groups.get(name)?.push(form);
  }
  const rows = [...groups].flatMap(([name, group]): SavedFormRow[] => {
    if (!group.length && !isKnown) return [];
    return [
      { header: headerOf(name, filter) },
      ...(group.length ? group.map(form => ({ form })) : [{ nothing: true } as const]),
    ];
  });
  return isKnown ? rows : [...rows, { rest: true }];
}

function weekOf(form: FormInstance, { startOfWeek, startOfLastWeek }: SavedFormFilter): GroupName {
  const time = momentOf(form);
  if (time > startOfWeek) return 'thisWeek';
  return time > startOfLastWeek ? 'lastWeek' : 'older';
}

function headerOf(name: GroupName, { range, startOfWeek, startOfLastWeek }: SavedFormFilter): string {
  const day = (time: number) => dayjs(time).format('DD/MMMM');
  const headers: Record<GroupName, string> = {
    thisWeek: `This Week - ${day(startOfWeek)}`,
    lastWeek: `Last Week - ${day(startOfLastWeek)}`,
    older: 'Older',
    month: `Historic mode - ${range.label}`,
  };
  return headers[name];
}

const shown = new WeakMap<FormInstance, SavedForm>();

/** Made once for each record: the list is drawn again with every answer that is saved. */
export function toSavedForm(instance: FormInstance, categories: FormCategory[] | null): SavedForm {
  let form = shown.get(instance);
  if (!form) {
    form = { ...instance, ...iconAndColour(instance, categories) };
    shown.set(instance, form);
  }
  return form;
}

/** Notes and tasks, on the whole or on an answer. */
export const hasNote = (form: FormInstance) =>
  !!(form.hasBlueNoteInAnswers || form.actionRequired || form.combinedActionRequired) ||
  !!form.answers?.some(answer => answer?.notes);
export const hasAction = (form: FormInstance) =>
  !!(form.hasActionInAnswers || form.bulletinSummary || withoutWorkflows(form.bulletins).length) ||
  !!form.answers?.some(answer => answer?.bulletins?.length || answer?.createBulletin);
