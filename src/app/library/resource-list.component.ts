import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import { Component, computed, inject, input, linkedSignal, output, signal, untracked, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { NavController } from '@ionic/angular/nav-controller';
import type { Staff } from '../people/staff';
import { PopUpService } from '../services/pop-up-service';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { findBy } from '../store/find-by';
import { toSearchText } from '../store/search-by';
import { splitGroups } from '../tasks/assignees';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PullToRefreshComponent } from '../ui/pull-to-refresh.component';
import { RowIconComponent } from '../ui/row-icon.component';
import { onceOpen } from '../ui/once-open';
import { readZoomScale } from '../ui/zoom-scale';
import { SearchFieldComponent } from '../ui/search-field.component';
import { FavouriteResources } from './favourite-resources';
import { type Resource, RESOURCE_NOT_FOUND } from './resource';
import { ResourceActions } from './resource-actions';
import { ResourceItemComponent } from './resource-item.component';
import { findVisibleResources, groupByFolder, isForSites } from './resource-library';
import { ResourceService } from './resource-service';

export const viewTypeFiltersEnum = {
  playlist: 0,
  explore: 1,
  favorites: 2,
  sites: 3,
  certificates: 4,
  all: 5,
} as const;
type ViewType = (typeof viewTypeFiltersEnum)[keyof typeof viewTypeFiltersEnum];

const {
  CERTIFICATE_AND_PERMIT_RESOURCE_TYPE_ID: CERTIFICATE,
  DOCUMENT_RESOURCE_RESOURCE_TYPE_ID: DOCUMENT,
  FOLDER_RESOURCE_TYPE_ID: FOLDER,
  PLAYLIST_ALBUM_RESOURCE_TYPE_ID: ALBUM,
  PLAYLIST_ITEM_RESOURCE_TYPE_ID: PLAYLIST_ITEM,
} = Configuration;

const findByResourceId = findBy<Resource, 'resourceId'>('resourceId');
const findByStaffId = findBy<Staff, 'staffId'>('staffId');

/** The organisation's library, as far as it is meant for the user. */
@Component({
  selector: 'resource-list',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    NoRowsComponent,
    PullToRefreshComponent,
    ResourceItemComponent,
    RowIconComponent,
    SearchFieldComponent,
  ],
  templateUrl: './resource-list.component.html',
  styleUrls: ['../ui/browser-list.scss', './resource-list.component.scss'],
})
export class ResourceListComponent {
  private readonly navController = inject(NavController);
  private readonly popUpService = inject(PopUpService);
  private readonly resourceActions = inject(ResourceActions);
  private readonly resourceService = inject(ResourceService);
  private readonly store = inject(AppStore);
  protected readonly favourites = inject(FavouriteResources);

  /** A tap on a resource chooses it. */
  readonly preventOpeningResourceDetails = input(false);
  readonly hideCertificatesAndPlaylists = input(false);
  /** Shows nothing but what this folder holds. */
  readonly preSelectedResourceFolder = input<Resource | null>(null);
  readonly selectedResourceEvent = output<Resource>();

  protected readonly views = viewTypeFiltersEnum;
  protected readonly segments = computed(() => {
    const state = this.store.getState();
    const { organisationState, userState } = state;
    const { roleId, supplierId } = userState.user ?? {};
    const isSupplier = roleId === Configuration.SUPPLIER_ROLE_ID || (supplierId ?? 0) > 0;
    const hidesMore = this.hideCertificatesAndPlaylists();
    const segments: [view: ViewType, label: string, isShown: boolean][] = [
      [viewTypeFiltersEnum.all, 'All', true],
      [viewTypeFiltersEnum.explore, 'Explore', !isSupplier],
      [viewTypeFiltersEnum.favorites, 'Favorites', true],
      [viewTypeFiltersEnum.sites, organisationState?.sitePageName || 'Sites', editionOf(state) === 'kelvo'],
      [viewTypeFiltersEnum.certificates, 'Certificates', !hidesMore],
      [viewTypeFiltersEnum.playlist, 'Playlists', !hidesMore],
    ];
    return segments.filter(([, , isShown]) => isShown).map(([view, label]) => ({ view, label }));
  });
  protected readonly networkStatus = this.store.selectSignal(state => state.networkStatus);
  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);
  private readonly storedResources = this.store.selectSignal(state => state.resourceState.resourceList);

  protected readonly selectedViewType = linkedSignal<ViewType>(() =>
    this.preSelectedResourceFolder() ? viewTypeFiltersEnum.explore : viewTypeFiltersEnum.all,
  );
  /** The open folder or album; none at the top. */
  protected readonly selectedResource = linkedSignal(() => this.preSelectedResourceFolder());

  private readonly visibleResources = computed(() => {
    const resources = this.storedResources();
    const { user } = this.store.getState().userState;
    const staff = user?.staffId ? findByStaffId(this.staffList(), user.staffId) : undefined;
    const site = this.selectedSite();
    const userGroups = splitGroups(staff?.position);
    const visible = resources && findVisibleResources(resources, { site, staffId: user?.staffId, userGroups });
    return this.hideCertificatesAndPlaylists()
      ? visible && visible.filter(({ resourceTypeId }) => resourceTypeId !== CERTIFICATE && resourceTypeId !== ALBUM)
      : visible;
  });
  private readonly folders = computed(() =>
    groupByFolder((this.visibleResources() ?? []).filter(({ resourceTypeId }) => resourceTypeId !== ALBUM)),
  );

  protected readonly playlistItems = rxResource({
    params: () => {
      const open = this.selectedResource();
      // asked for again when the network is back
      return open?.resourceTypeId === ALBUM ? { album: open, isOnline: this.networkStatus() } : undefined;
    },
    stream: ({ params: { album } }) => this.resourceService.loadPlaylistAlbum(album.resourceId),
  });
  /** An album that is loaded again keeps its items meanwhile, and when there is no reply. */
  private readonly albumItems = linkedSignal<{ album?: number; items?: Resource[] | null }, Resource[] | null>({
    source: () => ({ album: this.selectedResource()?.resourceId, items: this.playlistItems.value() }),
    computation: ({ album, items }, former) => items ?? (former?.source.album === album ? former!.value : null),
  });
  private readonly isAlbumOpen = computed(() => this.selectedResource()?.resourceTypeId === ALBUM);
  private readonly loadFailed = this.store.selectSignal(state => state.resourceState.loadFailed);
  protected readonly isLoading = computed(() =>
    this.isAlbumOpen() ? this.playlistItems.isLoading() : !this.loadFailed(),
  );
  protected readonly failure = computed(() => {
    if (!this.isAlbumOpen()) return 'The resources could not be loaded.';
    return this.networkStatus()
      ? 'The playlist could not be loaded.'
      : 'You cannot view a playlist without a network connection.';
  });

  /** Null until it has arrived. */
  private readonly resourceList = computed((): Resource[] | null => {
    const resources = this.visibleResources();
    const open = this.selectedResource();
    if (this.isAlbumOpen()) return this.albumItems();
    if (!resources) return null;
    switch (this.selectedViewType()) {
      case viewTypeFiltersEnum.explore:
        return this.folders().get(open?.resourceId ?? null) ?? [];
      case viewTypeFiltersEnum.playlist:
        return resources.filter(({ resourceTypeId }) => resourceTypeId === ALBUM);
      case viewTypeFiltersEnum.favorites: {
        // what was marked by mistake stays until the view is left
        const ids = untracked(this.favourites.ids);
        return resources.filter(({ resourceId }) => ids.has(resourceId));
      }
      case viewTypeFiltersEnum.sites:
        return resources.filter(isForSites);
      case viewTypeFiltersEnum.certificates:
        return resources.filter(({ resourceTypeId }) => resourceTypeId === CERTIFICATE);
      case viewTypeFiltersEnum.all:
        return resources.filter(({ resourceTypeId }) => resourceTypeId !== FOLDER && resourceTypeId !== ALBUM);
    }
  });
  protected readonly searchTerm = signal('');
  protected readonly filteredList = computed(() => {
    const term = toSearchText(this.searchTerm().trim());
    const resources = this.resourceList();
    return term ? resources && resources.filter(({ name }) => toSearchText(name).includes(term)) : resources;
  });
  /** Whose playlists there are can be told once the staff list says what groups the user belongs to. */
  protected readonly isKnown = computed(
    () =>
      !!this.filteredList() &&
      (this.selectedViewType() !== viewTypeFiltersEnum.playlist || this.isAlbumOpen() || !!this.staffList()),
  );

  protected readonly heading = computed(() => {
    const open = this.selectedResource();
    const canGoUp = !!open && open.resourceId !== this.preSelectedResourceFolder()?.resourceId;
    switch (this.selectedViewType()) {
      case viewTypeFiltersEnum.explore:
        return { icon: open ? 'folder_open' : 'library_books', text: open?.name ?? 'Resource Library', canGoUp };
      case viewTypeFiltersEnum.playlist:
        return { icon: 'playlist_play', text: open?.name ?? 'Playlists', canGoUp };
      default:
        return null;
    }
  });
  protected readonly siteName = computed(() =>
    this.selectedViewType() === viewTypeFiltersEnum.sites ? this.selectedSite()?.name : undefined,
  );

  /** Grows with the system's text. */
  protected readonly itemSize = 80 * readZoomScale();
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  constructor() {
    void this.favourites.load();
    onceOpen(() => this.load());
  }

  protected readonly resourceIdOf = (_: number, { resourceId }: Resource) => resourceId;

  protected canBeFavourite({ resourceTypeId }: Resource): boolean {
    return resourceTypeId === DOCUMENT || resourceTypeId === CERTIFICATE;
  }

  protected load(): void {
    this.resourceActions.loadResourceList(this.store.getState().organisationState!.organisationId);
  }

  /** What the user has completed meanwhile has been played. */
  recalculateLastPlayed(): void {
    this.playlistItems.reload();
  }

  protected reloadResources(): void {
    if (this.isAlbumOpen()) this.playlistItems.reload();
    else this.load();
  }

  protected setFilteredItems(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected clearSearch(): void {
    this.setFilteredItems('');
  }

  protected segmentChanged(viewType: ViewType): void {
    this.selectedViewType.set(viewType);
    this.selectedResource.set(null);
    this.viewport()?.scrollToIndex(0);
  }

  protected openResource(resource: Resource): void {
    if (resource.resourceTypeId === FOLDER) return this.openFolder(resource, viewTypeFiltersEnum.explore);
    if (resource.resourceTypeId === ALBUM) return this.openFolder(resource, viewTypeFiltersEnum.playlist);
    if (this.preventOpeningResourceDetails()) return this.selectedResourceEvent.emit(resource);
    if (!this.networkStatus()) {
      return this.showAlert({
        header: 'No Network connection',
        message: 'You cannot view a Resource without a network connection. Please connect to continue.',
      });
    }
    const playlistResource = resource.resourceTypeId === PLAYLIST_ITEM ? resource : undefined;
    const shown = playlistResource
      ? findByResourceId(this.storedResources(), playlistResource.originalResourceId ?? 0)
      : resource;
    if (!shown) return this.showAlert(RESOURCE_NOT_FOUND);
    this.resourceActions.selectResource(shown);
    void this.navController.navigateForward('resourceDetail', { state: { playlistResource } });
  }

  /** False at the top. */
  goUp(): boolean {
    const canGoUp = !!this.heading()?.canGoUp;
    if (canGoUp) this.openParentFolder();
    return canGoUp;
  }

  protected openParentFolder(): void {
    const { parentFolderId, resourceTypeId } = this.selectedResource()!;
    const parent = resourceTypeId === FOLDER && findByResourceId(this.storedResources(), parentFolderId ?? 0);
    this.openFolder(parent || null);
  }

  protected openRootFolder(): void {
    this.openFolder(this.preSelectedResourceFolder());
  }

  protected toggleFavourite(tap: Event, resource: Resource): void {
    this.closeRow(tap);
    void this.favourites.toggle(resource);
  }

  /** After a swipe, or once the focus has left what it had brought into view. */
  protected closeRow({ currentTarget }: Event): void {
    (currentTarget as Element).parentElement!.scrollTo({ left: 0, behavior: 'smooth' });
  }

  private openFolder(folder: Resource | null, view: ViewType = this.selectedViewType()): void {
    this.selectedViewType.set(view);
    this.selectedResource.set(folder);
    this.clearSearch();
  }

  private showAlert(words: { header: string; message: string }): void {
    void this.popUpService.showAlert({ ...words, buttons: ['OK'] });
  }
}
