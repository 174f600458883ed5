import { inject, Injectable } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { MenuController } from '@ionic/angular/menu-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { FormInstanceTable } from '../forms/waiting/form-instance-table';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { AuditActions } from '../services/audit-actions';
import { Confirmation } from '../services/confirmation';
import { Logger, LogLevel } from '../services/logger';
import { OfflineServiceProvider } from '../services/offline-service';
import { Display } from '../services/display';
import { LocalSettingsService } from './local-settings-service';

const FILE_TAG = 'debug.service';

/** Support's way into a device that misbehaves: several taps on the menu's header, or on the sign-in page's mark. */
@Injectable({ providedIn: 'root' })
export class DebugService {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly auditActions = inject(AuditActions);
  private readonly confirmation = inject(Confirmation);
  private readonly display = inject(Display);
  private readonly formInstanceTable = inject(FormInstanceTable);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly menuController = inject(MenuController);
  private readonly navController = inject(NavController);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly waitingForms = inject(WaitingForms);

  private isOpen = false;

  /** Only a signed-in user can send anything. */
  async presentErrorActionSheet(canSend: boolean): Promise<void> {
    // whoever taps several times seldom stops in time
    if (this.isOpen) return;
    this.isOpen = true;
    const button = (text: string, action: () => unknown, role?: 'destructive') => ({
      text,
      role,
      handler: () => {
        void this.menuController.close();
        void action();
      },
    });
    const sheet = await this.actionSheetController.create({
      mode: 'ios',
      htmlAttributes: { 'aria-label': 'Diagnostics' },
      buttons: [
        ...(canSend ? [button('Send Offline Data and Logs', () => this.sendOfflineData())] : []),
        button('Error Logs', () => this.navController.navigateForward('error-log')),
        button('Delete Offline Database', () => this.deleteOfflineData(), 'destructive'),
        button('Force Large Font (ET-51)', () => this.display.setFontSizeForET51(true)),
      ],
    });
    void sheet.onDidDismiss().then(() => (this.isOpen = false));
    await sheet.present();
  }

  async sendOfflineData(): Promise<void> {
    this.auditActions.sendAppLogData({
      errorLogs: await orReason('Send error logs error', async () =>
        JSON.stringify(await this.localSettingsService.getErrorLogs()),
      ),
      localSettings: await orReason('Get settings error', async () =>
        JSON.stringify(await this.localSettingsService.getSettings()),
      ),
      offlineData: await orReason('Send offline data getRawFormInstanceList error', async () => {
        const forms = await this.formInstanceTable.readTexts();
        return forms.length ? JSON.stringify(forms) : '';
      }),
    });
  }

  async deleteOfflineData(): Promise<void> {
    const question = 'Are you sure you want to delete the offline database? This cannot be undone.';
    if (!(await this.confirmation.ask('Are you sure?', question, 'Yes'))) return;
    try {
      const forms = await this.formInstanceTable.readTexts();
      if (forms.length) await this.waitingForms.clear();
      await this.offlineService.displayToast(
        forms.length ? 'Offline database deleted' : "You don't have any offline forms",
      );
    } catch (error) {
      const message = 'Delete offline data getRawFormInstanceList error';
      Logger.log(LogLevel.ERROR, FILE_TAG, 'deleteOfflineData', message, error);
      await this.offlineService.displayToast(`Offline database error: ${messageOf(error)}`);
    }
  }
}

const messageOf = (error: unknown): string => (error as Error | null)?.message || String(error);

/** What cannot be read is sent as the reason. */
async function orReason(complaint: string, read: () => Promise<string>): Promise<string> {
  try {
    return await read();
  } catch (error) {
    Logger.log(LogLevel.ERROR, FILE_TAG, 'sendOfflineData', complaint, error);
    return `Error: ${messageOf(error)}`;
  }
}
