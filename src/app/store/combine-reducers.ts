import type { Action } from './action';
import type { TypedReducer } from './leaf-reducer';

/**
 * One reducer for a record of keys, each with its own. Only the keys that an action's type can change are visited:
 * every request dispatches two actions, and the tree has more than a hundred leaves.
 */
export function combineReducers<State extends object>(reducers: {
  [Key in keyof State]: TypedReducer<State[Key]>;
}): TypedReducer<State> {
  const keys = Object.keys(reducers) as (keyof State)[];
  const keysByType = new Map<string, (keyof State)[]>();
  for (const key of keys) {
    for (const type of reducers[key].types) {
      keysByType.set(type, [...(keysByType.get(type) ?? []), key]);
    }
  }

  const reduce = (state: State | undefined, action: Action): State => {
    if (!state) {
      return Object.fromEntries(keys.map(key => [key, reducers[key](undefined, action)])) as State;
    }
    let next = state;
    for (const key of keysByType.get(action.type) ?? []) {
      const value = reducers[key](state[key], action);
      if (value === state[key]) continue;
      if (next === state) next = { ...state };
      next[key] = value;
    }
    return next;
  };
  return Object.assign(reduce, { types: [...keysByType.keys()] });
}
