import { Component, computed, inject, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRange } from '@ionic/angular/ion-range';
import { PinPadComponent } from '../../people/pin-pad.component';
import { PinModeEnum } from '../../people/staff-model';
import { MenuSheet } from '../../ui/menu-sheet';
import type { AnswerHistoryEntry } from '../engine/form';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { ThresholdSheetComponent } from './threshold-sheet.component';
import { ThresholdCheck } from './thresholds';
import { addDigit, deleteDigit, toggleSign } from './typed-number';

/** Takes a number with its unit, typed on large keys or set with a slider. */
@Component({
  selector: 'app-numeric-answer',
  imports: [AnswerFrameComponent, IonIcon, IonRange, PinPadComponent, ThresholdSheetComponent],
  templateUrl: './numeric-answer.component.html',
  styleUrl: './numeric-answer.component.scss',
  host: { '(document:keydown)': 'onKeyboard($event)' },
})
export class NumericAnswerComponent extends AnswerCommonComponent {
  private readonly menuSheet = inject(MenuSheet);
  private readonly popup = inject(IonModalToken);

  protected readonly pinMode = PinModeEnum.numeric;
  protected readonly limits = this.field.question;
  protected readonly thresholds = new ThresholdCheck(this.limits, this.field.notes, [
    Number(this.field.fieldData ?? NaN),
  ]);
  protected readonly isTyped = !this.limits.showAsSlider && !this.field.readOnly;
  private readonly precision = this.limits.precision ?? 1;
  protected readonly hasRange = isSet(this.limits.lowerLimit) && isSet(this.limits.upperLimit);

  /** As it is shown, with the decimals typed so far. */
  protected readonly text = signal(this.storedText());
  protected readonly number = computed(() => Number(this.text()));
  protected readonly unit = signal(this.storedUnit());
  /** What was stored before the limits changed may stay as it is. */
  private readonly isEntered = signal(false);
  protected readonly isOutOfRange = computed(() => {
    const { lowerLimit, upperLimit } = this.limits;
    const isInRange = this.number() >= Number(lowerLimit) && this.number() <= Number(upperLimit);
    return this.isEntered() && this.hasRange && !isInRange;
  });

  protected addDigit(digit: string): void {
    this.enter(addDigit(this.text(), digit, this.precision));
  }

  protected deleteDigit(): void {
    this.enter(deleteDigit(this.text(), this.precision));
  }

  protected toggleSign(): void {
    this.enter(toggleSign(this.text()));
  }

  protected slide(value: unknown): void {
    this.enter(String(value));
  }

  protected async chooseUnit(): Promise<void> {
    const items = this.field.unitValues.map(unit => ({
      label: unit.unitSymbol,
      subtextLabel: unit.unitName,
      selected: unit === this.unit(),
      unit,
    }));
    const chosen = await this.menuSheet.choose('Choose unit', items);
    if (!chosen) return;
    this.unit.set(chosen.unit);
    // nothing may have been entered yet
    if (this.number()) this.enter(this.text());
  }

  /** Keys that are pressed in a page over this one are meant for that. */
  protected onKeyboard({ altKey, ctrlKey, key, metaKey, target }: KeyboardEvent): void {
    const isHere = target === document.body || this.popup.contains(target as Node);
    if (!isHere || altKey || ctrlKey || metaKey || !this.isTyped) return;
    if (/^\d$/.test(key)) this.addDigit(key);
    else if (key === 'Backspace') this.deleteDigit();
    else if (key === '-') this.toggleSign();
  }

  protected readonly oldValue = ({ oldNumeric }: AnswerHistoryEntry) =>
    `${oldNumeric ?? ''}${this.field.unitSymbol ?? ''}`;

  protected update(): void {
    if (this.thresholds.holdsBack([this.number()])) return;
    const { unitName, unitSymbol } = this.unit() ?? { unitName: '', unitSymbol: '' };
    this.save(this.number(), { unitName, unitSymbol });
  }

  private enter(text: string): void {
    if (this.thresholds.isOpen()) return;
    this.text.set(text);
    this.isEntered.set(true);
    this.hasChanged.set(true);
  }

  private storedText(): string {
    const stored = Number(this.field.fieldData ?? 0);
    if (stored) return String(stored);
    if (!this.limits.showAsSlider) return (0).toFixed(this.precision);
    // a freezer's slider ends below zero
    return String(Math.min(Math.max(0, this.limits.lowerLimit ?? 0), this.limits.upperLimit ?? Infinity));
  }

  private storedUnit() {
    const { unitSymbol, unitValues } = this.field;
    return unitSymbol ? unitValues.find(unit => unit.unitSymbol === unitSymbol) : unitValues.at(0);
  }
}

const isSet = (limit: number | null | undefined) => limit !== null && limit !== undefined;
