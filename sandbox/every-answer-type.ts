import type { Edition } from './demo-accounts.ts';
import { categorySketches, customFieldSketches } from './equipment-sketches.ts';
import type { FormSketch, QuestionSketch } from './form-sketches.ts';

const celsius = { unitName: 'Degrees Celsius', unitSymbol: '°C', precision: 1 };
const dayTypes = { unitName: 'Use by|Best before|Made on', unitSymbol: 'UB|BB|MO' };
const coolsWithin = JSON.stringify({
  sendAlerts: true,
  isCoolingProfile: true,
  limits: [
    { x: 0, y: [5, 65] },
    { x: 120, y: [3, 21] },
    { x: 360, y: [0, 5] },
  ],
});

const questions = (edition: Edition): QuestionSketch[] => [
  ['Instructions', 'Go through the place with this form. Tap a question to answer it.'],
  ['Header', 'Where and when', { prompt: 'Filled in for you where the device knows.' }],
  ['Short Text', 'Which part of the place? *', { prompt: 'A room, a level or a bay' }],
  ['Address', 'Address'],
  ['Date', 'Day of the walk *'],
  ['Time', 'Begun at'],
  ['Date/Time', 'To be looked at again', { doNotAutoPopulate: true }],
  ['Date', 'Date on the label', { ...dayTypes, unitsRequired: true, advancedSettings: 'UB:FO|BB:FO|MO:PO' }],

  ['Section', 'First look'],
  ['Yes/No', 'Is the way in clear? *'],
  ['Yes/No/NA', 'Do the lights work? *'],
  ['OK/NA', 'Signs'],
  ['CheckBox', 'I wear what I need *'],
  ['Yes/No + Reason', 'Exits free *'],
  ['No/Yes + Reason', 'Anything broken?'],
  ['NA/Yes/No + Reason', 'Guards in place'],
  ['NA/No/Yes + Reason', 'Leaks or spills'],
  ['Star Rating (1-5)', 'Order and cleanliness'],
  ['Multi-Choice', 'Floor', { answerChoices: 'Dry|Wet|Being cleaned' }],
  ['Multi-Choice - Multi Select', 'Seen at work', { answerChoices: 'Lifting|Ladders|Knives|Chemicals|Heat' }],

  [
    'Section',
    'Measurements',
    { allowMultipleAnswers: true, advancedSettings: 'repeatSectionButtonMessage:Add a place' },
  ],
  ['Short Text', 'Measured where? *'],
  [
    'Numeric',
    'Air temperature *',
    { ...celsius, lowerWarning: 10, upperWarning: 28, upperWarningMessage: 'Open a window, and drink enough.' },
  ],

  ['Section', 'Equipment'],
  ['Plant List - Select From', 'Item that needs a look'],
  ['Maintenance Value', 'Next service', nextService(edition)],
  ['Equipment Category', 'All that we measure', firstId => ({ categoryId: firstId, advancedSettings: 'isSequence' })],
  ['Equipment Category', 'One after the other', firstId => ({ categoryId: firstId + measured(edition) })],
  ['BTR', 'Core temperature', { ...celsius, lowerWarning: 75, lowerWarningMessage: 'Cook it on until 75 °C.' }],
  ['Temperature Profile', 'Cooling of the soup', { answerChoices: coolsWithin }],
  ['Food Items - Select From', 'Food looked at'],

  ['Section', 'People and papers'],
  ['Staff List - Select From', 'Who is in charge?', { advancedSettings: 'allowNewStaff:true' }],
  ['Multi-select from Staff', 'Who walks along?'],
  ['Supplier List - Select From', 'Supplier on the premises'],
  ['Phone Number', 'Phone number of the supplier'],
  ['Email Address', 'Who gets a copy?'],
  ['URL', 'Page with the rules'],
  ['Resources - Select From', 'Document used'],
  ['SR', 'Read this first', firstId => ({ resourceId: firstId + 1 })],
  [
    'Link to Completed Form',
    'The last check of the day before',
    { formCategory: edition === 'kelvo' ? 'Site Safety' : 'Opening & Closing' },
  ],

  ['CSH', 'Something is wrong', { conditionalAnswerType: 'CheckBox' }],
  ['Hazards/Risks - Select From', 'Hazards', { canHaveMultipleAnswers: true }],
  ['Action Control Measures - Select From', 'What we do about them'],
  ['Risk Matrix', 'How bad could it be? *'],

  ['CSH', 'Did anybody get hurt?', { conditionalAnswerType: 'Yes/No', correctAnswer: 'Yes' }],
  ['Multiline Text', 'What happened? *'],

  [
    'CSH',
    'Where does it go?',
    { conditionalAnswerType: 'Multi-Choice', answerChoices: 'Stays|Workshop|Scrap', correctAnswer: 'Workshop' },
  ],
  ['QR Code', 'Label of the item'],
  ['Barcode', 'Docket of the workshop *'],

  ['Section', 'To finish'],
  ['Capture Image/Video', 'Photos'],
  ['Signature Capture', 'Signature *'],
  // the first of the library is a folder
  ['SR', 'Sheet to take along', firstId => ({ resourceId: firstId })],
];

const measured = (edition: Edition) => categorySketches[edition].findIndex(({ limits }) => limits);

const nextService = (edition: Edition) => (firstId: number) => ({
  advancedSettings: String(
    firstId + customFieldSketches[edition].findIndex(({ variableMapping }) => variableMapping === 'nextService'),
  ),
});

/** Asks a question of each kind, in sections of each kind. */
export const everyAnswerType = (edition: Edition): FormSketch => ({
  name: 'Every answer type',
  formCategory: 'Training',
  formTypeName: 'Training',
  attribution: 'Questions by the demo team. More at https://www.example.com/checklists',
  isAdHoc: true,
  questions: questions(edition),
});

/** The longest form that anybody fills in. */
export const quarterlyAudit = (edition: Edition): FormSketch => {
  // the items of a whole category would come on top of its questions
  const round = questions(edition).filter(([, text]) => text !== 'One after the other');
  return {
    name: 'Quarterly audit',
    formCategory: 'Audits',
    formTypeName: 'Audits',
    isAdHoc: true,
    questions: Array.from({ length: 300 }, (_, place) => round[place % round.length]),
  };
};
