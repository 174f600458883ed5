import { inject, Pipe, type PipeTransform } from '@angular/core';
import type { Staff } from '../people/staff';
import { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';

const findByStaffId = findBy<Staff, 'staffId'>('staffId');
const findByUserId = findBy<Staff, 'userId'>('userId');

const fullName = ({ firstName, lastName }: Staff) => `${firstName ?? ''} ${lastName ?? ''}`.trim();

/** Impure, so that names appear when the staff list arrives after the page. */
@Pipe({ name: 'staffName', pure: false })
export class StaffNamePipe implements PipeTransform {
  private readonly staffList = inject(AppStore).selectSignal(state => state.staffState.staffList);

  transform(staffId: number | string | null | undefined): string {
    const staff = staffId ? findByStaffId(this.staffList(), Number(staffId)) : undefined;
    return staff ? fullName(staff) : '';
  }
}

/** The same by the person's account. `unknown` stands for somebody whom the staff list does not have. */
@Pipe({ name: 'staffUserIdName', pure: false })
export class StaffUserIdNamePipe implements PipeTransform {
  private readonly staffList = inject(AppStore).selectSignal(state => state.staffState.staffList);

  transform(userId: number | string | null | undefined, prefix = '', unknown = ''): string {
    const staff = userId ? findByUserId(this.staffList(), Number(userId)) : undefined;
    if (staff) return prefix + fullName(staff);
    return this.staffList() ? unknown : '';
  }
}
