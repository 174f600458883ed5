import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import type { Map as LeafletMap, Marker } from 'leaflet';
import { firstValueFrom, map, Observable } from 'rxjs';
import { APP_ENVIRONMENT } from '../store/app-environment';

/** In degrees. */
export interface MapPoint {
  lat: number;
  lng: number;
}

export interface Place {
  address: string;
  location: MapPoint;
  /** Two capital letters. */
  country?: string;
}

/** What an address field or a map tells its page. */
export interface AddressChange {
  address: string;
  /** Of the place that was found; null for an address typed by hand. */
  addressLocation: MapPoint | null;
  /** Where the marker stands. */
  pinLocation: MapPoint | null;
  country?: string | null;
}

/** As much of a geocoder's answer as is read here. */
interface FoundPlace {
  lat: string;
  lon: string;
  display_name: string;
  address?: { country_code?: string };
}

const SUGGESTION_COUNT = 5;

/** Addresses, places and maps. Who answers is a matter of the environment record. */
@Injectable({ providedIn: 'root' })
export class MapService {
  private readonly http = inject(HttpClient);
  private readonly environment = inject(APP_ENVIRONMENT).maps;

  /** The countries by their two-letter codes. */
  suggestPlaces(text: string, countries: string[]): Observable<Place[]> {
    // the United Kingdom's own code, which everybody else knows as "uk"
    const countrycodes = countries.map(country => (country === 'uk' ? 'gb' : country)).join();
    const params = { format: 'jsonv2', addressdetails: 1, limit: SUGGESTION_COUNT, countrycodes, q: text };
    return this.http
      .get<FoundPlace[]>(`${this.environment.geocoder}/search`, { params })
      .pipe(map(found => found.map(toPlace)));
  }

  /** What stands at a point; null where nothing has an address. */
  async findPlace({ lat, lng }: MapPoint): Promise<Place | null> {
    const params = { format: 'jsonv2', addressdetails: 1, lat, lon: lng };
    const found = await firstValueFrom(
      this.http.get<FoundPlace | { error: string }>(`${this.environment.geocoder}/reverse`, { params }),
    );
    return 'error' in found ? null : toPlace(found);
  }

  /** Draws a map into the element; whoever opened it removes it. */
  async openMap(element: HTMLElement, centre: MapPoint, zoom: number): Promise<LeafletMap> {
    const leaflet = await import('leaflet/dist/leaflet-src.esm.js');
    const { tiles, attribution } = this.environment;
    const map = leaflet.map(element, { center: centre, zoom, scrollWheelZoom: false });
    map.attributionControl.setPrefix(false);
    return map.addLayer(leaflet.tileLayer(tiles, { attribution, maxZoom: 19 }));
  }

  async createMarker(point: MapPoint, draggable: boolean): Promise<Marker> {
    const leaflet = await import('leaflet/dist/leaflet-src.esm.js');
    const icon = leaflet.divIcon({ className: 'map-marker', iconSize: [40, 40], iconAnchor: [20, 36] });
    // the keyboard cannot move it
    return leaflet.marker(point, { icon, draggable, keyboard: false });
  }
}

const toPlace = ({ lat, lon, display_name, address }: FoundPlace): Place => ({
  address: display_name,
  location: { lat: Number(lat), lng: Number(lon) },
  country: address?.country_code?.toUpperCase(),
});
