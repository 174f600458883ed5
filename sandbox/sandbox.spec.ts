// @vitest-environment node
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { Form, FormInstance } from '../src/app/forms/engine/form';
import type { Staff } from '../src/app/people/staff';
import type { User } from '../src/app/signin/user';
import type { WorkflowContainer } from '../src/app/workflow/workflow-container';
import type { Fault } from './faults.ts';
import { startSandbox } from './start.ts';

const sandbox = await startSandbox(0);
afterAll(() => sandbox.close());
const server = sandbox.addresses.kelvo.browser;

const post = (path: string, body: object, headers: Record<string, string> = {}) =>
  fetch(server + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...headers },
    body: JSON.stringify(body),
  });

beforeEach(() => post('/sandbox/reset', {}));

/** The headers with which the app asks for somebody signed in. */
async function signIn(email: string, organisationId = ''): Promise<Record<string, string>> {
  const reply = await post('/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword', {
    email,
    password: 'kelvo-demo',
  });
  const { idToken, localId } = await reply.json();
  return { token: idToken, uid: localId, organisationId };
}

const maya = 'maya.reid@harbourworks.example';
const harbourWorks = '11';
const tideway = '12';

test('an organisation answers only its own people', async () => {
  const member = await signIn(maya, harbourWorks);
  const outsider = await signIn('grace.tan@meridian.example', harbourWorks);
  const registration = { token: 'registration', uid: 'registration', organisationId: 'registration' };
  const statuses = await Promise.all(
    [
      { headers: member, organisationId: harbourWorks },
      { headers: member, organisationId: tideway },
      { headers: outsider, organisationId: harbourWorks },
      { headers: { ...member, uid: outsider['uid'] }, organisationId: harbourWorks },
      { headers: registration, organisationId: harbourWorks },
    ].map(async ({ headers, organisationId }) => {
      const reply = await fetch(`${server}/api/sites?organisationId=${organisationId}`, { headers });
      return reply.status;
    }),
  );
  expect(statuses).toEqual([200, 403, 403, 401, 401]);
});

test('whoever asks with a word for a missing id is refused', async () => {
  const headers = await signIn(maya, harbourWorks);
  const statuses = await Promise.all(
    ['latest?siteId=undefined&pinned=1', 'latest?siteId=1&pinned=7,null', 'detail?id=NaN', 'latest?siteId=1'].map(
      async path => (await fetch(`${server}/api/formInstances/${path}`, { headers })).status,
    ),
  );
  expect(statuses).toEqual([400, 400, 400, 200]);
});

test('an account of the other server is sent there and finds its user', async () => {
  const headers = await signIn('noah.whitfield@bondifitout.example');
  const path = `/api/users?firebaseId=${headers['uid']}`;
  const { environment, domain } = await (await fetch(server + path, { headers })).json();
  expect(environment).toBe('kvo_prod_au');
  const users: User[] = await (await fetch(domain + path, { headers })).json();
  expect(users.map(user => user.organisationName)).toEqual(['Bondi Fitout']);
});

test('a call can fail once, and can lose its reply after the work is done', async () => {
  const headers = await signIn(maya, harbourWorks);
  const faults: Fault[] = [
    { path: '/api/users/mobileSettings', status: 503, times: 1 },
    { path: '/api/users/mobileSettings', dropReply: true, times: 1 },
  ];
  await post('/sandbox/faults', faults);
  const [user]: User[] = await (await fetch(`${server}/api/users?firebaseId=${headers['uid']}`, { headers })).json();
  const save = (mobileSettings: string) =>
    post('/api/users/mobileSettings', { userId: user.userId, organisationId: 11, mobileSettings }, headers);
  const stored = async () => {
    const [user]: User[] = await (await fetch(`${server}/api/users?firebaseId=${headers['uid']}`, { headers })).json();
    return user.mobileSettings;
  };

  expect((await save('first')).status).toBe(503);
  expect(await stored()).toBeNull();
  await expect(save('second').then(reply => reply.text())).rejects.toThrow();
  expect(await stored()).toBe('second');
  expect((await save('third')).status).toBe(200);
});

test('a maintenance window is announced and keeps nothing', async () => {
  const headers = await signIn(maya, harbourWorks);
  await post('/sandbox/maintenance', { message: 'Back at six' });
  const reply = await post('/api/sites', { siteId: null, name: 'Lost' }, headers);
  expect(await reply.json()).toBeNull();
  expect(reply.headers.get('maintenance_window_message_mobile')).toBe('Back at six');

  await post('/sandbox/maintenance', {});
  const sites = await fetch(`${server}/api/sites?organisationId=${harbourWorks}`, { headers });
  expect(sites.headers.has('maintenance_window_active')).toBe(false);
  expect(JSON.stringify(await sites.json())).not.toContain('Lost');
});

test('somebody invites whom their role may, and the invited person can sign in', async () => {
  const invite = async (headers: Record<string, string>, roleId: number) => {
    const zoe = { firstName: 'Zoe', lastName: 'Marsh', email: 'Zoe@works.example', organisationName: 'Harbour Works' };
    const reply = await post('/api/users/createUser', { ...zoe, roleId, password: 'nobody-knows' }, headers);
    return reply.status;
  };
  expect(await invite(await signIn('sina.leota@harbourworks.example', harbourWorks), 3)).toBe(403);
  expect(await invite(await signIn('daniel.okafor@harbourworks.example', harbourWorks), 2)).toBe(403);
  expect(await invite(await signIn(maya, harbourWorks), 3)).toBe(200);
  expect(await invite(await signIn(maya, harbourWorks), 3)).toBe(400);

  const headers = await signIn('zoe@works.example');
  const [user]: User[] = await (await fetch(`${server}/api/users?firebaseId=${headers['uid']}`, { headers })).json();
  expect(user).toMatchObject({ firstName: 'Zoe', roleId: 3, organisationId: 11 });
  const ask = { headers: { ...headers, organisationId: harbourWorks } };
  const people: Staff[] = await (await fetch(`${server}/api/staffs?id=${user.staffId}`, ask)).json();
  expect(people).toMatchObject([{ userId: user.userId, initials: 'ZM', roleId: 3 }]);
  const kept = await Promise.all(
    ['mail', 'requests'].map(async what => (await fetch(`${server}/sandbox/${what}`)).text()),
  );
  expect(kept[0]).toContain('zoe@works.example');
  expect(kept.join()).not.toContain('nobody-knows');
});

test('an approver decides once, about the newest answers, and only while the workflow runs', async () => {
  const headers = await signIn(maya, harbourWorks);
  const ask = async (path: string, body?: object) => {
    const reply = body ? await post(path, body, headers) : await fetch(server + path, { headers });
    return reply.ok ? reply.json() : reply.status;
  };
  const [{ userId }] = await ask(`/api/users?firebaseId=${headers['uid']}`);
  const forms: Form[] = await ask(`/api/forms/organisation/${harbourWorks}`);
  const { formId, initialFormId } = forms.find(({ name }) => name === 'Hot work permit')!;
  const permit = { formId, initialFormId, localId: 1, isComplete: true, answers: [] };

  const saved: FormInstance = await ask('/api/formInstances', permit);
  const { workflowContainerId } = saved;
  const submit = (): Promise<WorkflowContainer> =>
    ask('/api/workflowContainer?includeChildren=true', {
      workflowContainerId,
      startDate: 0,
      duration: 2,
      durationUnits: 'days',
    });
  const submitted = await submit();
  expect(submitted).toMatchObject({ currentState: 'Submitted', endDate: 2 * 24 * 3_600_000 });

  const decide = ({ childApprovalTasks: [{ approvalTaskId: id }] }: WorkflowContainer, approvalStatus: string) =>
    ask('/api/approvalTasks/approve', { id, internalApproverId: userId, approvalStatus, comments: 'No fire watch' });
  const load = async (): Promise<WorkflowContainer> =>
    (await ask(`/api/workflowContainer?id=${workflowContainerId}&organisationId=${harbourWorks}`))[0];
  expect(await decide(submitted, 'Rejected')).toMatchObject({ status: 'Declined' });
  expect((await load()).childDetails).toMatchObject([{ status: 'Declined', reason: 'No fire watch' }]);

  await ask('/api/formInstances', { ...saved, isComplete: true });
  expect((await load()).currentState).toBe('Declined');
  await ask('/api/formInstances?withAudit=true', { ...saved, isComplete: true });
  expect((await load()).currentState).toBe('New');
  expect(await decide(submitted, 'Approved')).toBe(409);
  const corrected = await submit();
  expect(corrected.currentState).toBe('Submitted');

  await ask('/api/workflowContainer/status', { workflowContainerId, currentState: 'Void', reason: '' });
  expect(await decide(corrected, 'Approved')).toBe(409);
  expect(await load()).toMatchObject({ currentState: 'Void', childDetails: [{ status: 'Submitted' }] });
});
