import { inject, Injectable } from '@angular/core';
import { Modals } from '../../services/modals';
import type { NoteEdit } from './note-input.component';

/** Lets the user write a note. */
@Injectable({ providedIn: 'root' })
export class EditNote {
  private readonly modals = inject(Modals);

  /** Undefined when the user closed it without saving. */
  async edit(
    existingNotes: string | null | undefined,
    formTypeId: number | null | undefined,
    more: {
      showAddActionButton?: boolean;
      hasUnsavedBulletin?: boolean;
      isOnAnswer?: boolean;
      pageTitle?: string;
      title?: string;
      maxLength?: number;
    } = {},
  ): Promise<NoteEdit | undefined> {
    const load = async () => (await import('./note-input.component')).NoteInputComponent;
    const { data } = await this.modals.open<NoteEdit>('Notes', load, { existingNotes, formTypeId, ...more });
    return data;
  }
}
