import { Component, inject } from '@angular/core';
import { AppStore } from '../../src/app/store/app-store';
import { StaffActions } from '../../src/app/people/staff-actions';
import { FormIconComponent } from '../../src/app/ui/form-icon.component';
import { OrdinalPipe } from '../../src/app/ui/ordinal.pipe';
import { PluralPipe, SingularPipe } from '../../src/app/ui/plural.pipe';
import { ResourceNamePipe } from '../../src/app/ui/resource-name.pipe';
import { RowIconComponent } from '../../src/app/ui/row-icon.component';
import { StaffNamePipe, StaffUserIdNamePipe } from '../../src/app/ui/staff-name.pipe';
import { TaskTypeToIconPipe } from '../../src/app/ui/task-type-to-icon.pipe';
import { TaskTypeEnum } from '../../src/app/tasks/task';
import { IonIcon } from '@ionic/angular/ion-icon';
import { SampleComponent } from './sample.component';

const formIcons =
  'approval checkin checkout cleaning closing cooking cooling endofday environment goodsin hazardanalysis ' +
  'hazardoussubstance health_safety heating hygiene incident inspectionreporting maintain opening other permit pests ' +
  'sickness specialist task tempcheck train transport troubleshoot unknown';

@Component({
  selector: 'app-gallery-pipes',
  imports: [
    FormIconComponent,
    IonIcon,
    OrdinalPipe,
    PluralPipe,
    ResourceNamePipe,
    RowIconComponent,
    SampleComponent,
    SingularPipe,
    StaffNamePipe,
    StaffUserIdNamePipe,
    TaskTypeToIconPipe,
  ],
  template: `
    <app-sample name="Form icons">
      <ul>
        @for (icon of formIcons; track icon) {
          <li><app-form-icon [icon]="'assets/icon/type_' + icon + '@3x_dark.png'" />{{ icon }}</li>
        }
      </ul>
    </app-sample>
    <app-sample name="Task icons">
      <ul>
        @for (type of taskTypes; track type) {
          <li><ion-icon [src]="'assets/icon/mdi/' + (type | taskTypeToIcon)" aria-hidden="true" />{{ type }}</li>
        }
      </ul>
    </app-sample>
    <app-sample name="Icons of long lists">
      <row-icon name="folder" /> <row-icon name="description" /> <row-icon name="chevron_right" />
    </app-sample>
    <app-sample name="Words">
      <p>Due {{ 22 | ordinal }} of the month</p>
      <p>{{ 'Branch' | plural }}, {{ 'Depot' | plural }}, {{ 'Companies' | singular }}</p>
    </app-sample>
    <app-sample name="Names">
      <p>Last modified by: {{ 7 | staffName }}, {{ 70 | staffUserIdName: 'by ' }}, {{ 1 | resourceName }}</p>
    </app-sample>
  `,
  styles: `
    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(150px, 1fr));
      gap: 12px;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      gap: 10px;
      overflow-wrap: anywhere;
    }
    app-form-icon,
    ion-icon {
      font-size: 1.75rem;
    }
  `,
})
export default class GalleryPipes {
  protected readonly formIcons = formIcons.split(' ');
  protected readonly taskTypes = Object.values(TaskTypeEnum);

  constructor() {
    const staff = [{ staffId: 7, userId: 70, firstName: 'Maya', lastName: 'Reid' }];
    inject(AppStore).dispatch(inject(StaffActions).staffListLoaded(staff as never));
  }
}
