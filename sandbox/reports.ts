import type { ReportDefinition, StoredFormReport } from '../src/app/reports/form-report';
import { type Calls, Refusal } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { makeForms } from './forms.ts';
import { newId } from './ids.ts';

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
      form: 'Cooking temperatures',
      questions: ['Dish', 'Core temperature', 'Measured at'],
      historicDaysToLoad: 14,
    },
    { form: 'Opening checks', questions: ['Everybody at work is well', 'No sign of pests'], historicDaysToLoad: 30 },
  ],
};

const typesWithFilter = ['Date', 'Date/Time', 'Multi-Choice', 'Multi-Choice - Multi Select'];

/** The same reports for every user. */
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
  return { formReports };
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

export const reportCalls: Calls = {
  'GET /api/formReports': ({ world, query, user }) => {
    if (Number(query.userId) !== user.userId) {
      throw new Refusal(403, 'You may load only your own reports');
    }
    return world.formReports.filter(({ userId }) => userId === user.userId);
  },

  'POST /api/formReports': ({ world, body, organisationId, user }) => {
    const { reportDetail } = body as StoredFormReport;
    const report: StoredFormReport = { formReportId: newId(), userId: user.userId, organisationId, reportDetail };
    world.formReports.push(report);
    return report;
  },

  'POST /api/formReports/delete': ({ world, body, user }) => {
    const { id } = body as { id: number };
    const place = world.formReports.findIndex(
      ({ formReportId, userId }) => formReportId === id && userId === user.userId,
    );
    if (place < 0) throw new Refusal(404, 'You have no such report');
    return world.formReports.splice(place, 1)[0];
  },
};
