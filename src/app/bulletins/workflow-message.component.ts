import { Component, computed, inject, input, output } from '@angular/core';
import { AppStore } from '../store/app-store';
import { FormIconComponent } from '../ui/form-icon.component';
import { RowIconComponent } from '../ui/row-icon.component';
import { workflowIcon, workflowLines } from '../workflow/workflow-message';
import { type Bulletin, BulletinItemType } from './bulletin';

/** What an approval workflow asks for or announces, among the messages. */
@Component({
  selector: 'app-workflow-message',
  imports: [FormIconComponent, RowIconComponent],
  template: `
    <button type="button" (click)="itemClicked.emit(bulletin())">
      <span class="icon"><app-form-icon [icon]="icon()" /></span>
      <span class="text">
        @let lines = workflowLines(bulletin().message);
        <small>{{ lines[0] }}</small>
        @if (isApproval()) {
          <strong>{{ lines[2] }}</strong>
          <span>{{ lines[1] }}</span>
        } @else {
          <strong>{{ lines[1] }}</strong>
        }
      </span>
      <row-icon class="end" name="chevron_right" />
    </button>
  `,
  styleUrl: './message-row.scss',
  styles: `
    .icon {
      display: grid;
      flex: none;
      place-items: center;
      width: 48px;
      height: 48px;
      border-radius: 12px;
      background: color-mix(in srgb, var(--ion-text-color) 8%, var(--app-surface));
      font-size: 1.5rem;
    }
  `,
})
export class WorkflowMessageComponent {
  private readonly categories = inject(AppStore).selectSignal(state => state.formState.formCategoryList);

  readonly bulletin = input.required<Bulletin>();
  readonly itemClicked = output<Bulletin>();

  protected readonly workflowLines = workflowLines;
  protected readonly isApproval = computed(() => {
    const { itemType } = this.bulletin();
    return itemType === BulletinItemType.APPROVAL_TASK || itemType === BulletinItemType.APPROVAL_UPDATE;
  });
  protected readonly icon = computed(() => workflowIcon(this.bulletin(), this.categories()));
}
