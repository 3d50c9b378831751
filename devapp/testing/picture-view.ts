// For tests of the workshop screens' page picture: where things stand on the screen, and when the picture rests.
import type { Page } from 'playwright-core';

/** Waits until the picture has stood still for half a second of frames. */
export async function atRest(page: Page): Promise<void> {
  await page.locator('#stage.shown').waitFor({ state: 'attached' });
  await page.evaluate(async () => {
    const { style } = document.getElementById('stage')!;
    for (let [last, frames, since] = ['', 0, 0]; frames < 5 || performance.now() - since < 500; frames++) {
      await new Promise(requestAnimationFrame);
      if (style.transform !== last) [last, frames, since] = [style.transform, 0, performance.now()];
    }
  });
}

/** Taps a control of the open sheet, which takes no taps in its first half second. */
export async function tapInSheet(page: Page, selector: string): Promise<void> {
  const control = page.locator(`#sheetwrap:not(.leaving) ${selector}`).first();
  await control.waitFor();
  await page.waitForTimeout(550);
  await control.tap();
}

/** The words of an element, without the marks that isolate values. */
export const wordsIn = async (page: Page, selector: string): Promise<string> =>
  (await page.locator(selector).allTextContents())
    .join(' ')
    .replace(/[\u2066-\u2069]/g, '')
    .replace(/\s+/g, ' ')
    .trim();

/** Has the workshop read the newer submittal, 4130, as a manager does it in the source strip. */
export async function switchSubmittal(page: Page): Promise<void> {
  await page.locator('#wsrc [data-wsrc=change]').tap();
  await page.locator('[name="wsrc-sub"][value="4130"]').check();
  await page.locator('.wsrc-sheet button').getByText('Use the chosen', { exact: true }).click();
  await page.locator('.wsrc-sheet').waitFor({ state: 'detached' });
}
