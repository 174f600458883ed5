import { provideHttpClient } from '@angular/common/http';
import { inject, provideAppInitializer, provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
// the phone's back button speaks through it
import '@capacitor/app';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateLoader, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { EMPTY } from 'rxjs';
import { stopStraySecondTaps } from '../../src/app/services/second-taps';
import { TextLoader } from '../../src/app/services/text-loader';
import { AppActions } from '../../src/app/store/app-actions';
import { APP_ENVIRONMENT, type AppEnvironment } from '../../src/app/store/app-environment';
import { AppStore } from '../../src/app/store/app-store';
import { editionOf } from '../../src/app/store/edition';
import { rootReducer } from '../../src/app/shell/root-reducer';
import { families } from './families';
import { GalleryComponent } from './gallery.component';

/** The app without its pages, its epics and its server: the store holds only what a family of pieces puts there. */
const response = await fetch('environment.json');
const environment: AppEnvironment = await response.json();
document.body.classList.add(editionOf(environment));
stopStraySecondTaps();

await bootstrapApplication(GalleryComponent, {
  providers: [
    { provide: APP_ENVIRONMENT, useValue: environment },
    provideZonelessChangeDetection(),
    provideHttpClient(),
    provideRouter([{ path: 'gallery', pathMatch: 'full', redirectTo: families[0].path }, ...families]),
    provideIonicAngular({
      mode: 'md',
      hardwareBackButton: true,
      useSetInputAPI: true,
      animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
    }),
    provideTranslateService({ loader: provideTranslateLoader(TextLoader) }),
    provideAppInitializer(() => {
      inject(AppStore).open(rootReducer, () => EMPTY);
      inject(AppActions).loadAppName(environment.appName);
    }),
    provideAppInitializer(() => inject(TranslateService).use('en')),
  ],
});
