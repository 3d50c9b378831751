/*
 * Tests that deleting a symbol survives lost answers, driven through the editor window in a
 * browser. `ready` opens the editor, `act` deletes one entry and `stored` asks the server what
 * became of it; the shared runner gets all three.
 */
import { type Changes, testLostAnswers } from '../../devapp/testing/lost-answers.ts';
import type { ServerWrites } from './actions.ts';
import type { StoredSymbol } from './base/symbol.ts';

/** Driven through the same losses in Node.js: saving and publishing in saving.test.ts, Orvel in orvel/write.test.ts. */
type Elsewhere =
  | '/paneldraw/save'
  | '/paneldraw/publish'
  | '/paneldraw/orvel-add'
  | '/paneldraw/orvel-remove'
  | '/panels/save'
  | '/panels/open'
  // Symbols and rules that are saved or put back: blocks/window.browser.test.ts.
  | '/paneldraw/symbol-save'
  | '/paneldraw/symbol-reset'
  | '/paneldraw/rules-save';

const CHANGES: Changes<ServerWrites, Elsewhere> = {
  '/paneldraw/symbol-delete': {
    open: { role: 'manager', size: 'tablet', query: { panel: 'DB-GF' } },
    async ready({ page }) {
      await page.tap('.pdh-more');
      await page.tap('[data-more="editor"]');
      await page.locator('.win:not(.opening) .pdb').waitFor();
    },
    // May run again for the same `n`: an entry already marked as gone is left alone, so a repeat
    // does not delete twice.
    async act(page, n) {
      const entry = page.locator(`[data-pb="open:${n + 1}"]`);
      if (await entry.evaluate((button) => button.classList.contains('gone'))) return;
      await entry.tap();
      await page.tap('[data-pb="del"]');
      await page.locator('[role="alertdialog"] footer button').last().tap();
    },
    // Looks up the same id, n + 1, that `act` deletes. Deleted symbols have to be requested too,
    // or `find` would come back empty.
    async stored({ ask }, n) {
      const { symbols } = await ask('api', { path: '/paneldraw/symbols?with_deleted=1', method: 'GET' });
      return (symbols as StoredSymbol[]).find(({ id }) => id === n + 1)!.deleted ? 1 : 0;
    },
  },
};

testLostAnswers('pdraw', CHANGES);
