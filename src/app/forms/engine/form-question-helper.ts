import { Configuration } from '../../store/configuration';
import type { QuestionAndAnswer } from './form';
import { parseAdvancedSettings, splitIntoSections } from './form-logic';
import { isClosedSection } from './question-rows';

/** A button that stands in the question list after what it repeats. */
export interface RepeatButton {
  answerType: typeof Configuration.FORM_REPEAT_QUESTION | typeof Configuration.FORM_REPEAT_SECTION;
  /** The question, or the header of the section, whose last repeat stands above. */
  repeated: QuestionAndAnswer;
  /** The form's own text for a section. */
  label?: string;
  /** Something to repeat has been answered. */
  isEnabled: boolean;
}

/**
 * The rows as a page lists them, with the buttons that repeat a question or a section. The repeats of a question and
 * those of its section share their numbers, so only one of the two is offered.
 */
export function addRepeatButtons(
  rows: readonly QuestionAndAnswer[],
  skipSectionButtons = false,
): (QuestionAndAnswer | RepeatButton)[] {
  return splitIntoSections(rows).flatMap(({ header, questions }) => {
    const isSectionRepeated = !!header && (!!header.repeatId || !header.lastRepeat);
    const listed = questions.flatMap(row =>
      row.allowMultipleAnswers && row.lastRepeat && !row.shouldHide && !isSectionRepeated
        ? [row, questionButton(row)]
        : row,
    );
    if (!header) return listed;
    const isOffered =
      !skipSectionButtons &&
      !!header.allowMultipleAnswers &&
      !!header.lastRepeat &&
      !isClosedSection(header) &&
      questions.length > 0 &&
      !questions.at(-1)!.shouldHide &&
      questions.every(({ repeatId }) => repeatId === header.repeatId);
    return [header, ...listed, ...(isOffered ? [sectionButton(header)] : [])];
  });
}

const questionButton = (repeated: QuestionAndAnswer): RepeatButton => ({
  answerType: Configuration.FORM_REPEAT_QUESTION,
  repeated,
  isEnabled: !!repeated.answer,
});

const sectionButton = (repeated: QuestionAndAnswer): RepeatButton => ({
  answerType: Configuration.FORM_REPEAT_SECTION,
  repeated,
  label: parseAdvancedSettings(repeated.advancedSettings)['repeatSectionButtonMessage'],
  isEnabled: !!repeated.canBeRepeated,
});
