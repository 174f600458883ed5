import { Component, inject, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { AnswerAdditions } from './answer-additions';

/** Asks for the name of the food where the library has none to choose from. */
@Component({
  selector: 'app-food-item-set-up',
  imports: [IonButton],
  template: `
    <p>You do not have any Food Items Set up under Resources.</p>
    <p>Set up Food Items in the Web Console or enter the item below.</p>
    <form novalidate (submit)="$event.preventDefault(); save()">
      <label for="food-item">What food are you testing?</label>
      <div class="box">
        <input #field id="food-item" enterkeyhint="done" [value]="name()" (input)="name.set(field.value)" />
      </div>
      <ion-button expand="block" [disabled]="!name().trim()" (click)="save()">Save</ion-button>
    </form>
  `,
  styleUrl: '../../ui/form-field.scss',
  styles: `
    p {
      margin: 0 0 8px;
    }
    form {
      margin-top: 16px;
    }
    ion-button {
      margin: 16px 0 0;
    }
  `,
})
export class FoodItemSetUpComponent {
  private readonly additions = inject(AnswerAdditions);

  readonly nameGiven = output<string>();
  protected readonly name = signal('');

  protected save(): void {
    if (!this.name().trim()) return;
    this.nameGiven.emit(this.name().trim());
    this.additions.hasChanged.set(true);
  }
}
