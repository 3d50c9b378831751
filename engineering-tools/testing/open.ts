// Opens a calculator in a real browser and reads its results as a person would.
import type { Page } from 'playwright-core';
import { errorsOf, openContext, type sizes } from '../../devapp/testing/open.ts';

export interface OpenCalculator {
  page: Page;
  /** Script errors and error lines of the console so far. */
  errors: string[];
  /** What the cards show, by label: "144.3 A | At 400V 3Φ". */
  metrics(): Promise<Record<string, string>>;
  alerts(): Promise<string[]>;
  /** The cells of a table's rows, joined with " | ". */
  rows(id: string): Promise<string[]>;
}

/** Opens the page in a fresh profile; it closes when the test ends. */
export async function openCalculator(
  name: string,
  options: { size?: keyof typeof sizes; query?: string } = {},
): Promise<OpenCalculator> {
  const page = await (await openContext(options.size ?? 'tablet')).newPage();
  const errors = errorsOf(page);
  await page.goto(`/engineering-tools/${name}.html${options.query ?? ''}`);
  return {
    page,
    errors,
    metrics: async () => {
      return page.locator('.metric-card').evaluateAll((cards) => {
        const part = (card: Element, name: string) =>
          card.querySelector(`.metric-${name}`)?.textContent?.replace(/\s+/g, ' ').trim() ?? '';
        return Object.fromEntries(
          cards.map((card) => [part(card, 'label'), `${part(card, 'value')} | ${part(card, 'sub')}`]),
        );
      });
    },
    alerts: async () => {
      return page.locator('.alert:visible > span:last-child').allTextContents();
    },
    rows: async (id) => {
      return page
        .locator(`#${id} tr`)
        .evaluateAll((rows) =>
          rows.map((row) => [...row.children].map((cell) => cell.textContent?.trim()).join(' | ')),
        );
    },
  };
}
