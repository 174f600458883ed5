import { expect, it } from 'vitest';
import { iconAndColour, prepareAvailableForms } from './available-forms';
import type { Form, Question } from './form';

const form = (more: Partial<Form>): Form => ({ formId: 1, initialFormId: 1, name: 'Form', questions: [], ...more });

it('lists a daily checklist once for each of its times, by name', () => {
  const received = [
    form({ name: 'site walk', isCheckList: true, formFrequencyIdentifier: 'Weekly', timesOfDay: '9:00 AM,1:00 PM' }),
    form({ name: 'Fridges', isCheckList: true, formFrequencyIdentifier: 'Daily', timesOfDay: '9:00 AM,1:00 PM' }),
  ];
  expect(
    prepareAvailableForms(received, null).map(({ name, timesOfDay, allDayForm }) => [name, timesOfDay, allDayForm]),
  ).toEqual([
    ['Fridges', '9:00 AM', false],
    ['Fridges', '1:00 PM', false],
    ['site walk', '9:00 AM,1:00 PM', true],
  ]);
});

it.each([
  [{ answerType: 'Numeric', precision: 2 }, { precision: 2 }],
  [{ answerType: 'Numeric' }, { precision: 1 }],
  [{ answerType: 'Maintenance Value' }, { precision: 0 }],
  [{ answerType: 'Food Items - Select From' }, { resourceTypeId: 2 }],
])('completes the question %o', (question, expected) => {
  const questions = [question as Question];
  expect(prepareAvailableForms([form({ questions })], null)[0].questions).toMatchObject([expected]);
});

const categories = [{ name: 'All' }, { name: 'Permits' }, { name: 'Safety', icon: 'safety.png', colour: '#123456' }];

it.each([
  [{ formTypeIcon: 'type_form.png' }, 'assets/icon/type_form_dark.png', '#EE4216'],
  [{ formTypeIcon: 'assets/icon/a_dark.png', formTypeColour: '#111' }, 'assets/icon/a_dark.png', '#111'],
  [{ formCategory: 'Permits, Safety' }, 'assets/icon/safety_dark.png', '#123456'],
  [{ formCategory: 'Training' }, 'assets/icon/type_task@3x_dark.png', '#EE4216'],
])('finds the icon and colour of %o', (record, formTypeIcon, formTypeColour) => {
  expect(iconAndColour(form(record), categories)).toEqual({ formTypeIcon, formTypeColour });
});
