import { Configuration } from '../../store/configuration';
import { parseProbeReading, type ProbeReadingValue, savedTemperatures } from '../answers/probe-readings';
import { displayValueOf } from './answers';
import type { Answer, Question } from './form';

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
  return { ...joined, displayValue: displayValueOf(joined, question, { staff: null, equipment: null }) };
}
