import type { Bulletin } from '../src/app/bulletins/bulletin';
import type { Answer, Form, FormInstance, TaskToCreate } from '../src/app/forms/engine/form';
import { type Call, type Calls, Refusal } from './call.ts';
import { systemForms } from './demo-organisation.ts';
import { askToReadAgain } from './hazards.ts';
import { idsIn, newId } from './ids.ts';
import { type ActionRecord, assign, completeWork, finishAction, namesOf, staffAmong } from './tasks.ts';
import { keepReadings } from './temperature-profiles.ts';
import { withUnsetFields } from './unset-fields.ts';
import { moveWorkflow } from './workflows.ts';

/** What the server sends in a list: the id on the device bears another name there. */
const listed = (record: FormInstance) => {
  const { localId, ...instance } = withUnsetFields(record);
  return { ...instance, localid: localId };
};

/** The organisation's instances of the site and the staff member that the query names; newest first. */
const instancesOf = ({ world, organisationId, query }: Call) =>
  world.formInstances
    .filter(instance => instance.organisationId === organisationId)
    .filter(({ siteId }) => !query.siteId || siteId === Number(query.siteId))
    .filter(({ createdByStaffId }) => !query.staffId || createdByStaffId === Number(query.staffId))
    .sort((one, other) => other.whenLastModified! - one.whenLastModified!);

const isWithin = ({ answerDate, whenCreated }: FormInstance, start?: string, end?: string) => {
  const moment = Number(answerDate ?? whenCreated);
  return moment >= Number(start) && moment <= Number(end);
};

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
      held.repeatId === sent.repeatId &&
      (sent.answerTypeIdentifier !== 'Equipment Category' || held.answerText === sent.answerText);

/** Takes a new instance, or the changes of a known one: answers that were not sent stay. */
function save(call: Call, sent: FormInstance): { saved: FormInstance; written: Answer[] } {
  const { world, organisationId } = call;
  const instances: FormInstance[] =
    sent.initialFormId === systemForms.hazardBoard ? world.hazardBoards : world.formInstances;
  const held = instances.find(instance => instance.organisationId === organisationId && isSameInstance(instance, sent));
  if (sent.formInstanceId && !held) {
    throw new Refusal(404, 'Your organisation has no such form instance');
  }
  const form = world.forms.find(({ formId }) => formId === sent.formId);
  const now = Date.now();
  const saved: FormInstance = {
    ...held,
    ...sent,
    organisationId,
    formInstanceId: held?.formInstanceId ?? newId(),
    whenCreated: held?.whenCreated ?? now,
    whenLastModified: now,
    isSavedOffline: false,
    failedToUpload: false,
    answers: [...(held?.answers ?? [])],
    bulletins: [...(held?.bulletins ?? [])],
  };
  addTask(call, saved, saved, form);
  const written = (sent.answers ?? []).map(answer => write(call, saved, answer, form));
  instances.splice(held ? instances.indexOf(held) : instances.length, 1, saved);
  moveWorkflow(call, saved, form);
  completeWork(call, saved, {
    completedFormInstanceId: saved.formInstanceId,
    completedFormId: saved.formId,
    formInstanceIsCompleted: saved.isComplete,
    formInstanceAnswerDate: Number(saved.answerDate),
  });
  return { saved, written };
}

function write(call: Call, instance: FormInstance, posted: Answer, form?: Form): Answer {
  const answers = instance.answers!;
  const place = answers.findIndex(answer => isSameAnswer(answer, posted));
  const held: Partial<Answer> = answers[place] ?? {};
  const sent = keepReadings(held, posted);
  const valueOf = ({ answerText, answerNumeric }: Partial<Answer>) => answerText || (answerNumeric ?? null);
  const isChanged = valueOf(held) !== null && valueOf(held) !== valueOf(sent);
  const former = {
    oldText: held.answerText,
    oldNumeric: held.answerNumeric,
    staffId: call.user.staffId,
    date: Date.now(),
  };
  const answer: Answer = {
    ...sent,
    answerId: held.answerId ?? newId(),
    whenCreated: held.whenCreated ?? Date.now(),
    bulletins: [...(held.bulletins ?? [])],
    history: isChanged ? [...(held.history ?? []), former] : held.history,
    isDirty: false,
    tempAttachments: undefined,
    attachmentToDelete: undefined,
    duplicatedAttachmentsToSave: undefined,
    bulletinCreation: undefined,
    completedActionId: undefined,
  };
  if (posted.completedActionId) finishAction(call, posted.completedActionId);
  if (isChanged && instance.initialFormId === systemForms.hazardBoard) askToReadAgain(call, answer.answerId!);
  addTask(call, answer, instance, form);
  answers.splice(place < 0 ? answers.length : place, 1, answer);
  return answer;
}

/** What somebody asks for on an answer or on the form as a whole becomes a corrective action. */
function addTask(call: Call, record: Answer | FormInstance, instance: FormInstance, form?: Form): void {
  if (!record.createBulletin) return;
  const { world, user } = call;
  const question = form?.questions.find(({ questionId }) => questionId === (record as Answer).questionId);
  const task = record as TaskToCreate;
  const { opensFormId, opensResourceId, colour, whenDue, dueTime } = task;
  const assignments = assign(call, [], task.assignees ?? []);
  const names = namesOf(call, assignments);
  const bulletin: ActionRecord = {
    bulletinId: newId(),
    organisationId: instance.organisationId,
    siteId: instance.siteId,
    formInstanceId: instance.formInstanceId,
    answerId: (record as Answer).answerId,
    message: task.bulletinMessage ?? form?.name ?? '',
    description: task.bulletinDescription,
    parentName: question?.questionText ?? form?.name,
    type: 'ManualMobile',
    isAction: true,
    status: 'To Do',
    priority: task.priority as Bulletin['priority'],
    ...{ opensFormId, opensResourceId, colour, assignments },
    whenDue: whenDue && whenDue + (dueTime ?? 0) * 60_000,
    staffId: staffAmong(assignments),
    staffName: names,
    assignmentListNames: names,
    canDelete: true,
    firstName: user.firstName,
    lastName: user.lastName,
    createdByUserId: user.userId,
    createdByStaffId: user.staffId,
    whenCreated: Date.now(),
    whenLastModified: Date.now(),
  };
  world.bulletins.push(bulletin);
  record.bulletins!.push(bulletin);
  record.createBulletin = false;
}

/** Of a finished quiz, every answer with the right one beside it. */
function marked(form: Form, instance: FormInstance): FormInstance {
  const correctAnswer = ({ questionId }: Answer) =>
    form.questions.find(question => question.questionId === questionId)?.correctAnswer;
  instance.answers = instance.answers!.map(answer => ({ ...answer, correctAnswer: correctAnswer(answer) }));
  instance.maxScore = form.questions.filter(question => question.correctAnswer).length;
  instance.actualScore = instance.answers.filter(
    ({ answerText, correctAnswer }) => correctAnswer && answerText === correctAnswer,
  ).length;
  return instance;
}

export const formInstanceCalls: Calls = {
  'POST /api/formInstances': call => {
    const { saved, written } = save(call, call.body as FormInstance);
    const form = call.world.forms.find(({ formId }) => formId === saved.formId);
    const isQuiz = form?.formPurpose === 'Quiz' && call.query.withAudit;
    return withUnsetFields(isQuiz ? marked(form, saved) : { ...saved, answers: written });
  },

  'POST /api/formInstances/saveAll': call =>
    (call.body as FormInstance[]).map(instance => withUnsetFields(save(call, instance).saved)),

  'POST /api/formInstances/emailWithTemplate': ({ world, organisationId, body }) => {
    const { formInstanceId, email } = body as { formInstanceId: number; email: string };
    const instance = world.formInstances.find(
      instance => instance.formInstanceId === formInstanceId && instance.organisationId === organisationId,
    );
    const addresses = email.split(',').filter(Boolean);
    if (!instance || !addresses.every(address => /^\S+@\S+\.\S+$/.test(address))) return false;
    addresses.forEach(to => world.messages.push({ to, text: instance.formName ?? '', at: Date.now() }));
    return addresses.length > 0;
  },

  'GET /api/formInstances': call => {
    const { periodStart, periodEnd, formId, initialFormId, compact, includeAnswers } = call.query;
    const found = instancesOf(call)
      .filter(instance => isWithin(instance, periodStart, periodEnd))
      .filter(instance => !formId || idsIn(formId).includes(instance.formId))
      .filter(instance => !initialFormId || instance.initialFormId === Number(initialFormId))
      .map(listed);
    return found.map(instance => ({
      ...instance,
      answers: compact || includeAnswers === 'false' ? undefined : instance.answers,
      bulletins: compact ? undefined : instance.bulletins,
    }));
  },

  'GET /api/formInstances/formInstancesForPeriods': call => {
    const { query } = call;
    const isIn = (instance: FormInstance, period: 'Daily' | 'Weekly' | 'Monthly') =>
      isWithin(instance, query[`periodStart${period}`], query[`periodEnd${period}`]);
    return instancesOf(call)
      .filter(
        instance =>
          isIn(instance, 'Daily') ||
          (isIn(instance, 'Weekly') && idsIn(query.formIdWeekly).includes(instance.formId)) ||
          (isIn(instance, 'Monthly') && idsIn(query.formIdMonthly).includes(instance.formId)),
      )
      .map(listed);
  },

  // nothing is left of one that is gone
  'GET /api/formInstances/detail': ({ world, organisationId, query }) => {
    const found = world.formInstances.find(
      instance => instance.formInstanceId === Number(query.id) && instance.organisationId === organisationId,
    );
    return found ? withUnsetFields(found) : {};
  },

  'GET /api/formInstances/latestFormInstances': call =>
    instancesOf(call)
      .filter(({ formId }) => formId === Number(call.query.formId))
      .slice(0, 10)
      .map(listed),

  'GET /api/formInstances/latest': call => {
    const instances = instancesOf(call);
    return idsIn(call.query.pinned)
      .flatMap(pinned => instances.find(({ initialFormId }) => initialFormId === pinned) ?? [])
      .map(listed);
  },

  'GET /api/formInstances/latestInduction': call => {
    const found = instancesOf(call).find(
      ({ initialFormId, createdByStaffId }) =>
        initialFormId === systemForms.siteInduction && createdByStaffId === call.user.staffId,
    );
    return found ? withUnsetFields(found) : [];
  },
};
