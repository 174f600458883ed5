import { Pipe, type PipeTransform } from '@angular/core';
import { PositionService } from '../services/position-service';

/** Of metres; nothing where the distance is not known. */
@Pipe({ name: 'formatDistancePipe' })
export class FormatDistancePipe implements PipeTransform {
  transform(metres: number | null | undefined, useMiles: boolean | null = false): string {
    return metres ? PositionService.convertDistanceToString(metres, !!useMiles) : '';
  }
}
