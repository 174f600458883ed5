import { HttpBackend, HttpErrorResponse, HttpHeaders, type HttpRequest, HttpResponse } from '@angular/common/http';
import { defer } from 'rxjs';
import { bulletinsOf } from '../app/bulletins/bulletin-list';
import type { Answer, AnswerAttachment, FormInstance } from '../app/forms/engine/form';
import { rowKeyOfAnswer } from '../app/forms/engine/question-rows';
import type { WorkflowContainer } from '../app/workflow/workflow-container';
import { phone } from './phone';

/** What becomes of a request. */
export type Outcome =
  | 'answered'
  | 'refused'
  | 'unreachable'
  | 'under maintenance'
  | 'answered by something else'
  | 'refused after its work'
  | 'reply lost'
  | 'reply never comes';

/** The others come to nothing. */
const carriedOut: Outcome[] = ['answered', 'refused after its work', 'reply lost', 'reply never comes'];

/** The organisation's server in memory, as far as it takes forms and their files. */
export const formServer = {
  forms: [] as FormInstance[],
  workflows: [] as Partial<WorkflowContainer>[],
  /** By name, what each file holds. */
  uploads: new Map<string, string>(),
  requests: [] as { path: string; body: unknown }[],
  outcome: (_path: string, _body: unknown): Outcome => 'answered',
  keepsMilliseconds: true,
  /** By how much its clock is ahead of the phones'. */
  ahead: 0,
  /** How long a request or its reply is on its way. */
  travel: undefined as ((path: string, body: unknown) => Promise<void>) | undefined,

  reset(): void {
    lastId = 100_000;
    formServer.forms = [];
    formServer.workflows = [];
    formServer.uploads = new Map();
    formServer.requests = [];
    formServer.outcome = () => 'answered';
    formServer.keepsMilliseconds = true;
    formServer.ahead = 0;
    formServer.travel = undefined;
  },

  /** What the photos of a form show, in order. */
  photosOf(form: FormInstance): (string | undefined)[] {
    return form.answers!.flatMap(({ attachments }) =>
      (attachments ?? []).map(({ fileName }) => formServer.uploads.get(fileName ?? '')),
    );
  },

  /** What the corrective actions say that were made for a form. */
  actionsOf: (form: FormInstance): string[] => bulletinsOf(form).map(({ message }) => message),
};

/** Connects the app's present run with the server. */
export function connectionToServer() {
  const { run } = phone;
  const answer = async (request: HttpRequest<unknown>) => {
    const { pathname: path, searchParams: query } = new URL(request.url);
    const outcome = formServer.outcome(path, request.body);
    if (formServer.travel) await formServer.travel(path, request.body);
    const reply = await run.step(() => (carriedOut.includes(outcome) ? work(path, query, request.body) : null));
    if (formServer.travel) await formServer.travel(path, request.body);
    switch (outcome) {
      case 'answered':
        return new HttpResponse({ body: reply });
      case 'answered by something else':
        return new HttpResponse({ body: {} });
      case 'under maintenance':
        return new HttpResponse({ body: null, headers: new HttpHeaders({ maintenance_window_active: 'true' }) });
      case 'reply never comes':
        return new Promise<never>(() => undefined);
      default:
        throw new HttpErrorResponse({ status: outcome.startsWith('refused') ? 500 : 0, url: request.url });
    }
  };
  return {
    provide: HttpBackend,
    useValue: { handle: (request: HttpRequest<unknown>) => defer(() => answer(request)) },
  };
}

let lastId = 100_000;
const newId = () => (lastId += 1);

async function work(path: string, query: URLSearchParams, body: unknown): Promise<unknown> {
  formServer.requests.push({ path, body });
  switch (path) {
    case '/api/upload': {
      const name = `${newId()}.jpeg`;
      formServer.uploads.set(name, await ((body as FormData).get('file') as File).text());
      return [{ filepath: name, filename: name, mimetype: 'image/jpeg' }];
    }
    case '/api/attachments':
      return { ...(body as AnswerAttachment), attachmentId: newId() };
    case '/api/formInstances':
      return body ? save(asSent(body as FormInstance)) : listOf(query, 'periodStart', 'periodEnd');
    case '/api/formInstances/saveAll':
      return asSent(body as FormInstance[]).map(save);
    case '/api/formInstances/formInstancesForPeriods':
      return listOf(query, 'periodStartDaily', 'periodEndDaily');
    case '/api/tasks': {
      const bulletinId = Number(query.get('id'));
      const work = formServer.forms.findLast(({ sourceId }) => sourceId === bulletinId);
      return [{ bulletinId, completedFormId: work?.formId, completedFormInstanceId: work?.formInstanceId }];
    }
    case '/api/formInstances/latest': {
      const [initialFormId, site] = ['pinned', 'siteId'].map(name => Number(query.get(name)));
      const pinned = formServer.forms.filter(form => form.initialFormId === initialFormId && form.siteId === site);
      return structuredClone(
        pinned.toSorted((one, other) => other.whenLastModified! - one.whenLastModified!).slice(0, 1),
      );
    }
    case '/api/formInstances/detail':
      return structuredClone(formServer.forms.find(form => form.formInstanceId === Number(query.get('id'))) ?? {});
    case '/api/workflowContainer':
      return structuredClone(formServer.workflows);
    case '/api/formInstances/loadHazardBoard':
      return structuredClone(formServer.forms.find(form => form.siteId === Number(query.get('siteId'))) ?? null);
    default:
      return {};
  }
}

/** What is undefined does not travel. */
const asSent = <T>(body: T): T =>
  JSON.parse(JSON.stringify(body), (field, value) =>
    formServer.keepsMilliseconds || !field.startsWith('when') || !value ? value : value - (value % 1000),
  );

function listOf(query: URLSearchParams, ...period: string[]): FormInstance[] {
  const [start, end, site] = [...period, 'siteId'].map(name => Number(query.get(name)));
  const isAskedFor = ({ answerDate, siteId }: FormInstance) =>
    Number(answerDate) >= start && Number(answerDate) <= end && (!site || siteId === site);
  return structuredClone(formServer.forms.filter(isAskedFor));
}

function save(sent: FormInstance): FormInstance {
  const held = formServer.forms.find(form =>
    sent.formInstanceId
      ? form.formInstanceId === sent.formInstanceId
      : form.localId === sent.localId && form.whenCreatedInMobile === sent.whenCreatedInMobile,
  );
  const answers = new Map(held?.answers!.map(answer => [rowKeyOfAnswer(answer), answer]));
  const written = sent.answers!.map(answer => {
    const row = rowKeyOfAnswer(answer);
    const former = answers.get(row);
    const kept = withAction({ ...answer, answerId: former?.answerId ?? newId() }, former);
    answers.set(row, kept);
    return kept;
  });
  const saved = {
    ...withAction({ ...held, ...sent }, held),
    formInstanceId: held?.formInstanceId ?? newId(),
    whenLastModified: Date.now() + formServer.ahead + (newId() % 1000) / 1000,
    isSavedOffline: false,
    answers: [...answers.values()],
  };
  formServer.forms = [...formServer.forms.filter(form => form !== held), saved];
  return structuredClone({ ...saved, answers: written });
}

/** Makes the corrective action that comes with a record, each time it is asked; the reply says nothing of the request. */
function withAction<Sent extends Answer | FormInstance>({ createBulletin, ...record }: Sent, held?: Sent) {
  const action = { bulletinId: newId(), message: record.bulletinMessage! };
  return { ...record, bulletins: [...(held?.bulletins ?? []), ...(createBulletin ? [action] : [])] };
}
