/*
 * Shows the tasks that belong to one piece of equipment, with a priority filter and a button for a
 * new one. Tasks come from the store's full list: they are narrowed to this item, prepared for
 * display, then filtered by priority and drawn in growing portions. The signals follow the store,
 * so a reload or a change to a task shows up without further calls. Creating a task is left to the
 * parent, which is told through an output.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../store/app-store';
import { selectNow } from '../store/select-now';
import { Configuration } from '../store/configuration';
import { OpenTask } from '../tasks/open-task';
import { TaskFilterMenu } from '../tasks/task-filter-menu';
import { applyTaskFilters, processTasksResponse, TaskFilterEnum } from '../tasks/task-list';
import { TaskRowComponent } from '../tasks/task-row.component';
import { TasksActions } from '../tasks/tasks-actions';
import { GrowingListDirective } from '../ui/growing-list.directive';
import { NoRowsComponent } from '../ui/no-rows.component';
import type { Equipment } from './equipment';
import { EquipmentDetailsMoreOptionsEnum } from './equipment-details-options';

/** The tasks about one item. */
@Component({
  selector: 'app-tasks-tab',
  imports: [GrowingListDirective, IonButton, IonIcon, NoRowsComponent, TaskRowComponent],
  template: `
    <header>
      <p>
        @if (allTasks()) {
          There are <b>{{ equipmentTasks().length }} tasks</b>
        }
      </p>
      <button type="button" aria-label="Filter by priority" (click)="presentFilterMenu()">
        <ion-icon src="assets/icon/mdi/filter_list.svg" aria-hidden="true" />
      </button>
    </header>

    <div growingList #list="growingList">
      @for (entry of filteredTasks().slice(0, list.count()); track entry.task.bulletinId) {
        <app-task-row [entry]="entry" (taskSelected)="openTask.viewTaskDetails($event)" />
      } @empty {
        <no-rows
          icon="task"
          heading="All tasks completed"
          text="There are no tasks right now."
          [isKnown]="!!allTasks()"
          [isLoading]="isLoadingTasks()"
          (retry)="tasksActions.loadTasks()"
        />
      }
    </div>
    <ion-button expand="block" fill="outline" (click)="createNewTask()">
      <ion-icon slot="start" src="assets/icon/mdi/task.svg" aria-hidden="true" />
      Create new task
    </ion-button>
  `,
  styleUrl: './equipment-tab.scss',
  styles: `
    app-task-row {
      height: auto;
      margin-bottom: 8px;
    }
  `,
})
export class TasksTabComponent {
  private readonly store = inject(AppStore);
  private readonly taskFilterMenu = inject(TaskFilterMenu);
  protected readonly openTask = inject(OpenTask);
  protected readonly tasksActions = inject(TasksActions);

  readonly equipment = input.required<Equipment>();
  /**
   * Uses the same options as the item's menu, so the parent can treat the button like a menu
   * entry.
   */
  readonly actionItemSelected = output<EquipmentDetailsMoreOptionsEnum>();

  private readonly now = selectNow(this.store);
  /**
   * Missing until tasks have been loaded. The template uses that to tell an unknown list from one
   * that is known to be empty.
   */
  protected readonly allTasks = this.store.selectSignal(state => state.tasksState.tasksList);
  private readonly allEquipment = this.store.selectSignal(state => state.equipmentState.equipment);
  protected readonly isLoadingTasks = this.store.selectSignal(state => state.tasksState.isLoadingData);
  /**
   * The type is checked as well as the id, so a task about another kind of parent with the same id
   * does not slip in. The result is worked out again when the tasks, the equipment list, the item
   * or the current time changes. The heading counts this list, so the number does not shrink with
   * the filter.
   */
  protected readonly equipmentTasks = computed(() =>
    processTasksResponse(
      (this.allTasks() ?? []).filter(
        ({ parentTypeId, parentId }) =>
          parentTypeId === Configuration.EQUIPMENT_PARENT_TYPE_ID && parentId === this.equipment().plantId,
      ),
      this.allEquipment(),
      this.now(),
    ),
  );
  /**
   * Kept in this component alone, so a newly created tab starts with all priorities again.
   */
  private readonly currentTaskFilter = signal<TaskFilterEnum>(TaskFilterEnum.ALL_PRIORITIES);
  /**
   * Works on the prepared entries, so changing the filter does not prepare the tasks again. The
   * template then slices it to the rows that are due to be drawn.
   */
  protected readonly filteredTasks = computed(() => applyTaskFilters(this.equipmentTasks(), this.currentTaskFilter()));

  constructor() {
    // Loads when the list is missing or empty, unless a load is already under way, which avoids a
    // second request. It reads the store and not the equipment input, since a required input has
    // no value yet in the constructor.
    if (!this.allTasks()?.length && !this.isLoadingTasks()) this.tasksActions.loadTasks();
  }

  protected async presentFilterMenu(): Promise<void> {
    // The menu receives the filter in use and its answer is stored as it comes, so choose has to
    // resolve to a filter even when nothing new is picked.
    this.currentTaskFilter.set(await this.taskFilterMenu.choose(this.currentTaskFilter()));
  }

  protected createNewTask(): void {
    this.actionItemSelected.emit(EquipmentDetailsMoreOptionsEnum.createNewTask);
  }
}
