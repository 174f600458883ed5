import { Hono } from 'hono';
import { basicAuth } from 'hono/basic-auth';

/** What the organisation with a catalogue carries to use it. */
export const catalogueCustomer = {
  externalId: 'S210',
  groupExternalId: 'D7',
  drovexApiUsername: 'store-210',
  drovexApiPassword: 'catalogue-demo',
};

const vendors = [{ id: 'V3', name: 'Southern Seafoods' }, { id: 'V8', name: 'Hill Farm' }, undefined];
const articles = [
  'Salmon fillet',
  'Salmon, smoked',
  'Chicken thigh',
  'Chicken breast',
  'Butter, salted',
  'Flat parsley',
];

/** The customer's own catalogue, which is no part of the organisation's server. */
export function catalogueRoutes() {
  const routes = new Hono().basePath('/catalogue');
  const { drovexApiUsername: username, drovexApiPassword: password, externalId, groupExternalId } = catalogueCustomer;

  routes.get('/articles', basicAuth({ username, password }), c => {
    const term = (c.req.query('articleDescription') ?? '').toLowerCase();
    const found = c.req.query('drovanSite') === externalId ? articles : [];
    const articleList = found
      .map((name, index) => ({
        article: { id: `A${index}`, name },
        department: { id: index % 5 === 4 ? 'D1' : groupExternalId },
        subDepertment: { name: 'Fresh' },
        regularVendor: vendors[index % vendors.length],
        barcode: index % 2 ? undefined : `94005010${1000 + index}`,
      }))
      .filter(({ article }) => article.name.toLowerCase().includes(term));
    return c.json({ OZT_Resp: { articleList } });
  });
  return routes;
}
