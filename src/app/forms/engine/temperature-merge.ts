import { Configuration } from '../../store/configuration';
import { parseProbeReading, type ProbeReadingValue, savedTemperatures } from '../answers/probe-readings';
import type { TemperatureProfileValue } from '../answers/temperature-profile';
import { displayValueOf } from './answers';
import { parsed } from './display-values';
import type { Answer, Question } from './form';

const NO_LISTS = { staff: null, equipment: null };

type Reading = ProbeReadingValue['values'][number];
type Saved = ReturnType<typeof parseProbeReading> | undefined;

const has = (saved: Saved, { date }: Reading) => !!saved?.values?.some(reading => reading.date === date);

/**
 * The answer with the temperatures that both have taken of the same food, newest first, without those that one of them
 * has removed. Undefined for all other answers.
 */
export function joinReadings(mine: Answer, theirs: Answer, question?: Question): Answer | undefined {
  if (mine.answerTypeIdentifier !== Configuration.BLUETOOTH_TEMP_ANSWER_TYPE) return undefined;
  const [own, others, ...known] = [mine, theirs, ...(mine.changedFrom ?? [])].map(({ answerText }) =>
    parseProbeReading(answerText),
  );
  const isSameFood = own?.resourceId === others?.resourceId && own?.resourceName === others?.resourceName;
  if (!own?.values || !others?.values || !isSameFood) return undefined;
  const values = [
    ...own.values.filter(reading => has(others, reading) || !has(known[0], reading)),
    ...others.values.filter(reading => !has(own, reading) && !known.some(former => has(former, reading))),
  ].sort((one, other) => other.date - one.date);
  // of some food, only the highest or the lowest counts
  const kept = savedTemperatures({ values }, question?.probeRecordingMode);
  const joined = {
    ...mine,
    answerText: JSON.stringify({
      ...own,
      values: values.filter(({ date }) => kept.some(({ epochTime }) => epochTime === date)),
    }),
  };
  return { ...joined, displayValue: displayValueOf(joined, question, NO_LISTS) };
}

/** What tells one answer from another: the server adds readings to a temperature profile while it runs. */
export const textToCompare = ({
  answerText,
  answerTypeIdentifier,
}: Pick<Answer, 'answerText' | 'answerTypeIdentifier'>) =>
  answerText && answerTypeIdentifier === Configuration.TEMP_PROFILE_ANSWER_TYPE
    ? parsed<TemperatureProfileValue>(answerText, profile => String(profile.profileStartTime))
    : answerText;

/** A temperature profile keeps the readings that the server has by then; people can only end it. */
export function withProfileReadings(merged: Answer | undefined, mine: Answer, theirs: Answer): Answer | undefined {
  const { answerText: text, answerTypeIdentifier: type } = theirs;
  const isSameProfile = textToCompare(mine) === textToCompare(theirs);
  if (type !== Configuration.TEMP_PROFILE_ANSWER_TYPE || !text || !mine.answerText || !isSameProfile) return merged;
  const answerText = parsed<TemperatureProfileValue>(text, held =>
    parsed<TemperatureProfileValue>(mine.answerText!, ({ cancelled }) =>
      cancelled && !held.cancelled ? JSON.stringify({ ...held, cancelled }) : text,
    ),
  );
  if (!merged && answerText === text) return undefined;
  const answer = { ...(merged ?? theirs), answerText };
  return { ...answer, displayValue: displayValueOf(answer, undefined, NO_LISTS) };
}
