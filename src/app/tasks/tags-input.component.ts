import { Component, computed, ElementRef, inject, input, signal, type TemplateRef, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Capacitor } from '@capacitor/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { catchError, debounceTime, EMPTY, fromEvent, map, merge, Subject, switchMap, take, timer } from 'rxjs';
import { PopUpService } from '../services/pop-up-service';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { INVALID_TAG_CHARACTERS_PATTERN, TAG_CHARACTERS_MESSAGE } from '../store/custom-field-value';
import { FormField } from '../ui/form-field';
import { MenuSheet } from '../ui/menu-sheet';
import { TagService } from './tag-service';
import type { Tag } from './task';

const TYPING_PAUSE_MS = 350;
/** Until the keyboard has come up. */
const KEYBOARD_MS = 300;
const LONGEST_PRESS_MS = 500;
const forbidden = new RegExp(INVALID_TAG_CHARACTERS_PATTERN, 'g');

const isSame = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

/** The tags of a record: the organisation's, and new ones, which whoever saves the record creates first. */
@Component({
  selector: 'app-tags-input',
  imports: [IonButton, IonIcon],
  templateUrl: './tags-input.component.html',
  styleUrls: ['../ui/form-field.scss', './tags-input.component.scss'],
})
export class TagsInputComponent extends FormField<Tag[]> {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly menuSheet = inject(MenuSheet);
  private readonly modalController = inject(ModalController);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly tagService = inject(TagService);

  /** The kind of record that the tags are for. */
  readonly parentTypeId = input<number>(Configuration.ACTION_PARENT_TYPE_ID);

  private readonly info = viewChild.required<TemplateRef<unknown>>('info');
  protected readonly isOpen = signal(false);
  protected readonly text = signal('');
  /** What the organisation has, and what was sought. */
  private readonly found = signal<{ query: string; tags: Tag[] } | null>(null);
  protected readonly chosen = computed(() => this.value() ?? []);
  protected readonly offered = computed(() => (this.found()?.tags ?? []).filter(({ name }) => !this.isChosen(name)));
  protected readonly newName = computed(() => {
    const name = this.text().trim();
    const isKnown = this.isChosen(name) || this.offered().some(tag => isSame(tag.name, name));
    return isKnown ? '' : name;
  });
  /** On a slow line, it may turn out to be there. */
  protected readonly isSurelyNew = computed(() => {
    const found = this.found();
    return !!found && this.newName().toLowerCase().includes(found.query.toLowerCase());
  });

  private isLeft = false;
  private readonly typed$ = new Subject<string>();
  private readonly entered$ = new Subject<string>();

  constructor() {
    super();
    merge(this.typed$.pipe(debounceTime(TYPING_PAUSE_MS)), this.entered$)
      .pipe(
        map(text => text.trim()),
        switchMap(query => {
          const organisationId = this.store.getState().organisationState?.organisationId ?? 0;
          return this.tagService.searchTags(query, organisationId, this.parentTypeId()).pipe(
            map(tags => ({ query, tags })),
            catchError(() => EMPTY),
          );
        }),
        takeUntilDestroyed(),
      )
      .subscribe(found => {
        this.found.set(found);
        if (this.isLeft) this.addLeft();
      });
  }

  protected open(): void {
    this.isOpen.set(true);
    this.isLeft = false;
    this.entered$.next(this.text());
    if (Capacitor.isNativePlatform()) {
      setTimeout(() => this.host.scrollIntoView({ behavior: 'smooth', block: 'start' }), KEYBOARD_MS);
    }
  }

  protected type(field: HTMLInputElement): void {
    const cleaned = field.value.replace(forbidden, '');
    if (cleaned !== field.value) {
      field.value = cleaned;
      void this.popUpService.showToast({ message: TAG_CHARACTERS_MESSAGE, position: 'top' }, 2000);
    }
    this.text.set(cleaned);
    this.isOpen.set(true);
    this.typed$.next(cleaned);
  }

  /** What is typed, as the organisation has it or as a new tag. */
  protected addTyped(): void {
    const known = this.offered().find(({ name }) => isSame(name, this.text()));
    if (known) this.add(known);
    else if (this.newName()) this.add({ tagId: null, name: this.newName() });
  }

  /** What was typed counts, once the press has, since a new tag moves what is below. */
  protected leave(field: HTMLInputElement): void {
    this.isOpen.set(false);
    merge(fromEvent(window, 'click', { capture: true }), timer(LONGEST_PRESS_MS))
      .pipe(take(1))
      .subscribe(() => {
        // the field is still the active one when the user only looked at another window
        this.isLeft = document.activeElement !== field;
        if (this.isLeft) this.addLeft();
      });
  }

  /** A part of a tag's name was a search that was given up. On a slow line, that turns out later. */
  private addLeft(): void {
    const text = this.text().trim().toLowerCase();
    const found = this.found();
    if (!text || !found || !text.includes(found.query.toLowerCase())) return;
    const names = found.tags.map(({ name }) => name.trim().toLowerCase());
    if (names.includes(text) || !names.some(name => name.includes(text))) this.addTyped();
  }

  protected add(tag: Tag): void {
    this.enter([...this.chosen(), tag]);
    this.text.set('');
    this.isOpen.set(false);
  }

  protected removeTag({ name }: Tag): void {
    this.enter(this.chosen().filter(tag => !isSame(tag.name, name)));
  }

  protected showTagInfo(): void {
    void this.menuSheet.choose('Why use tags?', [], {}, this.info());
  }

  protected closeInfo(): void {
    void this.modalController.dismiss();
  }

  private isChosen(name: string): boolean {
    return this.chosen().some(tag => isSame(tag.name, name));
  }
}
