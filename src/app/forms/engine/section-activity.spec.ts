import { expect, it } from 'vitest';
import type { Resource } from '../../library/resource';
import type { QuestionAndAnswer } from './form';
import { activityTypeOfSection } from './section-activity';

it('tells what a section is about by what was chosen in it, and in no other', () => {
  const row = (questionId: number, answerType: string, answerNumeric?: number) =>
    ({ questionId, answerType, resourceTypeId: 3, answer: { answerNumeric } }) as QuestionAndAnswer;
  const rows = [
    row(1, 'Hazards/Risks - Select From', 10),
    row(2, 'Section'),
    row(3, 'Hazards/Risks - Select From', 11),
    row(4, 'Action Control Measures - Select From'),
    row(5, 'Section'),
    row(6, 'Action Control Measures - Select From'),
  ];
  const resources = [
    { resourceId: 10, activityTypeId: 1 },
    { resourceId: 11, activityTypeId: 2 },
  ] as Resource[];
  expect([0, 3, 5].map(place => activityTypeOfSection(rows, rows[place], resources))).toEqual([1, 2, undefined]);
});
