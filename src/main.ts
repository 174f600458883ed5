import { provideHttpClient, withInterceptors } from '@angular/common/http';
import {
  ErrorHandler,
  inject,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
  provideZonelessChangeDetection,
} from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { PreloadAllModules, provideRouter, RouteReuseStrategy, withPreloading } from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateLoader, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { Logger, LogLevel } from './app/services/logger';
import { AppComponent } from './app/shell/app.component';
import { authHeaderInterceptor } from './app/shell/auth-header-interceptor';
import { GlobalErrorHandler } from './app/shell/global-error-handler';
import { appRoutes } from './app/shell/routes';
import { TextLoader } from './app/shell/text-loader';
import { APP_ENVIRONMENT, type AppEnvironment } from './app/store/app-environment';
import { AppStore } from './app/store/app-store';
import { RootEpics } from './app/store/root-epics';
import { rootReducer } from './app/store/root-reducer';

async function start(): Promise<void> {
  const response = await fetch('environment.json');
  const environment: AppEnvironment = await response.json();
  const edition = environment.appName.toLowerCase().includes('ostrel') ? 'ostrel' : 'kelvo';
  document.title = environment.appName;
  document.body.classList.add(edition);
  document.querySelector<HTMLLinkElement>('link[rel=icon]')!.href = `assets/mark/${edition}.svg`;

  await bootstrapApplication(AppComponent, {
    providers: [
      { provide: APP_ENVIRONMENT, useValue: environment },
      { provide: ErrorHandler, useExisting: GlobalErrorHandler },
      { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
      provideBrowserGlobalErrorListeners(),
      provideZonelessChangeDetection(),
      provideHttpClient(withInterceptors([authHeaderInterceptor])),
      provideRouter(appRoutes, withPreloading(PreloadAllModules)),
      provideIonicAngular({
        swipeBackEnabled: false,
        useSetInputAPI: true,
        animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
      }),
      provideTranslateService({ loader: provideTranslateLoader(TextLoader) }),
      provideAppInitializer(() => inject(AppStore).open(rootReducer, inject(RootEpics).epics)),
      provideAppInitializer(() => inject(TranslateService).use('en')),
    ],
  });
}

start().catch(error => {
  Logger.log(LogLevel.ERROR, 'main', 'start', error);
  document.getElementById('no-start')!.hidden = false;
});
