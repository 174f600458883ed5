import dayjs from 'dayjs';
import type { Equipment } from '../equipment/equipment';
import { EquipmentUtil } from '../equipment/equipment-util';
import { groupBy } from '../store/group-by';
import { type ChartSeries, type ChartSeriesGroup, temperatureCharts } from './chart-series';
import type { SensorReading } from './dashboard';

/** Its items are listed even while their sensors are switched off. */
const TIMED_SENSORS_CATEGORY = 'Timed Sensors';

/** One chart for each category of equipment, in it one line for each item with a sensor. */
export function sensorCharts(equipment: Equipment[], readings: SensorReading[]): ChartSeriesGroup[] {
  const readingsBySensor = groupBy(readings, ({ sensorId }) => sensorId);
  const measured = equipment.filter(
    ({ sensorId, sensorActive, plantCategoryName }) =>
      sensorId && (sensorActive || plantCategoryName === TIMED_SENSORS_CATEGORY),
  );
  return temperatureCharts(
    measured,
    ({ plantCategoryName }) => plantCategoryName,
    ofCategory => ofCategory.map(item => sensorSeries(item, readingsBySensor.get(item.sensorId!) ?? [])),
  );
}

/** What one item's sensor measured; its battery is told in percent, too. */
export function sensorChart(item: Equipment, readings: SensorReading[]): ChartSeriesGroup {
  const series = sensorSeries(item, readings);
  const percentage = EquipmentUtil.getVoltagePercentage(item.sensorId, readings.at(-1));
  const voltage = series.latestBatteryVoltage && `${series.latestBatteryVoltage} V`;
  const latestBatteryVoltage = percentage === null ? voltage : `${percentage}% (${voltage})`;
  return temperatureCharts(
    [item],
    ({ plantCategoryName }) => plantCategoryName,
    () => [{ ...series, latestBatteryVoltage }],
  )[0];
}

function sensorSeries(item: Equipment, received: SensorReading[]): ChartSeries {
  const { plantId, name, sensorId, sensorActive, entityLimit } = item;
  const readings = received.toSorted((one, other) => one.receivedTime - other.receivedTime);
  const latest = readings.at(-1);
  return {
    name: `${name}${sensorActive ? '' : ' | Inactive'} (${sensorId})`,
    equipmentId: plantId,
    series: readings.map(({ receivedTime, temperature, hubId }) => ({
      name: receivedTime,
      value: temperature,
      key: hubId,
      min: entityLimit?.lowerWarning,
      max: entityLimit?.upperWarning,
    })),
    latestReadingTime: latest ? dayjs(latest.receivedTime).format('D MMM h:mm a') : '',
    latestTemperature: latest ? latest.temperature.toFixed(1) : '',
    latestBatteryVoltage: latest?.voltage?.toFixed(1) ?? '',
    latestSignalStrength: latest?.signalStrength ?? '',
  };
}
