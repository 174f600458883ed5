import { type Context, Hono } from 'hono';
import type { User } from '../src/app/signin/user';
import { bulletinCalls } from './bulletins.ts';
import { type Call, type Calls, Refusal } from './call.ts';
import type { EditionServer } from './edition-server.ts';
import { equipmentCalls } from './equipment.ts';
import { formInstanceCalls } from './form-instances.ts';
import { formCalls } from './forms.ts';
import { globalConstants } from './global-constants.ts';
import { hazardCalls } from './hazards.ts';
import { uidOfToken } from './identity.ts';
import { libraryCalls } from './library.ts';
import { messageCalls } from './messages.ts';
import type { Region } from './organisation-sketches.ts';
import { organisationCalls } from './organisations.ts';
import { peopleCalls } from './people.ts';
import { dashboardCalls } from './dashboard.ts';
import { reportCalls } from './reports.ts';
import type { RequestVariables } from './request-log.ts';
import { taskCalls } from './tasks.ts';
import { uploadCalls } from './uploads.ts';
import { userCalls } from './users.ts';
import { workflowCalls } from './workflows.ts';

const calls: Calls = {
  ...userCalls,
  ...organisationCalls,
  ...peopleCalls,
  ...libraryCalls,
  ...equipmentCalls,
  ...formCalls,
  ...formInstanceCalls,
  ...bulletinCalls,
  ...hazardCalls,
  ...taskCalls,
  ...dashboardCalls,
  ...reportCalls,
  ...messageCalls,
  ...uploadCalls,
  ...workflowCalls,
};

/** Where each server of an edition lies under the origin, and how it names itself. */
export const regionPaths: Record<Region, string> = { home: '', abroad: '/au' };
const regionNames: Record<Region, string> = { home: 'nz', abroad: 'au' };

type RequestContext = Context<{ Variables: RequestVariables }>;

/** The organisations' server of one region. */
export function restRoutes(server: EditionServer, region: Region) {
  const routes = new Hono<{ Variables: RequestVariables }>();
  const world = () => server.worlds[region];

  routes.use('/api/*', async (c, next) => {
    if (server.maintenance !== null && c.req.method === 'POST') {
      // the app drops a reply that comes from inside a window, so nothing may have been written
      c.res = c.json(null);
    } else {
      await next();
    }
    if (server.maintenance !== null) {
      c.header('maintenance_window_active', 'true');
      c.header('maintenance_window_message_mobile', server.maintenance);
    }
  });

  routes.get('/api/globalConstants', c => c.json(globalConstants(server.edition, region, new URL(c.req.url).origin)));

  routes.get('/api/users', c => {
    const uid = accountOf(c);
    if (c.req.query('firebaseId') !== uid) {
      throw new Refusal(403, 'You may load only your own user');
    }
    const usersIn = (place: Region) => server.worlds[place].users.filter(user => user.firebaseId === uid);
    const other = region === 'home' ? 'abroad' : 'home';
    if (!usersIn(region).length && usersIn(other).length) {
      const product = server.edition === 'kelvo' ? 'kvo' : 'ozt';
      return c.json({
        environment: `${product}_prod_${regionNames[other]}`,
        domain: new URL(c.req.url).origin + regionPaths[other],
      });
    }
    return c.json(usersIn(region));
  });

  for (const [route, answer] of Object.entries(calls)) {
    const [method, path] = route.split(' ');
    routes.on(method, path, c => {
      const user = userOf(c, world().users);
      const call: Call = {
        params: c.req.param(),
        query: c.req.query(),
        body: c.get('body'),
        user,
        organisationId: user.organisationId,
        world: world(),
      };
      refuseMissingIds(call);
      refuseOtherOrganisations(call);
      return c.json(answer(call) ?? null);
    });
  }

  // shown by image elements, which send no headers of the app's
  routes.get('/uploads/:name', c => {
    const file = world().uploads.get(c.req.param('name'));
    return file
      ? c.body(file.stream(), 200, {
          'Content-Type': file.type,
          'X-Content-Type-Options': 'nosniff',
          'Content-Security-Policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
        })
      : c.notFound();
  });
  return routes;
}

function accountOf(c: RequestContext): string {
  const uid = c.req.header('uid');
  if (!uid || uidOfToken(c.req.header('token') ?? '') !== uid) {
    throw new Refusal(401, 'Please sign in again');
  }
  return uid;
}

function userOf(c: RequestContext, users: User[]): User {
  const uid = accountOf(c);
  const organisationId = Number(c.req.header('organisationId'));
  const user = users.find(user => user.firebaseId === uid && user.organisationId === organisationId);
  if (!user) {
    throw new Refusal(403, 'You do not belong to this organisation');
  }
  return user;
}

/** Of a record that has none, a careless client writes a word into the address. */
function refuseMissingIds({ params, query }: Call): void {
  const isMissing = ([name, value = '']: [string, string?]) =>
    /^(id|pinned)$|Id/.test(name) && /\b(undefined|null|NaN)\b/.test(value);
  const missing = [...Object.entries(params), ...Object.entries(query)].find(isMissing);
  if (missing) throw new Refusal(400, `There is no ${missing.join(' ')}`);
}

/** A request may name its organisation again, in its query or its records. */
function refuseOtherOrganisations({ query, body, organisationId }: Call): void {
  const records = [query, body].flat() as ({ organisationId?: number | string } | null)[];
  if (records.some(record => Number(record?.organisationId ?? organisationId) !== organisationId)) {
    throw new Refusal(403, 'You do not belong to this organisation');
  }
}
