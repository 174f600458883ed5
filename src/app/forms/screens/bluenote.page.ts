import { Component, computed, effect, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import dayjs from 'dayjs';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { NoRowsComponent } from '../../ui/no-rows.component';
import { PageHeadComponent } from '../../ui/page-head.component';
import type { FormInstance } from '../engine/form';
import { isPrivate } from '../engine/form-logic';
import { FormService } from '../engine/form-service';
import { sourceOf } from '../engine/listed-periods';
import { momentOf } from '../engine/scheduled-forms';
import { OpenSavedForm } from './open-saved-form';
import { rootPageOf } from './root-page';

/** The forms of one day on which somebody has left a note. */
@Component({
  selector: 'bluenote',
  imports: [IonContent, IonIcon, NoRowsComponent, PageHeadComponent],
  templateUrl: './bluenote.page.html',
  styleUrl: './bluenote.page.scss',
})
export class BluenotePage {
  private readonly appActions = inject(AppActions);
  protected readonly formService = inject(FormService);
  private readonly openSavedForm = inject(OpenSavedForm);
  private readonly store = inject(AppStore);

  /** Stays the one on which the page was opened. */
  private readonly day = dayjs(this.store.getState().selectedDate ?? undefined);
  protected readonly date = this.day.format('ddd DD MMM YY');
  protected readonly rootPage = this.store.selectSignal(rootPageOf);
  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  private readonly formInstances = this.store.selectSignal(state => state.formState.formInstances);
  private readonly listedPeriods = this.store.selectSignal(state => state.formState.listedPeriods);
  protected readonly isDayLoading = this.store.selectSignal(
    state => state.formState.isLoadingData.loadingFormInstances,
  );

  private readonly period = [this.day.startOf('day').valueOf(), this.day.endOf('day').valueOf()] as const;
  protected readonly daySource = computed(() => sourceOf(this.listedPeriods(), ...this.period));
  protected readonly formInstanceList = computed(() => {
    const [start, end] = this.period;
    const site = this.selectedSite();
    return (this.formInstances() ?? []).filter(form => {
      const time = momentOf(form);
      return time >= start && time <= end && (!site || form.siteId === site.siteId) && hasNote(form);
    });
  });

  constructor() {
    const isLoaded = computed(() => !!this.formInstances());
    effect(() => {
      if (isLoaded()) this.appActions.hideLoading('notes');
    });
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('bluenote');
  }

  protected openFormInstance(form: FormInstance): void {
    void this.openSavedForm.openForm(form, 'bluenote');
  }

  protected timeOf(form: FormInstance): string {
    return dayjs(momentOf(form)).format('DD MMM YYYY, hh:mm a');
  }

  /** The one on the form as a whole, then those on its answers with who wrote them; who may see a private one is asked. */
  protected notesOf(form: FormInstance): string[] {
    if (isPrivate(form)) return ['Confidential'];
    const { actionRequired, answers } = form;
    const ofAnswers = (answers ?? []).flatMap(({ notes, staffName }) =>
      notes ? [notes, staffName].filter(Boolean).join(' - ') : [],
    );
    return actionRequired ? [actionRequired, ...ofAnswers] : ofAnswers;
  }
}

const hasNote = ({ actionRequired, combinedActionRequired, answers }: FormInstance) =>
  !!actionRequired || !!combinedActionRequired || !!answers?.some(({ notes }) => notes);
