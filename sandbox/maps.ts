import { Hono } from 'hono';

const countryNames = { nz: 'New Zealand', au: 'Australia', gb: 'United Kingdom' };

/** Made-up addresses around the demo organisations' sites. */
const places = (
  [
    ['4 Princes Street', 'Northcote Point, Auckland', '0627', 'nz', -36.8237, 174.748],
    ['12 Queen Street', 'Northcote Point, Auckland', '0627', 'nz', -36.8221, 174.7466],
    ['22 Daldy Street', 'Auckland Central, Auckland', '1010', 'nz', -36.842, 174.7563],
    ['10 Beaumont Street', 'Auckland Central, Auckland', '1010', 'nz', -36.8403, 174.7531],
    ['118 Onewa Road', 'Northcote, Auckland', '0627', 'nz', -36.8119, 174.7402],
    ['7 Harbour Quay', 'Pipitea, Wellington', '6011', 'nz', -41.2778, 174.7865],
    ['31 Fern Lane', 'Riccarton, Christchurch', '8011', 'nz', -43.5307, 172.5996],
    ['178 Campbell Parade', 'Bondi Beach, Sydney', '2026', 'au', -33.8915, 151.2767],
    ['60 Harbour Street', 'The Rocks, Sydney', '2000', 'au', -33.8588, 151.2081],
    ['5 Yarra Walk', 'Southbank, Melbourne', '3006', 'au', -37.8203, 144.9646],
    ['14 Harbour Row', 'Leith, Edinburgh', 'EH6 6RA', 'gb', 55.9767, -3.1702],
  ] as const
).map(([street, town, postcode, country, lat, lon]) => ({
  lat: String(lat),
  lon: String(lon),
  display_name: `${street}, ${town} ${postcode}, ${countryNames[country]}`,
  address: { country_code: country },
}));

/** A geocoder that knows a few places, and plain tiles: what the environment record names under `maps`. */
export function mapRoutes() {
  const routes = new Hono().basePath('/maps');

  routes.get('/search', c => {
    const words = (c.req.query('q') ?? '').toLowerCase().split(/[\s,]+/);
    const countries = c.req.query('countrycodes')?.split(',');
    const found = places.filter(
      ({ display_name, address }) =>
        (!countries || countries.includes(address.country_code)) &&
        words.every(word => display_name.toLowerCase().includes(word)),
    );
    return c.json(found.slice(0, Number(c.req.query('limit') ?? 10)));
  });

  routes.get('/reverse', c => {
    const distance = ({ lat, lon }: (typeof places)[number]) =>
      Math.hypot(Number(lat) - Number(c.req.query('lat')), Number(lon) - Number(c.req.query('lon')));
    const [nearest] = places.toSorted((a, b) => distance(a) - distance(b));
    // the open sea has no address
    return c.json(distance(nearest) < 1 ? nearest : { error: 'Unable to geocode' });
  });

  routes.get('/:z/:x/:y{\\d+\\.svg}', c => {
    const isPark = (Number(c.req.param('x')) + parseInt(c.req.param('y'))) % 3 === 0;
    return c.body(
      `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 256" width="256" height="256">
        <path fill="${isPark ? '#dcebd5' : '#eef0ec'}" d="M0 0h256v256H0z"/>
        <path stroke="#fff" stroke-width="14" d="M0 64h256M96 0v256"/>
        <path stroke="#fff" stroke-width="6" d="M0 176h256M196 0v256"/>
      </svg>`,
      200,
      { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' },
    );
  });
  return routes;
}
