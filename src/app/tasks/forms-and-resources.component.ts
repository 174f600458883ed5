import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Form } from '../forms/engine/form';
import type { Resource } from '../library/resource';
import { ResourceModals } from '../library/resource-modals';
import { Modals } from '../services/modals';
import { AppStore } from '../store/app-store';
import { MenuSheet } from '../ui/menu-sheet';
import { findByResourceId } from './open-task-work';
import type { Task } from './task';
import { change, type TaskForm } from './task-form';
import { TaskFormResourceComponent } from './task-form-resource.component';

const NOTHING = { opensFormId: null, opensInitialFormId: null, opensResourceId: null };

/** The form or the resource that has to be completed as part of a task; never both. */
@Component({
  selector: 'app-forms-and-resources',
  imports: [IonButton, IonIcon, TaskFormResourceComponent],
  template: `
    <p>Select an optional form or resource that needs to be completed as part of this task.</p>
    @if (shown().opensFormId || shown().opensResourceId) {
      <app-task-form-resource [task]="shown()" [selectionMode]="true" (remove)="link(NOTHING)" />
    } @else if (!shown().completedFormInstanceId) {
      <ion-button expand="block" fill="outline" (click)="choose()">
        <ion-icon slot="start" src="assets/icon/mdi/add.svg" aria-hidden="true" />
        Attach a form or resource
      </ion-button>
    }
  `,
  styles: `
    p {
      margin: 0 0 12px;
      color: var(--app-muted);
      line-height: 1.4;
    }
    ion-button {
      margin: 0;
    }
  `,
})
export class FormsAndResourcesComponent implements OnInit {
  private readonly menuSheet = inject(MenuSheet);
  private readonly modals = inject(Modals);
  private readonly resourceModals = inject(ResourceModals);
  private readonly store = inject(AppStore);

  readonly formGroup = input.required<TaskForm['controls']['formsAndResources']>();
  /** With what has been completed so far. */
  readonly task = input<Task | null>();

  protected readonly NOTHING = NOTHING;
  private readonly links = signal<Task>({});
  protected readonly shown = computed(() => ({ ...this.task(), ...this.links() }));

  ngOnInit(): void {
    const { formState, resourceState } = this.store.getState();
    const { opensFormId, opensInitialFormId, opensResourceId } = this.formGroup().getRawValue();
    const form = formState.availableForms?.find(
      ({ formId, initialFormId }) =>
        formId === opensFormId || (opensInitialFormId && initialFormId === opensInitialFormId),
    );
    this.links.set({
      ...{ opensFormId, opensInitialFormId, opensResourceId },
      opensFormName: this.task()?.opensFormName ?? form?.name,
      opensResourceName:
        this.task()?.opensResourceName ?? findByResourceId(resourceState.resourceList, opensResourceId ?? 0)?.name,
    });
  }

  protected async choose(): Promise<void> {
    const source = await this.menuSheet.choose('Attach from', [
      { label: 'Form Library', icon: 'assets/icon/mdi/list_alt.svg', choose: () => this.selectForm() },
      { label: 'Resource Library', icon: 'assets/icon/mdi/library_books.svg', choose: () => this.selectResource() },
    ]);
    await source?.choose();
  }

  protected link(links: typeof NOTHING | Task): void {
    const { opensFormId, opensInitialFormId, opensResourceId } = this.formGroup().controls;
    change(opensFormId, links.opensFormId ?? null);
    change(opensInitialFormId, links.opensInitialFormId ?? null);
    change(opensResourceId, links.opensResourceId ?? null);
    this.links.set(links);
  }

  private async selectForm(): Promise<void> {
    const load = async () => (await import('../ui/item-select-list.component')).ItemSelectListComponent;
    const props = { type: 'adhocForms', title: 'Form Library' };
    const { data: form } = await this.modals.open<Form>('Form Library', load, props);
    if (!form) return;
    const { formId, initialFormId, name } = form;
    this.link({ ...NOTHING, opensFormId: formId, opensInitialFormId: initialFormId, opensFormName: name });
  }

  private async selectResource(): Promise<void> {
    const resource: Resource | undefined = await this.resourceModals.pickResource();
    if (resource) {
      this.link({ ...NOTHING, opensResourceId: resource.resourceId, opensResourceName: resource.name });
    }
  }
}
