import { Component, computed, input } from '@angular/core';
import { Configuration } from '../../store/configuration';
import { RowIconComponent } from '../../ui/row-icon.component';
import type { QuestionAndAnswer } from '../engine/form';

/** What a tap on an unanswered question opens; all others take a text. */
const EDITORS: Record<string, string> = {
  [Configuration.NUMERIC_ANSWER_TYPE]: 'dialpad',
  [Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE]: 'dialpad',
  [Configuration.DATE_ANSWER_TYPE]: 'calendar_month',
  [Configuration.DATE_TIME_ANSWER_TYPE]: 'calendar_clock',
  [Configuration.TIME_ANSWER_TYPE]: 'schedule',
  [Configuration.SIGNATURE_ANSWER_TYPE]: 'brush',
  [Configuration.ADD_IMAGE_ANSWER_TYPE]: 'image',
  [Configuration.STAR_RATING_ANSWER_TYPE]: 'star',
  [Configuration.QR_CODE_ANSWER_TYPE]: 'barcode_scanner',
  [Configuration.BARCODE_CODE_ANSWER_TYPE]: 'barcode_scanner',
  [Configuration.BLUETOOTH_TEMP_ANSWER_TYPE]: 'thermostat',
  [Configuration.TEMP_PROFILE_ANSWER_TYPE]: 'thermostat',
  [Configuration.LINK_TO_COMPLETED_FORM_ANSWER_TYPE]: 'link',
};
const OFFERS_CHOICES = /select|choice|yes|ok|^sr$/i;

/** Stands in the place of an answer until one is given: the question's hint, after a sign of how to answer. */
@Component({
  selector: 'app-empty-answer',
  imports: [RowIconComponent],
  template: `
    <row-icon [name]="icon()" />
    <span>{{ row().prompt }}</span>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      align-items: center;
      gap: 10px;
      min-width: 0;
      color: var(--app-muted);
      font-size: 0.9375rem;
      line-height: 1.25;
    }
    row-icon {
      flex: none;
      font-size: 1.375rem;
      opacity: 0.7;
    }
    /* a button beside it says more */
    :host-context(app-given-answer:not(:only-child)) row-icon {
      display: none;
    }
    span {
      display: -webkit-box;
      overflow: hidden;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class EmptyAnswerComponent {
  readonly row = input.required<QuestionAndAnswer>();

  protected readonly icon = computed(() => {
    const { answerType } = this.row();
    return EDITORS[answerType] ?? (OFFERS_CHOICES.test(answerType) ? 'format_list_bulleted' : 'edit');
  });
}
