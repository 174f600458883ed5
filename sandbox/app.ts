import type { HttpBindings } from '@hono/node-server';
import { Hono } from 'hono';
import { cors } from 'hono/cors';
import { getPath } from 'hono/utils/url';
import { Refusal } from './call.ts';
import { catalogueRoutes } from './catalogue.ts';
import { controlRoutes } from './controls.ts';
import type { EditionServer } from './edition-server.ts';
import { applyFaults } from './faults.ts';
import { identityRoutes } from './identity.ts';
import { mapRoutes } from './maps.ts';
import { modelRoutes } from './model.ts';
import { type Platform, pageRoutes } from './pages.ts';
import { phoneRoutes } from './phone-routes.ts';
import { logRequests, type RequestVariables } from './request-log.ts';
import { regionPaths, restRoutes } from './rest.ts';

const serverPaths = [
  '/api/*',
  '/uploads/*',
  '/au/*',
  '/identitytoolkit.googleapis.com/*',
  '/securetoken.googleapis.com/*',
  '/v1beta/*',
];

/** Everything that one origin answers. */
export function createOrigin(server: EditionServer, platform: Platform) {
  const app = new Hono<{ Bindings: HttpBindings; Variables: RequestVariables }>({
    // the app writes this one name in two ways
    getPath: request => getPath(request).replace('/api/forminstances', '/api/formInstances'),
  });
  app.onError((error, c) => {
    if (error instanceof Refusal) {
      return c.json({ error: error.message, Error: { message: error.message } }, error.status as 400);
    }
    console.error(error);
    return c.json({ error: 'The sandbox failed' }, 500);
  });

  // the app may also be served from elsewhere, a development server for one
  app.use(cors({ origin: '*', exposeHeaders: ['maintenance_window_active', 'maintenance_window_message_mobile'] }));
  app.route('/', controlRoutes(server));
  app.route('/', phoneRoutes());
  for (const path of serverPaths) {
    app.use(path, logRequests(server));
  }
  app.use(applyFaults(server));
  app.route('/', identityRoutes(server));
  app.route('/', modelRoutes());
  app.route('/', mapRoutes());
  app.route('/', catalogueRoutes());
  app.route(regionPaths.home, restRoutes(server, 'home'));
  app.route(regionPaths.abroad, restRoutes(server, 'abroad'));
  app.all('/api/*', c => c.json({ error: `There is no ${c.req.method} ${c.req.path} yet` }, 404));
  app.route('/', pageRoutes(server.edition, platform));
  return app;
}
