import { inject } from '@angular/core';
import { type NavigationError, Router } from '@angular/router';
import { AlertController } from '@ionic/angular/alert-controller';

/** In a browser, a page's code may still have to be fetched when the page is opened. */
export async function offerToTryAgain({ url }: NavigationError): Promise<void> {
  const router = inject(Router);
  const alert = await inject(AlertController).create({
    header: 'We found a problem',
    message: 'This page could not be opened. Please check your connection and try again.',
    buttons: [
      { text: 'Cancel', role: 'cancel' },
      { text: 'Try again', handler: () => void router.navigateByUrl(url) },
    ],
  });
  await alert.present();
}
