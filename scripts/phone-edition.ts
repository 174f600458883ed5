// Run by `npx cap sync` for each platform: puts into the native project what makes it one edition or the other.
import { cp, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

const { CAPACITOR_CONFIG, CAPACITOR_PLATFORM_NAME, CAPACITOR_ROOT_DIR } = process.env;
const root = CAPACITOR_ROOT_DIR!;
const { appId, appName } = JSON.parse(CAPACITOR_CONFIG!);
const edition = join(root, 'editions', appName.toLowerCase());

async function put(file: string, folder: string): Promise<void> {
  const target = join(root, folder, file.split('/').at(-1)!);
  await rm(target, { recursive: true, force: true });
  await cp(join(edition, file), target, { recursive: true });
}

/** The cloud project's own file for a platform; a build without one has no push messages, crash reports and analytics. */
const putIfThere = (file: string, folder: string) => put(file, folder).catch(() => console.log(`No ${file}`));

const { attributionLinks } = JSON.parse(await readFile(join(edition, 'environment.json'), 'utf8'));
const linkHosts = new Set(Object.values<string>(attributionLinks).map(link => new URL(link).host));

/** The file's line with LINK_HOST stands for one line for each host whose links the app opens. */
async function putLinks(file: string, folder: string): Promise<void> {
  const text = await readFile(join(root, 'editions', file), 'utf8');
  const repeat = (line: string) => [...linkHosts].map(host => line.replace('LINK_HOST', host)).join('');
  await writeFile(join(root, folder, file), text.replace(/.*LINK_HOST.*\n/, repeat));
}

/** On Android alone: an iPhone would also show it, in place of the app, when a telephone number is tapped. */
async function putErrorPage(page: string, assets: string): Promise<void> {
  await cp(join(root, 'editions', page), join(root, assets, 'public', page));
  const configFile = join(root, assets, 'capacitor.config.json');
  const config = JSON.parse(await readFile(configFile, 'utf8'));
  await writeFile(configFile, JSON.stringify({ ...config, server: { ...config.server, errorPath: page } }, null, 2));
}

if (CAPACITOR_PLATFORM_NAME === 'android') {
  await put('environment.json', 'android/app/src/main/assets/public');
  await putErrorPage('no-app.html', 'android/app/src/main/assets');
  await putLinks('links.xml', 'android/app');
  await putIfThere('android/google-services.json', 'android/app');
}

if (CAPACITOR_PLATFORM_NAME === 'ios') {
  await put('environment.json', 'ios/App/App/public');
  await put('ios/Assets.xcassets', 'ios/App/App');
  await putLinks('App.entitlements', 'ios/App/App');
  await putIfThere('ios/GoogleService-Info.plist', 'ios/App');
  const { version } = JSON.parse(await readFile(join(root, 'package.json'), 'utf8'));
  const settings = { APP_NAME: appName, PRODUCT_BUNDLE_IDENTIFIER: appId, MARKETING_VERSION: version };
  const lines = Object.entries(settings).map(([name, value]) => `${name} = ${value}\n`);
  await writeFile(join(root, 'ios/App/edition.xcconfig'), lines.join(''));
}
