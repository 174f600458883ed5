import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { CommonAnswerPhotoGridComponent } from '../forms/answers/common-answer-photo-grid.component';
import { setupAttachment } from '../forms/engine/answer-files';
import {
  calendarDate,
  type Hazard,
  hazardConsequenceRatings,
  HazardDuration,
  hazardLikelihoodRatings,
  isStandardPpe,
  splitNames,
} from './hazard';
import { PpeIconComponent } from './ppe-icon.component';
import { RiskLevelComponent } from './risk-level.component';

/** A hazard with all that people on the site must know about it; a tap anywhere opens it. */
@Component({
  selector: 'app-hazard-card',
  imports: [CommonAnswerPhotoGridComponent, IonIcon, PpeIconComponent, RiskLevelComponent],
  templateUrl: './hazard-card.component.html',
  styleUrl: './hazard-card.component.scss',
})
export class HazardCardComponent {
  readonly hazard = input.required<Hazard>();
  readonly now = input.required<number>();
  readonly isAcknowledged = input.required<boolean>();
  readonly opened = output();

  protected readonly until = computed(() => {
    const { unitSymbol, upperWarning } = this.hazard();
    return unitSymbol === HazardDuration.LiveUntil && upperWarning ? calendarDate(upperWarning, this.now()) : null;
  });
  protected readonly categories = computed(() => splitNames(this.hazard().correctAnswer));
  protected readonly controlMeasures = computed(() => splitNames(this.hazard().notes).join(', '));
  protected readonly ratings = computed(() => {
    const { answerNumeric, lowerWarning } = this.hazard();
    return [
      { name: 'Hazard Consequence', rating: lowerWarning, labels: hazardConsequenceRatings },
      { name: 'Likelihood', rating: answerNumeric, labels: hazardLikelihoodRatings },
    ].flatMap(({ name, rating, labels }) => (rating ? { name, rating, label: labels[rating - 1] } : []));
  });
  private readonly ppe = computed(() => splitNames(this.hazard().unitName));
  protected readonly standardPpe = computed(() => this.ppe().filter(isStandardPpe));
  protected readonly customPpe = computed(() => this.ppe().filter(name => !isStandardPpe(name)));
  protected readonly photos = computed(() => {
    const { attachments, tempAttachments } = this.hazard();
    return setupAttachment([...(attachments ?? []), ...(tempAttachments ?? [])]);
  });
}
