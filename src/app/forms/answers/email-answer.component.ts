import { Component, computed } from '@angular/core';
import { AnswerFrameComponent } from './answer-frame.component';
import { TextAnswerComponent } from './text-answer.component';

/** Lenient, since an address that exists must never be refused. */
const ADDRESS = /^[a-zA-Z0-9._%'+-\\]+@[a-zA-Z0-9.-]+.[a-zA-Z0-9]{2,26}$/;

/** Takes an e-mail address. */
@Component({
  selector: 'app-email-answer',
  imports: [AnswerFrameComponent],
  templateUrl: './text-answer.component.html',
  styleUrl: '../../ui/form-field.scss',
})
export class EmailAnswerComponent extends TextAnswerComponent {
  protected override readonly type = 'email';
  protected override readonly maxLength = null;
  protected override readonly placeholder = '';
  protected override readonly isValid = computed(() => this.text().length >= 5 && ADDRESS.test(this.text()));

  protected override update(): void {
    if (this.text()) this.save(this.text().trim());
  }
}
