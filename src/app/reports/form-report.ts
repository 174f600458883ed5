/** A user's saved view over the completed instances of one form. */
export interface FormReport {
  formReportId: number;
  userId: number;
  organisationId: number;
  reportDetail: ReportDefinition;
}

/** As the server keeps it: the definition is JSON text. */
export type StoredFormReport = Omit<FormReport, 'reportDetail'> & { reportDetail: string };

export interface ReportDefinition {
  /** The version of the form; instances of other versions are left out. */
  formId: number;
  /** The columns, at most six, all from one section. */
  selectedQuestions: ReportQuestionSelection[];
  answerDateOption: ReportQuestionSelection;
  historicDaysToLoad: number;
}

/** Names the answer date, which is chosen and filtered as if it were a question. */
export const ANSWER_DATE_ID = -1;

export interface ReportQuestionSelection {
  question: { questionId: number };
  filtering: ReportFilter | null;
  canAddFilter: boolean;
}

export interface ReportFilter {
  condition: ReportOption<'equals' | 'greater' | 'greaterOrEqual' | 'less' | 'set' | 'notSet'>;
  /** The day that a date is compared with. */
  value?: ReportOption<'yesterday' | 'today' | 'tomorrow'>;
}

export interface ReportOption<Value extends string> {
  label: string;
  value: Value;
}
