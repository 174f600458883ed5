import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { Logger, LogLevel } from '../services/logger';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PageHeadComponent } from '../ui/page-head.component';
import { ErrorLog, type ErrorLogEntry } from './error-log';
import { ErrorLogDetailComponent } from './error-log-detail.component';

/** What went wrong on this device, for support; open without signing in. */
@Component({
  selector: 'app-error-log',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonItem,
    IonLabel,
    IonList,
    IonToolbar,
    NoRowsComponent,
    PageHeadComponent,
  ],
  templateUrl: './error-log.page.html',
  styleUrl: './error-log.page.scss',
})
export class ErrorLogPage {
  private readonly modalController = inject(ModalController);

  protected readonly errorLogs = signal<ErrorLogEntry[] | null>(null);
  protected readonly isClipboardAvailable = !!navigator.clipboard;

  constructor() {
    void inject(ErrorLog)
      .read()
      .then(entries => this.errorLogs.set(entries));
  }

  protected async openErrorLogDetail({ errorMsg, stacktrace }: ErrorLogEntry): Promise<void> {
    const modal = await this.modalController.create({
      component: ErrorLogDetailComponent,
      componentProps: { errorMsg, stacktrace },
    });
    await modal.present();
  }

  protected async copyToClipboard(): Promise<void> {
    const messages = this.errorLogs()?.map(entry => entry.errorMsg) ?? [];
    try {
      await navigator.clipboard.writeText(messages.join('\n'));
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'error-log.page', 'copyToClipboard', error);
    }
  }
}
