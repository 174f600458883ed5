import type { Answer, Form, FormInstance } from '../src/app/forms/engine/form';
import type { User } from '../src/app/signin/user';
import { type Call, type Calls, Refusal } from './call.ts';
import { type Answering, demoAnswers } from './demo-answers.ts';
import { type DemoOrganisation, systemForms } from './demo-organisation.ts';
import { makeEquipment } from './equipment.ts';
import { type FormSketch, formSketches } from './form-sketches.ts';
import { newId } from './ids.ts';
import { makeResources } from './library.ts';
import { resourceType } from './library-sketches.ts';
import { supplierSketches } from './people-sketches.ts';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const historyDays = 21;
const largest = { forms: 500, formInstances: 3000 };

/** The app asks for these by their id; they are not offered among the others. */
const unlisted = [systemForms.checkInCheckOut, systemForms.hazardBoard];

type OwnedForm = Form & { organisationId: number };

/** The id of an organisation's own copy of a form that the server's constants name. */
export const systemFormId = (firstId: number, initialFormId: number) =>
  firstId + Object.values(systemForms).indexOf(initialFormId);

/** The organisation's forms, and how people filled them in during the last weeks and today. */
export function makeForms(organisation: DemoOrganisation): { forms: OwnedForm[]; formInstances: FormInstance[] } {
  const { edition, firstId, organisationId, size } = organisation;
  const sketches = formSketches[edition];
  const forms = (size === 'large' ? [...sketches, ...variants(sketches)] : sketches).map((sketch, index) => ({
    ...formRecord(sketch, firstId, index),
    organisationId,
  }));
  const fillings = size === 'large' ? busiestDay(forms, organisation) : recentWeeks(forms, organisation);
  const choices: Choices = {
    equipments: makeEquipment(organisation).equipments,
    supplier: { id: firstId, name: supplierSketches[edition][0].name },
    foodItem: makeResources(organisation).find(({ resourceTypeId }) => resourceTypeId === resourceType.foodItem),
  };
  return {
    forms,
    formInstances: fillings.map((filling, index) => instanceRecord(filling, organisation, choices, index)),
  };
}

type Choices = Omit<Answering, 'author' | 'when'>;

function variants(sketches: FormSketch[]): FormSketch[] {
  const ownSketches = sketches.slice(Object.keys(systemForms).length);
  return Array.from({ length: largest.forms - sketches.length }, (_, index) => {
    const sketch = ownSketches[index % ownSketches.length];
    return { ...sketch, name: `${sketch.name}, crew ${Math.floor(index / ownSketches.length) + 2}` };
  });
}

const answerTypes = Object.values(formSketches)
  .flat()
  .flatMap(({ questions }) => questions.map(([answerType]) => answerType));

function formRecord({ questions, ...sketch }: FormSketch, firstId: number, index: number): Form {
  const formId = firstId + index;
  return {
    formId,
    initialFormId: formId,
    version: 1,
    ...sketch,
    questions: questions.map(([answerType, text, { categoryId, ...more } = {}], place) => ({
      questionId: formId * 100 + place,
      absoluteId: formId * 100 + place,
      questionText: text.replace(' *', ''),
      isMandatory: text.endsWith(' *'),
      answerType,
      answerTypeId: answerTypes.indexOf(answerType) + 1,
      sequence: place + 1,
      // a sketch names the place of an equipment category
      ...(categoryId && { categoryId: firstId + categoryId }),
      ...more,
    })),
  };
}

/** Somebody fills in a form. */
interface Filling {
  form: Form;
  when: number;
  author: User;
  timesOfDay?: string;
  isDraft?: boolean;
}

/** The most that a device can be sent at once. */
const busiestDay = (forms: Form[], { users, now }: DemoOrganisation): Filling[] =>
  Array.from({ length: largest.formInstances }, (_, index) => ({
    form: forms[index % forms.length],
    when: today(now, now - index * 1000),
    author: users[0],
  }));

function recentWeeks(forms: Form[], { edition, users, now }: DemoOrganisation): Filling[] {
  const author = (seed: number) => users[seed % users.length];
  const due = (frequency: string) => forms.filter(form => form.formFrequencyIdentifier === frequency);
  const times = (form: Form) => form.timesOfDay!.split(',');
  const [checkIn, preStart, induction] = forms;

  const history = Array.from({ length: historyDays }, (_, index) => index + 1).flatMap((daysAgo): Filling[] => {
    const at = (time: string) => timeOfDay(now - daysAgo * DAY, time);
    const weekly = daysAgo % 7 ? [] : due('Weekly');
    const whenNeeded = daysAgo % 5 ? [] : forms.filter(form => form.isAdHoc).slice(-3);
    return [
      { form: checkIn, when: at('7:40 AM'), author: author(daysAgo) },
      { form: preStart, when: at('7:50 AM'), author: author(daysAgo) },
      ...due('Daily').flatMap((form, index) =>
        times(form).map(time => ({ form, when: at(time), author: author(daysAgo + index), timesOfDay: time })),
      ),
      ...weekly.map(form => ({ form, when: at('10:15 AM'), author: author(daysAgo) })),
      ...whenNeeded.map((form, index) => ({ form, when: at('1:20 PM'), author: author(daysAgo + index) })),
    ];
  });
  const lastMonth = due('Monthly').map(form => ({ form, when: now - 31 * DAY, author: author(1) }));
  const inductions = users.map(author => ({ form: induction, when: now - 40 * DAY, author }));

  // the first of today's checklists is done and the second begun, on sites by everybody for themselves
  const [done, begun] = due('Daily');
  const sinceMorning = (edition === 'kelvo' ? users : users.slice(0, 1)).flatMap((author): Filling[] =>
    [done, begun].map(form => {
      const [time] = times(form);
      const when = today(now, Math.min(timeOfDay(now, time) + 10 * MINUTE, now - 20 * MINUTE));
      return { form, when, author, timesOfDay: time, isDraft: form === begun };
    }),
  );
  const checkedIn = users
    .slice(1, 3)
    .map(author => ({ form: checkIn, when: today(now, now - 90 * MINUTE), author, isDraft: true }));
  return [...inductions, ...lastMonth, ...history, ...sinceMorning, ...checkedIn];
}

/** "7:30 AM" on the day of a moment. */
const timeOfDay = (moment: number, time: string) => Date.parse(`${new Date(moment).toDateString()} ${time}`);

/** Shortly after midnight, what would have been yesterday happened since. */
const today = (now: number, moment: number) => Math.max(moment, timeOfDay(now, '12:00 AM') + 1);

function instanceRecord(
  { form, when, author, timesOfDay, isDraft }: Filling,
  { organisationId, firstId, sites }: DemoOrganisation,
  choices: Choices,
  index: number,
): FormInstance {
  const site = sites[0];
  const formInstanceId = firstId + index;
  const answered = form.questions.slice(0, isDraft ? Math.ceil(form.questions.length / 2) : undefined);
  return {
    formInstanceId,
    localId: ((index * 37) % 10_001) + 1,
    formId: form.formId,
    initialFormId: form.initialFormId,
    formName: form.name,
    formCategory: form.formCategory,
    formFrequencyId: form.formFrequencyId,
    organisationId,
    siteId: site?.siteId ?? null,
    siteName: site?.name ?? null,
    answerDate: String(when),
    timesOfDay,
    whenCreated: when,
    whenLastModified: when + 6 * MINUTE,
    whenCreatedInMobile: when,
    whenLastModifiedInMobile: when + 6 * MINUTE,
    isComplete: !isDraft,
    createdByStaffId: author.staffId,
    lastModifiedByStaffId: author.staffId,
    isSavedOffline: false,
    pinnedInstance: ids(site?.pinnedInitialFormIds ?? '').includes(form.initialFormId),
    saveHistory: '[]',
    bulletins: [],
    answers: answered
      .flatMap(question => demoAnswers(question, { author, when, ...choices }))
      .map((answer, place) => ({ ...answer, answerId: formInstanceId * 100 + place })),
  };
}

const ids = (list = '') => list.split(',').map(Number);

/** What the server sends in a list: the id on the device bears another name there. */
const listed = ({ localId, ...instance }: FormInstance) => ({ ...instance, localid: localId });

/** The organisation's instances of the site and the staff member that the query names; newest first. */
const instancesOf = ({ world, organisationId, query }: Call) =>
  world.formInstances
    .filter(instance => instance.organisationId === organisationId)
    .filter(({ siteId }) => !query.siteId || siteId === Number(query.siteId))
    .filter(({ createdByStaffId }) => !query.staffId || createdByStaffId === Number(query.staffId))
    .sort((one, other) => other.whenLastModified! - one.whenLastModified!);

/** A form without an id that comes again, since its first reply was lost, is still the same form. */
const isSameInstance = (held: FormInstance, sent: FormInstance) =>
  sent.formInstanceId
    ? held.formInstanceId === sent.formInstanceId
    : held.localId === sent.localId &&
      held.formId === sent.formId &&
      held.whenCreatedInMobile === sent.whenCreatedInMobile;

const isSameAnswer = (held: Answer, sent: Answer) =>
  sent.answerId
    ? held.answerId === sent.answerId
    : held.questionId === sent.questionId &&
      (sent.answerTypeIdentifier === 'Equipment Category'
        ? held.answerText === sent.answerText
        : held.repeatId === sent.repeatId);

/** Takes a new instance, or the changes of a known one: answers that were not sent stay. */
function save({ world, organisationId }: Call, sent: FormInstance): FormInstance {
  const held = world.formInstances.find(
    instance => instance.organisationId === organisationId && isSameInstance(instance, sent),
  );
  if (sent.formInstanceId && !held) {
    throw new Refusal(404, 'Your organisation has no such form instance');
  }
  const answers = [...(held?.answers ?? [])];
  for (const answer of sent.answers ?? []) {
    const place = answers.findIndex(former => isSameAnswer(former, answer));
    answers.splice(place < 0 ? answers.length : place, 1, {
      ...answer,
      answerId: answers[place]?.answerId ?? newId(),
      tempAttachments: undefined,
      duplicatedAttachmentsToSave: undefined,
    });
  }
  const now = Date.now();
  const saved: FormInstance = {
    ...held,
    ...sent,
    organisationId,
    formInstanceId: held?.formInstanceId ?? newId(),
    whenCreated: held?.whenCreated ?? now,
    whenLastModified: now,
    isSavedOffline: false,
    failedToUpload: undefined,
    answers,
  };
  world.formInstances.splice(held ? world.formInstances.indexOf(held) : world.formInstances.length, 1, saved);
  return saved;
}

export const formCalls: Calls = {
  'POST /api/formInstances': call => save(call, call.body as FormInstance),

  'POST /api/formInstances/saveAll': call => (call.body as FormInstance[]).map(instance => save(call, instance)),

  'GET /api/forms/organisation/:id': ({ world, organisationId, params }) => {
    if (Number(params.id) !== organisationId) {
      throw new Refusal(403, 'You do not belong to this organisation');
    }
    return world.forms.filter(form => form.organisationId === organisationId && !unlisted.includes(form.initialFormId));
  },

  'GET /api/forms/detail/:id': ({ world, organisationId, params }) => {
    const form = world.forms.find(form => form.formId === Number(params.id) && form.organisationId === organisationId);
    if (!form) {
      throw new Refusal(404, 'Your organisation has no such form');
    }
    return form;
  },

  'GET /api/formInstances/formInstancesForPeriods': call => {
    const { query } = call;
    const isWithin = (instance: FormInstance, period: 'Daily' | 'Weekly' | 'Monthly') =>
      Number(instance.answerDate) >= Number(query[`periodStart${period}`]) &&
      Number(instance.answerDate) <= Number(query[`periodEnd${period}`]);
    return instancesOf(call)
      .filter(
        instance =>
          isWithin(instance, 'Daily') ||
          (isWithin(instance, 'Weekly') && ids(query.formIdWeekly).includes(instance.formId)) ||
          (isWithin(instance, 'Monthly') && ids(query.formIdMonthly).includes(instance.formId)),
      )
      .map(listed);
  },

  'GET /api/formInstances/latestFormInstances': call =>
    instancesOf(call)
      .filter(({ formId }) => formId === Number(call.query.formId))
      .slice(0, 10)
      .map(listed),

  'GET /api/formInstances/latest': call => {
    const instances = instancesOf(call);
    return ids(call.query.pinned)
      .flatMap(pinned => instances.find(({ initialFormId }) => initialFormId === pinned) ?? [])
      .map(listed);
  },

  'GET /api/formInstances/latestInduction': call =>
    instancesOf(call).find(
      ({ initialFormId, createdByStaffId }) =>
        initialFormId === systemForms.siteInduction && createdByStaffId === call.user.staffId,
    ) ?? [],
};
