import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { AlertController } from '@ionic/angular/alert-controller';
import { filter, of, Subject, tap } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import type { FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { NetworkService } from '../services/network-service';
import { PositionService } from '../services/position-service';
import type { Action } from '../store/action';
import { AppStore, type Epic } from '../store/app-store';
import { LoginActions } from '../signin/login-actions';
import { OrganisationActions } from '../signin/organisation-actions';
import { device, deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import type { Site } from './site';
import { SiteActions } from './site-actions';
import { SiteEpics } from './site-epics';
import type { User } from '../signin/user';

const position = { coords: { latitude: -36.85, longitude: 174.76 }, timestamp: 0 };
/** So many metres north of the device. */
const site = (siteId: number, metres?: number, more: Partial<Site> = {}) =>
  ({
    siteId,
    name: `Site ${siteId}`,
    isActive: true,
    latitude: metres === undefined ? null : -36.85 + metres / 111_194.93,
    longitude: 174.76,
    pin: null,
    ...more,
  }) as Site;

let actions: Action[];
let store: AppStore;
let siteActions: SiteActions;
const state = () => store.getState().siteState;

beforeEach(() => {
  actions = [];
  TestBed.configureTestingModule({ providers: deviceAndServer });
  vi.spyOn(TestBed.inject(PositionService), 'getPosition').mockResolvedValue(position);
  const record: Epic = action$ =>
    action$.pipe(
      tap(action => actions.push(action)),
      filter(() => false),
    );
  const epics = TestBed.inject(SiteEpics);
  store = openStore(
    record,
    epics.setSelectSite,
    epics.renewSite,
    epics.loadSiteList,
    epics.saveSite,
    epics.initializeSelectedSite,
    epics.updateSiteDistances,
    epics.loadCheckinUserList,
  );
  siteActions = TestBed.inject(SiteActions);
  TestBed.inject(LoginActions).firebaseLoggedIn({ uid: 'u8' });
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 8, staffId: 80, email: 'ana@site.example' } as User);
  const organisation = { organisationId: 7, showDistanceInMiles: false };
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
});

it('lists the nearest site first, and sites of unknown place last', async () => {
  const sites = [site(1, 1234), site(2), site(3, 0), site(4, 350), site(5, 10, { isActive: false })];
  server.replies['/api/sites'] = of(sites);
  siteActions.loadSiteList(7);
  await settled();
  expect(state().siteList?.map(({ siteId, distance }) => [siteId, distance])).toEqual([
    [3, '0 m'],
    [4, '350 m'],
    [1, '1.2 km'],
    [2, undefined],
  ]);
  expect(device.stored['sites']).toEqual(sites.slice(0, 4));
});

it.each([
  { stored: 2, sites: [site(1), site(2, 0, { pin: '1234' })], selected: 2, why: 'its PIN was entered' },
  { stored: 9, sites: [site(1), site(2)], selected: 1, why: 'the stored one is gone' },
  { stored: null, sites: [site(1, 5, { pin: '1234' }), site(2, 50)], selected: 2, why: 'nobody entered the PIN' },
  { stored: null, sites: [site(1, 5, { name: '' }), site(2, 50)], selected: 2, why: 'the nearest has no name' },
  { stored: null, sites: [site(1, 5, { pin: '1234' })], selected: undefined, why: 'every site is protected' },
])('selects site $selected by itself when $why', async ({ stored: siteId, sites, selected }) => {
  device.stored['siteId'] = siteId;
  server.replies['/api/sites'] = of(sites);
  siteActions.loadSiteList(7);
  await settled();
  expect(state().selectedSite?.siteId).toBe(selected);
});

it('starts once at the site that a link named, unless it has a PIN', async () => {
  device.stored['siteId'] = 1;
  server.replies['/api/sites'] = of([site(1), site(2), site(3, 0, { pin: '4826' })]);
  const selectedBy = async (siteId: number | null, email = 'Ana@site.example') => {
    if (siteId) device.stored['invitation'] = { email, siteId };
    siteActions.loadSiteList(7);
    await settled();
    return state().selectedSite?.siteId;
  };
  expect(await selectedBy(3)).toBe(1);
  // a colleague, who has yet to sign in
  expect(await selectedBy(2, 'mia@site.example')).toBe(1);
  expect(await selectedBy(2)).toBe(2);
  siteActions.selectSite(site(1));
  expect(await selectedBy(null)).toBe(1);
});

it('opens with the site that was selected last, and takes over what the server says without asking for it again', async () => {
  const held = [site(1, 10), site(2, 20, { pin: '1234' })];
  Object.assign(device.stored, { sites: held, siteId: 2 });
  vi.mocked(TestBed.inject(PositionService).getPosition).mockReturnValueOnce(new Promise(() => undefined));
  const late$ = new Subject<Site[]>();
  server.replies['/api/sites'] = late$;
  siteActions.loadSiteList(7);
  await settled();
  expect(state()).toMatchObject({ siteList: held, selectedSite: { siteId: 2 } });

  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  actions = [];
  late$.next([held[0], { ...held[1], notes: 'Ring twice', pinnedInitialFormIds: '901' }, site(3, 0)]);
  await settled();
  expect(actions.map(({ type }) => type)).toEqual(['SITE_LIST_LOADED', 'PINNED_FORM_LOAD', 'SITE_SELECTED']);
  expect(state().siteList).toHaveLength(3);
  expect(state().selectedSite).toMatchObject({ siteId: 2, notes: 'Ring twice', distance: '20 m' });
});

it('leaves the user at the site that they choose while a list arrives', async () => {
  Object.assign(device.stored, { sites: [site(1), site(2)], siteId: 1 });
  siteActions.loadSiteList(7);
  await settled();
  store.dispatch(siteActions.siteListLoaded([site(1), site(2), site(3)]));
  siteActions.selectSite(site(2));
  await settled();
  expect(state().selectedSite?.siteId).toBe(2);
});

it('starts at the site that a link named once the server has told of it', async () => {
  Object.assign(device.stored, { sites: [site(1)], siteId: 1, invitation: { email: 'ana@site.example', siteId: 2 } });
  const late$ = new Subject<Site[]>();
  server.replies['/api/sites'] = late$;
  siteActions.loadSiteList(7);
  await settled();
  expect(state().selectedSite?.siteId).toBe(1);
  late$.next([site(1), site(2)]);
  await settled();
  expect(state().selectedSite?.siteId).toBe(2);
});

it.each([
  ['is there', [site(1), site(2), site(3)]],
  ['has been closed', [site(3), site(1)]],
])('hears of new sites while the user stays at theirs, which %s', async (_, sites) => {
  server.replies['/api/sites'] = of([site(1), site(2)]);
  siteActions.loadSiteList(7);
  await settled();
  siteActions.selectSite(site(2));
  await settled();
  actions = [];
  server.replies['/api/sites'] = of(sites);
  siteActions.renewSiteList(7);
  await settled();
  expect(state().siteList?.map(({ siteId }) => siteId)).toEqual(expect.arrayContaining([1, 2, 3]));
  expect(state().selectedSite?.siteId).toBe(2);
  expect(actions.map(({ type }) => type)).toEqual(['SITE_LIST_RENEW', 'SITE_LIST_LOADED', 'SITE_SELECTED']);
});

it('tells an organisation without sites from one whose sites have not arrived, and keeps those it has had', async () => {
  for (const [reply, siteList] of [
    [null, null],
    [[], []],
    [[site(1)], [site(1)]],
    [[], [site(1)]],
  ]) {
    server.replies['/api/sites'] = of(reply);
    siteActions.loadSiteList(7);
    await settled();
    expect(state().siteList?.map(({ siteId }) => siteId)).toEqual(siteList?.map(({ siteId }) => siteId));
  }
});

it('asks for what belongs to the selected site, and again when the network is back', async () => {
  siteActions.selectSite(site(3, 0, { pinnedInitialFormIds: '901,902' }));
  await settled();
  const asked = actions.map(({ type }) => type).slice(actions.findIndex(({ type }) => type === 'SITE_SELECT') + 1);
  expect(asked).toEqual(['PINNED_FORM_LOAD', 'FORM_SITE_INDUCTION_CONFIGURE', 'HAZARD_BOARD_LOAD', 'SITE_SELECTED']);
  expect(device.stored['siteId']).toBe(3);

  actions.length = 0;
  for (const isOnline of [false, true]) store.dispatch({ type: 'SET_NETWORK_CONNECTION_TYPE', isOnline } as never);
  expect(actions.map(({ type }) => type)).toEqual(expect.arrayContaining(asked.slice(0, 3)));
});

it('renews what belongs to the selected site when the distances are, unless it has just come, without taking it away or asking anything', async () => {
  const create = vi.spyOn(TestBed.inject(AlertController), 'create');
  server.replies['/api/sites'] = of([site(1, 10), site(2, 20)]);
  siteActions.loadSiteList(7);
  await settled();
  TestBed.inject(FormActions).updateLastCheckInFormInstance(true, { siteId: 2 } as FormInstance);
  const renew = async () => {
    actions = [];
    siteActions.updateSiteDistances(state().siteList);
    await settled();
    return actions.map(({ type }) => type);
  };
  expect(await renew()).not.toContain('HAZARD_BOARD_LOAD');
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  const types = await renew();
  expect(types).toContain('HAZARD_BOARD_LOAD');
  expect(types).not.toContain('SITE_SELECT');
  expect(create).not.toHaveBeenCalled();
});

it('offers one check-out to a user who is checked in elsewhere', async () => {
  const present = vi.fn();
  const create = vi
    .spyOn(TestBed.inject(AlertController), 'create')
    .mockResolvedValue({ present, onDidDismiss: () => new Promise(() => undefined) } as never);
  const checkIn = { siteId: 1, siteName: 'Harbour Bridge' } as FormInstance;
  TestBed.inject(FormActions).updateLastCheckInFormInstance(true, checkIn);
  siteActions.selectSite(site(1));
  await settled();
  expect(create).not.toHaveBeenCalled();
  siteActions.selectSite(site(2));
  siteActions.selectSite(site(2));
  await settled();
  expect(present).toHaveBeenCalledOnce();
  expect(create.mock.lastCall?.[0]?.message).toBe(
    'You are currently checked into Harbour Bridge. Do you want to check out before moving to Site 2?',
  );
  expect(state().selectedSite?.siteId).toBe(2);
});

it('forgets a list that arrives after the sign-out', async () => {
  let locate!: (found: typeof position) => void;
  vi.mocked(TestBed.inject(PositionService).getPosition).mockReturnValue(new Promise(resolve => (locate = resolve)));
  server.replies['/api/sites'] = of([site(1)]);
  siteActions.loadSiteList(7);
  await settled();
  TestBed.inject(LoginActions).logout(false);
  locate(position);
  await settled();
  expect(state()).toMatchObject({ siteList: null, selectedSite: null });
});

it('keeps a newer list when the distances of an older one are ready', async () => {
  const older = [site(1, 10)];
  store.dispatch(siteActions.siteListLoaded(older));
  siteActions.updateSiteDistances(older);
  siteActions.updateSiteDistances(older);
  store.dispatch(siteActions.siteListLoaded([site(1, 10), site(2, 20)]));
  await settled();
  expect(state().siteList).toHaveLength(2);
});

it("tells why the server refused a site, in the server's words", async () => {
  const reply$ = new Subject<never>();
  vi.spyOn(TestBed.inject(NetworkService), 'post').mockReturnValue(reply$);
  const opened = site(1, 0, { organisationId: 7 });
  server.replies['/api/sites'] = of([opened]);
  siteActions.saveSite({ ...opened, notes: 'Ring twice' }, opened);
  await settled();
  // what else fails meanwhile says nothing about the save
  store.dispatch(siteActions.siteLoadError('No site available'));
  expect(state().siteSave).toBe('saving');
  reply$.error(new HttpErrorResponse({ status: 400, error: { Error: { message: 'Name already in use' } } }));
  expect(state().siteSave).toBe('failed');
  expect(store.getState().toastMessage).toBe('Error - Site 1 - Name already in use');
});

it('makes a new site once, also when the server has not said what it has saved', async () => {
  const post = vi.spyOn(TestBed.inject(NetworkService), 'post').mockReturnValue(of({} as never));
  const opened = { name: 'Site 4', siteId: null, organisationId: 7 } as never;
  for (const sites of [[], [site(4)]]) {
    server.replies['/api/sites'] = of(sites);
    siteActions.saveSite(opened, opened);
    await settled();
    expect(state().siteSave).toBe('failed');
  }
  expect(post.mock.calls.map(([, sent]) => sent)).toMatchObject([{ siteId: null }, { siteId: 4 }]);
});
