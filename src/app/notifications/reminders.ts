import dayjs, { type Dayjs } from 'dayjs';
import { findInUse } from '../forms/engine/available-forms';
import type { Form, FormInstance, Question } from '../forms/engine/form';
import { findById } from '../forms/engine/instance-identity';
import { sourceOf } from '../forms/engine/listed-periods';
import { beginningOf } from '../forms/engine/past-midnight';
import { countsForUser } from '../forms/engine/schedule-filter';
import { firstVersionOf, isClosedOn, isDateInRange, minutesOfDay } from '../forms/engine/scheduled-forms';
import type { Organisation } from '../signin/organisation';
import type { AppState } from '../store/app-state';
import { Configuration } from '../store/configuration';
import type { LocalNotification } from './local-notification';
import { LocalNotificationFormatter } from './local-notification-formatter';

const DAYS_AHEAD = 3;
const TIME = 'h:mm A';
const MINUTE = 60_000;

/** The reminders that the loaded forms call for, the most important kind first, and those of forms that are out of sight. */
export function buildReminders(state: AppState, former: LocalNotification[]): LocalNotification[] {
  const { formState, globalConstant, organisationState, userState } = state;
  const now = dayjs();
  const instances = formState.formInstances ?? [];
  const own = instances.filter(instance =>
    countsForUser(instance, findInUse(formState.availableForms, instance), state),
  );
  const reminders = [
    ...setupFormLocalNotification(formState.dailyNotificationForms, own, now, organisationState),
    ...setupQuestionNotifications([formState.availableForms, formState.formerForms], instances, now),
    ...former.filter(reminder => isOutOfSight(reminder, state, now)),
    ...setupMonthlyFormLocalNotification(
      // the scheduled ones are those of the month that the user looks at
      formState.availableForms ?? [],
      own,
      globalConstant?.monthlyFormDueTime ?? '',
      now,
    ),
  ];
  const known = new Set<string>();
  return reminders
    .filter(({ extra: { formId, formInstanceId, dueTimeInEpoch } }) => {
      const key = `${formId} ${formInstanceId} ${dueTimeInEpoch}`;
      return !known.has(key) && known.add(key);
    })
    .map(reminder => ({ ...reminder, extra: { ...reminder.extra, userId: userState.user?.userId } }));
}

/** Of a form under way at another site, or at this one until the server has said what there is. */
function isOutOfSight({ extra }: LocalNotification, state: AppState, now: Dayjs): boolean {
  const { formInstanceId, siteId, userId } = extra;
  const { formState, siteState, userState } = state;
  // somebody may have signed out since it was read
  if (!formInstanceId || !siteId || userId !== userState.user?.userId) return false;
  if (findById(formState.formInstances ?? [], formInstanceId)) return false;
  const [start, end] = [now.startOf('day').valueOf(), now.endOf('day').valueOf()];
  return siteId !== siteState.selectedSite?.siteId || sourceOf(formState.listedPeriods, start, end) !== 'server';
}

/** Before a daily checklist is due: today, unless it is started already, and on the next days that are not closed. */
function setupFormLocalNotification(
  forms: Form[],
  instances: FormInstance[],
  now: Dayjs,
  organisation: Organisation | null,
): LocalNotification[] {
  const slot = (form: Form | FormInstance) => `${firstVersionOf(form)} ${form.timesOfDay}`;
  const started = new Set(during(now, 'day', instances).map(slot));
  const days = Array.from({ length: DAYS_AHEAD + 1 }, (_, ahead) => {
    const day = now.startOf('day').add(ahead, 'day');
    return { day, weekday: day.format('ddd'), isToday: !ahead };
  }).filter(({ day }) => !isClosedOn(day.format('YYYY-MM-DD'), organisation));
  return forms.flatMap(form => {
    const setting = form.reminderNotificationSetting;
    if (form.allDayForm || !setting) return [];
    const minutes = minutesOfDay(form.timesOfDay);
    return days
      .filter(({ weekday }) => !form.daysOfWeek || form.daysOfWeek.includes(weekday))
      .map(({ day, isToday }) => ({ due: day.minute(minutes), isToday }))
      .filter(
        ({ due, isToday }) =>
          !isToday || (due.subtract(setting.duration, 'minute').isAfter(now) && !started.has(slot(form))),
      )
      .map(({ due }) =>
        LocalNotificationFormatter.formatNotification({
          title: form.name,
          reminderName: setting.name,
          formId: form.formId,
          timesOfDay: form.timesOfDay ?? '',
          dueTimeInEpoch: due.valueOf(),
          minutesBefore: setting.duration,
        }),
      );
  });
}

/** Before a checklist of this month is due. */
function setupMonthlyFormLocalNotification(
  forms: Form[],
  instances: FormInstance[],
  timesOfDay: string,
  now: Dayjs,
): LocalNotification[] {
  const started = new Set(during(now, 'month', instances).map(firstVersionOf));
  const monthly = forms.filter(
    ({ isCheckList, formFrequencyIdentifier }) => isCheckList && formFrequencyIdentifier === 'Monthly',
  );
  return monthly.flatMap(form => {
    const { dateOfMonth, monthsOfYear, reminderNotificationSetting: setting } = form;
    if (!setting || !dateOfMonth || (monthsOfYear && !monthsOfYear.includes(now.format('MMM')))) return [];
    const due = now.startOf('month').date(Math.min(dateOfMonth, now.daysInMonth())).minute(minutesOfDay(timesOfDay));
    const minutesBefore = setting.duration || 0;
    if (started.has(form.initialFormId) || now.isAfter(due.subtract(minutesBefore, 'minute'))) return [];
    return LocalNotificationFormatter.formatNotification({
      title: form.name,
      reminderName: setting.name || 'End of month reminder',
      formId: form.formId,
      timesOfDay,
      dueTimeInEpoch: due.valueOf(),
      minutesBefore,
    });
  });
}

/** The list also holds instances of other days that somebody has looked at. */
function during(now: Dayjs, unit: 'day' | 'month', instances: FormInstance[]): FormInstance[] {
  const [start, end] = [now.startOf(unit).valueOf(), now.endOf(unit).valueOf()];
  return instances.filter(instance => isDateInRange(instance, start, end));
}

function setupQuestionNotifications(
  versions: (Form[] | null)[],
  instances: FormInstance[],
  now: Dayjs,
): LocalNotification[] {
  const reminded = versions.map(forms => remindedForms(forms ?? []));
  return instances.flatMap(instance => {
    const form = reminded.map(forms => forms.get(instance.formId)).find(Boolean);
    return form ? [...setupQuestionAlarm(instance, form, now), ...setupAnswerTimeReminder(instance, form, now)] : [];
  });
}

/** Before a question of a started form is due, for as long as it has no answer. */
function setupQuestionAlarm(instance: FormInstance, { name, alarms }: RemindedForm, now: Dayjs): LocalNotification[] {
  const answered = new Set(instance.answers?.map(({ questionId }) => questionId));
  return alarms
    .filter(({ questionId }) => !answered.has(questionId))
    .flatMap(({ questionId, questionText, questionMetaData }) => {
      const setting = questionMetaData!.reminderNotificationSetting!;
      const due = beginningOf(instance) + (questionMetaData!.minutesAfterInstanceCreation ?? 0) * MINUTE;
      if (!(due - setting.duration * MINUTE >= now.valueOf())) return [];
      return LocalNotificationFormatter.formatNotification({
        title: name,
        questionName: questionText,
        reminderName: setting.name,
        formId: instance.formId,
        formInstanceId: instance.formInstanceId || instance.localId,
        siteId: instance.siteId,
        questionId,
        timesOfDay: dayjs(due).format(TIME),
        dueTimeInEpoch: due,
        minutesBefore: setting.duration,
      });
    });
}

/** Before a time that somebody entered as an answer. */
function setupAnswerTimeReminder(
  instance: FormInstance,
  { name, answerTimes }: RemindedForm,
  now: Dayjs,
): LocalNotification[] {
  return (instance.answers ?? []).flatMap(answer => {
    const question = answerTimes.get(answer.questionId);
    if (!question || answer.answerTypeIdentifier !== Configuration.TIME_ANSWER_TYPE) return [];
    if (answer.useSystemTime || !answer.answerNumeric) return [];
    const minutesBefore = question.questionMetaData!.reminderBeforeAnswerTime!;
    const due = answer.answerNumeric;
    if (due - minutesBefore * MINUTE < now.valueOf()) return [];
    return LocalNotificationFormatter.formatNotification({
      title: name,
      questionName: question.questionText,
      reminderName: `${minutesBefore}min Reminder`,
      formId: instance.formId,
      formInstanceId: instance.formInstanceId || instance.localId,
      siteId: instance.siteId,
      questionId: question.questionId,
      timesOfDay: dayjs(due).format(TIME),
      dueTimeInEpoch: due,
      minutesBefore,
      repeatId: answer.repeatId ?? 0,
      isRelativeToAnswerTime: true,
    });
  });
}

/** A form some of whose questions carry reminders. */
interface RemindedForm {
  name: string;
  /** Due some time after the form was started. */
  alarms: Question[];
  /** With a reminder before the time that is their answer, by id. */
  answerTimes: Map<number, Question>;
}

const indexes = new WeakMap<Form[], Map<number, RemindedForm>>();

/** By form id; made once for each list, since reminders are built anew after every save. */
function remindedForms(forms: Form[]): Map<number, RemindedForm> {
  let index = indexes.get(forms);
  if (!index) {
    index = new Map();
    for (const { formId, name, questions, whenDeleted } of forms) {
      if (whenDeleted || index.has(formId)) continue;
      const alarms = questions.filter(({ questionMetaData }) => questionMetaData?.reminderNotificationSetting);
      const answerTimes = questions.filter(
        ({ questionMetaData }) => (questionMetaData?.reminderBeforeAnswerTime ?? -1) >= 0,
      );
      if (alarms.length || answerTimes.length) {
        index.set(formId, { name, alarms, answerTimes: new Map(answerTimes.map(each => [each.questionId, each])) });
      }
    }
    indexes.set(forms, index);
  }
  return index;
}
