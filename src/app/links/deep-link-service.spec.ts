import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { firstValueFrom, of, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { EquipmentService } from '../equipment/equipment-service';
import { PopUpService } from '../services/pop-up-service';
import { PositionService } from '../services/position-service';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import { DeepLinkEpics } from './deep-link-epics';
import { DeepLinkEntityType, DeepLinkService } from './deep-link-service';
import type { DeepLinkResult } from './install-attribution';

const attribution = vi.hoisted(() => ({ addListener: vi.fn(), start: vi.fn() }));
vi.mock('./install-attribution', () => ({ InstallAttribution: attribution }));
let openUrl: (event: { url: string }) => void;
vi.mock('@capacitor/app', () => ({
  App: { addListener: async (_: string, listener: typeof openUrl) => void (openUrl = listener) },
}));

const pump = { plantId: 5, name: 'Pump', linkingCode: 'PUMP#7' };
const popUps = { showLoading: async () => 'loading', dismiss: vi.fn(), showAlert: vi.fn() };
const openEquipmentDetailsPage = vi.fn();

let store: AppStore;

beforeEach(() => {
  vi.clearAllMocks();
  attribution.start.mockResolvedValue(undefined);
  server.reply$ = of({});
  device.stored = { equipments: [pump] };
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      {
        provide: APP_ENVIRONMENT,
        useValue: {
          attributionDevKey: 'key',
          attributionAppId: 'id1',
          attributionLinks: { NZ: 'https://nz.join.example/app', default: 'https://join.example/app' },
        },
      },
      { provide: EquipmentService, useValue: { openEquipmentDetailsPage } },
      { provide: PopUpService, useValue: popUps },
      { provide: PositionService, useValue: { getPosition: async () => null } },
    ],
  });
  store = openStore(TestBed.inject(DeepLinkEpics).loadDeepLinkedEntityDetails);
});

const loadForms = () => store.dispatch({ type: 'FORM_LIST_LOADED', availableForms: [] } as never);
const start = (hasAttribution = false) => {
  vi.spyOn(Capacitor, 'isPluginAvailable').mockReturnValue(hasAttribution);
  const service = TestBed.inject(DeepLinkService);
  service.init();
  service.waitAndSetupDeepLinkToEntity();
  return service;
};

const codeLink = (code: string) =>
  `https://go.example/join?deep_link_sub1=${encodeURIComponent(code)}&deep_link_sub10=1`;
const invitation = (origin: string, email: string) =>
  `${origin}/app/?deep_link_sub1=${encodeURIComponent(email)}&deep_link_sub3=12`;

it('looks a scanned code up once somebody is signed in, and opens the equipment it stands for', async () => {
  start();
  server.reply$ = of({ equipment: pump });
  openUrl({ url: codeLink('PUMP#7&organisationId=2') });
  await settled();
  expect(server.requests).toEqual([]);
  loadForms();
  await settled();
  expect(server.requests).toEqual([
    '/api/organisations/searchQRCode?qrCodeId=PUMP%237%26organisationId%3D2&entityTypeId=-1' +
      '&latitude=&longitude=&locationLastModifiedByUserId=undefined&updateLocation=true',
  ]);
  expect(openEquipmentDetailsPage).toHaveBeenCalledWith(pump);
  expect(store.getState().deepLinkState.deepLinkId).toBeNull();
});

it.each([
  ['there is no network', () => setOnline(false), true],
  ['the server refuses', () => (server.reply$ = throwError(() => new HttpErrorResponse({ status: 500 }))), false],
  ['the server has no news', () => (server.reply$ = of(null)), false],
])('finds a code among the stored equipment when %s', async (_, prepare, isMissAnAnswer) => {
  prepare();
  const find = (code: string) =>
    firstValueFrom(start().retrieveDeepLinkEntityDetail(code, DeepLinkEntityType.EQUIPMENT));
  expect(await find('PUMP#7')).toEqual({ equipment: pump });
  const miss = await find('nobody').catch(() => null);
  expect(miss).toEqual(isMissAnAnswer ? {} : null);
});

it.each([
  [{}, 'No linked entity could be found.'],
  [new TypeError('broken'), 'Sorry, there was an error finding anything linked to that code.'],
])('says when a code leads nowhere', async (answer, subHeader) => {
  server.reply$ = answer instanceof Error ? throwError(() => answer) : of(answer);
  start();
  loadForms();
  openUrl({ url: codeLink('nobody') });
  await settled();
  expect(popUps.showAlert).toHaveBeenCalledWith(expect.objectContaining({ subHeader }));
  expect(store.getState().deepLinkState.deepLinkId).toBeNull();
});

it('greets an invited person and remembers their site', () => {
  start();
  openUrl({ url: invitation('https://nz.join.example', 'mia.o-neil+1@site.example') });
  expect(store.getState().alertTitle).toBe('Welcome mia.o-neil+1@site.example');
  expect(device.stored['invitation']).toEqual({ email: 'mia.o-neil+1@site.example', siteId: 12 });
});

it.each([
  ['https://elsewhere.example', 'mia@site.example'],
  ['https://join.example@elsewhere.example', 'mia@site.example'],
  ['https://join.example', 'back, call 0800 123 456'],
  ['https://join.example', `mia@${'site.'.repeat(60)}example`],
])('takes no invitation from %s for "%s"', (origin, email) => {
  start();
  openUrl({ url: invitation(origin, email) });
  expect(store.getState().alertTitle).toBeFalsy();
  expect(device.stored['invitation']).toBeUndefined();
});

it.each(['', 'no link', 'https://go.example/join', codeLink(''), 'javascript:alert(1)'])(
  'ignores the link %j',
  async url => {
    const service = start();
    loadForms();
    openUrl({ url });
    await settled();
    expect(server.requests).toEqual([]);
    expect(store.getState().alertMessage).toBeFalsy();
    expect(() => service.parseFullDeepLink(url)).toThrow(url ? 'Invalid deep link format' : 'Deep link is empty');
  },
);

it('lets the attribution service resolve a link, and reads the link itself when that fails', () => {
  start(true);
  const resolve = attribution.addListener.mock.calls[0][1] as (result: DeepLinkResult) => void;
  resolve({ status: 'NOT_FOUND' });
  openUrl({ url: codeLink('A') });
  expect(store.getState().deepLinkState.deepLinkId).toBeNull();
  resolve({ status: 'FOUND', deepLink: { link: '', deep_link_sub1: 'B', deep_link_sub10: '1' } });
  expect(store.getState().deepLinkState.deepLinkId).toBe('B');
  openUrl({ url: codeLink('C') });
  resolve({ status: 'ERROR' });
  expect(store.getState().deepLinkState.deepLinkId).toBe('C');
});
