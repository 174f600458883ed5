import type { Locator, Page } from '@playwright/test';

/** Opens a form as a tap on its notification does. */
export const openNew = (page: Page, formId: number): Promise<void> =>
  page.evaluate(id => window.phone.push({ type: 'Escalation', formId: id }, true), String(formId));

/** A question of the form that is open. */
export const card = (page: Page, question: string): Locator => page.locator('app-question-row', { hasText: question });

export const choose = (page: Page, question: string, choice: string): Promise<void> =>
  card(page, question).getByRole('radio', { name: choice, exact: true }).click();
