import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import type { Map as LeafletMap, Marker } from 'leaflet';
import { Logger, LogLevel } from '../services/logger';
import { type AddressChange, type MapPoint, MapService } from '../services/map-service';
import { PositionService } from '../services/position-service';

/** Shown until a site or the device says where to look. */
const NEUTRAL_CENTRE: MapPoint = { lat: 51.4779, lng: 0 };
const ZOOM = 17;

/** A place on a map; whoever may move its marker learns the address that it stands at. */
@Component({
  selector: 'app-site-map',
  template: `
    <div
      #canvas
      role="region"
      aria-label="Map"
      [style.height.px]="mapHeight()"
      (touchstart)="$event.stopPropagation()"
    ></div>
    @if (canAddMarker()) {
      <p role="status">
        @if (note(); as note) {
          {{ note }}
        } @else if (marker()) {
          Drag the {{ siteLabel() }} marker to adjust the position/address
        } @else {
          Click the map or type an address to add the {{ siteLabel() }} location
        }
      </p>
    }
  `,
  styleUrl: '../ui/map.scss',
  styles: `
    app-site-map > div {
      height: 100%;
    }
    app-site-map p {
      margin: 8px 4px 0;
      color: var(--app-muted);
      font-size: 0.875rem;
    }
  `,
  // Leaflet draws the map
  encapsulation: ViewEncapsulation.None,
})
export class SiteMapComponent {
  private readonly destroyRef = inject(DestroyRef);
  private readonly mapService = inject(MapService);
  private readonly positionService = inject(PositionService);

  /** Any record that has a place, in degrees. */
  readonly site = input<{ latitude: number | null; longitude: number | null } | null>();
  readonly canAddMarker = input(true);
  readonly siteLabel = input('Site');
  /** Looks around the device while the site has no place. */
  readonly defaultToCurrentLocation = input(true);
  /** Null for as high as the component. */
  readonly mapHeight = input<number | null>(400);
  readonly addressModified = output<AddressChange>();

  private readonly canvas = viewChild.required<ElementRef<HTMLElement>>('canvas');
  private readonly map = signal<LeafletMap | undefined>(undefined);

  private readonly sitePoint = computed(
    (): MapPoint | null => {
      const { latitude, longitude } = this.site() ?? {};
      return latitude && longitude ? { lat: latitude, lng: longitude } : null;
    },
    { equal: (one, other) => one?.lat === other?.lat && one?.lng === other?.lng },
  );
  /** Where the marker stands. */
  protected readonly marker = linkedSignal(this.sitePoint);
  /** On the address of the place to which the marker was moved last. */
  protected readonly note = linkedSignal<MapPoint | null, string | null>({
    source: this.marker,
    computation: () => null,
  });
  private drawnMarker?: Promise<Marker>;

  constructor() {
    afterNextRender(() => this.open());
    effect(() => {
      const point = this.sitePoint();
      if (point) this.map()?.setView(point);
    });
    effect(() => void this.drawMarker(this.map(), this.marker()));
    this.destroyRef.onDestroy(() => this.map()?.remove());
  }

  private async open(): Promise<void> {
    const element = this.canvas().nativeElement;
    const map = await this.mapService.openMap(element, this.marker() ?? NEUTRAL_CENTRE, ZOOM);
    if (this.destroyRef.destroyed) return void map.remove();
    // a modal has no size yet while its content is built, and a phone is turned
    const resizes = new ResizeObserver(() => map.invalidateSize());
    resizes.observe(element);
    map.on('unload', () => resizes.disconnect());
    map.on('click', ({ latlng }) => {
      if (!this.marker() && this.canAddMarker()) void this.moveMarker(latlng);
    });
    this.map.set(map);
    if (!this.defaultToCurrentLocation()) return;
    const position = await this.positionService.getPosition();
    if (this.destroyRef.destroyed || !position?.coords || this.marker()) return;
    map.setView([position.coords.latitude, position.coords.longitude]);
  }

  private async drawMarker(map: LeafletMap | undefined, point: MapPoint | null): Promise<void> {
    if (!map || !point) return;
    this.drawnMarker ??= this.mapService
      .createMarker(point, this.canAddMarker())
      .then(marker => marker.on('dragend', () => void this.moveMarker(marker.getLatLng())));
    const marker = await this.drawnMarker;
    // a map that was closed meanwhile has no place for it
    if (!this.destroyRef.destroyed) marker.setLatLng(point).addTo(map);
  }

  /** The marker moves at once, the address follows. */
  private async moveMarker({ lat, lng }: MapPoint): Promise<void> {
    const pinLocation = { lat, lng };
    this.marker.set(pinLocation);
    this.note.set('Looking for the address...');
    const place = await this.mapService.findPlace(pinLocation).catch((error: unknown) => {
      Logger.log(LogLevel.WARN, 'site-map.component', 'getAddress', 'Geocoder failed due to:', error);
      return undefined;
    });
    // the map may have been closed or the marker moved on meanwhile
    if (this.destroyRef.destroyed || this.marker() !== pinLocation) return;
    const reason = place === null ? 'No address was found there' : 'The address could not be looked up';
    this.note.set(place ? null : `${reason}, so the ${this.siteLabel()} keeps its position`);
    if (!place) return;
    const { address, location: addressLocation, country } = place;
    this.addressModified.emit({ address, addressLocation, pinLocation, country });
  }
}
