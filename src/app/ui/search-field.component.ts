import { ApplicationRef, Component, inject, input, model } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/** The search of a list, in a bar of its own. */
@Component({
  selector: 'search-field',
  imports: [IonSearchbar, IonToolbar],
  template: `
    <ion-toolbar>
      <ion-searchbar
        #field
        showCancelButton="focus"
        [placeholder]="placeholder()"
        [value]="term()"
        (ionInput)="search(field)"
        (ionCancel)="term.set('')"
      />
    </ion-toolbar>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class SearchFieldComponent {
  readonly placeholder = input('Search');
  readonly term = model('');
  private readonly app = inject(ApplicationRef);

  /** Angular might wait for the next frame, which would then hold the phone up with search and layout in one go. */
  protected search(field: IonSearchbar): void {
    setTimeout(() => {
      // more may have been typed meanwhile, which an older term would replace
      this.term.set(field.value ?? '');
      this.app.tick();
    });
  }
}
