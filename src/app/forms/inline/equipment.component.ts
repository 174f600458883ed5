import { Component, computed, inject } from '@angular/core';
import { EquipmentActions } from '../../equipment/equipment-actions';
import { AppStore } from '../../store/app-store';
import { MissingPartComponent } from '../../ui/missing-part.component';
import { RowIconComponent } from '../../ui/row-icon.component';
import { isOutOfService, isSensorDriven } from '../engine/form-logic';
import { CardFrameComponent, hasDisplayValue } from './card-frame.component';
import { EmptyAnswerComponent } from './empty-answer.component';
import { InlineCard } from './inline-card';

/** Shows the reading of one item of equipment. */
@Component({
  selector: 'app-equipment',
  imports: [CardFrameComponent, EmptyAnswerComponent, MissingPartComponent, RowIconComponent],
  template: `
    @if (questionAndAnswer().equipment) {
      <app-card-frame
        [row]="questionAndAnswer()"
        [active]="active()"
        [highlight]="isOutOfRange()"
        [questionText]="displayQuestionText()"
      >
        @if (isAnswered()) {
          <span class="number" [class.out]="isOutOfRange()">
            @if (isOutOfRange()) {
              <row-icon name="warning" role="img" aria-hidden="false" aria-label="Out of range" />
            }
            {{ questionAndAnswer().answer?.displayValue }}
            <small>{{ questionAndAnswer().answer?.unitSymbol }}</small>
          </span>
        } @else {
          <app-empty-answer [row]="questionAndAnswer()" />
        }
      </app-card-frame>
    } @else if (questionAndAnswer().awaitsEquipment) {
      <missing-part text="This equipment has yet to be loaded" [isLoading]="isLoading()" (retry)="load()" />
    } @else {
      <p class="nothing">
        You don't have any equipment set up in this
        {{ questionAndAnswer().isSequenceQuestion ? 'sequence' : 'category' }}.
      </p>
    }
  `,
  styles: `
    .number {
      display: flex;
      flex: 1;
      align-items: baseline;
      gap: 8px;
      font-size: 1.625rem;
      font-weight: 650;
      letter-spacing: -0.01em;
      font-variant-numeric: tabular-nums;
    }
    small {
      color: var(--app-muted);
      font-size: 1.125rem;
      font-weight: 500;
    }
    .out,
    .out small {
      color: var(--app-mandatory);
    }
    row-icon {
      align-self: center;
      font-size: 1.5rem;
    }
    missing-part {
      margin: 0 16px;
    }
    .nothing {
      display: grid;
      box-sizing: border-box;
      height: calc(120px * var(--zoom-scale, 1));
      margin: 0 16px;
      padding: 0 16px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
      color: var(--app-muted);
      place-items: center;
      text-align: center;
    }
  `,
})
export class EquipmentComponent extends InlineCard {
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly store = inject(AppStore);

  protected readonly isLoading = this.store.selectSignal(
    ({ equipmentState }) => !equipmentState.equipment && !equipmentState.isEquipmentMissing,
  );
  protected readonly isAnswered = computed(() => hasDisplayValue(this.questionAndAnswer()));
  protected readonly displayQuestionText = computed(() => {
    const { equipment, isSequenceQuestion, questionText } = this.questionAndAnswer();
    if (!equipment) return questionText;
    if (isOutOfService(equipment)) return `${equipment.name}  (Out of Service)  - ${questionText}`;
    if (isSequenceQuestion && isSensorDriven(equipment)) {
      return `${equipment.name}  (sensor: ${equipment.sensorId})  - ${questionText}`;
    }
    return `${equipment.name} - ${questionText}`;
  });
  protected readonly isOutOfRange = computed(() => {
    const { answer, equipment } = this.questionAndAnswer();
    const reading = answer?.answerNumeric;
    const { lowerWarning, upperWarning } = equipment?.entityLimit ?? {};
    if (typeof reading !== 'number') return false;
    return reading < (lowerWarning ?? -Infinity) || reading > (upperWarning ?? Infinity);
  });

  protected load(): void {
    const organisationId = this.store.getState().organisationState?.organisationId ?? -1;
    this.equipmentActions.loadEquipmentList(organisationId, true);
    if (this.questionAndAnswer().isSequenceQuestion) this.equipmentActions.loadEquipmentSequenceList();
  }
}
