import type { Equipment } from '../src/app/equipment/equipment';
import type { SensorAdmin, SensorReading } from '../src/app/reports/dashboard';
import type { ReportDefinition, StoredFormReport } from '../src/app/reports/form-report';
import { type Calls, Refusal } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { makeEquipment } from './equipment.ts';
import { makeForms } from './forms.ts';

const MINUTE = 60_000;
const READING_INTERVAL = 30 * MINUTE;
const MOST_SENSORS = 50;

interface ReportSketch {
  form: string;
  questions: string[];
  historicDaysToLoad: number;
}

const reportSketches: Record<DemoOrganisation['edition'], ReportSketch[]> = {
  kelvo: [
    {
      form: 'Scaffold inspection',
      questions: ['Scaffold tag number', 'Guard rails and toe boards complete', 'Next inspection due'],
      historicDaysToLoad: 30,
    },
    { form: 'Delivery to site', questions: ['Supplier', 'Complete and undamaged'], historicDaysToLoad: 14 },
  ],
  ostrel: [
    {
      form: 'Delivery check',
      questions: ['Supplier', 'Chilled goods arrived at', 'Earliest use-by date'],
      historicDaysToLoad: 14,
    },
    { form: 'Probe calibration', questions: ['In iced water', 'In boiling water'], historicDaysToLoad: 30 },
  ],
};

const typesWithFilter = ['Date', 'Date/Time', 'Multi-Choice', 'Multi-Choice - Multi Select'];

/** The same reports for every user, and the sensors in the organisation's equipment. */
export function makeReports(organisation: DemoOrganisation) {
  const { organisationId, firstId, users } = organisation;
  const definitions = defineReports(organisation);
  const formReports = users.flatMap((user, place) =>
    definitions.map((definition, index): StoredFormReport => ({
      formReportId: firstId + place * definitions.length + index,
      userId: user.userId,
      organisationId,
      reportDetail: JSON.stringify(definition),
    })),
  );
  const sensors = makeEquipment(organisation)
    .equipments.filter(({ sensorId }) => sensorId)
    .slice(0, MOST_SENSORS)
    .map(({ sensorId, name }): SensorAdmin => ({ sensorId: sensorId!, name, organisationId }));
  return { formReports, sensors };
}

function defineReports(organisation: DemoOrganisation): ReportDefinition[] {
  const { forms } = makeForms({ ...organisation, size: 'demo' });
  return reportSketches[organisation.edition].map(({ form: formName, questions, historicDaysToLoad }) => {
    const form = forms.find(({ name }) => name === formName)!;
    return {
      formId: form.formId,
      selectedQuestions: form.questions
        .filter(({ questionText }) => questions.includes(questionText))
        .map(({ questionId, answerType }) => ({
          question: { questionId },
          filtering: null,
          canAddFilter: typesWithFilter.includes(answerType),
        })),
      answerDateOption: { question: { questionId: -1 }, filtering: null, canAddFilter: true },
      historicDaysToLoad,
    };
  });
}

/** Every half hour; it swings within the item's limits, and somebody leaves the door open for a while each afternoon. */
function readingsOf({ sensorId, entityLimit }: Equipment, start: number, end: number): SensorReading[] {
  const { lowerWarning, upperWarning } = entityLimit!;
  const range = upperWarning - lowerWarning;
  const readings: SensorReading[] = [];
  for (let time = Math.ceil(start / READING_INTERVAL) * READING_INTERVAL; time <= end; time += READING_INTERVAL) {
    const swing = Math.sin(time / (100 * MINUTE)) / 5;
    const isDoorOpen = new Date(time).getHours() === 15;
    const temperature = lowerWarning + range * (0.5 + swing + (isDoorOpen ? 0.6 : 0));
    readings.push({
      sensorId: sensorId!,
      receivedTime: time,
      temperature: Math.round(temperature * 10) / 10,
      voltage: 2.7,
      signalStrength: 61,
      hubId: 'H104',
    });
  }
  return readings;
}

export const reportCalls: Calls = {
  'GET /api/formReports': ({ world, query, user }) => {
    if (Number(query.userId) !== user.userId) {
      throw new Refusal(403, 'You may load only your own reports');
    }
    return world.formReports.filter(({ userId }) => userId === user.userId);
  },

  'GET /api/sensorAdmins': ({ world, organisationId }) =>
    world.sensors.filter(sensor => sensor.organisationId === organisationId),

  'GET /api/sensorReadings/dataLake': ({ world, organisationId, query }) => {
    const start = Number(query.start);
    const end = Math.min(Number(query.end), Date.now());
    return (query.sensorIds ?? '').split(',').flatMap(sensorId => {
      const item = world.equipments.find(item => item.sensorId === sensorId && item.organisationId === organisationId);
      if (!item) {
        throw new Refusal(404, `Your organisation has no sensor ${sensorId}`);
      }
      return readingsOf(item, start, end);
    });
  },
};
