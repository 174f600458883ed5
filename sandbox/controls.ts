import { Hono } from 'hono';
import { keepReadings } from './dashboard.ts';
import { demoAccounts, demoPasswords, type Edition, roleNames } from './demo-accounts.ts';
import { type EditionServer, startEditionServer } from './edition-server.ts';
import { matchesPath } from './faults.ts';
import { addVersion } from './forms.ts';
import { addReadings, type Reading } from './temperature-profiles.ts';

/** What tests and curious people do to the server: everything under `/sandbox/`. */
export function controlRoutes(server: EditionServer) {
  const routes = new Hono().basePath('/sandbox');

  routes.get('/accounts', c => c.json([...listAccounts('kelvo'), ...listAccounts('ostrel')]));

  routes.post('/reset', c => {
    Object.assign(server, startEditionServer(server.edition));
    return c.json({});
  });

  routes.get('/requests', c => {
    const path = c.req.query('path') ?? '*';
    return c.json(server.requests.filter(request => matchesPath(path, request.path)));
  });

  routes.get('/mail', c => c.json(server.messages));

  routes.post('/faults', async c => {
    server.faults = await c.req.json();
    return c.json(server.faults);
  });

  routes.post('/readings', async c => {
    const readings = await c.req.json<Reading[]>();
    for (const world of Object.values(server.worlds)) {
      addReadings(world, readings);
      keepReadings(world, readings);
    }
    return c.json({});
  });

  routes.post('/versions', async c => {
    const { name } = await c.req.json<{ name: string }>();
    for (const { forms } of Object.values(server.worlds)) addVersion(forms, name);
    return c.json({});
  });

  routes.post('/maintenance', async c => {
    const { message } = await c.req.json<{ message?: string }>();
    // a header holds nothing beyond these characters
    server.maintenance = message?.replace(/[^\x20-\xff]/g, '?') ?? null;
    return c.json({ message: server.maintenance });
  });
  return routes;
}

export const listAccounts = (edition: Edition) =>
  demoAccounts[edition].map(({ email, roleId, note }) => ({
    email,
    password: demoPasswords[edition],
    edition,
    role: roleNames[roleId],
    note,
  }));
