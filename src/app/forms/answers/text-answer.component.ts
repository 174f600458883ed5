import { Component, computed, type ElementRef, inject, linkedSignal, viewChild } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonContent } from '@ionic/angular/ion-content';
import { AnswerCommonComponent } from './answer-common.component';
import { CommonAnswerFooterComponent } from './common-answer-footer.component';
import { CommonAnswerHeaderComponent } from './common-answer-header.component';

/** Takes a line of text. */
@Component({
  selector: 'app-text-answer',
  imports: [CommonAnswerFooterComponent, CommonAnswerHeaderComponent, IonContent],
  templateUrl: './text-answer.component.html',
  styleUrls: ['../../ui/form-field.scss', './answer-field.scss'],
})
export class TextAnswerComponent extends AnswerCommonComponent {
  protected readonly type: 'text' | 'email' = 'text';
  protected readonly maxLength: number | null = 200;
  protected readonly text = linkedSignal(() => this.fieldData() ?? '');
  protected readonly isValid = computed(() => !!this.text());
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  constructor() {
    super();
    // not earlier: the keyboard would push the popup about while it opens
    const focus = () => this.field().nativeElement.focus();
    inject(IonModalToken).addEventListener('didPresent', focus, { once: true });
  }

  protected enter(text: string): void {
    this.text.set(text);
    this.hasChanged.set(true);
  }

  /** An emptied field keeps the old text. */
  protected update(): void {
    this.save(this.text() ? this.text().trim() : (this.fieldData() ?? ''));
  }
}
