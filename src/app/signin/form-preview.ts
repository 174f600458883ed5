import { inject, Injectable } from '@angular/core';
import type { ParamMap } from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';
import { FormOpening } from '../forms/engine/form-opening';
import { FormService } from '../forms/engine/form-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { firstPage } from './first-page';
import { OrganisationService } from './organisation-service';

/** Opens the form of a link from the web administration, as soon as somebody has signed in. */
@Injectable({ providedIn: 'root' })
export class FormPreview {
  private readonly appActions = inject(AppActions);
  private readonly formOpening = inject(FormOpening);
  private readonly formService = inject(FormService);
  private readonly organisationService = inject(OrganisationService);
  private readonly store = inject(AppStore);

  async show(link: ParamMap): Promise<void> {
    const formId = Number.parseInt(link.get('formId') ?? '', 10);
    const organisationId = Number.parseInt(link.get('organisationId') ?? '', 10);
    if (!(formId > 0)) return;
    const forms = await firstValueFrom(
      this.store.select(({ formState }) => formState.availableForms).pipe(filter(forms => forms !== null)),
    );
    const user = this.store.getState().userState.user!;
    const isListed = forms.some(form => form.formId === formId);
    const isDraft =
      !isListed &&
      link.has('draftForm') &&
      organisationId === user.organisationId &&
      (await this.isDraft(formId, organisationId));
    if (!isListed && !isDraft && !(await this.isNew(formId, user.organisationId))) {
      this.refuse(`Sorry, that Form cannot be loaded in ${user.organisationName}`);
    } else if (organisationId > 0 && organisationId !== user.organisationId) {
      this.refuse(
        `You have signed into ${user.organisationName} but are trying to preview a Form from a different Organisation.`,
      );
    } else {
      this.open(formId);
    }
  }

  private async isDraft(formId: number, organisationId: number): Promise<boolean> {
    const form = await firstValueFrom(this.formService.retrieveFormDetail(formId, organisationId));
    return form?.formId === formId;
  }

  /** The app opens with the device's copy of the forms, which may be older than this one. */
  private async isNew(formId: number, organisationId: number): Promise<boolean> {
    const { value: forms } = await firstValueFrom(
      this.organisationService.retrieveAvailableForms(organisationId, undefined, true),
    );
    return !!forms?.some(form => form.formId === formId);
  }

  private open(formId: number): void {
    // on a slow line, the user may be filling in another form by then
    if (this.store.getState().currentPage === 'formPage') return;
    const previousPage = firstPage(this.store.getState());
    void this.formOpening.open({ formId }, { fromAdhocPage: true, previousPage });
  }

  private refuse(message: string): void {
    this.appActions.showAlertMessage(message, 'Is this the correct Organisation?');
  }
}
