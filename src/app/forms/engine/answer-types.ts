import type { AnswerType } from '../../store/configuration';
import {
  choices,
  conditionValue,
  itemLines,
  itemNames,
  linkedForm,
  madeOfText,
  maintenanceText,
  momentText,
  numberText,
  probeReading,
  riskDetails,
  riskScore,
  type ShowAnswer,
  staffNames,
  takenProbeReading,
  temperatureProfile,
  writtenText,
} from './display-values';

/** What draws a question in the list of a form; 'none' where the page does it, or nobody. */
export type AnswerCard =
  | 'default'
  | 'yes/no'
  | 'check box'
  | 'stars'
  | 'date'
  | 'code'
  | 'photo'
  | 'signature'
  | 'equipment'
  | 'resource'
  | 'linked form'
  | 'conditional section'
  | 'panel'
  | 'none';

/** What an answer holds, which decides the fields that keep it. */
export type AnswerContent =
  | 'text'
  | 'number'
  | 'staff'
  | 'supplier'
  | 'equipment'
  | 'resource'
  | 'resources'
  /** One resource or several, as the question says. */
  | 'hazards'
  | 'reading'
  | 'maintenance'
  | 'linked form'
  | 'condition'
  | 'temperatures'
  | 'signature'
  | 'files';

/** All that the app knows of an answer type but its editor, which `answers/answer-editors.ts` fetches when it is needed. */
export interface AnswerTypeEntry {
  card: AnswerCard;
  holds: AnswerContent;
  /** On a question that nobody has answered: how it is answered. */
  icon: string;
  /** What the type has in common with others, for the rules of `form-logic.ts`. */
  kind?: 'text' | 'moment' | 'item' | 'header' | 'no question';
  choices?: readonly string[];
  /** The choice that has to be explained. */
  reasonChoice?: string;
  /** Into a new form that is started from this one. */
  isCopied: boolean;
  /** A report can have a column for it. */
  isReported: boolean;
  /** What the column can be filtered by. */
  filter?: 'choice' | 'day';
  onForm: ShowAnswer;
  /** Where the form can only be read; `displayValue` is the one on the form. */
  readOnly: ShowAnswer;
  inReport: ShowAnswer;
}

/** What most types are like: an entry says how a type differs. */
const plain: AnswerTypeEntry = {
  card: 'default',
  holds: 'text',
  icon: 'edit',
  isCopied: true,
  isReported: true,
  onForm: writtenText,
  readOnly: ({ displayValue }) => displayValue,
  inReport: writtenText,
};
const text: AnswerTypeEntry = { ...plain, kind: 'text' };
const code: AnswerTypeEntry = { ...text, card: 'code', icon: 'barcode_scanner' };
const number: AnswerTypeEntry = {
  ...plain,
  holds: 'number',
  icon: 'dialpad',
  onForm: numberText,
  inReport: ({ answerNumeric }) => answerNumeric,
};
/** Nobody gives half a star. */
const stars: AnswerTypeEntry = { ...number, icon: 'star', onForm: number.inReport };
const moment: AnswerTypeEntry = { ...number, card: 'date', kind: 'moment', onForm: momentText, inReport: momentText };
/** To choose from. */
const list: AnswerTypeEntry = { ...plain, icon: 'format_list_bulleted' };
const items: AnswerTypeEntry = { ...list, onForm: itemNames, readOnly: itemLines, inReport: itemNames };
const item: AnswerTypeEntry = { ...items, holds: 'resource', kind: 'item' };
const choice: AnswerTypeEntry = { ...list, onForm: choices(', '), inReport: choices(', ') };
const risk: AnswerTypeEntry = { ...plain, onForm: riskScore, inReport: riskScore };
const panel: AnswerTypeEntry = { ...plain, card: 'panel', kind: 'no question', isReported: false };
const oneOf = (choices: readonly string[], reasonChoice?: string): AnswerTypeEntry => ({
  ...list,
  card: 'yes/no',
  choices,
  reasonChoice,
});

const answerTypes: Record<AnswerType, AnswerTypeEntry> = {
  'Short Text': text,
  'Phone Number': text,
  'Email Address': text,
  Address: text,
  URL: text,
  Barcode: code,
  'QR Code': code,
  'Multiline Text': plain,

  'Yes/No': oneOf(['Yes', 'No']),
  'Yes/No/NA': oneOf(['Yes', 'No', 'NA']),
  'OK/NA': oneOf(['OK', 'NA']),
  'Yes/No + Reason': oneOf(['Yes', 'No'], 'No'),
  'No/Yes + Reason': oneOf(['No', 'Yes'], 'Yes'),
  'NA/Yes/No + Reason': oneOf(['NA', 'Yes', 'No'], 'No'),
  'NA/No/Yes + Reason': oneOf(['NA', 'No', 'Yes'], 'Yes'),
  'Multi-Choice': { ...choice, filter: 'choice' },
  'Multi-Choice - Multi Select': { ...choice, filter: 'choice', readOnly: choices(',\n') },

  Numeric: number,
  'Star Rating (1-5)': { ...stars, card: 'stars' },
  CheckBox: {
    ...number,
    card: 'check box',
    icon: plain.icon,
    onForm: ({ answerNumeric }) => Number(answerNumeric) > 0,
    inReport: ({ answerNumeric }) => (answerNumeric ? 'Checked' : 'Not Checked'),
  },
  Date: { ...moment, icon: 'calendar_month', filter: 'day' },
  'Date/Time': { ...moment, icon: 'calendar_clock', filter: 'day' },
  Time: { ...moment, icon: 'schedule' },

  'Staff List - Select From': { ...item, holds: 'staff' },
  'Supplier List - Select From': { ...item, holds: 'supplier' },
  'Plant List - Select From': { ...item, holds: 'equipment' },
  'Food Items - Select From': item,
  'Resources - Select From': { ...item, card: 'resource' },
  // the designer of the form chose it, or the folder to choose it from
  SR: {
    ...list,
    card: 'resource',
    holds: 'resource',
    isReported: false,
    onForm: ({ answerText, answerNumeric }) => answerText || answerNumeric,
  },
  'Hazards/Risks - Select From': { ...items, holds: 'hazards' },
  'Action Control Measures - Select From': { ...items, holds: 'resources' },
  'Multi-select from Staff': {
    ...list,
    onForm: staffNames(', '),
    readOnly: staffNames(',\n'),
    inReport: staffNames(', '),
  },

  Header: panel,
  Instructions: panel,
  Section: { ...panel, card: 'none', kind: 'header' },
  // the header of a conditional section
  CSH: {
    ...panel,
    card: 'conditional section',
    holds: 'condition',
    kind: 'header',
    choices: ['Yes', 'No'],
    onForm: conditionValue,
  },

  'Capture Image/Video': {
    ...plain,
    card: 'photo',
    holds: 'files',
    icon: 'image',
    onForm: () => 'Image(s) attached',
    inReport: ({ attachments }) => (attachments?.length ? 'Attached' : 'None'),
  },
  'Signature Capture': {
    ...plain,
    card: 'signature',
    holds: 'signature',
    icon: 'brush',
    isCopied: false,
    onForm: () => 'Signed',
    inReport: ({ signature }) => (signature ? 'Yes' : 'No'),
  },
  'Risk Matrix': { ...risk, readOnly: riskDetails },
  'Link to Completed Form': {
    ...plain,
    card: 'linked form',
    holds: 'linked form',
    icon: 'link',
    isReported: false,
    onForm: madeOfText(text => text.split('|')),
    readOnly: linkedForm,
  },
  'Equipment Category': {
    ...number,
    card: 'equipment',
    holds: 'reading',
    kind: 'no question',
    isCopied: false,
    isReported: false,
  },
  'Maintenance Value': {
    ...plain,
    holds: 'maintenance',
    isCopied: false,
    isReported: false,
    onForm: maintenanceText,
  },
  // read by a probe over Bluetooth
  BTR: { ...plain, holds: 'temperatures', icon: 'thermostat', onForm: probeReading, inReport: takenProbeReading },
  'Temperature Profile': {
    ...plain,
    holds: 'temperatures',
    icon: 'thermostat',
    isCopied: false,
    isReported: false,
    onForm: temperatureProfile,
    inReport: temperatureProfile,
  },
};

/** What a piece of its name tells of a type that only a newer app can edit; the first one counts. */
const relatives: [piece: RegExp, entry: AnswerTypeEntry][] = [
  [/Equipment Category/, { ...number, holds: 'reading', isCopied: false }],
  [/Star Rating/, stars],
  [/Capture Image/, { ...plain, onForm: () => 'Image(s) attached' }],
  [/Signature/, { ...plain, onForm: () => 'Signed' }],
  [/Maintenance Value/, { ...plain, holds: 'maintenance', isCopied: false, onForm: maintenanceText }],
  [/Risk Matrix/, risk],
  [/Multi-Choice/, choice],
  [/Action Control Measures - Select From/, { ...items, holds: 'resources' }],
  [/Plant List/, { ...item, holds: 'equipment' }],
  [/Staff List|Supplier List|Resources - Select From|Food Items - Select From/, item],
  [/Short Text|Phone Number|Address|URL|Barcode|QR Code/, text],
  [/^Hazard Board$/, { ...plain, card: 'none' }],
];

const known = new Map<string, AnswerTypeEntry>(Object.entries(answerTypes));

/** Any name has an entry. It is looked for once, since a report asks for thousands of answers. */
export function answerTypeOf(name: string | null | undefined): AnswerTypeEntry {
  if (!name) return items;
  let entry = known.get(name);
  if (!entry) {
    entry = relatives.find(([piece]) => piece.test(name))?.[1] ?? items;
    known.set(name, entry);
  }
  return entry;
}
