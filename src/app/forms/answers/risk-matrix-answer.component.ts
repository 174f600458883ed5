import { Component, computed, signal } from '@angular/core';
import { hazardConsequenceRatings, hazardLikelihoodRatings } from '../../work/hazard';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

const RATINGS = [1, 2, 3, 4, 5];

/** Takes how bad a hazard would be and how likely it is, and shows what risk that makes. */
@Component({
  selector: 'app-risk-matrix-answer',
  imports: [AnswerFrameComponent],
  templateUrl: './risk-matrix-answer.component.html',
  styleUrl: './risk-matrix-answer.component.scss',
})
export class RiskMatrixAnswerComponent extends AnswerCommonComponent {
  protected readonly ratings = RATINGS;
  private readonly stored = String(this.field.fieldData ?? '')
    .split('|')
    .map(Number);
  protected readonly hazardSeverity = signal(this.stored[0] || 0);
  protected readonly hazardLikelihood = signal(this.stored[1] || 0);
  protected readonly scales = [
    {
      name: 'Hazard Consequence Rating',
      rating: this.hazardSeverity,
      labels: hazardConsequenceRatings,
    },
    {
      name: 'Likelihood',
      rating: this.hazardLikelihood,
      labels: hazardLikelihoodRatings,
    },
  ];
  /** 0 until both are rated. */
  protected readonly riskScore = computed(() => this.hazardSeverity() * this.hazardLikelihood());
  protected readonly bandOf = bandOf;

  protected update(): void {
    this.save(`${this.hazardSeverity()}|${this.hazardLikelihood()}`);
  }
}

function bandOf(score: number): 'Low' | 'Medium' | 'High' {
  if (score < 6) return 'Low';
  return score < 15 ? 'Medium' : 'High';
}
