/*
 * Checks that work done without a network, or cut off by a restart, reaches the server once and
 * leaves nothing behind. The tests plant rows and files through the simulated phone's own
 * interface, switch its network off and on, and reload the page to stand for a restart. They then
 * compare three places: what the screen says, what the phone still stores, and what the server was
 * sent. The last test covers a form that was deleted on the server while somebody was filling it
 * in.
 */
import { expect, type Page } from '@playwright/test';
import type { FormInstance } from '../src/app/forms/engine/form';
import { card } from './open-form.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

/**
 * An empty result means that no form waits in this table.
 */
const rows = (page: Page) => page.evaluate(() => window.phone.sql('ostrel.dbs', 'SELECT * FROM FORM_INSTANCE'));

/**
 * The listing is turned into text so that a test can look for a file name, or a piece of one, with
 * toContain.
 */
const listFiles = async (page: Page, directory: 'DATA' | 'LIBRARY', path = '') =>
  JSON.stringify(
    await page.evaluate(place => window.Capacitor.nativePromise('Filesystem', 'readdir', place), { path, directory }),
  );

/** Puts a form on the phone, as an earlier run of the app has left it. */
async function leaveForm(page: Page, form: Partial<FormInstance> & { localId: number }): Promise<void> {
  // The function runs inside the page and sees nothing of this scope, so the values go in as one
  // serialisable tuple. The form is spread last and so overrides the defaults: the permit's own
  // answers replace the empty list, while organisationId 11 stays.
  await page.evaluate(
    ([localId, text]) =>
      window.phone.sql('ostrel.dbs', 'INSERT INTO FORM_INSTANCE VALUES (?, ?, 1)', [localId, text] as const),
    [
      form.localId,
      JSON.stringify({ organisationId: 11, formId: 1, isSavedOffline: true, answers: [], ...form }),
    ] as const,
  );
}

test('forms that wait on the phone go up with their photos when the network is back', async ({
  page,
  request,
  addresses,
}) => {
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await expect(page).toHaveURL(/home$/);

  // The network goes first, so that the planted forms cannot go up before both are in place.
  await page.evaluate(() => window.phone.network('none'));
  // Without an encoding, the Filesystem plugin takes the data as base64. The uri it returns
  // becomes the value of the attachment below, which ties the form to this file.
  const { uri } = await page.evaluate(
    photo =>
      window.Capacitor.nativePromise('Filesystem', 'writeFile', {
        path: '1.jpeg',
        directory: 'DATA',
        data: photo,
      }) as Promise<{ uri: string }>,
    Buffer.from('a photo').toString('base64'),
  );
  const photos = [{ questionId: 1, repeatId: 0, attachments: [{ value: uri, sourceType: 'camera' as const }] }];
  await leaveForm(page, { localId: 5, formName: 'Hot work permit', failedToUpload: true, answers: photos });
  await leaveForm(page, { localId: 9, formName: 'Toolbox talk' });

  await page.evaluate(() => window.phone.network('wifi'));
  await expect(page.getByText("We're uploading your locally saved forms, please wait")).toBeVisible({
    timeout: 20_000,
  });
  await expect(page.getByText('2 form(s) have been uploaded to the server.')).toBeVisible();
  expect(await rows(page)).toEqual([]);

  const server = new SandboxServer(request, addresses.kelvo.phone);
  // Each POST body is itself a list of forms; flattening gives the same result whether they went
  // up together or apart.
  const forms = (await server.saves<FormInstance[]>('/api/formInstances/saveAll')).flat();
  // The form marked failedToUpload goes last, though it was planted first and has the lower
  // localId.
  expect(forms.map(({ formName }) => formName)).toEqual(['Toolbox talk', 'Hot work permit']);
  expect(JSON.parse(forms[1].saveHistory!)).toMatchObject([{ fromOffline: true }]);
  // Index 1 is the permit, as the order checked above guarantees. Fetching the upload by its name
  // proves that the content arrived, not just a reference to it.
  const { fileName } = forms[1].answers![0].attachments![0];
  expect(await (await request.get(`${addresses.kelvo.phone}/uploads/${fileName}`)).text()).toBe('a photo');

  // the next start has no use for it
  await page.reload();
  // Polled, because the clean-up may come some time after the page has loaded.
  await expect.poll(() => listFiles(page, 'DATA')).not.toContain('1.jpeg');
});

test('a check-in or check-out during which the app is closed goes up at the next start', async ({
  page,
  request,
  addresses,
}) => {
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  // A POST is noted and then left hanging, neither continued nor answered, as if the app were
  // closed in the middle of it. Other methods pass. The pattern ends at a question mark or the end
  // of the address, so saveAll is not caught and the later upload gets through. The route outlives
  // reloads, which makes the check-out hang as well.
  const posted = new Promise<void>(resolve =>
    page.route(/\/api\/formInstances(\?|$)/, route =>
      route.request().method() === 'POST' ? resolve() : route.continue(),
    ),
  );
  await page.getByRole('button', { name: 'Check In' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await posted;
  expect(await rows(page)).toEqual([]);

  // nobody is asked to check in once more, which would double the visit
  await page.evaluate(() => window.phone.network('none'));
  // The reload must wait until the visit is written to storage; otherwise there might be nothing
  // to restore.
  await expect.poll(() => listFiles(page, 'LIBRARY', 'storage')).toContain('checkInOutForm');
  await page.reload();
  await expect(page.getByText('Not sent yet, so others cannot see it')).toBeVisible();
  await page.evaluate(() => window.phone.network('wifi'));
  await page.reload();
  await expect(page.getByText('Not sent yet, so others cannot see it')).toBeVisible();

  await expect(page.getByText('1 form(s) have been uploaded to the server.')).toBeVisible({ timeout: 20_000 });
  expect(await rows(page)).toEqual([]);
  await expect(page.getByRole('button', { name: 'Check Out' })).toBeVisible();
  const server = new SandboxServer(request, addresses.kelvo.phone);
  const uploaded = async () => (await server.saves<FormInstance[]>('/api/formInstances/saveAll')).flat();
  // toMatchObject compares the length of lists, so this means exactly one form with exactly two
  // answers. A check-in sent twice would fail here.
  expect(await uploaded()).toMatchObject([{ answers: [{}, {}] }]);

  // before the phone knows what the server has of the visit
  await server.fail({ path: '/api/formInstances/latestFormInstances', delay: 5000 });
  await page.getByRole('button', { name: 'Check Out' }).click();
  // The check-out has to be on the phone before the reload, since its own POST never gets a reply.
  await expect.poll(() => listFiles(page, 'LIBRARY', 'forms-being-sent')).toContain('"name"');
  await page.reload();
  await expect(page.getByRole('button', { name: 'Check In' })).toBeVisible();
  await expect.poll(uploaded, { timeout: 20_000 }).toHaveLength(2);
  // The second upload carries the whole visit: the two answers of the check-in and two more, now
  // complete.
  expect((await uploaded())[1]).toMatchObject({ isComplete: true, answers: [{}, {}, {}, {}] });
});

test('what was done to a form that somebody has deleted can be read and discarded', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  // Installed before the page loads, so that the app starts with this time. The offset fits the
  // Auckland time zone that the tests run in.
  await page.clock.install({ time: new Date('2026-06-10T15:40:00+12:00') });
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByRole('button', { name: 'To Do List' }).click();
  await page.getByRole('button', { name: /Site lock-up/ }).click();
  await card(page, 'Power to temporary').getByRole('checkbox').click();
  // The first save must have arrived before the fault is set, so that the form is found missing
  // only at the second tick.
  await expect.poll(() => server.saves('/api/formInstances')).toHaveLength(1);
  await server.fail({ path: '/api/formInstances/detail', body: '{}' });
  await card(page, 'Machines parked').getByRole('checkbox').click();
  await expect(page.getByText('Site lock-up has been deleted meanwhile')).toBeVisible();
  await page.getByRole('button', { name: 'Ok' }).click();
  await card(page, 'Everybody has checked out').getByRole('checkbox').click();
  await page.getByRole('button', { name: 'Save Final' }).click();
  // whatever was signed, the server has none
  await expect(page.getByRole('button', { name: 'Site lock-up To do' })).toBeVisible();

  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText('Saved Forms').click();
  const saved = page.locator('saved-form-instance', { hasText: 'Site lock-up' });
  await saved.click();
  await expect(page.getByText('Somebody has deleted this form')).toBeVisible();
  await page.getByRole('button', { name: 'Discard' }).click();
  // The first Discard just opens a dialog; the one inside it confirms.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Discard' }).click();
  await expect(page).toHaveURL(/saved-form-instance-list$/);
  await expect(saved).toHaveCount(0);
  expect(await rows(page)).toEqual([]);
});
