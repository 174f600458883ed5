import type { AppState } from '../../store/app-state';
import { editionOf } from '../../store/edition';

/** Where the back button of a form's page leads when the app was started on that page. */
export const rootPageOf = (state: AppState): 'home' | 'checklist' =>
  editionOf(state) === 'kelvo' ? 'home' : 'checklist';
