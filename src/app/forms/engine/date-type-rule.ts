import type { Question } from './form';
import { parseAdvancedSettings } from './form-logic';

/** Which days a date type allows: "TF" today and later, "FO" later only, "TP" today and earlier, "PO" earlier only. */
export function dateTypeRule(
  { advancedSettings, unitsRequired }: Pick<Question, 'advancedSettings' | 'unitsRequired'>,
  unitSymbol: string | null | undefined,
) {
  const rule = unitsRequired && unitSymbol ? parseAdvancedSettings(advancedSettings)[unitSymbol] : undefined;
  return {
    isFutureAllowed: !rule || rule === 'TF' || rule === 'FO',
    isTodayAllowed: !rule || rule === 'TF' || rule === 'TP',
    isPastAllowed: !rule || rule === 'TP' || rule === 'PO',
  };
}
