import { type DemoAccount, demoPasswords, type Edition } from './demo-accounts.ts';

/** What the identity service knows of a person. */
export interface Account {
  uid: string;
  email: string;
  password: string;
  secondFactor: boolean;
  /** Wrong passwords in a row. */
  failures: number;
}

export const uidOf = (email: string) => email.replace(/\W+/g, '-');

/** Everybody has the password that the sandbox prints; nobody else's ever comes here. */
export const makeAccount = (edition: Edition, email: string, secondFactor = false): Account => ({
  uid: uidOf(email),
  email,
  password: demoPasswords[edition],
  secondFactor,
  failures: 0,
});

export const makeAccounts = (edition: Edition, people: DemoAccount[]): Account[] =>
  people.map(({ email, secondFactor }) => makeAccount(edition, email, secondFactor));
