import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import dayjs from 'dayjs';
import { NOT_ON_THE_LIST } from '../people/staff-model';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { AvatarComponent } from '../ui/avatar.component';
import { findByStaffId, findByUserId } from './assignees';
import type { TaskAssignment } from './task';

/** A person, a group or a supplier that has to do with a task. */
@Component({
  selector: 'app-task-assignee',
  imports: [AvatarComponent, IonIcon, IonSkeletonText],
  template: `
    @if (person(); as person) {
      <app-avatar [person]="person" />
    } @else {
      <span class="group"><ion-icon [src]="'assets/icon/mdi/' + icon() + '.svg'" aria-hidden="true" /></span>
    }
    <span class="text">
      @if (isUnknown() && !name()) {
        <ion-skeleton-text animated />
      } @else {
        <strong>{{ name() }}</strong>
      }
      @if (secondLine(); as line) {
        <small>{{ line }}</small>
      }
    </span>
    @if (showRemoveButton()) {
      <button type="button" [attr.aria-label]="'Remove ' + name()" (click)="removeClicked.emit(assignment())">
        <ion-icon src="assets/icon/mdi/close.svg" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      min-height: calc(48px * var(--zoom-scale, 1));
      gap: 12px;
    }
    .group {
      display: grid;
      flex: none;
      width: 40px;
      height: 40px;
      border-radius: 50%;
      background: rgba(var(--ion-color-primary-rgb), 0.12);
      color: var(--ion-color-primary);
      font-size: min(1.375rem, 28px);
      place-items: center;
    }
    .text {
      display: grid;
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    strong {
      font-weight: 600;
    }
    ion-skeleton-text {
      width: 8rem;
      height: 16px;
    }
    small {
      color: var(--app-muted);
      font-size: 0.875rem;
    }
    button {
      display: grid;
      width: 44px;
      height: 44px;
      padding: 0;
      border: 0;
      background: none;
      color: var(--app-muted);
      font-size: 1.5rem;
      place-items: center;
    }
  `,
})
export class TaskAssigneeComponent {
  private readonly staffList = inject(AppStore).selectSignal(state => state.staffState.staffList);

  readonly assignment = input.required<TaskAssignment & { name?: string }>();
  /** In place of where the person works. */
  readonly dateToDisplay = input<number | null>();
  readonly showRemoveButton = input(false);
  readonly removeClicked = output<TaskAssignment>();

  protected readonly person = computed(() => {
    const { parentTypeId, parentId } = this.assignment();
    if (parentTypeId === Configuration.STAFF_PARENT_TYPE_ID) return findByStaffId(this.staffList(), parentId!);
    return parentTypeId === Configuration.USER_PARENT_TYPE_ID ? findByUserId(this.staffList(), parentId!) : undefined;
  });
  /** Somebody who has left, or of whom the app has not heard yet. */
  protected readonly isUnknown = computed(() => !this.person() && isPerson(this.assignment()));
  protected readonly icon = computed(() => {
    if (this.isUnknown()) return 'person';
    return this.assignment().parentTypeId === Configuration.SUPPLIER_PARENT_TYPE_ID ? 'local_shipping' : 'group';
  });
  protected readonly name = computed(() => {
    const person = this.person();
    if (person) return [person.firstName, person.lastName].filter(Boolean).join(' ');
    const { name, parentCategoryName } = this.assignment();
    if (!this.isUnknown()) return parentCategoryName ?? '';
    return name || (this.staffList() ? NOT_ON_THE_LIST : '');
  });
  protected readonly secondLine = computed(() => {
    const date = this.dateToDisplay();
    if (date) return dayjs(date).format('ddd, D MMM YYYY • hh:mm A');
    const isGroup = this.assignment().parentTypeId === Configuration.USER_GROUP_PARENT_TYPE_ID;
    return isGroup ? 'User Group' : this.person()?.employer;
  });
}

const isPerson = ({ parentTypeId }: TaskAssignment) =>
  parentTypeId === Configuration.STAFF_PARENT_TYPE_ID || parentTypeId === Configuration.USER_PARENT_TYPE_ID;
