import type { Resource } from '../../library/resource';
import { findBy } from '../../store/find-by';
import type { QuestionAndAnswer } from './form';
import { isIdList } from './id-list';
import { rowKey, sectionAround } from './question-rows';

const findResource = findBy<Resource, 'resourceId'>('resourceId');

/** The activity type of the hazard, or other item of the library, that was chosen in the section of a question. */
export function activityTypeOfSection(
  rows: readonly QuestionAndAnswer[],
  question: QuestionAndAnswer,
  resourceList: readonly Resource[] | null,
): number | undefined {
  const key = rowKey(question);
  const { start, end } = sectionAround(
    rows,
    rows.findIndex(row => rowKey(row) === key),
  );
  return rows
    .slice(Math.max(0, start), end)
    .flatMap(({ answer, resourceTypeId }) =>
      resourceTypeId && answer?.answerNumeric && !isIdList(answer.answerText)
        ? (findResource(resourceList, answer.answerNumeric)?.activityTypeId ?? [])
        : [],
    )
    .at(-1);
}
