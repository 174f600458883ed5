import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import type { Bulletin } from '../../src/app/bulletins/bulletin';
import { AnswerPopup } from '../../src/app/forms/answers/answer-popup';
import type { EditFieldParams } from '../../src/app/forms/answers/edit-field-params';
import type { Answer, Question, QuestionAndAnswer } from '../../src/app/forms/engine/form';
import { signature } from './people';
import { fillStore } from './records';
import { SampleComponent } from './sample.component';

type Samples = Record<string, EditFieldParams>;

const question = (answerType: string, questionText: string, more: Partial<Question> = {}): EditFieldParams => ({
  questionDetail: {
    questionId: 1,
    answerTypeId: 0,
    sequence: 1,
    answerType,
    questionText,
    ...more,
  } as QuestionAndAnswer,
});

const chiller: Partial<Question> = {
  precision: 1,
  lowerLimit: -5,
  upperLimit: 15,
  upperWarning: 5,
  upperWarningMessage: 'Above 5 °C. Move the food to the blast chiller and tell the duty manager.',
  upperAutoRejectThreshold: 8,
  upperAutoRejectMessage: 'Above 8 °C. Throw the food away.',
  unitSymbol: '°C|°F',
  unitName: 'Celsius|Fahrenheit',
};
const chilled = { ...chiller, lowerAutoRejectThreshold: -2, lowerWarning: 0 };
const probed = (temperatures: number[], resourceName = 'Chicken stock, batch 2') =>
  JSON.stringify({
    model: 'TempTest 7C21',
    resourceId: -1,
    resourceName,
    serialNumber: 'TempTest',
    values: temperatures.map((value, index) => ({ date: 1_798_000_000_000 - index * 60_000, value: value.toFixed(1) })),
  });
const earlierReadings = [4.2, 3.7].map((value, index) => ({
  oldText: probed([value]),
  staffId: 1,
  date: 1_797_000_000_000 - index * 86_400_000,
}));

const MINUTE = 60_000;
const coolingSettings = {
  limits: [
    { x: 0, y: [5, 65] },
    { x: 120, y: [3, 21] },
    { x: 360, y: [0, 5] },
  ],
  sendAlerts: true,
  isCoolingProfile: true,
};
const cooled = (readings: number, more: object = {}) => {
  const start = Date.now() - readings * 5 * MINUTE;
  return JSON.stringify({
    resourceId: -1,
    resourceName: 'Pumpkin soup',
    model: 'K30558 (Blast chiller)',
    serialNumber: 'K30558',
    values: Array.from({ length: readings }, (_, index) => ({
      date: start + index * 5 * MINUTE,
      value: Math.round(800 * Math.exp(-index / 25)) / 10,
      invalid: index === 9 ? 'Above 52.1°C' : undefined,
    })),
    ...coolingSettings,
    profileStartTime: start,
    profileDuration: 360 * MINUTE,
    profileEndTime: start + 360 * MINUTE,
    ...more,
  });
};
const profile = question('Temperature Profile', 'Cooling of the soup', {
  answerChoices: JSON.stringify(coolingSettings),
});

/** Of each editor: empty, with a value, beyond its limits, read-only. */
const editors: Record<string, Samples> = {
  Text: {
    Empty: question('Short Text', 'What is stored here?', { prompt: 'In a few words', isMandatory: true }),
    'With a note and a file': {
      ...question('Short Text', 'What is stored here?'),
      fieldData: 'Resin drums',
      notes: 'Two of them leak.',
      attachments: [{ attachmentId: 1, fileName: 'Chiller service 2026.pdf' }],
    },
    'Read-only': { ...question('Short Text', 'What is stored here?'), fieldData: 'Resin drums', readOnly: true },
    'E-mail': { ...question('Email Address', 'Who is told?'), fieldData: 'maya.reid@harbourworks.example' },
    'Several lines': { ...question('Multiline Text', 'What could go wrong?'), fieldData: 'Wind.\nWe stop at 40 km/h.' },
    'Read-only phone': { ...question('Phone Number', 'Whom do we call?'), fieldData: '+442079460018', readOnly: true },
    Phone: { ...question('Phone Number', 'Whom do we call?'), fieldData: '+442079460018' },
  },
  'Date and time': {
    Date: question('Date', 'Day of delivery'),
    'Date with types': {
      ...question('Date', 'Date on the resin drums', {
        unitsRequired: true,
        unitSymbol: 'EXP|MFD',
        unitName: 'Expiry date|Made on',
        advancedSettings: 'EXP:TF|MFD:PO',
      }),
      unitSymbol: 'EXP',
    },
    'Date/Time': question('Date/Time', 'When did it happen?'),
    'Date/Time with a photo': {
      ...question('Date/Time', 'When did it happen?'),
      fieldData: Date.now(),
      attachments: [{ attachmentId: 1, fileName: 'Ice on the ramp.jpg' }],
    },
    Time: question('Time', 'When did the concrete truck arrive?'),
    'Read-only time': { ...question('Time', 'When did the concrete truck arrive?'), readOnly: true },
    Maintenance: question('Maintenance Value', 'Hours on the meter', { advancedSettings: '12' }),
    'Maintenance, not set up': question('Maintenance Value', 'Hours on the meter'),
    Address: { ...question('Address', 'Where is the site?'), fieldData: '4 Princes Street, Northcote Point' },
  },
  Numeric: {
    Empty: question('Numeric', 'Air temperature of the walk-in chiller', chiller),
    'With a note and history': {
      ...question('Numeric', 'Air temperature of the walk-in chiller', chiller),
      fieldData: 6.8,
      unitSymbol: '°C',
      notes: 'Door stood open during the 6 am delivery.',
      history: [
        { oldNumeric: 4.1, staffId: 101, date: Date.now() - 86_400_000 },
        { oldNumeric: 3.7, staffId: 102, date: Date.now() - 172_800_000 },
      ],
    },
    'Beyond its range': { ...question('Numeric', 'Air temperature of the walk-in chiller', chiller), fieldData: 120 },
    'Read-only': {
      ...question('Numeric', 'Air temperature of the walk-in chiller', chiller),
      fieldData: 3.9,
      unitSymbol: '°C',
      readOnly: true,
    },
    'Limits that contradict each other': question('Numeric', 'Fuel left in the generator', {
      showAsSlider: true,
      lowerLimit: 100,
      upperLimit: 0,
    }),
    Slider: {
      ...question('Numeric', 'Fuel left in the generator', {
        precision: 0,
        showAsSlider: true,
        lowerLimit: 0,
        upperLimit: 100,
        lowerWarning: 20,
        lowerWarningMessage: 'Below 20 %. Order fuel today.',
        unitSymbol: '%',
        unitName: 'Per cent',
      }),
      fieldData: 65,
    },
  },
  Choices: {
    One: question('Multi-Choice', 'Which gate is used?', {
      answerChoices: 'North|South|Crane yard',
      isMandatory: true,
    }),
    Several: {
      ...question('Multi-Choice - Multi Select', 'What has been checked?', {
        answerChoices: 'Ladders|Scaffold|Edge protection on every lift and along the stairs|Nets',
      }),
      fieldData: 'Nets|Scaffold|Ropes',
    },
    'With a reason': {
      ...question('NA/Yes/No + Reason', 'Are guard rails and toe boards complete on every lift?', {
        isMandatory: true,
      }),
      fieldData: 'No',
      notes: 'Toe board missing on lift 3, east side. Taped off until it is fixed.',
      history: [{ oldText: 'Yes', staffId: 101, date: Date.now() - 86_400_000 }],
    },
    'Too many': {
      ...question('Multi-Choice - Multi Select', 'What has been checked?', {
        answerChoices: `${'x'.repeat(1890)}|nine more|ten longer`,
      }),
      fieldData: 'x'.repeat(1890),
    },
    'Read-only': { ...question('Yes/No/NA', 'Is the gate shut?'), fieldData: 'Yes', readOnly: true },
  },
  'Stars, ticks and photos': {
    Stars: { ...question('Star Rating (1-5)', 'How tidy is the site?'), fieldData: 3 },
    'Read-only stars': { ...question('Star Rating (1-5)', 'How tidy is the site?'), fieldData: 3, readOnly: true },
    'Tick box': question('CheckBox', 'Ready to pour', { prompt: 'I have checked the formwork' }),
    Photos: question('Capture Image/Video', 'Photo of the scaffold tag'),
    'A photo': {
      ...question('Capture Image/Video', 'Photo of the scaffold tag'),
      attachments: [{ attachmentId: 1, fileName: 'scaffold.jpg' }],
    },
  },
  'Risk matrix': {
    Empty: question('Risk Matrix', 'Working beside the open lift shaft'),
    Rated: { ...question('Risk Matrix', 'Working beside the open lift shaft'), fieldData: '4|3' },
    'Half of a value': { ...question('Risk Matrix', 'Working beside the open lift shaft'), fieldData: '4' },
  },
  'Bluetooth temperature': {
    Empty: question('BTR', 'Chilled stock, core temperature', chilled),
    Filled: {
      ...question('BTR', 'Chilled stock, core temperature', chilled),
      fieldData: probed([3.9, 4.4]),
      history: earlierReadings,
    },
    'Beyond its limits': {
      ...question('BTR', 'Chilled stock, core temperature', chilled),
      fieldData: probed([6.2, 3.9, 9.1]),
    },
    'Read-only': {
      ...question('BTR', 'Chilled stock, core temperature', chilled),
      fieldData: probed([6.2, 3.9]),
      readOnly: true,
    },
    'Every value of an hour': {
      ...question('BTR', 'Core temperature', { lowerWarning: 75, probeRecordingMode: 4 }),
      fieldData: probed(Array.from({ length: 3600 }, (_, second) => 90 - second / 200)),
    },
  },
  'Temperature profile': {
    Empty: profile,
    Running: { ...profile, fieldData: cooled(20), history: earlierReadings },
    'Beyond its limits': { ...profile, fieldData: cooled(60, { invalid: true, autoStop: true }) },
    'Read-only': { ...profile, fieldData: cooled(60, { cancelled: Date.now() - 30 * MINUTE }), readOnly: true },
    'Thousands of readings': { ...profile, fieldData: cooled(3000) },
  },
  Signature: {
    Empty: question('Signature Capture', 'Signature'),
    Signed: { ...question('Signature Capture', 'Signature'), fieldData: signature },
    'Read-only': { ...question('Signature Capture', 'Signature'), fieldData: signature, readOnly: true },
  },
  People: {
    'Several staff': { ...question('Multi-select from Staff', 'Who walks along?'), fieldData: '5,2,9999' },
    'Staff with actions and a photo': {
      ...question('Multi-select from Staff', 'Who walks along?'),
      fieldData: '5',
      bulletins: [{ bulletinId: 1, message: 'Bring a second radio', status: 'To Do', isAction: true } as Bulletin],
      attachments: [{ attachmentId: 1, fileName: 'scaffold.jpg' }],
    },
    'One of the staff': { ...question('Staff List - Select From', 'Who is in charge?'), fieldData: 4 },
    'Staff or a new name': {
      ...question('Staff List - Select From', 'Who is in charge?', { advancedSettings: 'allowNewStaff:true' }),
      fieldData: 'Sam Lee',
    },
    'Read-only staff': { ...question('Multi-select from Staff', 'Who walks along?'), fieldData: '5,2', readOnly: true },
    Supplier: question('Supplier List - Select From', 'Who delivered it?'),
  },
  'Completed form': {
    None: question('Link to Completed Form', 'Which permit covers it?', { formCategory: 'Permits' }),
    Linked: {
      ...question('Link to Completed Form', 'When was it cleaned last?', { formCategory: 'Cleaning' }),
      fieldData: 2,
    },
    'Linked long ago': {
      questionDetail: {
        ...question('Link to Completed Form', 'When was it cleaned last?', { formCategory: 'Cleaning' })
          .questionDetail!,
        answer: { answerText: 'Weekly clean|Cleaning|1746230400000|Jonas Reid' } as Answer,
      },
      fieldData: 999,
    },
  },
  'Library items': {
    'Food item': question('Food Items - Select From', 'What was measured?', { resourceTypeId: 2 }),
    'Chosen food item': {
      ...question('Food Items - Select From', 'What was measured?', { resourceTypeId: 2 }),
      fieldData: 21500,
    },
    'Typed food item': {
      ...question('Food Items - Select From', 'What was measured?', { resourceTypeId: 2 }),
      fieldData: 0,
    },
    Hazard: question('Hazards/Risks - Select From', 'What could go wrong?', { resourceTypeId: 3 }),
    'Control measures': {
      ...question('Action Control Measures - Select From', 'What do we do about it?', { resourceTypeId: 4 }),
      fieldData: '#v2|40000:Wear gloves|0:Extra ventilation',
      previousActivityTypeId: 2,
    },
    Document: question('Resources - Select From', 'Which plan did you follow?'),
    'Chosen document': { ...question('Resources - Select From', 'Which plan did you follow?'), fieldData: 10000 },
    'Read-only measures': {
      ...question('Action Control Measures - Select From', 'What do we do about it?', { resourceTypeId: 4 }),
      fieldData: '#v2|40000:Wear gloves|0:Extra ventilation',
      readOnly: true,
    },
  },
};

@Component({
  selector: 'app-gallery-editors',
  imports: [IonButton, SampleComponent],
  template: `
    <p role="status">{{ result() }}</p>
    @for (editor of editors; track editor.name) {
      <app-sample [name]="editor.name">
        @for (sample of editor.samples; track sample[0]) {
          <ion-button fill="outline" (click)="edit(sample[1])">{{ sample[0] }}</ion-button>
        }
      </app-sample>
    }
  `,
})
export default class GalleryEditors {
  private readonly answerPopup = inject(AnswerPopup);

  constructor() {
    fillStore();
  }

  protected readonly editors = Object.entries(editors).map(([name, samples]) => ({
    name,
    samples: Object.entries(samples),
  }));
  protected readonly result = signal('');

  protected async edit(field: EditFieldParams): Promise<void> {
    this.result.set(JSON.stringify(await this.answerPopup.edit(field)) ?? 'Cancelled');
  }
}
