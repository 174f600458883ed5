import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];

/** The browser for journeys and measurements: the setting CHROMIUM, else the first one on PATH. */
export function findChromium(): string {
  const candidates = [
    process.env['CHROMIUM'],
    ...(process.env['PATH'] ?? '').split(delimiter).flatMap(folder => names.map(name => join(folder, name))),
  ];
  const found = candidates.find(path => path && isExecutable(path));
  if (!found) {
    console.error('No Chromium found: install one (Debian: apt-get install chromium) or set CHROMIUM to its path.');
    process.exit(1);
  }
  return found;
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

if (import.meta.main) findChromium();
