import type { Modals } from '../services/modals';
import type { Staff } from './staff';
import { StaffModel } from './staff-model';

/** Opens a person for editing; resolves once that is closed. The user is the one who answers for the changes. */
export async function openStaff(modals: Modals, staff: Staff, editorUserId: number | undefined): Promise<void> {
  const load = async () => (await import('./add-edit-staff.component')).AddEditStaffComponent;
  await modals.open(StaffModel.displayName(staff) || 'Add Staff', load, { staff, editorUserId });
}
