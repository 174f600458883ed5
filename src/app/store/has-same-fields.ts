/** Whether two records of the same kind hold the same values, without looking into them. */
export const hasSameFields = <Fields extends object>(one: Fields, other: Fields): boolean =>
  Object.entries(one).every(([name, value]) => value === other[name as keyof Fields]);
