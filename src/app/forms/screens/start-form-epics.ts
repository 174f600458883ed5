import { inject, Injectable, Injector } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { catchError, from, map, mergeMap, of } from 'rxjs';
import { Logger, LogLevel } from '../../services/logger';
import { PopUpService } from '../../services/pop-up-service';
import { LocalSettingsService } from '../../settings/local-settings-service';
import { actionsOfType } from '../../store/actions-of-type';
import { AppActions, FormStartMode } from '../../store/app-actions';
import { AppStore, type Epic } from '../../store/app-store';
import { MenuSheet } from '../../ui/menu-sheet';
import { DuplicationService } from '../engine/duplication';
import type { Form } from '../engine/form';
import type { StartRequest } from '../engine/form-actions';
import { FormOpening, type InstanceLink } from '../engine/form-opening';
import { FormsToLink } from '../engine/forms-to-link';
import { isLinkingToFI } from '../engine/form-logic';

/** Starts forms from the library and from equipment: anew, from one filled in before, or by going on with one. */
@Injectable({ providedIn: 'root' })
export class StartFormEpics {
  private readonly appActions = inject(AppActions);
  private readonly duplicationService = inject(DuplicationService);
  private readonly formOpening = inject(FormOpening);
  private readonly formsToLink = inject(FormsToLink);
  private readonly injector = inject(Injector);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly navController = inject(NavController);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  readonly startFormWithOptions: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_START_FORM_WITH_OPTIONS'),
      mergeMap(request =>
        from(this.start(request)).pipe(
          catchError(error => {
            Logger.log(
              LogLevel.ERROR,
              'dynamic-form-epics',
              'startFormWithOptions',
              'Error in startFormWithOptions:',
              error,
            );
            this.appActions.showAlertMessage('An error occurred while starting the form. Please try again.');
            return of(null);
          }),
          map(() => this.appActions.noOp()),
        ),
      ),
    );

  private async start(request: StartRequest): Promise<void> {
    const form = this.findForm(request);
    if (!form) {
      this.appActions.showAlertMessage('Form not found. Please try again.');
    } else if (await this.localSettingsService.getCompletedFormDuplicationEnabled()) {
      void this.presentFormOptions(form, request);
    } else {
      this.startNewFormInstance(form, request);
    }
  }

  /** By its id, else the newest version. */
  private findForm({ formId, initialFormId }: StartRequest): Form | undefined {
    const forms = this.store.getState().formState.availableForms ?? [];
    if (formId) return forms.find(form => form.formId === formId);
    return forms
      .filter(form => initialFormId && form.initialFormId === initialFormId)
      .reduce<Form | undefined>(
        (newest, form) => (newest && (newest.version ?? 0) >= (form.version ?? 0) ? newest : form),
        undefined,
      );
  }

  private async presentFormOptions(form: Form, request: StartRequest): Promise<void> {
    const items = [
      { icon: 'assets/icon/mdi/description.svg', label: 'Start from new', value: FormStartMode.startNew },
      {
        icon: 'assets/icon/mdi/content_copy.svg',
        label: 'Start from a completed form',
        value: FormStartMode.startFromCompleted,
      },
      { icon: 'assets/icon/mdi/edit.svg', label: 'Edit existing', value: FormStartMode.editExisting },
    ];
    const choice = await this.menuSheet.choose(
      'Start form',
      items.filter(({ value }) => value !== FormStartMode.editExisting || !request.omitEditExistingFormOption),
    );
    switch (choice?.value) {
      case FormStartMode.startNew:
        return this.startNewFormInstance(form, request);
      case FormStartMode.startFromCompleted:
        return this.startFromCompletedForm(form, request);
      case FormStartMode.editExisting: {
        const state = { searchPrefill: form.name, titleOverride: 'Edit saved form' };
        await this.navController.navigateForward('saved-form-instance-list', { state });
      }
    }
  }

  private startNewFormInstance(form: Form, request: StartRequest): void {
    this.setPreviousPage(request);
    this.appActions.showLoading();
    if (form.questions.some(({ answerType }) => isLinkingToFI(answerType))) this.formsToLink.load();
    void this.formOpening.open(
      { formId: form.formId, workflowContainerId: request.associatedWorkflowContainerId },
      { fromAdhocPage: true, link: linkOf(request) },
    );
  }

  private async startFromCompletedForm(form: Form, request: StartRequest): Promise<void> {
    const { CompletedFormPicker } = await import('./completed-form-picker');
    const picked = await this.injector.get(CompletedFormPicker).pick(form);
    if (!picked) return;
    const { networkStatus, siteState } = this.store.getState();
    if (picked.merge && !networkStatus) {
      await this.popUpService.showAlert({
        header: 'No Network',
        message: 'You can not merge different form versions while offline. Please connect to continue.',
        buttons: ['Ok'],
        backdropDismiss: false,
      });
      return;
    }
    this.appActions.showLoading();
    this.setPreviousPage(request);
    this.duplicationService.duplicateFormInstance(
      picked.instance,
      picked.merge,
      siteState.siteList?.find(({ siteId }) => siteId === picked.instance.siteId),
      linkOf(request),
    );
  }

  private setPreviousPage({ previousPage, skipSettingPreviousPage }: StartRequest): void {
    if (!skipSettingPreviousPage) this.appActions.setPreviousPage(previousPage);
  }
}

const linkOf = (request: StartRequest): InstanceLink => ({
  parentTypeId: request.associatedParentTypeId,
  parentId: request.associatedParentId,
  sourceTypeId: request.associatedSourceTypeId,
  sourceId: request.associatedSourceId,
});
