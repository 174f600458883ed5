import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopUpService } from '../../src/app/services/pop-up-service';
import { AppActions } from '../../src/app/store/app-actions';
import { CollapsiblePanelComponent } from '../../src/app/ui/collapsible-panel.component';
import { InfoSheetComponent } from '../../src/app/ui/info-sheet.component';
import { LoadingSkeletonComponent } from '../../src/app/ui/loading-skeleton.component';
import { MaintenanceWindowToolbarComponent } from '../../src/app/ui/maintenance-window-toolbar.component';
import { FITTED_SHEET, MenuSheet } from '../../src/app/ui/menu-sheet';
import { MissingPartComponent } from '../../src/app/ui/missing-part.component';
import { NoRowsComponent } from '../../src/app/ui/no-rows.component';
import { PageProgressIndicatorComponent } from '../../src/app/ui/page-progress-indicator.component';
import { PopoverMenuComponent, type PopoverMenuItem } from '../../src/app/ui/popover-menu.component';
import { ShowMoreTextComponent } from '../../src/app/ui/show-more-text.component';
import { StatusPillLabel } from '../../src/app/ui/status-pill-type';
import { StatusPillComponent } from '../../src/app/ui/status-pill.component';
import { SampleComponent } from './sample.component';

const icon = (name: string) => `assets/icon/mdi/${name}.svg`;

const actions: PopoverMenuItem[] = [
  { label: 'Send by email', value: 'email', icon: icon('mail') },
  { label: 'Form report', value: 'report', icon: icon('format_list_bulleted'), selected: true },
  { separator: true },
  { label: 'Lock the form', value: 'lock', icon: icon('lock'), disabled: true },
  { label: 'Help pages', value: 'help', icon: icon('support'), endIcon: icon('open_in_full') },
  { label: 'Void the form', value: 'void', icon: icon('error'), color: 'var(--app-action)' },
];

const people: PopoverMenuItem[] = [
  {
    label: 'Maya Reid',
    value: 1,
    subtextLabel: 'Site manager',
    imageFallbackText: 'MR',
    selected: true,
    showArrow: true,
  },
  {
    label: 'Tāne Walker',
    value: 2,
    subtextLabel: 'Crane operator',
    imagePath: 'assets/mark/kelvo.svg',
    showArrow: true,
  },
  { label: 'A picture that is gone', value: 3, imagePath: 'assets/gone.png', imageFallbackText: 'GP', showArrow: true },
  {
    label: 'Somebody whose name and whose role both take more room than a small phone has on a single line',
    value: 4,
    subtextLabel: 'Health, safety, environment and quality coordinator of the northern region',
    imageFallbackText: 'LN',
    imageFallbackStyles: { background: '#6b4fb3' },
    showArrow: true,
  },
];

const decision: PopoverMenuItem[] = [
  { separator: true },
  {
    label: 'Always show maps',
    value: 'always',
    alignment: 'center',
    minHeightPx: 26,
    color: 'var(--ion-color-primary)',
  },
  { separator: true },
  { label: 'Cancel', value: 'cancel', alignment: 'center', minHeightPx: 26 },
];

const instructions = `Walk around the machine before you climb in.
Look for leaks under the engine, the swing drive and the travel motors. Hoses that are wet, worn or rub against steel are replaced before the machine works.
Report what you find with a photo.`;

@Component({
  selector: 'app-gallery-panels',
  imports: [
    CollapsiblePanelComponent,
    IonButton,
    IonIcon,
    LoadingSkeletonComponent,
    MaintenanceWindowToolbarComponent,
    MissingPartComponent,
    NoRowsComponent,
    PageProgressIndicatorComponent,
    SampleComponent,
    ShowMoreTextComponent,
    StatusPillComponent,
  ],
  templateUrl: './panels.html',
  styles: `
    .pills {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
    }
    .card {
      --no-rows-padding: 20px;

      padding: 14px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
  `,
})
export default class GalleryPanels {
  private readonly menuSheet = inject(MenuSheet);
  private readonly modalController = inject(ModalController);
  private readonly popUpService = inject(PopUpService);

  protected readonly labels = [...Object.values(StatusPillLabel), 'Pending'];
  protected readonly instructions = instructions;
  protected readonly chosen = signal('');
  protected readonly page = signal(1);

  constructor() {
    inject(AppActions).setNetworkConnectionType('wifi', true, true, null);
  }

  protected async chooseAction(): Promise<void> {
    this.show(await this.menuSheet.choose('Action', actions));
  }

  protected async choosePerson(): Promise<void> {
    this.show(await this.menuSheet.choose('Select assignee', people));
  }

  protected async chooseOfMany(): Promise<void> {
    const items = Array.from({ length: 60 }, (_, index) => ({ label: `Unit ${index + 1}`, value: index }));
    this.show(await this.menuSheet.choose('Choose unit', items));
  }

  protected async decide(): Promise<void> {
    const id = await this.popUpService.showPopover(
      PopoverMenuComponent,
      {
        titleButtons: [{ path: icon('location_on'), size: 'icon-size-large', style: { margin: '8px auto 0' } }],
        subHeader: 'See the last known location on a map. You can change this at any time in the settings.',
        items: decision,
        onItemSelectCallback: (item: PopoverMenuItem) => {
          this.show(item);
          void this.popUpService.dismiss(id);
        },
      },
      null,
      'popover-width',
      0,
    );
  }

  protected async explain(): Promise<void> {
    const sheet = await this.modalController.create({
      ...FITTED_SHEET,
      component: InfoSheetComponent,
      componentProps: { title: 'Location details', text: 'Location may no longer be current.' },
    });
    await sheet.present();
  }

  private show(item?: PopoverMenuItem): void {
    this.chosen.set(item?.label ?? 'nothing');
  }
}
