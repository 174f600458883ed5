import { Component } from '@angular/core';
import { MaintenanceWindowToolbarComponent } from '../../src/app/ui/maintenance-window-toolbar.component';
import { SampleComponent } from './sample.component';

@Component({
  selector: 'app-gallery-panels',
  imports: [MaintenanceWindowToolbarComponent, SampleComponent],
  template: `
    <app-sample name="Maintenance window">
      <app-maintenance-window-toolbar />
    </app-sample>
  `,
})
export default class GalleryPanels {}
