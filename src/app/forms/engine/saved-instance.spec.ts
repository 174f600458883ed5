import { expect, it } from 'vitest';
import type { FormAndInstance, FormInstance } from './form';
import { withKnownAnswers } from './saved-instance';

it('adds the actions that were known, but for what still asks for one: the server may have made it without a reply', () => {
  const made = [{ bulletinId: 8, message: 'Call the plumber' }] as FormInstance['bulletins'];
  const form = (createBulletin: boolean, bulletins: FormInstance['bulletins']): FormInstance => ({
    formId: 1,
    localId: 4,
    createBulletin,
    bulletins,
    answers: [{ questionId: 1, repeatId: 0, createBulletin, bulletins }],
  });
  const known = (createBulletin: boolean) => {
    const { answers, bulletins } = withKnownAnswers(
      form(createBulletin, null),
      {} as FormAndInstance,
      form(false, made),
    );
    return [answers![0].bulletins, bulletins];
  };
  expect(known(false)).toEqual([made, made]);
  expect(known(true)).toEqual([null, null]);
});
