import { expect, it } from 'vitest';

declare global {
  interface ImportMeta {
    /** Of the test runner's bundler: the files that fit, by path. */
    glob(pattern: string[], options: object): Record<string, string>;
  }
}

it('runs every epic that there is', () => {
  const sources = import.meta.glob(['../**/*.ts', '!../**/*.spec.ts'], {
    query: '?raw',
    import: 'default',
    eager: true,
  });
  const { './root-epics.ts': list, ...others } = sources;
  const epics = Object.values(others).flatMap(source => {
    const [, service] = /export class (\w+)/.exec(source) ?? [];
    const [, field] = new RegExp(`readonly (\\w+) = inject\\(${service}\\)`).exec(list) ?? [service];
    return Array.from(source.matchAll(/readonly (\w+): Epic\b/g), ([, epic]) => `this.${field}.${epic}`);
  });
  expect(epics.length).toBeGreaterThan(100);
  expect(epics.filter(epic => !list.includes(`${epic},`))).toEqual([]);
});
