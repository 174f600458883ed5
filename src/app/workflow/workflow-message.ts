const SEPARATOR = ' : ';

/** The lines of a bulletin about a workflow: its label and state, the form, and what else there is to say. */
export function workflowLines(message: string): [label: string, form: string, rest: string] {
  const [label, form = '', ...rest] = message.split(SEPARATOR);
  return [label, form, rest.join(SEPARATOR)];
}
