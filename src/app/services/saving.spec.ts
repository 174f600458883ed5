import { HttpErrorResponse } from '@angular/common/http';
import { defer, firstValueFrom, of, switchMap, throwError } from 'rxjs';
import { expect, it } from 'vitest';
import { explainFailure, OneNewRecord, rebaseEdits, rebaseList } from './saving';

/** What the server does with a new record, and what it says when it is asked for all just after. */
type Fate =
  'takes it' | 'loses the reply' | 'loses the reply and is silent' | 'never gets it and is silent' | 'refuses it';

it.each<[string, [string, Fate][], string[]]>([
  ['only the reply is lost', [['Mia', 'loses the reply']], ['Mia']],
  ['the server writes the name in its own way', [['Mia ', 'loses the reply']], ['Mia']],
  [
    'the user gives it another name after a silence',
    [
      ['Mia', 'loses the reply and is silent'],
      ['Mia Lee', 'takes it'],
    ],
    ['Mia'],
  ],
  [
    'one of that name was there before',
    [
      ['Ana', 'never gets it and is silent'],
      ['Ana', 'takes it'],
    ],
    ['Ana'],
  ],
  [
    'somebody else has made one of that name since it was refused',
    [
      ['Bo', 'refuses it'],
      ['Bo', 'takes it'],
    ],
    ['Bo', 'Bo'],
  ],
])("makes one record, and takes none for it that isn't: %s", async (_, tries, made) => {
  const list = [{ id: 1, name: 'Ana' }];
  let isSilent = false;
  const record = new OneNewRecord<{ id: number; name: string }>({
    idOf: ({ id }) => id,
    nameOf: ({ name }) => name,
    askForAll: () => defer(() => of(isSilent ? null : [...list])),
  });
  for (const [name, fate] of tries) {
    const post$ = defer(() => {
      isSilent = fate.endsWith('silent');
      if (fate === 'refuses it') {
        list.push({ id: 50, name });
        return throwError(() => new HttpErrorResponse({ status: 400 }));
      }
      const saved = { id: 100 + list.length, name: name.trim() };
      if (!fate.startsWith('never')) list.push(saved);
      return fate === 'takes it' ? of(saved) : throwError(() => new HttpErrorResponse({ status: 0 }));
    });
    const saved$ = record.find().pipe(switchMap(found => (found ? of(found) : record.send(name, post$))));
    const outcome = firstValueFrom(saved$);
    if (fate.endsWith('silent') || fate === 'refuses it') await expect(outcome).rejects.toThrow();
    else expect(await outcome).toMatchObject({ name: made.at(-1) });
    isSilent = false;
  }
  expect(list.slice(1).map(({ name }) => name)).toEqual(made);
});

it.each([
  [
    'what the server has changed',
    { name: 'Oven', tags: [1] },
    { name: 'Grill', tags: [1] },
    { name: 'Grill', tags: [1] },
  ],
  [
    'what the user has changed',
    { name: 'Stove', tags: [1] },
    { name: 'Oven', tags: [1] },
    { name: 'Stove', tags: [1] },
  ],
  ['both', { name: 'Oven', tags: [1, 2] }, { name: 'Grill', tags: [1] }, { name: 'Grill', tags: [1, 2] }],
  ['the user, where both changed a field', { name: 'Stove' }, { name: 'Grill' }, { name: 'Stove' }],
  ['what the user has emptied', { name: 'Oven', tags: null }, { name: 'Grill' }, { name: 'Grill', tags: null }],
  ['a field that only one of them knows', { name: 'Oven', make: 'A' }, { model: 'B' }, { model: 'B', make: 'A' }],
])('keeps %s', (_, edited: object, current: object, merged) => {
  expect(rebaseEdits({ opened: { name: 'Oven', tags: [1] }, edited, current })).toEqual(merged);
});

it('joins what several people have done to a list', () => {
  const opened = ['stays', 'mine to drop', 'theirs to drop'];
  const edited = ['stays', 'theirs to drop', 'mine', 'both'];
  const current = ['stays', 'mine to drop', 'theirs', 'both'];
  expect(rebaseList({ opened, edited, current })).toEqual(['stays', 'theirs', 'both', 'mine']);
});

it.each([
  [{ message: 'Closed for today' }, 'Closed for today'],
  [new TypeError('Failed to fetch'), 'Not saved'],
])('explains a failure in words that the user understands: %o', (error, told) => {
  expect(explainFailure(new HttpErrorResponse({ status: 0, error }), 'Not saved')).toBe(told);
});
