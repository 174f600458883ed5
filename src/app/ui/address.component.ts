import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { catchError, of, Subject, switchMap, timer } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { type AddressChange, MapService, type Place } from '../services/map-service';

const MAX_LENGTH = 200;
const MIN_SEARCH_LENGTH = 3;
/** Whoever types on does not want the places for half a word. */
const SEARCH_DELAY_MSECS = 200;
const DEFAULT_COUNTRIES = ['uk', 'nz', 'au'];

let lastId = 0;

/** An address: typed freely, or picked from the places that are suggested for it. */
@Component({
  selector: 'app-address',
  imports: [IonIcon],
  templateUrl: './address.component.html',
  styleUrls: ['./form-field.scss', './address.component.scss'],
})
export class AddressComponent {
  private readonly mapService = inject(MapService);

  readonly editedAddress = input<string | null>();
  readonly placeHolderString = input('Enter address');
  readonly readOnly = input(false);
  readonly label = input<string>();
  readonly useLabel = input(false);
  readonly hint = input<string>();
  readonly maxLengthError = input<string>();
  /** Suggestions come from this country alone. */
  readonly countryCode = input<string | null>();
  readonly addressModified = output<AddressChange>();

  protected readonly id = `address${++lastId}`;
  protected readonly maxLength = MAX_LENGTH;
  protected readonly address = linkedSignal(() => this.editedAddress() ?? '');
  protected readonly isTooLong = computed(() => this.address().length > MAX_LENGTH);
  /** What the page knows. */
  private readonly committed = linkedSignal(() => this.editedAddress() ?? '');

  private readonly search$ = new Subject<string>();
  protected readonly places = toSignal(this.search$.pipe(switchMap(text => this.findPlaces(text))), {
    initialValue: [],
  });
  /** The suggestion that the arrow keys are at. */
  protected readonly activeIndex = signal(-1);

  protected type(text: string): void {
    this.address.set(text);
    this.search(text);
  }

  /** Leaving the field is what makes a typed address count. */
  protected commit(): void {
    this.search('');
    const address = this.address().trim();
    // nobody is told of an address that was taken away, so it comes back
    if (!address || address === this.committed().trim()) return this.address.set(this.committed());
    this.address.set(address);
    this.committed.set(address);
    this.addressModified.emit({ address, addressLocation: null, pinLocation: null, country: null });
  }

  protected pick({ address, location, country }: Place): void {
    this.search('');
    this.address.set(address);
    this.committed.set(address);
    this.addressModified.emit({ address, addressLocation: location, pinLocation: location, country });
  }

  protected onKey(event: KeyboardEvent): void {
    const count = this.places().length;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step && count) {
      event.preventDefault();
      this.activeIndex.update(index => (index + step + count) % count);
    } else if (event.key === 'Enter' && this.places()[this.activeIndex()]) {
      event.preventDefault();
      this.pick(this.places()[this.activeIndex()]);
    } else if (event.key === 'Escape' && count) {
      // not for the modal around it
      event.stopPropagation();
      this.search('');
    }
  }

  /** An empty text takes the suggestions away, also those that are still on their way. */
  private search(text: string): void {
    this.activeIndex.set(-1);
    this.search$.next(text.trim());
  }

  private findPlaces(text: string) {
    if (text.length < MIN_SEARCH_LENGTH) return of<Place[]>([]);
    const country = this.countryCode()?.toLowerCase();
    return timer(SEARCH_DELAY_MSECS).pipe(
      switchMap(() => this.mapService.suggestPlaces(text, country ? [country] : DEFAULT_COUNTRIES)),
      catchError(error => {
        // without suggestions the address can still be typed
        Logger.log(LogLevel.WARN, 'address.component', 'findPlaces', 'no suggestions', error);
        return of<Place[]>([]);
      }),
    );
  }
}
