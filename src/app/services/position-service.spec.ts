import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { Geolocation, type Position } from '@capacitor/geolocation';
import { expect, it, vi } from 'vitest';
import { holdState } from '../../testing/stand-ins';
import { permissionQuestions } from './permission-questions';
import { PositionService } from './position-service';

vi.mock('@capacitor/geolocation', () => ({
  Geolocation: { checkPermissions: vi.fn(), requestPermissions: vi.fn(), watchPosition: vi.fn(), clearWatch: vi.fn() },
}));

it.each([
  [350, false, '350 m'],
  [999.6, false, '1000 m'],
  [1234, false, '1.2 km'],
  [160, true, '525 ft'],
  [161, true, '0.1 mi'],
  [5000, true, '3.1 mi'],
])('writes %d metres (miles: %s) as %s', (metres, useMiles, text) => {
  expect(PositionService.convertDistanceToString(metres, useMiles)).toBe(text);
});

it('measures along the globe', () => {
  const service = TestBed.inject(PositionService);
  expect(service.getDistance(-36.84, 174.76, -36.84, 174.76)).toBe(0);
  expect(service.getDistance(0, 0, 1, 0)).toBeCloseTo(111_195, 0);
  expect(service.getDistance(60, 0, 60, 1)).toBeCloseTo(55_597, -1);
});

it.each([
  ['the distance to a site', 'getPosition', 3000],
  ['the place where a form is signed', 'getCurrentPosition', 10_000],
] as const)('waits for %s no longer than a question for permission may stay open', async (_, ask, limit) => {
  vi.useFakeTimers();
  holdState({ networkStatus: true });
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition: () => undefined } });
  const position = TestBed.inject(PositionService)[ask]();
  await vi.advanceTimersByTimeAsync(limit);
  expect(await position).toBeNull();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('asks nobody to switch the location of their phone on', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValueOnce(true);
  vi.mocked(Geolocation.checkPermissions).mockRejectedValue({ code: 'OS-PLUG-GLOC-0007' });
  expect(await TestBed.inject(PositionService).getPosition()).toBeNull();
  expect(Geolocation.watchPosition).not.toHaveBeenCalled();
});

it('asks for permission once the phone shows no other question for one', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValueOnce(true);
  vi.mocked(Geolocation.checkPermissions).mockResolvedValue({ location: 'prompt', coarseLocation: 'prompt' });
  let answer!: () => void;
  void permissionQuestions.take(() => new Promise<void>(resolve => (answer = resolve)));
  const isAllowed = TestBed.inject(PositionService).requestLocationPermissionIfNeeded();
  await new Promise(resolve => setTimeout(resolve));
  expect(Geolocation.requestPermissions).not.toHaveBeenCalled();
  vi.mocked(Geolocation.requestPermissions).mockResolvedValue({ location: 'denied', coarseLocation: 'granted' });
  answer();
  expect(await isAllowed).toBe(true);
});

it('asks whoever lets the app know only roughly where they are for nothing more', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValueOnce(true);
  vi.mocked(Geolocation.checkPermissions).mockResolvedValue({ location: 'prompt', coarseLocation: 'granted' });
  void TestBed.inject(PositionService).getPosition();
  await vi.waitFor(() => expect(Geolocation.watchPosition).toHaveBeenCalled(), 10_000);
  expect(vi.mocked(Geolocation.watchPosition).mock.lastCall![0]).toMatchObject({ enableHighAccuracy: false });
});

it('waits for a new and good position of an iPhone, which begins with others', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValueOnce(true);
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('ios');
  vi.mocked(Geolocation.checkPermissions).mockResolvedValue({ location: 'granted', coarseLocation: 'granted' });
  vi.mocked(Geolocation.clearWatch).mockResolvedValue();
  const here = { coords: { accuracy: 20 }, timestamp: Date.now() } as Position;
  vi.mocked(Geolocation.watchPosition).mockImplementation(async (_, tell) => {
    tell({ ...here, timestamp: Date.now() - 40_000 });
    tell(null);
    tell({ ...here, coords: { ...here.coords, accuracy: 3000 } });
    tell(here);
    return '1';
  });
  expect(await TestBed.inject(PositionService).getPosition(30_000)).toBe(here);
});

it('takes a rough position, however late it comes, rather than none', async () => {
  vi.useFakeTimers();
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValueOnce(true);
  vi.mocked(Geolocation.checkPermissions).mockResolvedValue({ location: 'granted', coarseLocation: 'granted' });
  vi.mocked(Geolocation.clearWatch).mockResolvedValue();
  const rough = { coords: { accuracy: 3000 }, timestamp: Date.now() } as Position;
  vi.mocked(Geolocation.watchPosition).mockImplementation(async (_, tell) => {
    setTimeout(tell, 2000, rough);
    return '1';
  });
  const position = TestBed.inject(PositionService).getPosition();
  await vi.advanceTimersByTimeAsync(3000);
  expect(await position).toBe(rough);
  vi.useRealTimers();
});

it('knows no position in a browser that has no geolocation', async () => {
  vi.stubGlobal('navigator', {});
  expect(await TestBed.inject(PositionService).getPosition()).toBeNull();
  vi.unstubAllGlobals();
});

it('takes a position once in 15 minutes, and none without a network', async () => {
  const state = { networkStatus: true };
  holdState(state);
  const getCurrentPosition = vi.fn(found => found({ coords: {}, timestamp: Date.now() }));
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } });
  const service = TestBed.inject(PositionService);
  const first = await service.getCurrentPosition();
  state.networkStatus = false;
  expect(await service.getCurrentPosition()).toBe(first);
  const taken = Date.now();
  // the second is a device whose clock is slow
  for (const since of [900_000, -1_000_000]) {
    vi.setSystemTime(taken + since);
    expect(await service.getCurrentPosition()).toBeNull();
  }
  expect(getCurrentPosition).toHaveBeenCalledOnce();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
