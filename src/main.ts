import { provideHttpClient, withInterceptors, withXhr } from '@angular/common/http';
import {
  ApplicationRef,
  ErrorHandler,
  inject,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
  provideZonelessChangeDetection,
} from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import {
  provideRouter,
  RouteReuseStrategy,
  withNavigationErrorHandler,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { NavController } from '@ionic/angular/nav-controller';
import { provideIonicAngular } from '@ionic/angular/provide';
import { mdTransitionAnimation } from '@ionic/core/components';
import { provideTranslateLoader, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { AppReload } from './app/services/app-reload';
import { Logger, LogLevel } from './app/services/logger';
import { longListInterceptor } from './app/services/long-list-interceptor';
import { OfflineServiceProvider } from './app/services/offline-service';
import { AppComponent } from './app/shell/app.component';
import { authHeaderInterceptor } from './app/shell/auth-header-interceptor';
import { GlobalErrorHandler } from './app/shell/global-error-handler';
import { PageHistory } from './app/shell/page-history';
import { offerToTryAgain } from './app/shell/page-not-opened';
import { PreloadLater } from './app/shell/preload-later';
import { rootReducer } from './app/shell/root-reducer';
import { appRoutes } from './app/shell/routes';
import { TextLoader } from './app/services/text-loader';
import { APP_ENVIRONMENT, type AppEnvironment } from './app/store/app-environment';
import { AppStore, type Epic } from './app/store/app-store';
import { editionOf } from './app/store/edition';
import { lateEpics } from './app/store/late-epics';

/** A line that leads nowhere breaks no connection. */
const REST_LIMIT_MSECS = 30_000;
const ACCOUNT_LIMIT_MSECS = 500;

async function start(): Promise<void> {
  const response = await fetch('environment.json');
  const environment: AppEnvironment = await response.json();
  const edition = editionOf(environment);
  document.title = environment.appName;
  document.body.classList.add(edition);
  document.querySelector<HTMLLinkElement>('link[rel=icon]')!.href = `assets/mark/${edition}.svg`;

  const app = bootstrapApplication(AppComponent, {
    providers: [
      { provide: APP_ENVIRONMENT, useValue: environment },
      { provide: ErrorHandler, useExisting: GlobalErrorHandler },
      { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
      { provide: NavController, useClass: PageHistory },
      PreloadLater,
      provideBrowserGlobalErrorListeners(),
      provideZonelessChangeDetection(),
      provideHttpClient(
        withInterceptors([authHeaderInterceptor, longListInterceptor]),
        // fetch would copy a reply of many megabytes in one go
        withXhr(),
      ),
      provideRouter(
        appRoutes,
        withPreloading(PreloadLater),
        withNavigationErrorHandler(offerToTryAgain),
        // a page that is not left keeps its place in the browser's history
        withRouterConfig({ canceledNavigationResolution: 'computed' }),
      ),
      provideIonicAngular({
        // one look on every device
        mode: 'md',
        // else it is fetched when the first page slides in
        navAnimation: mdTransitionAnimation,
        // as modals have it
        backButtonIcon: 'assets/icon/mdi/arrow_back.svg',
        swipeBackEnabled: false,
        focusManagerPriority: ['heading', 'banner'],
        hardwareBackButton: true,
        useSetInputAPI: true,
        animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
      }),
      provideTranslateService({ loader: provideTranslateLoader(TextLoader) }),
      provideAppInitializer(() => inject(AppStore).open(rootReducer, lateEpics(loadRest))),
      provideAppInitializer(() => inject(TranslateService).use('en')),
    ],
  });

  /** The sign-in page comes first. */
  async function loadRest(): Promise<Epic> {
    // the first call comes out of the line that makes the app
    await Promise.resolve();
    const { injector } = await app;
    await injector.get(ApplicationRef).whenStable();
    // it shows its fields once the device has said that it holds no account; a broken database may never answer
    await Promise.race([
      injector.get(OfflineServiceProvider).getSignedInAccount(),
      new Promise(resolve => setTimeout(resolve, ACCOUNT_LIMIT_MSECS)),
    ]);
    // the page is drawn with the next frames; a window that nobody sees draws none
    if (!document.hidden) await new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    const late = setTimeout(() => showNoStart(true), REST_LIMIT_MSECS);
    const [{ RootEpics }, { StartUp }] = await Promise.all([
      import('./app/shell/root-epics'),
      import('./app/shell/start-up'),
    ])
      .catch(error => {
        showNoStart(true);
        void startAnew(injector.get(AppReload));
        throw error;
      })
      .finally(() => clearTimeout(late));
    showNoStart(false);
    document.body.classList.remove('opening');
    void injector.get(StartUp).initializeApp();
    return injector.get(RootEpics).epics;
  }
  await app;
}

/** In place of the app, which keeps what has been typed meanwhile. */
function showNoStart(isShown: boolean): void {
  const notice = document.getElementById('no-start')!;
  notice.querySelector('button')!.onclick = () => location.reload();
  notice.hidden = !isShown;
  document.querySelector('app-root')!.toggleAttribute('hidden', isShown);
}

/**
 * Some browsers fetch no part again that they once could not have, as long as the page is open. So it is loaded anew when
 * the line is back; only once, as the server may lack that part.
 */
async function startAnew(appReload: AppReload): Promise<void> {
  const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (visit?.type !== 'reload' && (await appReload.isPossible())) location.reload();
}

start().catch(error => {
  Logger.log(LogLevel.ERROR, 'main', 'start', error);
  showNoStart(true);
});
