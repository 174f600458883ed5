import { test, vi } from 'vitest';
import type { FormInstance } from '../src/app/forms/engine/form';
import { Logger } from '../src/app/services/logger';
import { organisationId, startAppOnPhone } from '../src/testing/app-on-phone';
import { formServer } from '../src/testing/form-server';
import { phone } from '../src/testing/phone';

vi.mock('@capacitor-community/sqlite', async () => (await import('../src/testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../src/testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));

const WAITING = 500;

const form = (localId: number, answers: number): FormInstance => ({
  formId: 1,
  formName: `Form ${localId}`,
  organisationId,
  localId,
  whenCreatedInMobile: localId,
  answers: Array.from({ length: answers }, (_, questionId) => ({ questionId, repeatId: 0, answerText: 'in order' })),
});

async function startWithWaitingForms() {
  vi.spyOn(Logger, 'log').mockReturnValue();
  await phone.reset();
  formServer.reset();
  const app = await startAppOnPhone('wifi');
  const fill = async () => {
    for (let localId = 1; localId <= WAITING; localId += 1) await app.waitingForms.save(form(localId, 30));
  };
  await fill();
  return { ...app, fill };
}

test(`keeps a form of 300 answers while ${WAITING} others wait`, async ({ bench }) => {
  const { waitingForms } = await startWithWaitingForms();
  await bench('one save', () => waitingForms.save(form(WAITING + 1, 300))).run();
});

test(`uploads ${WAITING} forms that wait`, async ({ bench }) => {
  const { offlineUpload, fill } = await startWithWaitingForms();
  await bench('all of them', { beforeEach: fill }, () => offlineUpload.upload()).run({ iterations: 3, warmup: false });
});
