import type { Resource } from '../../library/resource';
import type { BulletinCreation, QuestionAndAnswer, TempAttachment } from '../engine/form';

/** What somebody changed on a card of the question list. The form page saves it, or opens the answer popup. */
export interface InlineAnswerChange {
  /** The card's own row. */
  question: QuestionAndAnswer;
  /** As the answer popup closes. */
  updateData: { data: InlineAnswerEdit };
}

export interface InlineAnswerEdit {
  /** Absent where only a note, a task or files are added. */
  value?: string | number | Resource;
  notes?: string | null;
  bulletinCreation?: BulletinCreation | null;
  attachments?: TempAttachment[];
  /** The choice needs a reason, for which the popup asks. */
  openInModal?: boolean;
}
