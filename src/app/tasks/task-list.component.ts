import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import { Component, computed, type ElementRef, inject, input, output, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { skip } from 'rxjs';
import { NoRowsComponent } from '../ui/no-rows.component';
import { readZoomScale } from '../ui/zoom-scale';
import { OpenTask } from './open-task';
import { TaskFilterMenu } from './task-filter-menu';
import { applyTaskFilters, type ListedTask, TaskFilterEnum } from './task-list';
import { TaskRowComponent } from './task-row.component';

/** Tasks that a search and a filter narrow down; a tap opens one. What it holds stands where there are none. */
@Component({
  selector: 'app-task-list',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonIcon,
    NoRowsComponent,
    TaskRowComponent,
  ],
  template: `
    <header>
      <ion-icon src="assets/icon/mdi/task.svg" aria-hidden="true" />
      <h2>Tasks</h2>
      <button type="button" aria-label="Filter by priority" (click)="presentFilterMenu()">
        <ion-icon src="assets/icon/mdi/filter_list.svg" aria-hidden="true" />
      </button>
    </header>

    <div #entries class="entries ion-content-scroll-host" cdkVirtualScrollingElement>
      @if (filteredTasksList().length) {
        <cdk-virtual-scroll-viewport
          appendOnly
          [itemSize]="taskItemSize"
          [minBufferPx]="10 * taskItemSize"
          [maxBufferPx]="15 * taskItemSize"
        >
          <div
            *cdkVirtualFor="let entry of filteredTasksList(); trackBy: trackByTaskId; templateCacheSize: 20"
            class="slot"
            [style.height.px]="taskItemSize"
          >
            <app-task-row showLinkingDetails [entry]="entry" (taskSelected)="onTaskSelected($event)" />
          </div>
        </cdk-virtual-scroll-viewport>
      } @else {
        <no-rows
          icon="task"
          heading="All tasks completed"
          text="There are no tasks right now."
          [isKnown]="!!tasks()"
          [isLoading]="isLoading()"
          (retry)="retry.emit()"
        >
          <ng-content />
        </no-rows>
      }
    </div>
  `,
  styleUrl: '../ui/browser-list.scss',
  styles: `
    .slot {
      box-sizing: border-box;
      max-width: var(--app-column);
      margin: 0 auto;
      padding: 0 16px 8px;
      /* all rows that were seen stay */
      contain: strict;
      content-visibility: auto;
    }
  `,
})
export class TaskListComponent {
  private readonly openTask = inject(OpenTask);
  private readonly taskFilterMenu = inject(TaskFilterMenu);

  /** Null until known. */
  readonly tasks = input.required<ListedTask[] | null>();
  readonly searchTerm = input('');
  readonly isLoading = input(false);
  readonly retry = output();

  private readonly currentTaskFilter = signal<TaskFilterEnum>(TaskFilterEnum.ALL_PRIORITIES);
  protected readonly filteredTasksList = computed(() =>
    applyTaskFilters(this.tasks() ?? [], this.currentTaskFilter(), this.searchTerm()),
  );
  /** Grows with the system's text. */
  protected readonly taskItemSize = 106 * readZoomScale();
  private readonly entries = viewChild.required<ElementRef<HTMLElement>>('entries');

  constructor() {
    // a new list is at its top: to scroll there would lay out the page once more while it opens
    toObservable(computed(() => `${this.currentTaskFilter()} ${this.searchTerm()}`))
      .pipe(skip(1), takeUntilDestroyed())
      .subscribe(() => this.scrollToTop());
  }

  protected readonly trackByTaskId = (_: number, { task }: ListedTask) => task.bulletinId;
  protected readonly onTaskSelected = this.openTask.viewTaskDetails.bind(this.openTask);

  scrollToTop(): void {
    this.entries().nativeElement.scrollTop = 0;
  }

  protected async presentFilterMenu(): Promise<void> {
    this.currentTaskFilter.set(await this.taskFilterMenu.choose(this.currentTaskFilter()));
  }
}
