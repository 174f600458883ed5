import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { FormSectionInputComponent } from '../ui/form-section-input.component';
import { ShowMoreTextComponent } from '../ui/show-more-text.component';
import { type Equipment, EquipmentStatusReasonLabels } from './equipment';

/** What people say about an item; not there when they say nothing. */
@Component({
  selector: 'equipment-details-about',
  imports: [FormSectionInputComponent, IonIcon, ShowMoreTextComponent],
  template: `
    @if (statusReason() || equipment().description || equipment().tagItems?.length) {
      <form-section-input title="About this equipment">
        <div>
          @if (statusReason(); as reason) {
            <p><ion-icon src="assets/icon/mdi/error.svg" aria-hidden="true" />{{ reason }}</p>
          }
          @if (equipment().description; as description) {
            <app-show-more-text [textToDisplay]="description" />
          }
          @if (equipment().tagItems?.length) {
            <ul aria-label="Tags">
              @for (tag of equipment().tagItems; track tag.tagId) {
                <li>{{ tag.name }}</li>
              }
            </ul>
          }
        </div>
      </form-section-input>
    }
  `,
  styles: `
    div {
      display: grid;
      gap: 12px;
    }
    p {
      display: flex;
      align-items: center;
      gap: 8px;
      margin: 0;
      padding: 10px 12px;
      border-radius: 10px;
      background: var(--status-pill-critical);
      font-weight: 600;
    }
    ion-icon {
      flex: none;
      font-size: 1.25rem;
    }
    ul {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      padding: 5px 12px;
      border: 1px solid var(--app-muted);
      border-radius: 16px;
      font-size: 0.875rem;
      overflow-wrap: anywhere;
    }
  `,
})
export class EquipmentDetailsAboutComponent {
  readonly equipment = input.required<Equipment>();

  protected readonly statusReason = computed(() => {
    const { statusReason } = this.equipment();
    // the server may know reasons that this version does not
    return statusReason && (EquipmentStatusReasonLabels as Partial<Record<string, string>>)[statusReason];
  });
}
