import { Component, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { map } from 'rxjs';
import { Accessibility } from '../../src/app/services/accessibility';
import { Display } from '../../src/app/services/display';
import { AppActions } from '../../src/app/store/app-actions';
import { families } from './families';

@Component({
  selector: 'app-gallery',
  imports: [IonApp, IonContent, IonHeader, RouterLink, RouterLinkActive, RouterOutlet],
  template: `
    <ion-app>
      <ion-header>
        <nav>
          @for (family of families; track family.path) {
            <a [routerLink]="'/' + family.path" routerLinkActive="current" queryParamsHandling="preserve">
              {{ family.title }}
            </a>
          }
          <a [routerLink]="[]" [queryParams]="{ dark: isDark() ? null : '' }" queryParamsHandling="merge">
            {{ isDark() ? 'Light' : 'Dark' }}
          </a>
        </nav>
      </ion-header>
      <ion-content>
        <main><router-outlet /></main>
      </ion-content>
    </ion-app>
  `,
  styles: `
    nav {
      display: flex;
      overflow-x: auto;
      gap: 4px;
      padding: 4px 12px;
      background: var(--app-surface);
      border-bottom: 1px solid var(--app-line);
    }
    nav a {
      flex: none;
      padding: 12px;
      color: var(--app-muted);
      font-weight: 600;
      text-decoration: none;
    }
    nav a:last-child {
      margin-inline-start: auto;
    }
    nav .current {
      color: var(--ion-color-primary);
    }
    main {
      max-width: 1200px;
      margin: 0 auto;
      padding: 16px;
    }
  `,
})
export class GalleryComponent {
  protected readonly families = families;
  protected readonly isDark = toSignal(
    inject(ActivatedRoute).queryParamMap.pipe(map(parameters => parameters.has('dark'))),
    { requireSync: true },
  );

  constructor() {
    inject(Accessibility);
    void inject(Display).updateZoomLevel(true);
    const appActions = inject(AppActions);
    effect(() => {
      document.body.classList.toggle('dark', this.isDark());
      appActions.setThemeMode(this.isDark() ? 'dark' : 'light');
    });
  }
}
