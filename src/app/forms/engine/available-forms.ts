import type { FormCategory } from '../../signin/organisation';
import { compareNames } from '../../store/compare-names';
import { Configuration } from '../../store/configuration';
import { findBy } from '../../store/find-by';
import type { Form, FormInstance, Question } from './form';
import { categoriesOf } from './form-logic';

const RESOURCE_TYPES: [answerType: string, resourceTypeId: number][] = [
  [Configuration.RESOURCE_LIST_SELECT_ANSWER_TYPE, Configuration.DOCUMENT_RESOURCE_RESOURCE_TYPE_ID],
  [Configuration.HAZARD_RISKS_ANSWER_TYPE, Configuration.HAZARD_RESOURCE_TYPE_ID],
  [Configuration.ACTION_CONTROL_MEASURES_ANSWER_TYPE, Configuration.ACTION_CONTROL_RESOURCE_TYPE_ID],
  [Configuration.FOOD_ITEMS_ANSWER_TYPE, Configuration.OZT_FOOD_ITEMS_RESOURCE_TYPE_ID],
];

const findByFirstVersion = findBy<Form, 'initialFormId'>('initialFormId');
const findByVersion = findBy<Form, 'formId'>('formId');

/** The version in use of the form that an instance belongs to. */
export const findInUse = (
  forms: readonly Form[] | null,
  { formId, initialFormId }: Pick<FormInstance, 'formId' | 'initialFormId'>,
): Form | undefined => (initialFormId ? findByFirstVersion(forms, initialFormId) : findByVersion(forms, formId));

/** The forms as screens list them: by name, a daily checklist once for each of its times. */
export function prepareAvailableForms(forms: readonly Form[], categories: FormCategory[] | null): Form[] {
  return forms
    .flatMap(form => {
      const prepared = prepareForm(form, categories);
      return form.timesOfDay && form.isCheckList && form.formFrequencyIdentifier === 'Daily'
        ? form.timesOfDay.split(',').map(timesOfDay => ({ ...prepared, timesOfDay, allDayForm: false }))
        : prepared;
    })
    .map(form => ({ form, name: form.name.toLowerCase() }))
    .sort(compareNames)
    .map(({ form }) => form);
}

export const prepareForm = (form: Form, categories: FormCategory[] | null): Form => ({
  ...form,
  ...iconAndColour(form, categories),
  isFavourite: false,
  allDayForm: true,
  questions: form.questions.map(prepareQuestion),
});

/** The build turns a spread into a loop, which is felt at the 20,000 questions of a large organisation. */
function prepareQuestion(question: Question): Question {
  const { answerType } = question;
  return Object.assign({}, question, {
    repeatId: 0,
    lastRepeat: true,
    precision: question.precision ?? (answerType === Configuration.MAINTENANCE_VALUE ? 0 : 1),
    resourceTypeId: RESOURCE_TYPES.find(([type]) => answerType.includes(type))?.[1] ?? question.resourceTypeId,
  });
}

/** Its own, else those of the first of its categories that has an icon. */
export function iconAndColour(
  { formTypeIcon, formTypeColour, formCategory }: Form | FormInstance,
  categories: FormCategory[] | null,
): { formTypeIcon: string; formTypeColour: string } {
  const names = categoriesOf({ formCategory }, categories);
  // the list is sorted by name
  const category = formTypeIcon ? undefined : categories?.find(({ name, icon }) => icon && names.includes(name.trim()));
  const icon = formTypeIcon || category?.icon || 'type_task@3x_dark.png';
  const file = icon.includes('_dark.png') ? icon : `${icon.slice(0, -4)}_dark.png`;
  return {
    formTypeIcon: file.includes('assets/icon') ? file : `assets/icon/${file}`,
    formTypeColour: (formTypeIcon ? formTypeColour : category?.colour) || '#EE4216',
  };
}
