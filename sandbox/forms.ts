import type { Form, FormInstance } from '../src/app/forms/engine/form';
import { ANSWER_TYPE_LIST } from '../src/app/store/configuration.ts';
import type { User } from '../src/app/signin/user';
import { type Call, type Calls, Refusal } from './call.ts';
import { type Answering, demoAnswers } from './demo-answers.ts';
import { type DemoOrganisation, scaffoldRegister, systemForms } from './demo-organisation.ts';
import { makeEquipment } from './equipment.ts';
import { everyAnswerType, quarterlyAudit } from './every-answer-type.ts';
import { formForGroup, type FormSketch, formSketches, register } from './form-sketches.ts';
import { idsIn, newId } from './ids.ts';
import { makeLibrary } from './library.ts';
import { resourceType } from './library-sketches.ts';
import { supplierSketches } from './people-sketches.ts';
import { approversAmong, demoApprovalCount, nameOf } from './workflows.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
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
  const more =
    size === 'large'
      ? [...variants(sketches), quarterlyAudit(edition)]
      : [everyAnswerType(edition), formForGroup[edition], ...(edition === 'kelvo' ? [register] : [])];
  const forms = withFirstVersions(
    [...sketches, ...more].map((sketch, index) => ({
      ...withApprovers(formRecord(sketch, firstId, index), organisation.users),
      organisationId,
    })),
  );
  const fillings = size === 'large' ? busiestDay(forms, organisation) : recentWeeks(forms, organisation);
  const choices: Choices = {
    equipments: makeEquipment(organisation).equipments,
    supplier: { id: firstId, name: supplierSketches[edition][0].name },
    foodItem: makeLibrary(organisation).resources.find(
      ({ resourceTypeId }) => resourceTypeId === resourceType.foodItem,
    ),
  };
  return {
    forms,
    formInstances: fillings.map((filling, index) => instanceRecord(filling, organisation, choices, index)),
  };
}

type Choices = Omit<Answering, 'author' | 'when'>;

function variants(sketches: FormSketch[]): FormSketch[] {
  const ownSketches = sketches.slice(Object.keys(systemForms).length);
  return Array.from({ length: largest.forms - sketches.length - 1 }, (_, index) => {
    const sketch = ownSketches[index % ownSketches.length];
    return { ...sketch, name: `${sketch.name}, crew ${Math.floor(index / ownSketches.length) + 2}` };
  });
}

const withApprovers = (form: Form, users: User[]): Form =>
  form.approvalTemplate
    ? {
        ...form,
        approvalTemplate: { approverNames: approversAmong(users).map(nameOf).join(), ...form.approvalTemplate },
      }
    : form;

const answerTypes: string[] = [...ANSWER_TYPE_LIST];
/** Where the answers to some questions are picked from. */
const resourceTypes: Record<string, number> = {
  'Food Items - Select From': resourceType.foodItem,
  'Hazards/Risks - Select From': resourceType.hazard,
  'Action Control Measures - Select From': resourceType.actionControl,
};

function formRecord({ questions, ...sketch }: FormSketch, firstId: number, index: number): Form {
  const formId = firstId + index;
  return {
    formId,
    initialFormId: formId,
    version: 1,
    ...sketch,
    questions: questions.map(([answerType, text, more], place) => ({
      questionId: formId * 1000 + place,
      absoluteId: formId * 1000 + place,
      questionText: text.replace(' *', ''),
      isMandatory: text.endsWith(' *'),
      answerType,
      answerTypeId: answerTypes.indexOf(answerType) + 1,
      sequence: place + 1,
      resourceTypeId: resourceTypes[answerType],
      ...(typeof more === 'function' ? more(firstId) : more),
    })),
  };
}

/** A form in its second version comes with the first, whose id names both. */
const withFirstVersions = (forms: OwnedForm[]): OwnedForm[] =>
  forms.flatMap(form => {
    if (form.version !== 2) return form;
    const formId = form.formId + forms.length;
    const questions = form.questions
      .slice(0, -1)
      .map((question, place) => ({ ...question, questionId: formId * 1000 + place }));
    return [
      { ...form, initialFormId: formId },
      { ...form, initialFormId: formId, formId, version: 1, questions },
    ];
  });

export const isCurrent = ({ initialFormId, version }: Form, _: number, forms: Form[]) =>
  forms.every(other => other.initialFormId !== initialFormId || other.version! <= version!);

/** As when the office edits a form: its next version takes its place, with questions of its own. */
export function addVersion(forms: Form[], name: string): void {
  for (const form of forms.filter(isCurrent).filter(form => form.name === name)) {
    const formId = newId();
    const questions = form.questions.map((question, place) => ({ ...question, questionId: formId * 1000 + place }));
    forms.push({ ...form, formId, version: form.version! + 1, questions });
  }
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
    when: today(now, now - 2 * HOUR - index * 1000),
    author: users[0],
  }));

function recentWeeks(allForms: Form[], { edition, users, now }: DemoOrganisation): Filling[] {
  const author = (seed: number) => users[seed % users.length];
  const forms = allForms.filter(isCurrent);
  const due = (frequency: string) => forms.filter(form => form.formFrequencyIdentifier === frequency);
  const times = (form: Form) => form.timesOfDay!.split(',');
  const [checkIn, preStart, induction] = forms;

  const history = Array.from({ length: historyDays }, (_, index) => index + 1).flatMap((daysAgo): Filling[] => {
    const at = (time: string) => timeOfDay(now - daysAgo * DAY, time);
    const weekly = daysAgo % 7 ? [] : due('Weekly');
    const whenNeeded = daysAgo % 5 ? [] : forms.filter(form => form.isAdHoc && !form.approvalTemplate).slice(-3);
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
  // before there was a new version
  const former = allForms
    .filter((form, index) => !isCurrent(form, index, allForms))
    .map(form => ({ form, when: now - 28 * DAY, author: author(2) }));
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
  // one on each of the last days; those who approve have others to do the work
  const starters = users.filter(user => !approversAmong(users).includes(user));
  const forApproval = forms
    .filter(form => form.approvalTemplate && form.workflowTemplate?.maximumDuration)
    .flatMap(form =>
      Array.from({ length: demoApprovalCount }, (_, index): Filling => {
        return { form, when: now - (index + 1) * DAY, author: starters[0] ?? users[0] };
      }),
    );
  const registers = forms
    .filter(({ initialFormId }) => initialFormId === scaffoldRegister)
    .map(form => ({ form, when: now - 2 * DAY, author: author(1) }));
  return [
    ...inductions,
    ...former,
    ...lastMonth,
    ...history,
    ...sinceMorning,
    ...checkedIn,
    ...forApproval,
    ...registers,
  ];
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
    pinnedInstance: idsIn(site?.pinnedInitialFormIds).includes(form.initialFormId),
    saveHistory: '[]',
    bulletins: [],
    answers: answered
      .flatMap(question => demoAnswers(question, { author, when, ...choices }))
      .map((answer, place) => ({ ...answer, answerId: formInstanceId * 1000 + place })),
  };
}

/** A form is asked for in any version, and also when it is in no list. */
const ownForm = ({ world, organisationId }: Call, id: number) =>
  world.forms.find(form => form.formId === id && form.organisationId === organisationId);

export const formCalls: Calls = {
  'GET /api/forms/organisation/:id': ({ world, organisationId, params }) => {
    if (Number(params.id) !== organisationId) {
      throw new Refusal(403, 'You do not belong to this organisation');
    }
    return world.forms
      .filter(form => form.organisationId === organisationId && !unlisted.includes(form.initialFormId))
      .filter(isCurrent);
  },

  'GET /api/forms/detail/:id': call => ownForm(call, Number(call.params.id)),

  'GET /api/forms/details/': call => idsIn(call.query.formIds, '|').flatMap(id => ownForm(call, id) ?? []),
};
