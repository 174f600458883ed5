import type { Equipment } from '../src/app/equipment/equipment';
import type { DashboardStatistic, ManualTemperature, SensorAdmin, SensorReading } from '../src/app/reports/dashboard';
import { type Call, type Calls, Refusal } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { makeEquipment } from './equipment.ts';
import type { Reading } from './temperature-profiles.ts';
import type { World } from './world.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
/** Between two readings: the 200 sensors of the largest kitchen send 100,000 of them in three days. */
const intervals = { demo: 30 * MINUTE, large: 8 * MINUTE };

/** A sensor in an item of equipment. */
export interface Sensor extends SensorAdmin {
  /** Between two readings. */
  interval: number;
  /** When it was added; nothing is known of the time before. */
  since: number;
}

export function makeSensors(organisation: DemoOrganisation) {
  const { organisationId, edition, size } = organisation;
  const interval = intervals[edition === 'ostrel' ? size : 'demo'];
  return {
    sensors: makeEquipment(organisation)
      .equipments.filter(({ sensorId }) => sensorId)
      .map(({ sensorId, name }): Sensor => ({ sensorId: sensorId!, name, organisationId, interval, since: 0 })),
    sensorReadings: [] as SensorReading[],
  };
}

/** Takes an item's sensor into use; false for an id that no hub knows. */
export function addSensor({ world, organisationId }: Call, item: Equipment, sensorId: string): boolean {
  if (world.equipments.some(other => other !== item && other.sensorId === sensorId)) {
    throw new Refusal(400, 'This sensor is in another piece of equipment');
  }
  if (!/^[A-Z]\d+$/i.test(sensorId)) return false;
  Object.assign(item, { sensorId, sensorActive: true });
  world.sensors.push({ sensorId, name: item.name, organisationId, interval: 30 * MINUTE, since: Date.now() });
  return true;
}

/** Takes an item's sensor out of use. */
export function removeSensor({ world, organisationId }: Call, item: Equipment): void {
  world.sensors = world.sensors.filter(
    sensor => sensor.organisationId !== organisationId || sensor.sensorId !== item.sensorId,
  );
  item.sensorActive = false;
}

/** What a test or a curious person lets the sensors measure, beside what they measure by themselves. */
export function keepReadings(world: World, readings: Reading[]): void {
  world.sensorReadings.push(
    ...readings.map(({ sensorId, value, at }) => ({ ...readingOf(String(sensorId), at), temperature: value })),
  );
}

const readingOf = (sensorId: string, receivedTime: number) => ({
  sensorId,
  receivedTime,
  // one of them needs a new battery soon
  voltage: sensorId.endsWith('8') ? 3.4 : sensorId.startsWith('M') ? 2.7 : 3.6,
  signalStrength: sensorId.endsWith('8') ? 112 : 61,
  hubId: 'H104',
});

/** It swings within the item's limits, and somebody leaves the door open for a while each afternoon. */
function readingsOf({ sensorId, interval, since }: Sensor, item: Equipment, start: number, end: number) {
  const { lowerWarning, upperWarning } = item.entityLimit ?? { lowerWarning: 0, upperWarning: 5 };
  const range = upperWarning - lowerWarning;
  const readings: SensorReading[] = [];
  for (let time = Math.ceil(Math.max(start, since) / interval) * interval; time <= end; time += interval) {
    const swing = Math.sin(time / (100 * MINUTE) + item.plantId) / 5;
    const isDoorOpen = new Date(time).getHours() === 15;
    const temperature = lowerWarning + range * (0.5 + swing + (isDoorOpen ? 0.6 : 0));
    readings.push({ ...readingOf(sensorId, time), temperature: Math.round(temperature * 10) / 10 });
  }
  return readings;
}

/** The first moments of the days of a period, in local time. */
function daysOf({ query }: Call): number[] {
  const days: number[] = [];
  const day = new Date(Number(query.periodStart));
  day.setHours(0, 0, 0, 0);
  for (; day.getTime() <= Number(query.periodEnd); day.setDate(day.getDate() + 1)) days.push(day.getTime());
  return days;
}

/** The checks that are due every day, and what happens now and then. */
function statisticOf({ world, organisationId }: Call, date: number): DashboardStatistic {
  const weekday = new Date(date).getDay();
  const isOwn = (record: { organisationId?: number | null }) => record.organisationId === organisationId;
  const due = world.forms.filter(form => isOwn(form) && form.formFrequencyIdentifier === 'Daily');
  const done = world.formInstances.filter(
    ({ isComplete, answerDate, initialFormId, ...instance }) =>
      isOwn(instance) &&
      isComplete &&
      due.some(form => form.initialFormId === initialFormId) &&
      new Date(Number(answerDate)).setHours(0, 0, 0, 0) === date,
  );
  return {
    date,
    completedForms: done.length,
    // some are due several times a day
    requiredForms: due.reduce((times, { timesOfDay }) => times + (timesOfDay?.split(',').length ?? 1), 0),
    newStaff: weekday === 1 ? 1 : 0,
    inductions: weekday === 2 ? 1 : 0,
    deliveries: weekday ? 2 : 0,
    staffSickness: weekday === 4 ? 1 : 0,
    complaints: 0,
    incidents: weekday === 5 ? 1 : 0,
  };
}

export const dashboardCalls: Calls = {
  'GET /api/dashboardStatistics': call => daysOf(call).map(day => statisticOf(call, day)),

  // of what has no sensor, somebody measures the temperature each morning and each evening
  'GET /api/dashboardTemperatures': call => {
    const { world, organisationId } = call;
    const measured = world.equipments
      .filter(item => item.organisationId === organisationId && item.entityLimit && !item.sensorId)
      .slice(0, 20);
    const times = daysOf(call).flatMap(day => [day + 8 * HOUR, day + 18 * HOUR]);
    return times
      .filter(time => time <= Date.now())
      .flatMap(date =>
        measured.map(({ plantId, plantCategoryName, name, entityLimit }): ManualTemperature => {
          const { lowerWarning, upperWarning } = entityLimit!;
          const place = 0.5 + Math.sin(date / HOUR + plantId) / 3;
          const temperature = Math.round((lowerWarning + (upperWarning - lowerWarning) * place) * 10) / 10;
          return { plantCategoryName, equipmentName: name, date, temperature };
        }),
      );
  },

  'GET /api/sensorAdmins': ({ world, organisationId }) =>
    world.sensors.filter(sensor => sensor.organisationId === organisationId),

  'GET /api/sensorReadings/dataLake': ({ world, organisationId, query }) => {
    const start = Number(query.start);
    const end = Math.min(Number(query.end), Date.now());
    const isOwn = (record: { sensorId: string | null; organisationId?: number }, sensorId: string) =>
      record.sensorId === sensorId && record.organisationId === organisationId;
    return (query.sensorIds ?? '').split(',').flatMap(sensorId => {
      const item = world.equipments.find(item => isOwn(item, sensorId));
      // it may have been removed since the app asked which there are
      if (!item) return [];
      const sensor = world.sensors.find(sensor => isOwn(sensor, sensorId));
      return [
        ...(sensor ? readingsOf(sensor, item, start, end) : []),
        ...world.sensorReadings.filter(
          reading => reading.sensorId === sensorId && reading.receivedTime >= start && reading.receivedTime <= end,
        ),
      ].sort((one, other) => one.receivedTime - other.receivedTime);
    });
  },
};
