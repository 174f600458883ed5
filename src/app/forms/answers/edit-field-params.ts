import type { Bulletin } from '../../bulletins/bulletin';
import type { Resource } from '../../library/resource';
import type { AnswerAttachment, QuestionAndAnswer, TempAttachment } from '../engine/form';

type Maybe<Fields> = { [Field in keyof Fields]?: Fields[Field] | null };

/** What the answer popup edits: the answer to a question, or one field of any other record. */
export type EditFieldParams = Maybe<{
  /** The question with its limits and choices; the next eight fields then count for nothing. */
  questionDetail: QuestionAndAnswer;
  answerType: string;
  questionText: string;
  isMandatory: boolean;
  /** Joined by "|". */
  concatenatedAnswerChoices: string;
  resourceTypeId: number;
  unitRequired: boolean;
  canHaveMultipleAnswers: boolean;
  multiLineTextMaxLength: number;
  precision: number;

  /** In place of the question's own answer type. */
  overwriteAnswerType: string;
  /** The value so far, as `fieldDataOf` gives it. */
  fieldData: unknown;
  notes: string;
  /** A list, or its JSON text. */
  history: unknown;
  /** Recorded files, and those that are not uploaded yet. */
  attachments: (AnswerAttachment | TempAttachment | string)[];
  unitSymbol: string;
  bulletins: Bulletin[];
  /** An action is prepared on the answer, and not saved. */
  hasUnsavedBulletin: boolean;
  initialFormId: number;
  formTypeId: number;
  readOnly: boolean;
  disablePicture: boolean;
  isSavedOffline: boolean;
  answerDate: string;
  /** From which the designer of the form lets people choose. */
  resourceFolder: Resource;
  /** The kind of work that the section is about. */
  previousActivityTypeId: number;
  parentTypeId: number;
  parentId: number;
}>;

/** A unit of a number, or a type of a date, such as "UB" for "Use By". */
export interface DateTypeOption {
  unitName: string;
  unitSymbol: string;
}
