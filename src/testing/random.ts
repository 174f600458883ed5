declare const process: { env: { SEED?: string; ROUNDS?: string } };

/** The same numbers for the same seed, from 0 to 1. */
export function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** The rounds of a random test: the same few each time, others where `ROUNDS` says how many, or those from `SEED`. */
export function seedsToTry(): number[] {
  const { ROUNDS, SEED } = process.env;
  const first = Number(SEED ?? (ROUNDS ? Math.floor(Math.random() * 1_000_000) : 1));
  return Array.from({ length: Number(ROUNDS ?? 5) }, (_, index) => first + index);
}

/** What chance decides in one round. */
export function chancesOf(seed: number) {
  const random = randomNumbers(seed);
  return {
    random,
    chance: (probability: number) => random() < probability,
    oneOf: <T>(list: readonly T[]) => list[Math.floor(random() * list.length)],
  };
}
