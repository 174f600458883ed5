import { defer, type MonoTypeOperatorFunction, tap } from 'rxjs';
import { Logger, LogLevel } from './logger';

/** How many traces of each name have begun: some run at the same time. */
const begun = new Map<string, number>();

/**
 * Measures a request from its start to its first value or its end, for the developer tools' performance timeline.
 * A request that fails or is given up leaves no measure.
 */
export function withApiTrace<T>(name: string): MonoTypeOperatorFunction<T> {
  return request$ =>
    defer(() => {
      let trace: (() => void) | null = startApiTrace(name);
      const end = () => {
        trace?.();
        trace = null;
      };
      return request$.pipe(tap({ next: end, complete: end }));
    });
}

/** Starts a measure and answers what ends it. */
function startApiTrace(name: string): () => void {
  const number = begun.get(name) ?? 0;
  begun.set(name, number + 1);
  const [start, end] = [`_${name}Start[${number}]`, `_${name}End[${number}]`];
  performance.mark(start);
  return () => {
    try {
      performance.mark(end);
      performance.measure(`${name}OZT`, start, end);
      performance.clearMarks(start);
      performance.clearMarks(end);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'api-latency-service', 'apiTrace$', 'error with measure', error);
    }
  };
}
