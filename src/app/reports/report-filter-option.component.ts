/*
 * Asks for a filter in a modal and hands it back with the dismissal; nothing is written to the
 * report here. The answer type decides between one select for a choice and two for a date. Each
 * select carries the signal it writes to, so the template treats them alike. Apply dismisses with
 * what was chosen, while closing from the head dismisses without data.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { answerTypeOf } from '../forms/engine/answer-types';
import { ModalHeadComponent } from '../ui/modal-head.component';
import type { ReportFilter } from './form-report';

type Condition = ReportFilter['condition'];
/**
 * The value of a filter is optional; undefined is taken out, so that the list below holds real
 * options only.
 */
type Value = NonNullable<ReportFilter['value']>;

/**
 * These two need no day to compare with, so no second select goes with them.
 */
const choiceConditions: Condition[] = [
  { label: 'Set', value: 'set' },
  { label: 'Not Set', value: 'notSet' },
];
const dateConditions: Condition[] = [
  { label: 'Equals', value: 'equals' },
  { label: 'Greater than', value: 'greater' },
  { label: 'Greater than or Equal', value: 'greaterOrEqual' },
  { label: 'Less than', value: 'less' },
];
/**
 * The filter keeps the word and not a date.
 */
const days: Value[] = [
  { label: 'Yesterday', value: 'yesterday' },
  { label: 'Today', value: 'today' },
  { label: 'Tomorrow', value: 'tomorrow' },
];

/** Chooses which answers a report shows. Closed without Apply, it leaves the question without a filter. */
@Component({
  selector: 'app-report-filter-option',
  imports: [IonButton, IonFooter, IonSelect, IonSelectOption, IonToolbar, ModalHeadComponent],
  template: `
    <app-modal-head heading="Filter" (closed)="ownModal.dismiss()" />
    <main>
      @for (select of selects(); track select.label) {
        <ion-select
          class="boxed"
          interface="alert"
          okText="Ok"
          cancelText="Cancel"
          toggleIcon="assets/icon/mdi/keyboard_arrow_down.svg"
          [label]="select.label"
          [interfaceOptions]="{ header: select.label }"
          (ionChange)="select.chosen.set($event.detail.value)"
        >
          @for (option of select.options; track option.value) {
            <ion-select-option [value]="option">{{ option.label }}</ion-select-option>
          }
        </ion-select>
      }
      <p>Close without Apply to show all answers.</p>
    </main>
    <ion-footer>
      <ion-toolbar><ion-button expand="block" (click)="save()">Apply</ion-button></ion-toolbar>
    </ion-footer>
  `,
  styles: `
    main {
      display: grid;
      flex: 1;
      align-content: start;
      gap: 12px;
      padding: 16px;
    }
    p {
      margin: 0;
      color: var(--app-muted);
      font-size: 0.875rem;
    }
  `,
})
export class ReportFilterOptionComponent {
  /**
   * The template dismisses through it, too, so it cannot be private.
   */
  protected readonly ownModal = inject(IonModalToken);

  readonly answerType = input.required<string>();

  private readonly condition = signal<Condition | undefined>(undefined);
  private readonly value = signal<Value | undefined>(undefined);
  /**
   * Whatever is not a choice is filtered as a date, the answer date included. The signals are
   * passed on without being read, so choosing an option does not build the selects anew.
   */
  protected readonly selects = computed(() =>
    answerTypeOf(this.answerType()).filter === 'choice'
      ? [{ label: 'Condition', options: choiceConditions, chosen: this.condition }]
      : [
          { label: 'Condition', options: dateConditions, chosen: this.condition },
          { label: 'Value', options: days, chosen: this.value },
        ],
  );

  /**
   * With no condition chosen, the page that opened the modal takes this as no filter, even if a
   * day was picked.
   */
  protected save(): void {
    void this.ownModal.dismiss({ value: this.value(), condition: this.condition() });
  }
}
