import type { Bulletin } from '../bulletins/bulletin';
import type { FormCategory } from '../signin/organisation';

const SEPARATOR = ' : ';

/** The lines of a bulletin about a workflow: its label and state, the form, and what else there is to say. */
export function workflowLines(message: string | null | undefined): [label: string, form: string, rest: string] {
  const [label, form = '', ...rest] = (message ?? '').split(SEPARATOR);
  return [label, form, rest.join(SEPARATOR)];
}

/** The state of the workflow, which its label ends with: "Hot work 214 (Submitted)". */
export function workflowStateOf(message: string | null | undefined): string {
  const [label] = workflowLines(message);
  const start = label.lastIndexOf(' (');
  return start < 0 ? '' : label.slice(start + 2, -1);
}

/** That of the form category which the bulletin names. */
export function workflowIcon({ colour }: Pick<Bulletin, 'colour'>, categories: readonly FormCategory[] | null): string {
  const category = colour ? categories?.find(({ name }) => name === colour) : undefined;
  return `assets/icon/${category?.icon || 'type_approval.png'}`;
}
