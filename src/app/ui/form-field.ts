import { computed, DestroyRef, Directive, inject, input, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, type FormGroup, type ValidationErrors } from '@angular/forms';
import { startWith } from 'rxjs';

/**
 * What all inputs of an editing form have in common: a label, and one control of a form group that the screen owns.
 * The screen gives the control its validators; the input only shows what they say.
 */
@Directive()
export abstract class FormField<Value> implements OnInit {
  private readonly destroyRef = inject(DestroyRef);

  readonly formGroup = input<FormGroup>();
  readonly controlName = input('');
  readonly label = input('');
  /** Draws the mark only. */
  readonly required = input(false);
  readonly inputId = input('');

  /** A field without a place in a form group writes into one that nobody reads. */
  protected control = new FormControl<Value | null>(null);
  protected readonly value = signal<Value | null>(null);
  protected readonly isDisabled = signal(false);
  /** What is wrong, from the moment that the user was here or the screen shows all errors. */
  protected readonly errors = signal<ValidationErrors | null>(null);
  protected readonly inputIsInvalid = computed(() => !!this.errors());

  ngOnInit(): void {
    const control = this.formGroup()?.controls[this.controlName()] as FormControl<Value | null> | undefined;
    this.control = control ?? this.control;
    this.control.events
      .pipe(startWith(null), takeUntilDestroyed(this.destroyRef))
      .subscribe(() => this.followControl());
  }

  /** For what the user chooses in an overlay. */
  protected enter(value: Value | null): void {
    this.control.setValue(value);
    this.control.markAsDirty();
    this.control.markAsTouched();
  }

  private followControl(): void {
    const { value, disabled, errors, dirty, touched } = this.control;
    this.value.set(value);
    this.isDisabled.set(disabled);
    this.errors.set(dirty || touched ? errors : null);
  }
}
