import type { Bulletin } from '../bulletins/bulletin';
import type { FormCategory } from '../signin/organisation';
import { WorkflowUtil } from './workflow-util';

const SEPARATOR = ' : ';

/** The lines of a bulletin about a workflow: its label and state, the form, and what else there is to say. */
export function workflowLines(message: string | null | undefined): [label: string, form: string, rest: string] {
  const [label, form = '', ...rest] = (message ?? '').split(SEPARATOR);
  return [label, form, rest.join(SEPARATOR)];
}

/** The state of the workflow, which its label ends with: "Hot work 214 (Submitted)". */
export function workflowStateOf(message: string | null | undefined): string {
  return WorkflowUtil.extractWorkflowContainerLabelAndStatus(workflowLines(message)[0])[1];
}

/** That of the form category which the bulletin names. */
export function workflowIcon({ colour }: Pick<Bulletin, 'colour'>, categories: readonly FormCategory[] | null): string {
  const category = colour ? categories?.find(({ name }) => name === colour) : undefined;
  return `assets/icon/${category?.icon || 'type_approval.png'}`;
}
