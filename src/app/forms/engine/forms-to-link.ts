import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { AppStore } from '../../store/app-store';
import { FormActions } from './form-actions';

/** What a question may link to: the forms that were completed in the last 30 days. */
@Injectable({ providedIn: 'root' })
export class FormsToLink {
  private readonly formActions = inject(FormActions);
  private readonly store = inject(AppStore);

  load(): void {
    const { organisationState, selectedDate, userState } = this.store.getState();
    const day = dayjs(selectedDate ?? undefined);
    this.formActions.loadFormInstanceList(
      String(day.subtract(30, 'day').startOf('day').valueOf()),
      String(day.endOf('day').valueOf()),
      organisationState?.organisationId ?? -1,
      null,
      null,
      null,
      null,
      userState.user?.supplierId ? 1 : 2,
    );
  }
}
