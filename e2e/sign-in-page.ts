import type { Locator, Page } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';

/** Where everybody starts, and comes back to. */
export class SignInPage {
  private readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  async signIn(email: string, password = demoPasswords.kelvo): Promise<void> {
    await this.page.getByPlaceholder('Email Address').fill(email);
    await this.page.getByPlaceholder('Password').fill(password);
    await this.page.getByPlaceholder('Password').press('Enter');
  }

  async chooseOrganisation(name: string): Promise<void> {
    const choice = this.question('Select organisation');
    await choice.getByRole('radio', { name }).click();
    await choice.getByRole('button', { name: 'Ok' }).click();
  }

  /** Or a message, which is answered with "Ok" too. */
  question(title: string): Locator {
    return this.page.getByRole('alertdialog', { name: title });
  }
}
