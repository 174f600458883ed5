import { afterNextRender, Component, ElementRef, inject, signal, ViewEncapsulation } from '@angular/core';
import { MapService } from '../../src/app/services/map-service';

/** A map with a marker that tells the address it is dragged to. */
@Component({
  selector: 'app-map-sample',
  template: `
    <div></div>
    <output>{{ address() }}</output>
  `,
  styleUrl: '../../src/app/ui/map.scss',
  styles: `
    app-map-sample > div {
      height: 300px;
    }
  `,
  encapsulation: ViewEncapsulation.None,
})
export class MapSampleComponent {
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly mapService = inject(MapService);

  protected readonly address = signal('');

  constructor() {
    afterNextRender(() => this.draw());
  }

  private async draw(): Promise<void> {
    const bridge = { lat: -36.8237, lng: 174.748 };
    const map = await this.mapService.openMap(this.element.querySelector('div')!, bridge, 17);
    const marker = await this.mapService.createMarker(bridge, true);
    marker.addTo(map).on('dragend', async () => {
      const place = await this.mapService.findPlace(marker.getLatLng());
      this.address.set(place?.address ?? 'Nothing here');
    });
  }
}
