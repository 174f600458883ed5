import { type Account, makeAccounts } from './accounts.ts';
import { demoAccounts, type Edition } from './demo-accounts.ts';
import type { Fault } from './faults.ts';
import type { Message } from './messages.ts';
import { type Region, sketches } from './organisation-sketches.ts';
import { makeWorld, type World } from './world.ts';

export interface LoggedRequest {
  method: string;
  path: string;
  query: Record<string, string | undefined>;
  headers: Record<string, string>;
  body: unknown;
  /** 0 while there is no reply. */
  status: number;
  at: number;
}

/** What both origins of an edition share, and what a request can change. */
export interface EditionServer {
  edition: Edition;
  accounts: Account[];
  worlds: Record<Region, World>;
  messages: Message[];
  requests: LoggedRequest[];
  faults: Fault[];
  /** The text to show while a maintenance window lasts. */
  maintenance: string | null;
}

export function startEditionServer(edition: Edition): EditionServer {
  const people = demoAccounts[edition];
  const accounts = makeAccounts(edition, people);
  const messages: Message[] = [];
  const world = (region: Region) =>
    makeWorld(edition, sketches[edition][region], people, accounts, messages, Date.now());
  return {
    edition,
    accounts,
    worlds: { home: world('home'), abroad: world('abroad') },
    messages,
    requests: [],
    faults: [],
    maintenance: null,
  };
}
