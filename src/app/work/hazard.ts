import dayjs from 'dayjs';
import { isFromHere } from '../forms/engine/answer-merge';
import type { Answer, FormInstance } from '../forms/engine/form';
import { rebaseRecords } from '../services/saving';
import { joinedBy, rebaseRecord } from '../services/whole-records';
import type { AppState } from '../store/app-state';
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

export const isHazardBoard = (
  instance: FormInstance,
  { globalConstant }: Pick<AppState, 'globalConstant'>,
): instance is HazardBoard =>
  !!instance.initialFormId && instance.initialFormId === globalConstant?.hazardBoardInitialFormId;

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
  /** Kept by the app: the descriptions under which the server may have a hazard that has no id here. */
  sentAs?: string[];
  /** Kept by the app: what an edited one was when its editor opened. */
  opened?: Hazard;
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

/** A board that is to be sent: its hazards beside those that others have placed there, and over what they have changed. */
export function placeHazards(board: HazardBoard, { answers: held }: HazardBoard): HazardBoard {
  const hazards = board.answers ?? [];
  let free = Math.max(nextPlace(held ?? []), nextPlace(hazards));
  const place = (hazard: Hazard) => {
    const current = held?.find(other => isSameHazard(other, hazard));
    if (current && hazard.opened) return besideOthers(hazard, hazard.opened, current);
    if (current) return { ...hazard, answerId: current.answerId, repeatId: current.repeatId };
    const isTaken = !hazard.answerId && held?.some(({ repeatId }) => repeatId === hazard.repeatId);
    return isTaken ? { ...hazard, repeatId: free++ } : hazard;
  };
  // earlier versions took a board for deleted that they had not found
  return { ...board, answers: hazards.map(place), whenDeleted: undefined };
}

const joined = joinedBy('|');
const lists = { correctAnswer: joined, notes: joined, unitName: joined };

function besideOthers(edited: Hazard, opened: Hazard, current: Hazard): Hazard {
  const photos = { opened: opened.attachments, edited: edited.attachments, current: current.attachments };
  return {
    ...rebaseRecord({ opened, edited, current }, lists),
    attachments: rebaseRecords(photos, photo => photo.attachmentId ?? photo),
    opened: current,
  };
}

/** The board's hazards with these in their places, or at its end. */
export function putHazards(held: HazardBoard['answers'], hazards: HazardBoard['answers']): Hazard[] {
  const all = [...(held ?? [])];
  for (const hazard of hazards ?? []) {
    const place = all.findIndex(other => isSameHazard(other, hazard));
    all.splice(place < 0 ? all.length : place, 1, hazard);
  }
  return all;
}

/** Others may have taken the place of one that has no id yet: it is its author's own under a description that was sent. */
function isSameHazard(one: Hazard, other: Hazard): boolean {
  if (one.answerId && other.answerId) return one.answerId === other.answerId;
  // one that has gone up while its editor was open may have found another place
  const isByAuthor = one.createdByStaffId === other.createdByStaffId;
  if (isByAuthor && (isFromHere(one, other) || isFromHere(other, one))) return true;
  const [sent, unsent] = one.answerId ? [one, other] : [other, one];
  const isOwn = isByAuthor && [unsent.answerText, ...(unsent.sentAs ?? [])].includes(sent.answerText);
  return sent.repeatId === unsent.repeatId && (!sent.answerId || isOwn);
}

/** As it is sent: the marks are for this device alone. */
export const withoutHazardMarks = (board: HazardBoard): HazardBoard => ({
  ...board,
  answers: board.answers?.map(({ opened: _opened, sentAs: _sentAs, ...hazard }) => hazard),
});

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

const wording = [
  'answerText',
  'lowerWarning',
  'answerNumeric',
  'unitSymbol',
  'upperWarning',
  'correctAnswer',
  'notes',
  'unitName',
] satisfies (keyof Hazard)[];

/** All that people read of a hazard. */
export const wordingOf = (hazard: Hazard): string =>
  [...wording.map(field => hazard[field] || ''), ...(hazard.attachments ?? []).map(file => file.fileName)].join('\n');

/** A day as people speak of it: "Tomorrow", or "last Monday at 3:05 PM". */
export function calendarDate(time: number, now = Date.now()): string {
  const day = dayjs(time);
  // a day on which the clocks change is no whole one
  const distance = Math.round(day.startOf('day').diff(dayjs(now).startOf('day'), 'day', true));
  if (Math.abs(distance) <= 1) return ['Yesterday', 'Today', 'Tomorrow'][distance + 1];
  if (Math.abs(distance) > 6) return day.format('ddd MMM DD YYYY');
  return distance < 0 ? `last ${day.format('dddd [at] h:mm A')}` : day.format('dddd');
}
