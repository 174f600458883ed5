import type { Answer, FormInstance } from '../forms/engine/form';

/** The hazards of a site: the site's instance of the hazard board form. */
export interface HazardBoard extends FormInstance {
  answers?: Hazard[] | null;
  /** Of the hazards that the signed-in user has confirmed, joined by commas. */
  acknowledgedAnswerIds?: string | null;
  /** Kept by the app: live hazards that the user has not confirmed. */
  unacknowledgedHazardCount?: number;
}

/**
 * One hazard, an answer to the board's only question. `answerText` describes it, `lowerWarning` rates the consequence
 * and `answerNumeric` the likelihood from 1 to 5; `correctAnswer` holds its categories, `notes` the control measures
 * and `unitName` the protective equipment, each a list of names joined by "|".
 */
export interface Hazard extends Answer {
  unitSymbol?: HazardDuration | null;
  lowerWarning?: number | null;
  /** Until when a "LiveUntil" hazard is live, in epoch milliseconds. */
  upperWarning?: number | null;
  whenCreated?: number | null;

  // the joined names taken apart for the screen; removed before a save
  categories?: string[];
  controlMeasures?: string[];
  standardPPE?: PpeChoice[];
  customPPE?: PpeChoice[];
  hazardAcknowledged?: boolean;
}

/** A piece of protective equipment; the standard ones have a picture. */
export interface PpeChoice {
  name: string;
  path?: string;
  selected: boolean;
}

export const HazardDuration = {
  Draft: 'Draft',
  LiveUntil: 'LiveUntil',
  Ongoing: 'Ongoing',
  NotLive: 'NotLive',
} as const;
export type HazardDuration = (typeof HazardDuration)[keyof typeof HazardDuration];

export class HazardUtil {
  static countUnacknowledgedLiveAnswers(
    hazards: Hazard[] | null | undefined,
    acknowledgedAnswerIds: string | null | undefined,
  ): number {
    const acknowledged = new Set((acknowledgedAnswerIds ?? '').split(',').map(id => parseInt(id, 10)));
    return (hazards ?? []).filter(hazard => isLive(hazard) && !acknowledged.has(hazard.answerId ?? 0)).length;
  }
}

function isLive({ unitSymbol, upperWarning }: Hazard): boolean {
  return (
    unitSymbol === HazardDuration.Ongoing ||
    (unitSymbol === HazardDuration.LiveUntil && (upperWarning ?? 0) >= Date.now())
  );
}
