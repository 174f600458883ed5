import type { Form } from '../forms/engine/form';
import { categoriesOf } from '../forms/engine/form-logic';
import type { FormCategory } from '../signin/organisation';
import { Configuration } from '../store/configuration';

/** A form as one of its categories lists it. */
export interface LibraryEntry {
  form: Form;
  formCategory: string;
}

/** A user marks a form in one of its categories, and not in the others. */
export const keyOf = ({ formId, formCategory }: { formId: number; formCategory: string }): string =>
  `${formId}|${formCategory}`;

/** The forms that may be started at any time, by name: each in its newest version, once for each of its categories. */
export function findLibraryEntries(forms: readonly Form[], categories: FormCategory[] | null): LibraryEntry[] {
  const newest = new Map<number, Form>();
  for (const form of forms) {
    const held = newest.get(form.initialFormId);
    if (form.isAdHoc && (!held || (form.version ?? 0) > (held.version ?? 0))) newest.set(form.initialFormId, form);
  }
  return [...newest.values()]
    .filter(({ formTypeName }) => formTypeName !== Configuration.CHECK_IN_OUT_TYPE)
    .map(form => ({ form, name: form.name.toLowerCase() }))
    .sort((one, other) =>
      one.name === other.name ? one.form.initialFormId - other.form.initialFormId : one.name < other.name ? -1 : 1,
    )
    .flatMap(({ form }) =>
      [...new Set(categoriesOf(form, categories))].filter(Boolean).map(formCategory => ({ form, formCategory })),
    );
}
