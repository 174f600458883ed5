import type { Form, Question } from '../src/app/forms/engine/form';
import type { AnswerType } from '../src/app/store/configuration';
import type { Edition } from './demo-accounts.ts';
import { hazardBoardQuestionId, scaffoldRegister, systemForms } from './demo-organisation.ts';

/** A star at the end of the text: it must be answered. What names other records is told their first id. */
export type QuestionSketch = [
  answerType: AnswerType | 'Hazard Board',
  questionText: string,
  more?: Partial<Question> | ((firstId: number) => Partial<Question>),
];

export interface FormSketch extends Partial<Omit<Form, 'questions'>> {
  name: string;
  formCategory: string;
  /** A form of version 2 had all but the last of them in its first version. */
  questions: QuestionSketch[];
}

/** By the name of the category. */
export const formCategoryLooks: Record<string, { icon: string; colour: string }> = {
  'Check In': { icon: 'type_checkin@3x.png', colour: '#9ad2c0' },
  Cleaning: { icon: 'type_cleaning@3x.png', colour: '#a9d9a4' },
  Deliveries: { icon: 'type_transport@3x.png', colour: '#cdb9f2' },
  Incidents: { icon: 'type_incident@3x.png', colour: '#f2a8a0' },
  'Opening & Closing': { icon: 'type_opening@3x.png', colour: '#f4d37c' },
  People: { icon: 'type_sickness@3x.png', colour: '#f3b3cd' },
  Permits: { icon: 'type_permit@3x.png', colour: '#cdb9f2' },
  'Plant & Machinery': { icon: 'type_maintain@3x.png', colour: '#f4d37c' },
  'Site Safety': { icon: 'type_health_safety@3x.png', colour: '#a9d9a4' },
  Temperatures: { icon: 'type_tempcheck@3x.png', colour: '#8fc7ea' },
  Training: { icon: 'type_train@3x.png', colour: '#bcc7d1' },
};

const celsius = { unitName: 'Degrees Celsius', unitSymbol: '°C', precision: 1 };
const metres = { unitName: 'Metre', unitSymbol: 'm', precision: 0 };
const daily = { isCheckList: true, formFrequencyIdentifier: 'Daily', formFrequencyId: 1 };
const weekly = { isCheckList: true, formFrequencyIdentifier: 'Weekly', formFrequencyId: 2 };
const monthly = { isCheckList: true, formFrequencyIdentifier: 'Monthly', formFrequencyId: 3 };
const remind = { reminderNotificationSetting: { name: '15 minutes before', duration: 15 } };

const signOff: QuestionSketch[] = [
  ['Multiline Text', 'Anything the next shift should know'],
  ['Signature Capture', 'Signature *'],
];

/** Forms that the app knows by their initial id; every organisation has them. */
const system: FormSketch[] = [
  {
    name: 'Check In / Check Out',
    formCategory: 'Check In',
    formTypeName: 'Check In',
    initialFormId: systemForms.checkInCheckOut,
    questions: [
      ['Time', 'Check-in time *'],
      ['Numeric', 'Distance to the site at check-in', metres],
      ['Time', 'Check-out time'],
      ['Numeric', 'Distance to the site at check-out', metres],
    ],
  },
  {
    name: 'Daily pre-start',
    formCategory: 'Site Safety',
    initialFormId: systemForms.dailyPrestart,
    isAdHoc: true,
    questions: [
      ['Header', 'Before work', { prompt: 'Walk your work area first.' }],
      ['Yes/No', 'Are you fit for work today? *'],
      [
        'Multi-Choice - Multi Select',
        'Today you will work with',
        { answerChoices: 'Heights|Lifting|Traffic|Power tools' },
      ],
      ['Yes/No/NA', 'Have you read the hazard board? *'],
      ['Multiline Text', 'What could go wrong, and what will you do about it? *'],
      ['Signature Capture', 'Signature *'],
    ],
  },
  {
    name: 'Site induction',
    formCategory: 'Training',
    initialFormId: systemForms.siteInduction,
    isAdHoc: true,
    questions: [
      ['Instructions', 'The site manager walks you round before you sign.'],
      ['CheckBox', 'I know the assembly area and the way to it *'],
      ['CheckBox', 'I know where first aid and extinguishers are *'],
      [
        'Multi-Choice',
        'Who may enter the exclusion zone? *',
        { answerChoices: 'Anyone|Spotters only|Nobody while it is active' },
      ],
      ['Phone Number', 'Whom do we call in an emergency? *'],
      ['Signature Capture', 'Signature *'],
    ],
  },
  {
    name: 'Incident investigation',
    formCategory: 'Incidents',
    initialFormId: systemForms.incident,
    isAdHoc: true,
    questions: [
      ['Date/Time', 'When did it happen? *', { doNotAutoPopulate: true }],
      ['Staff List - Select From', 'Who was involved? *'],
      ['Risk Matrix', 'How bad could it have been? *'],
      ['Multiline Text', 'What led to it? *'],
      ['Multiline Text', 'What keeps it from happening again? *'],
    ],
  },
  {
    name: 'Report an incident',
    formCategory: 'Incidents',
    initialFormId: systemForms.reportIncident,
    isAdHoc: true,
    questions: [
      ['Date/Time', 'When did it happen? *', { doNotAutoPopulate: true }],
      ['Short Text', 'Where exactly? *'],
      ['Multi-Choice', 'What was it? *', { answerChoices: 'Near miss|Injury|Damage|Illness' }],
      ['Multiline Text', 'What happened? *'],
      ['Capture Image/Video', 'Photos'],
    ],
  },
  {
    name: 'Hazard board',
    formCategory: 'Site Safety',
    initialFormId: systemForms.hazardBoard,
    questions: [['Hazard Board', 'Hazards', { questionId: hazardBoardQuestionId }]],
  },
];

const site: FormSketch[] = [
  {
    name: 'Excavator daily check',
    formCategory: 'Plant & Machinery',
    ...daily,
    ...remind,
    timesOfDay: '7:00 AM',
    questions: [
      ['Plant List - Select From', 'Machine *'],
      ['Section', 'Before you start the engine'],
      ['Yes/No/NA', 'Hydraulic hoses free of leaks *'],
      ['Yes/No + Reason', 'Seat belt locks and releases *'],
      ['Yes/No/NA', 'Mirrors and cameras clean *'],
      ['Section', 'Engine running'],
      [
        'Numeric',
        'Coolant temperature *',
        { ...celsius, lowerWarning: 70, upperWarning: 95, upperWarningMessage: 'Let it cool before you go on.' },
      ],
      ['Numeric', 'Engine hours *', { unitName: 'Hours', unitSymbol: 'h', precision: 0 }],
      ['Star Rating (1-5)', 'Cab condition'],
      ['Capture Image/Video', 'Photo of the data plate', { prompt: 'Add a photo that shows the serial number' }],
      ...signOff,
    ],
  },
  {
    name: 'Site opening walk',
    formCategory: 'Site Safety',
    ...daily,
    timesOfDay: '7:30 AM',
    daysOfWeek: 'Mon,Tue,Wed,Thu,Fri',
    questions: [
      ['Yes/No/NA', 'Fences and gates closed overnight *'],
      ['Yes/No/NA', 'Walkways clear and lit *'],
      ['Multi-Choice', 'Weather', { answerChoices: 'Dry|Wet|Windy|Wet and windy' }],
      ['CSH', 'Wind above 40 km/h', { conditionalAnswerType: 'CheckBox' }],
      ['Numeric', 'Wind speed', { unitName: 'Kilometres per hour', unitSymbol: 'km/h', precision: 0 }],
      ['Yes/No', 'Cranes stopped'],
    ],
  },
  {
    name: 'Site lock-up',
    formCategory: 'Site Safety',
    ...daily,
    ...remind,
    timesOfDay: '4:30 PM',
    questions: [
      ['CheckBox', 'Power to temporary boards off *'],
      ['CheckBox', 'Machines parked, keys in the safe *'],
      ['CheckBox', 'Everybody has checked out *'],
      ['Time', 'Gate locked at *'],
    ],
  },
  {
    name: 'Scaffold inspection',
    formCategory: 'Site Safety',
    version: 2,
    ...weekly,
    questions: [
      ['Short Text', 'Scaffold tag number *'],
      ['Yes/No + Reason', 'Base plates and ties in place *'],
      ['Yes/No + Reason', 'Guard rails and toe boards complete *'],
      ['OK/NA', 'Loading bay gate'],
      ['Date', 'Next inspection due *', { doNotAutoPopulate: true }],
      ['Capture Image/Video', 'Photos'],
      ...signOff,
    ],
  },
  {
    name: 'First aid and fire points',
    formCategory: 'Site Safety',
    ...weekly,
    questions: [
      ['Yes/No/NA', 'First aid kit full and in date *'],
      ['Yes/No/NA', 'Extinguishers charged and tagged *'],
      ['Multiline Text', 'To be ordered'],
    ],
  },
  {
    name: 'Site safety audit',
    formCategory: 'Site Safety',
    ...monthly,
    dateOfMonth: 28,
    questions: [
      ['Star Rating (1-5)', 'Order and cleanliness *'],
      ['Star Rating (1-5)', 'Use of protective equipment *'],
      ['Hazards/Risks - Select From', 'Hazards seen', { canHaveMultipleAnswers: true }],
      ['Action Control Measures - Select From', 'Controls agreed'],
      ['Multiline Text', 'Summary *'],
    ],
  },
  {
    name: 'Toolbox talk',
    formCategory: 'Training',
    isAdHoc: true,
    repeatForm: true,
    questions: [
      ['Short Text', 'Topic *'],
      ['Multi-select from Staff', 'Who was there? *'],
      ['Multiline Text', 'Points raised'],
      ['Signature Capture', 'Signature *'],
    ],
  },
  {
    name: 'Hot work permit',
    formCategory: 'Permits',
    isAdHoc: true,
    approvalTemplate: { isActive: true },
    workflowTemplate: { isActive: true, maximumDuration: 3, durationUnits: 'days' },
    questions: [
      ['Short Text', 'Work and place *'],
      ['Date/Time', 'From *', { doNotAutoPopulate: true }],
      ['Date/Time', 'Until *', { doNotAutoPopulate: true }],
      ['Yes/No', 'Anything that burns moved 10 m away *'],
      ['Staff List - Select From', 'Fire watch *'],
      ['Signature Capture', 'Signature *'],
    ],
  },
  {
    name: 'Delivery to site',
    formCategory: 'Plant & Machinery',
    isAdHoc: true,
    questions: [
      ['Supplier List - Select From', 'Supplier *'],
      ['Barcode', 'Docket number'],
      ['Yes/No + Reason', 'Complete and undamaged *'],
      ['Capture Image/Video', 'Photo of the docket'],
    ],
  },
  {
    name: 'Site safety quiz',
    formCategory: 'Training',
    formPurpose: 'Quiz',
    isAdHoc: true,
    questions: [
      [
        'Multi-Choice',
        'A ladder stands at a slope of *',
        { answerChoices: '1 in 2|1 in 4|1 in 8', correctAnswer: '1 in 4' },
      ],
      ['Yes/No', 'May you walk below a hanging load? *', { correctAnswer: 'No' }],
    ],
  },
];

const kitchen: FormSketch[] = [
  {
    name: 'Opening checks',
    formCategory: 'Opening & Closing',
    ...daily,
    ...remind,
    timesOfDay: '8:00 AM',
    questions: [
      ['CheckBox', 'Hand basins have soap and towels *'],
      ['CheckBox', 'Benches and boards clean *'],
      ['Yes/No + Reason', 'Everybody at work is well *'],
      ['Yes/No/NA', 'No sign of pests *'],
    ],
  },
  {
    name: 'Fridge and freezer temperatures',
    formCategory: 'Temperatures',
    ...daily,
    ...remind,
    timesOfDay: '9:30 AM,2:00 PM,8:00 PM',
    questions: [
      ['Section', 'Chillers'],
      ['Equipment Category', 'Chiller temperatures *', firstId => ({ categoryId: firstId + 1 })],
      ['Section', 'Freezers'],
      ['Equipment Category', 'Freezer temperatures *', firstId => ({ categoryId: firstId + 2 })],
    ],
  },
  {
    name: 'Cooking temperatures',
    formCategory: 'Temperatures',
    ...daily,
    timesOfDay: '12:30 PM,7:00 PM',
    questions: [
      ['Food Items - Select From', 'Dish *'],
      ['BTR', 'Core temperature *', { ...celsius, lowerWarning: 75, lowerWarningMessage: 'Cook it on until 75 °C.' }],
      ['Time', 'Measured at *'],
    ],
  },
  {
    name: 'Closing checks',
    formCategory: 'Opening & Closing',
    ...daily,
    ...remind,
    timesOfDay: '10:00 PM',
    questions: [
      ['CheckBox', 'Food covered, dated and put away *'],
      ['CheckBox', 'Gas and fryers off *'],
      ['CheckBox', 'Bins emptied *'],
      ['Multiline Text', 'For the morning'],
    ],
  },
  {
    name: 'Cleaning schedule',
    formCategory: 'Cleaning',
    version: 2,
    ...weekly,
    questions: [
      ['CheckBox', 'Extraction hood and filters *'],
      ['CheckBox', 'Behind the cookline *'],
      ['CheckBox', 'Inside the ice machine *'],
      ['Capture Image/Video', 'Photos'],
    ],
  },
  {
    name: 'Probe calibration',
    formCategory: 'Temperatures',
    ...monthly,
    dateOfMonth: 15,
    questions: [
      ['Numeric', 'In iced water *', { ...celsius, lowerWarning: -1, upperWarning: 1 }],
      ['Numeric', 'In boiling water *', { ...celsius, lowerWarning: 99, upperWarning: 101 }],
      ['Yes/No', 'Fit for use *'],
    ],
  },
  {
    name: 'Delivery check',
    formCategory: 'Deliveries',
    isAdHoc: true,
    repeatForm: true,
    questions: [
      ['Supplier List - Select From', 'Supplier *'],
      ['Numeric', 'Chilled goods arrived at *', { ...celsius, upperWarning: 5, upperAutoRejectThreshold: 7 }],
      ['Date', 'Earliest use-by date *', { doNotAutoPopulate: true }],
      ['Yes/No + Reason', 'Accepted *'],
      ['Capture Image/Video', 'Photo of the docket'],
    ],
  },
  {
    name: 'Staff sickness',
    formCategory: 'People',
    isAdHoc: true,
    questions: [
      ['Staff List - Select From', 'Who? *'],
      ['Multi-Choice', 'Symptoms *', { answerChoices: 'Stomach|Skin|Cold or flu|Other' }],
      ['Date', 'Back at work from', { doNotAutoPopulate: true }],
    ],
  },
  {
    name: 'Food safety quiz',
    formCategory: 'Training',
    formPurpose: 'Quiz',
    isAdHoc: true,
    questions: [
      [
        'Multi-Choice',
        'Hot food is kept at *',
        { answerChoices: '40 °C|50 °C|60 °C or more', correctAnswer: '60 °C or more' },
      ],
      ['Yes/No', 'May raw chicken stand above salad? *', { correctAnswer: 'No' }],
    ],
  },
  {
    name: 'Recall of a product',
    formCategory: 'Deliveries',
    isAdHoc: true,
    approvalTemplate: { isActive: true },
    workflowTemplate: { isActive: true, maximumDuration: 3, durationUnits: 'days' },
    questions: [
      ['Supplier List - Select From', 'Supplier *'],
      ['Short Text', 'Product and batch *'],
      ['Yes/No', 'All of it set aside *'],
      ['Signature Capture', 'Signature *'],
    ],
  },
];

const approvedForGood = {
  isAdHoc: true,
  repeatForm: true,
  workflowTemplate: { isActive: true, maximumDuration: 0, durationUnits: 'never' },
};

/** Approved by a group, without an end, and filled in several times in a row. */
export const formForGroup: Record<Edition, FormSketch> = {
  kelvo: {
    name: 'Lift plan',
    formCategory: 'Permits',
    ...approvedForGood,
    approvalTemplate: { isActive: true, approverUserGroup: 'Site managers' },
    questions: [
      ['Short Text', 'Load and weight *'],
      ['Yes/No', 'The ground carries the crane *'],
    ],
  },
  ostrel: {
    name: 'New dish',
    formCategory: 'Opening & Closing',
    ...approvedForGood,
    approvalTemplate: { isActive: true, approverUserGroup: 'Managers' },
    questions: [
      ['Short Text', 'Dish *'],
      ['Yes/No', 'Allergens are on the chart *'],
    ],
  },
};

/** Nobody begins it anew: each entry adds to the last one. */
export const register: FormSketch = {
  name: 'Scaffold register',
  formCategory: 'Site Safety',
  initialFormId: scaffoldRegister,
  questions: [
    [
      'Section',
      'Scaffold',
      { allowMultipleAnswers: true, advancedSettings: 'repeatSectionButtonMessage:Add a scaffold' },
    ],
    ['Short Text', 'Where does it stand? *'],
    ['Multi-Choice', 'Tag *', { answerChoices: 'Green: safe to use|Yellow: with a harness|Red: keep off' }],
    ['Staff List - Select From', 'Looked after by'],
  ],
};

/** The first ones are those of `systemForms`, in its order. */
export const formSketches: Record<Edition, FormSketch[]> = {
  kelvo: [...system, ...site],
  ostrel: [...system, ...kitchen],
};
