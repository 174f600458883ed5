import { Component, computed, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { Configuration } from '../../store/configuration';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes a line of text. */
@Component({
  selector: 'app-text-answer',
  imports: [AnswerFrameComponent],
  templateUrl: './text-answer.component.html',
  styleUrl: '../../ui/form-field.scss',
})
export class TextAnswerComponent extends AnswerCommonComponent {
  protected readonly type: 'text' | 'email' = 'text';
  protected readonly maxLength: number | null = 200;
  protected readonly autocapitalize = this.field.answerType === Configuration.URL_ANSWER_TYPE ? 'off' : 'on';
  protected readonly placeholder = this.field.question.prompt ?? '';
  protected readonly text = signal(String(this.field.fieldData ?? ''));
  protected readonly isValid = computed(() => !!this.text());
  private readonly control = viewChild.required<ElementRef<HTMLInputElement | HTMLTextAreaElement>>('control');

  constructor() {
    super();
    // not earlier: the keyboard would push the popup about while it opens
    const focus = () => this.control().nativeElement.focus();
    inject(IonModalToken).addEventListener('didPresent', focus, { once: true });
  }

  protected enter(text: string): void {
    this.text.set(text);
    this.hasChanged.set(true);
  }

  /** An emptied field keeps the old text. */
  protected update(): void {
    this.save(this.text() ? this.text().trim() : String(this.field.fieldData ?? ''));
  }
}
