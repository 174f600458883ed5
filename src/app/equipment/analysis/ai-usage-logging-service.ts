import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { AppVersion } from '../../services/app-version';
import { Logger, LogLevel } from '../../services/logger';
import { NetworkService } from '../../services/network-service';
import { PhotoSource } from '../equipment-image-capture-service';
import { AI_MODEL_NAME } from './ai-service';

/** Tells the organisation's server what each question to the model has cost. */
@Injectable({ providedIn: 'root' })
export class AiUsageLoggingService {
  private readonly appVersion = inject(AppVersion);
  private readonly networkService = inject(NetworkService);

  /** Nobody waits for it, and its failure concerns no user. */
  logEquipmentAiUsage(source: PhotoSource, tokensUsed: number): void {
    const now = dayjs();
    const details = {
      photoOption: source === PhotoSource.Camera ? 'Camera' : 'Photo Library',
      model: AI_MODEL_NAME,
      appVersion: this.appVersion.number(),
      tokensUsed,
    };
    const report = {
      action: 'createEquipment',
      timestamp: now.valueOf(),
      readableTimestamp: now.format('DD/MM/YYYY, HH:mm:ss'),
      additionalData: JSON.stringify(details),
    };
    const log = (level: LogLevel, message: string, error?: unknown) =>
      Logger.log(level, 'ai-usage-logging.service', 'logEquipmentAiUsage', message, error);
    this.networkService.post(`${this.networkService.serverUrl}/api/googleAI/logUsage`, report).subscribe({
      next: () => log(LogLevel.INFO, 'Usage logged successfully'),
      error: error => log(LogLevel.ERROR, 'Failed to log usage', error),
    });
  }
}
