import type { User } from '../src/app/signin/user';
import type { World } from './world.ts';

/** One request of a signed-in user, as a domain's calls see it: token, user and organisation are already checked. */
export interface Call {
  /** Parts of the path named with a colon, such as `:id`. */
  params: Record<string, string>;
  query: Record<string, string | undefined>;
  body: unknown;
  /** The caller's own record in the organisation of the request. */
  user: User;
  organisationId: number;
  world: World;
}

/**
 * A domain's part of the server, a table from method and path to what is answered as JSON:
 * `export const staffCalls: Calls = { 'GET /api/staffs': ({ world, organisationId }) => ... }`.
 * A refusal is thrown: `throw new Refusal(403, 'You may not edit sites')`.
 */
export type Calls = Record<`${'GET' | 'POST'} /api/${string}`, (call: Call) => unknown>;

export class Refusal extends Error {
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}
