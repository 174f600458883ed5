import { inject, Injectable, Injector } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import type { ModalOptions, PopoverOptions } from '@ionic/angular/common';
import { LoadingController } from '@ionic/angular/loading-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { Platform } from '@ionic/angular/platform';
import { PopoverController } from '@ionic/angular/popover-controller';
import type { ToastController } from '@ionic/angular/toast-controller';
import { firstValueFrom, Subject } from 'rxjs';
import { Logger, LogLevel } from './logger';

export const PopUpType = {
  LOADING: 'loading',
  ALERT: 'alert',
  MODAL: 'modal',
  TOAST: 'toast',
  POPOVER: 'popover',
} as const;
export type PopUpType = (typeof PopUpType)[keyof typeof PopUpType];

type AlertOptions = Parameters<AlertController['create']>[0];
type ToastOptions = Parameters<ToastController['create']>[0];
type Timer = ReturnType<typeof setTimeout>;

/** What takes longer keeps nobody from the app: it goes on when the loading overlay is tapped away. */
const LONGEST_WAIT_MS = 60_000;

/** What is done sooner needs no spinner, which would keep people from it. */
const SPINNER_DELAY_MS = 300;

/** Before Ionic closes what lies over the page. */
const BACK_PRIORITY = 101;

/** Most often the phone's owner has refused it to the app. */
export const CAMERA_PROBLEM: AlertOptions = {
  header: 'Camera not available',
  message: 'Please check in the settings of your device that this app may use the camera, and try again.',
  buttons: ['OK'],
};

export interface PopUpRecord {
  readonly id: string;
  readonly type: PopUpType;
  /** Absent until the overlay exists. */
  reference?: { present(): Promise<void>; dismiss(): Promise<boolean> };
  /** Closes it by itself. */
  timeoutId?: Timer;
}

interface LoadingRecord extends PopUpRecord {
  reference?: HTMLIonLoadingElement;
  message: string | null;
  /** Whether a tap beside it closes it. */
  backdropDismiss: boolean;
  notBeforeDismissAtMs: number;
  /** Absent when it closes only on demand. */
  autoDismissAtMs?: number;
  /** Closes it once it has been seen long enough. */
  delayedDismissTimeoutId?: Timer;
  /** Set until it is due to appear. */
  appearTimeoutId?: Timer;
}

/**
 * Opens overlays that are closed again by id or after a time.
 * There is one loading overlay for all who ask: it stays long enough to be seen, and as long as the last of them needs.
 */
@Injectable({ providedIn: 'root' })
export class PopUpService {
  private readonly alertController = inject(AlertController);
  private readonly injector = inject(Injector);
  private readonly loadingController = inject(LoadingController);
  private readonly modalController = inject(ModalController);
  private readonly platform = inject(Platform);
  private readonly popoverController = inject(PopoverController);

  private readonly activePopUps = new Map<string, PopUpRecord>();
  private currentLoading: LoadingRecord | null = null;
  private readonly loadingClosed$ = new Subject<void>();
  /** Settled once photos that were on their way have reached their page: whoever takes the user elsewhere waits for it. */
  photosHaveCome: Promise<unknown> = Promise.resolve();

  /** For sheets that close by their buttons and backdrop, but not when swiped down. */
  static async preventSwipeDismiss(_data: unknown, role?: string): Promise<boolean> {
    return role !== 'gesture';
  }

  /** Without a message only a spinner shows, after a moment; a duration of 0 keeps it until it is dismissed. */
  async showLoading(
    message: string | null = null,
    duration = 10_000,
    minimumDurationMs = 500,
    updateMessage = false,
  ): Promise<string> {
    const now = Date.now();
    const notBeforeDismissAtMs = now + Math.max(0, minimumDurationMs);
    const autoDismissAtMs = duration > 0 ? now + duration : undefined;
    const backdropDismiss = duration > LONGEST_WAIT_MS;
    if (this.currentLoading) {
      this.currentLoading.backdropDismiss = backdropDismiss;
      if (this.currentLoading.reference) this.currentLoading.reference.backdropDismiss = backdropDismiss;
      this.extendLoading(this.currentLoading, notBeforeDismissAtMs, autoDismissAtMs);
      if (updateMessage) {
        this.setMessage(this.currentLoading, message);
      }
      return this.currentLoading.id;
    }
    const record: LoadingRecord = {
      id: newId(),
      type: PopUpType.LOADING,
      message,
      backdropDismiss,
      notBeforeDismissAtMs,
    };
    this.activePopUps.set(record.id, record);
    this.currentLoading = record;
    this.dismissLoadingAt(record, autoDismissAtMs);
    if (message) await this.presentLoading(record);
    else {
      record.appearTimeoutId = setTimeout(() => {
        record.appearTimeoutId = undefined;
        void this.presentLoading(record);
      }, SPINNER_DELAY_MS);
    }
    return record.id;
  }

  /**
   * Keeps the user on the page until their photos are there: they come some time after the phone's library has closed,
   * and whoever saved the page meanwhile would lose them.
   */
  async untilPhotosCome<Photos>(photos: Promise<Photos>): Promise<Photos> {
    const stay = this.platform.backButton.subscribeWithPriority(BACK_PRIORITY, () => undefined);
    const id = await this.showLoading(null, LONGEST_WAIT_MS);
    const arrival = photos.finally(() => {
      stay.unsubscribe();
      void this.dismiss(id);
    });
    this.photosHaveCome = arrival
      .catch(() => undefined)
      .then(() => this.untilLoadingHasClosed())
      .then(() => new Promise(resolve => setTimeout(resolve)));
    return arrival;
  }

  showAlert(options: AlertOptions, duration = 0): Promise<string> {
    return this.show(PopUpType.ALERT, id => this.alertController.create({ ...options, id }), duration);
  }

  showModal(
    component: ModalOptions['component'],
    componentProps: ModalOptions['componentProps'] = {},
    duration = 10_000,
    options: Partial<ModalOptions> = {},
  ): Promise<string> {
    return this.show(
      PopUpType.MODAL,
      id => this.modalController.create({ component, componentProps, id, ...options }),
      duration,
    );
  }

  /** Without a duration it stays until it is dismissed. */
  async showToast(options: ToastOptions, duration = 0): Promise<string> {
    // it comes with the first page after the sign-in, which needs none
    const { ToastController } = await import('@ionic/angular/toast-controller');
    const toasts = this.injector.get(ToastController);
    return this.show(PopUpType.TOAST, id => toasts.create({ ...options, id, duration: 99_999 }), duration);
  }

  showPopover(
    component: PopoverOptions['component'],
    componentProps: PopoverOptions['componentProps'] = {},
    event: Event | null = null,
    cssClass = '',
    duration = 10_000,
  ): Promise<string> {
    return this.show(
      PopUpType.POPOVER,
      id => this.popoverController.create({ component, componentProps, cssClass, event: event ?? undefined, id }),
      duration,
    );
  }

  /** False when nothing with this id is open. */
  async dismiss(id: string): Promise<boolean> {
    const record = this.activePopUps.get(id);
    if (!record) return false;
    if (record === this.currentLoading && this.postponeDismiss(this.currentLoading)) return true;
    clearTimeout(record.timeoutId);
    this.activePopUps.delete(id);
    if (record === this.currentLoading) {
      this.currentLoading = null;
      this.loadingClosed$.next();
    }
    try {
      await record.reference?.dismiss();
    } catch (error) {
      Logger.log(LogLevel.WARN, 'pop-up-service', 'dismiss', 'Popup already dismissed:', id, error);
    }
    return true;
  }

  async dismissCurrentLoading(): Promise<boolean> {
    return this.currentLoading ? this.dismiss(this.currentLoading.id) : false;
  }

  /** Resolves at once when there is no loading overlay. */
  async untilLoadingHasClosed(): Promise<void> {
    if (this.currentLoading) await firstValueFrom(this.loadingClosed$);
  }

  async dismissAll(): Promise<void> {
    for (const id of [...this.activePopUps.keys()]) {
      await this.dismiss(id);
    }
  }

  isActive(id: string): boolean {
    return this.activePopUps.has(id);
  }

  getActivePopUpsByType(type: PopUpType): PopUpRecord[] {
    return [...this.activePopUps.values()].filter(record => record.type === type);
  }

  private async show(
    type: PopUpType,
    create: (id: string) => Promise<NonNullable<PopUpRecord['reference']>>,
    duration: number,
  ): Promise<string> {
    const id = newId();
    const record: PopUpRecord = { id, type, reference: await create(id) };
    this.activePopUps.set(id, record);
    if (duration > 0) {
      record.timeoutId = setTimeout(() => void this.dismiss(id), duration);
    }
    await record.reference!.present();
    return id;
  }

  private async presentLoading(record: LoadingRecord): Promise<void> {
    const loading = await this.loadingController.create({
      id: record.id,
      spinner: 'crescent',
      backdropDismiss: record.backdropDismiss,
      // where there is no message
      htmlAttributes: { 'aria-label': 'Loading' },
    });
    if (this.currentLoading !== record) {
      loading.remove();
      return;
    }
    record.reference = loading;
    this.setMessage(record, record.message);
    void loading.onWillDismiss().then(({ role }) => !!role && this.dismiss(record.id));
    await loading.present();
  }

  private extendLoading(record: LoadingRecord, notBeforeDismissAtMs: number, autoDismissAtMs?: number): void {
    clearTimeout(record.delayedDismissTimeoutId);
    record.notBeforeDismissAtMs = Math.max(record.notBeforeDismissAtMs, notBeforeDismissAtMs);
    if (!autoDismissAtMs || !record.autoDismissAtMs || autoDismissAtMs > record.autoDismissAtMs) {
      this.dismissLoadingAt(record, autoDismissAtMs);
    }
  }

  private dismissLoadingAt(record: LoadingRecord, autoDismissAtMs?: number): void {
    clearTimeout(record.timeoutId);
    record.autoDismissAtMs = autoDismissAtMs;
    if (autoDismissAtMs) {
      record.timeoutId = setTimeout(() => void this.dismiss(record.id), autoDismissAtMs - Date.now());
    }
  }

  /** True while the overlay has not been seen long enough: it then closes later. */
  private postponeDismiss(record: LoadingRecord): boolean {
    // whoever asks for the overlay again sets the time it closes by anew
    this.dismissLoadingAt(record);
    clearTimeout(record.delayedDismissTimeoutId);
    if (record.appearTimeoutId) {
      clearTimeout(record.appearTimeoutId);
      return false;
    }
    const remaining = record.notBeforeDismissAtMs - Date.now();
    if (remaining <= 0) return false;
    record.delayedDismissTimeoutId = setTimeout(() => void this.dismiss(record.id), remaining);
    return true;
  }

  private setMessage(record: LoadingRecord, message: string | null): void {
    record.message = message;
    if (record.reference) {
      record.reference.message = message ?? undefined;
    }
  }
}

function newId(): string {
  return `popup_${Date.now()}_${Math.floor(Math.random() * 1000)}`;
}
