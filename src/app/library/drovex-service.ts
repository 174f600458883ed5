import { inject, Injectable } from '@angular/core';
import { CapacitorHttp } from '@capacitor/core';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import type { Resource } from './resource';

/** As the catalogue writes it. */
interface Article {
  article?: { id: string; name: string };
  department?: { id: string };
  subDepertment?: { name: string };
  regularVendor?: { id: string; name: string };
  barcode?: string;
}

interface CatalogueReply {
  OZT_Resp?: { articleList?: (Article | null)[] };
}

const LIMIT_MSECS = 20_000;
/** Food items from the catalogue are filed here. */
const CATEGORY_ID = 10;

/** The customer's own catalogue of articles, which the device asks without the organisation's server. */
@Injectable({ providedIn: 'root' })
export class DrovexService {
  private readonly store = inject(AppStore);

  /** Finds nothing without a network or credentials; null when the catalogue answers with nothing at all. */
  async searchDrovanProducts(
    catalogueUrl: string,
    storeId: string,
    searchTerm: string,
    username: string | null = null,
    password: string | null = null,
  ): Promise<CatalogueReply | null> {
    const credentials = encodeCredentials(username, password);
    if (!this.store.getState().networkStatus || !credentials) return {};
    const query = `articleDescription=${encodeURIComponent(searchTerm)}&drovanSite=${encodeURIComponent(storeId)}`;
    const { data, status } = await CapacitorHttp.get({
      url: `${catalogueUrl}?${query}`,
      headers: { Authorization: `Basic ${credentials}`, 'Content-Type': 'application/json' },
      connectTimeout: LIMIT_MSECS,
      readTimeout: LIMIT_MSECS,
    });
    if (status >= 400) throw new Error(`The catalogue answered with ${status}`);
    return data || null;
  }
}

/** For basic authentication; null when either is missing. */
export function encodeCredentials(username: string | null, password: string | null): string | null {
  if (!username || !password) return null;
  return btoa(String.fromCharCode(...new TextEncoder().encode(`${username}:${password}`)));
}

/** The articles of a department as food items that are not saved yet. */
export function foodItemsOf(reply: CatalogueReply, departmentId: string, organisationId: number): Resource[] {
  const articles = reply.OZT_Resp?.articleList ?? [];
  return articles.flatMap(entry => {
    const { article, department, subDepertment, regularVendor, barcode } = entry ?? {};
    if (!article || !department || String(department.id) !== departmentId) return [];
    return {
      resourceId: 0,
      organisationId,
      resourceTypeId: Configuration.OZT_FOOD_ITEMS_RESOURCE_TYPE_ID,
      resourceCategoryId: CATEGORY_ID,
      groupingCategoryName: 'Drovex Article',
      drovanSearchItem: true,
      name: [regularVendor?.name, article.name, barcode].filter(Boolean).join(' '),
      externalId: article.id,
      barcode,
      description: [subDepertment?.name ?? '', department.id, ...(regularVendor ? [regularVendor.id] : [])].join('|'),
    };
  });
}
