import {
  Component,
  inject,
  Injector,
  input,
  type OnInit,
  outputBinding,
  type Type,
  viewChild,
  ViewContainerRef,
} from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { MAKE_WAY } from '../../services/overlays';
import { UnsavedChanges } from '../../ui/unsaved-changes';
import type { AnswerEditResult } from '../engine/fill-answer';
import { AnswerAdditions } from './answer-additions';
import type { AnswerCommonComponent } from './answer-common.component';
import { EDITED_FIELD, type EditedField } from './edited-field';
import { UnavailableAnswerComponent } from './unavailable-answer.component';

/** The popup around the editors. Saves nothing: it closes with the new value, or with nothing. */
@Component({
  selector: 'page-edit-field',
  imports: [UnavailableAnswerComponent],
  template: `
    <ng-container #place />
    @if (!editor()) {
      <app-unavailable-answer [answerType]="field().answerType" (closeQuestion)="ownModal.dismiss()" />
    }
  `,
})
export class EditFieldPage implements OnInit {
  protected readonly ownModal = inject(IonModalToken);
  private readonly injector = inject(Injector);
  private readonly unsavedChanges = inject(UnsavedChanges);

  readonly editor = input.required<Type<AnswerCommonComponent> | null>();
  readonly field = input.required<EditedField>();

  private readonly place = viewChild.required('place', { read: ViewContainerRef });

  ngOnInit(): void {
    const editor = this.editor();
    if (!editor) return;
    const injector = Injector.create({
      providers: [
        { provide: EDITED_FIELD, useValue: this.field() },
        { provide: AnswerAdditions, deps: [] },
      ],
      parent: this.injector,
    });
    const { instance } = this.place().createComponent(editor, {
      injector,
      bindings: [
        outputBinding<AnswerEditResult | undefined>(
          'answerValueChangeEvent',
          result => void this.ownModal.dismiss(result),
        ),
      ],
    });
    // whoever closes an editor gives up its value, but not what they have written, measured or photographed; whoever
    // looks at a message gives up neither
    this.ownModal.canDismiss = async (result, role) =>
      !!result ||
      this.field().readOnly ||
      !(role === MAKE_WAY ? injector.get(AnswerAdditions).hasChanged() : instance.hasNew()) ||
      this.unsavedChanges.mayBeLost('This has not been saved yet. Are you sure you want to leave?');
  }
}
