import dayjs from 'dayjs';
import type { Answer, FormInstance } from '../forms/engine/form';
import { rebaseEdits } from '../services/saving';
import { Configuration } from '../store/configuration';
import { ppeImageLookup } from './ppe-images';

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
}

export const HazardDuration = {
  Draft: 'Draft',
  LiveUntil: 'LiveUntil',
  Ongoing: 'Ongoing',
  NotLive: 'NotLive',
} as const;
export type HazardDuration = (typeof HazardDuration)[keyof typeof HazardDuration];

export const HazardDurationLabels: Record<HazardDuration, string> = {
  Draft: 'Draft',
  LiveUntil: 'Live Until',
  Ongoing: 'Live',
  NotLive: 'Not Live',
};

/** The words of the ratings from 1 to 5. */
export const hazardConsequenceRatings = ['Minor', 'Significant', 'Serious', 'Critical', 'Disastrous'];
export const hazardLikelihoodRatings = ['Very Unlikely', 'Unlikely', 'Possible', 'Likely', 'Very Likely'];

/** The alert for a site without a board, and its header. */
export const NO_BOARD = [
  'Sorry, we cannot find your Hazard Board record. Please restart the app to reload your forms',
  'Error',
] as const;

export const splitNames = (names: string | null | undefined): string[] => (names ?? '').split('|').filter(Boolean);

export const isStandardPpe = (name: string): boolean => Object.hasOwn(ppeImageLookup, name);

export class HazardUtil {
  /** The next one on the board. Its place is never given twice: photos and answers on their way go by it. */
  static createHazard(
    staffId: number | null | undefined,
    questionId: number,
    board: HazardBoard | null | undefined,
  ): Hazard {
    return {
      questionId,
      repeatId: nextPlace(board?.answers ?? []),
      answerTypeIdentifier: Configuration.HAZARD_BOARD_ANSWER_TYPE,
      unitSymbol: HazardDuration.Draft,
      createdByStaffId: staffId,
    };
  }

  static countUnacknowledgedLiveAnswers(
    hazards: readonly Hazard[] | null | undefined,
    acknowledgedAnswerIds: string | null | undefined,
  ): number {
    const acknowledged = new Set(readIds(acknowledgedAnswerIds));
    return (hazards ?? []).filter(hazard => isLive(hazard, Date.now()) && !acknowledged.has(hazard.answerId ?? 0))
      .length;
  }
}

const nextPlace = (hazards: readonly Hazard[]): number =>
  hazards.reduce((free, { repeatId }) => Math.max(free, (repeatId ?? 0) + 1), hazards.length);

/** Leaves others what they did meanwhile: the places of their new hazards, and what they changed of this one. */
export function besideOthers(
  hazard: Hazard,
  opened: Hazard | null,
  known: readonly Hazard[],
  held: readonly Hazard[],
): Hazard {
  if (hazard.answerId) {
    const current = held.find(({ answerId }) => answerId === hazard.answerId);
    return opened && current ? rebaseEdits({ opened, edited: hazard, current }) : hazard;
  }
  const isTaken = held.some(
    // after a lost reply, the server has this very hazard there
    ({ createdByStaffId, repeatId }) => repeatId === hazard.repeatId && createdByStaffId !== hazard.createdByStaffId,
  );
  return isTaken ? { ...hazard, repeatId: Math.max(nextPlace(held), nextPlace(known)) } : hazard;
}

export const readIds = (ids: string | null | undefined): number[] =>
  (ids ?? '')
    .split(',')
    .map(id => parseInt(id, 10))
    .filter(Boolean);

export function isLive({ unitSymbol, upperWarning }: Hazard, now: number): boolean {
  return (
    unitSymbol === HazardDuration.Ongoing || (unitSymbol === HazardDuration.LiveUntil && (upperWarning ?? 0) >= now)
  );
}

/** A day as people speak of it: "Tomorrow", or "last Monday at 3:05 PM". */
export function calendarDate(time: number, now = Date.now()): string {
  const day = dayjs(time);
  // a day on which the clocks change is no whole one
  const distance = Math.round(day.startOf('day').diff(dayjs(now).startOf('day'), 'day', true));
  if (Math.abs(distance) <= 1) return ['Yesterday', 'Today', 'Tomorrow'][distance + 1];
  if (Math.abs(distance) > 6) return day.format('ddd MMM DD YYYY');
  return distance < 0 ? `last ${day.format('dddd [at] h:mm A')}` : day.format('dddd');
}
