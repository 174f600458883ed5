/*
 * Shows the fields of the first editor page and fills in the name from make and model as long as
 * the user has not chosen one. Category and tags get inputs of their own, every other field the
 * general one. Changes of make or model flow into the name, and changes of the name decide whether
 * that goes on.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';
import { Configuration } from '../../store/configuration';
import { TagsInputComponent } from '../../tasks/tags-input.component';
import { FormInputComponent } from '../../ui/form-input.component';
import { CategoryInputComponent } from './category-input.component';
import { EquipmentSection } from './equipment-section';

/** What an item is called and where it belongs. */
@Component({
  selector: 'equipment-key-information',
  imports: [CategoryInputComponent, FormInputComponent, TagsInputComponent],
  template: `
    <h2>Key information</h2>
    <p>Fields marked with asterisks ( <b>*</b> ) are mandatory.</p>
    @let form = formGroup();
    @for (field of fields(); track field.formControlName) {
      @switch (field.formControlName) {
        @case ('categoryId') {
          <category-input controlName="categoryId" inputId="categoryInput" label="Select category" [formGroup]="form" />
        }
        @case ('tags') {
          <app-tags-input
            controlName="tags"
            inputId="tagsInput"
            label="Tags"
            [formGroup]="form"
            [parentTypeId]="parentTypeId"
          />
        }
        @default {
          <form-input [formGroup]="form" [field]="field" />
        }
      }
    }
  `,
  styleUrls: ['../../tasks/task-editor.scss', './equipment-section.scss'],
})
export class EquipmentKeyInformationComponent extends EquipmentSection implements OnInit {
  private readonly destroyRef = inject(DestroyRef);

  protected readonly parentTypeId = Configuration.EQUIPMENT_PARENT_TYPE_ID;

  /** An item is called by its make and model until the user gives it a name. */
  ngOnInit(): void {
    const { make, model, name } = this.formGroup().controls;
    // Empty parts drop out: "Nord" and "X2" give "Nord X2", "Nord" alone gives "Nord" without a
    // trailing space.
    const generateName = () => [make.value, model.value].filter(Boolean).join(' ').trim();
    // A name that is there at the start counts as the user's own, so opening a saved item never
    // renames it.
    let nameManuallyEdited = !!name.value;
    const update = () => {
      // The second test avoids marking the form as changed when the name would stay the same.
      if (nameManuallyEdited || generateName() === (name.value ?? '')) return;
      name.setValue(generateName());
      name.markAsDirty();
    };
    update();
    merge(make.valueChanges, model.valueChanges).pipe(takeUntilDestroyed(this.destroyRef)).subscribe(update);
    // This also runs for the name set by update, which equals the generated one and so keeps the
    // flag false. Emptying a generated name sets the flag, and typing the generated name again
    // clears it.
    name.valueChanges
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe(value => (nameManuallyEdited = value !== generateName()));
  }
}
