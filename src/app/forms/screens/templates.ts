import { inject, Injectable } from '@angular/core';
import { Modals } from '../../services/modals';
import { PopUpService } from '../../services/pop-up-service';
import type { Site } from '../../sites/site';
import { AppStore } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { DuplicationService } from '../engine/duplication';
import type { FormInstance } from '../engine/form';
import { type VersionChoice, VersionQuestion } from './version-question';

/** A form that was filled in, as the start of a new one. */
@Injectable({ providedIn: 'root' })
export class Templates {
  private readonly duplicationService = inject(DuplicationService);
  private readonly modals = inject(Modals);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly versionQuestion = inject(VersionQuestion);

  async use(source: FormInstance): Promise<void> {
    const { proceed, merge } = await this.chooseVersion(source);
    if (!proceed) return;
    if (merge && !this.store.getState().networkStatus) {
      await this.popUpService.showAlert({
        header: 'No Network',
        message: 'You can not merge different form versions while offline. Please connect to continue.',
        backdropDismiss: false,
        buttons: ['Ok'],
      });
      return;
    }
    const site = editionOf(this.store.getState()) === 'ostrel' ? null : await this.chooseSite();
    if (site !== undefined) this.duplicationService.duplicateFormInstance(source, merge, site);
  }

  private async chooseVersion(source: FormInstance): Promise<VersionChoice> {
    const latest = this.store
      .getState()
      .formState.availableForms?.find(({ initialFormId }) => initialFormId === source.initialFormId);
    // a form that is no longer in use is filled in as it was
    return latest
      ? this.versionQuestion.handleVersionMismatchBeforeDismiss(source, latest)
      : { proceed: true, merge: false };
  }

  /** Undefined when the user has chosen none. */
  private async chooseSite(): Promise<Site | undefined> {
    const load = async () => (await import('../../sites/site-select-list.component')).SiteSelectListComponent;
    const currentSite = this.store.getState().siteState.selectedSite;
    const { data } = await this.modals.open<Site | null>('Select site', load, { confirmWithFooter: true, currentSite });
    return data ?? undefined;
  }
}
