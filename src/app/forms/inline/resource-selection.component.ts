import { Component, computed, inject, input } from '@angular/core';
import type { Resource } from '../../library/resource';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { findBy } from '../../store/find-by';
import { OpenResource } from '../../library/open-resource';
import { RowIconComponent } from '../../ui/row-icon.component';
import { WorkflowChildDetailsStates } from '../../workflow/workflow-container';
import { CardFrameComponent } from './card-frame.component';
import { EmptyAnswerComponent } from './empty-answer.component';
import { InlineCard } from './inline-card';

const findResource = findBy<Resource, 'resourceId'>('resourceId');

/** Shows the resource that belongs to a question, and opens it; reading a preset one answers the question. */
@Component({
  selector: 'app-resource-selection',
  imports: [CardFrameComponent, EmptyAnswerComponent, RowIconComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()">
      @if (resourceId() && !isFolder()) {
        <button type="button" class="outlined" aria-label="View" (click)="openAttachment($event)">
          <row-icon name="visibility" />
        </button>
        <span class="name">{{ resource()?.name ?? (resourceList() ? 'Unavailable' : '') }}</span>
      } @else {
        <app-empty-answer [row]="questionAndAnswer()" />
      }
    </app-card-frame>
  `,
  styleUrl: './outlined-button.scss',
  styles: `
    .name {
      display: -webkit-box;
      flex: 1;
      overflow: hidden;
      line-height: 1.25;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class ResourceSelectionComponent extends InlineCard {
  private readonly openResource = inject(OpenResource);
  private readonly store = inject(AppStore);

  /** Attached to the question by whoever designed the form. */
  readonly preSelectedResource = input(false);

  protected readonly resourceList = this.store.selectSignal(state => state.resourceState.resourceList);
  protected readonly resourceId = computed(
    () => this.number() ?? (this.preSelectedResource() ? this.questionAndAnswer().resourceId : null),
  );
  protected readonly resource = computed(() => findResource(this.resourceList(), this.resourceId() ?? 0));
  protected readonly isFolder = computed(
    () => this.resource()?.resourceTypeId === Configuration.FOLDER_RESOURCE_TYPE_ID,
  );

  protected async openAttachment(tap: Event): Promise<void> {
    tap.stopPropagation();
    const announce = this.announcer();
    const answered = this.number();
    const isAnswer = this.preSelectedResource() && this.takesAnswer();
    const opened = await this.openResource.open(this.resource());
    if (isAnswer && opened && opened.resourceId !== answered) announce({ value: opened, attachments: [] });
  }

  /** What was signed as complete says who has read it: whoever looks at it later leaves that alone. */
  private takesAnswer(): boolean {
    const { formState, workflowContainerState } = this.store.getState();
    const { formInstanceId, isComplete } = formState.selectedFormAndInstance ?? {};
    if (!isComplete || (this.questionAndAnswer().isMandatory && !this.number())) return true;
    const children = workflowContainerState.workflowContainers?.flatMap(({ childDetails }) => childDetails);
    return !!children?.some(
      child => child.formInstanceId === formInstanceId && child.status === WorkflowChildDetailsStates.DECLINED,
    );
  }
}
