/*
 * Drives the Word editor in a real page, from the tap on Edit to the HTML that getContent returns.
 * Each test opens a screen with openOffer, gives its own HTML as the answer to the convert
 * request, and then acts inside the nested frames: the page, the editor's frame with its bars, and
 * the content's frame within that. What is checked is the changed mark, what is visible, the toast
 * and the content.
 */
import type { HugeRTE } from 'hugerte';
import { expect, test } from 'vitest';
import {
  type OfficePageOptions,
  openOfficePage,
  untilSettled,
} from '../../../../devapp/testing/office-page.ts';

const PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';
/**
 * Used in the converter's HTML, and expected again after the same bytes were picked as a file: a
 * chosen picture ends up in the content as a data URL.
 */
const PICTURE = `data:image/png;base64,${PNG}`;

/** The screen in View. The test answers in the converter's place. */
async function openOffer(options: OfficePageOptions = {}) {
  // `caps` is held so that the test itself says that the server can convert.
  const screen = await openOfficePage({ ...options, held: ['caps'], query: { converter: 'fails' } });
  const { page } = screen;
  await screen.release('caps', { convert: true });
  await untilSettled(page);
  const bars = page.frameLocator('.oframe');
  // A command may be on the page more than once, and a Playwright locator that matches several
  // elements refuses to tap.
  const tap = (command: string) => page.locator(`[data-a="${command}"]`).last().tap();
  return {
    ...screen,
    bars,
    tap,
    body: bars.frameLocator('iframe').locator('body'),
    isDirty: async () => (await page.locator('#head .changed').count()) > 0,
    // Runs inside the editor's frame, since the global `hugerte` exists in that window and not in
    // the page around it.
    content: () =>
      bars
        .locator('html')
        .evaluate(() => (Reflect.get(window, 'hugerte') as HugeRTE).activeEditor!.getContent()),
    async edit(html: string) {
      // The hold must come before the tap, or the request could be answered before the test
      // supplies its HTML.
      await screen.hold('convert');
      await tap('edit');
      await screen.release('convert', { ok: true, html });
      await untilSettled(page);
    },
    async insert(item: string) {
      await bars.getByRole('menuitem', { name: 'Insert' }).tap();
      await bars.locator('.tox-collection__item', { hasText: item }).tap();
    },
  };
}

test('the editor opens clean, holds the document after a change, and opens no link or frame', async () => {
  const { page, bars, body, edit, tap, isDirty, content, calls, errors } = await openOffer();
  // Each piece is a case for loHtmlFix or the editor: a font size, frames and objects, a row
  // without cells, line breaks behind floating pictures inside a word, field marks, hidden text,
  // and a `_Toc` link with its target.
  await edit(`<p><a href="https://example.test/a">terms</a></p><p><a href="https://example.test/b">later</a> <a href="https://example.test/c">other</a></p><p><font size="4">price</font><img src="${PICTURE}"></p>
    <iframe src="index.html"></iframe><object data="a"></object><embed src="a"><table><tr></tr><tr><td>1</td></tr></table>
    <p>wor\u2060<img src="${PICTURE}" align="left">\nds <b>wo\u2060</b><img src="${PICTURE}" align="left">\n<b>rd</b></p><p>field \u0007\u0003<span>result</span>\u0008<span style="color: red; display: none">secret</span></p>
    <p><a href="#_Toc7">Scope</a></p><h1><a name="_Toc7"></a>Scope</h1>`);
  await body.getByText('price').tap();
  await tap('menu');
  await tap('page');
  await page.locator('[data-yes]').tap();
  await tap('view');
  // Placing the caret and confirming the page dialog are no change, so View returns to the drawn
  // pages.
  expect([await isDirty(), await page.locator('.dv').isVisible()]).toEqual([false, true]);

  await tap('edit');
  await body.getByText('price').tap();
  await page.keyboard.type('7');
  await tap('view');
  // After typing, the editor holds the document: View keeps it on screen read-only, and the pages
  // stay hidden.
  expect([await isDirty(), await page.locator('.dv').isVisible()]).toEqual([true, false]);
  // Three ways to a link: a tap when read-only, the link form's button, and Alt+Enter. Each must
  // end in the toast with the address, and the count of pages shows that no new one opened.
  await body.getByText('terms').tap();
  expect(await page.locator('#toast').innerText()).toContain('https://example.test/a');
  expect(page.context().pages()).toHaveLength(1);

  await tap('edit');
  await body.getByText('later').dblclick();
  await bars.getByRole('button', { name: 'Link' }).last().click();
  await bars.getByRole('button', { name: 'Open link' }).click();
  expect(await page.locator('#toast').innerText()).toContain('https://example.test/b');
  await body.getByText('other').tap();
  await page.keyboard.press('Alt+Enter');
  await expect.poll(() => page.locator('#toast').innerText()).toContain('https://example.test/c');
  expect(page.context().pages()).toHaveLength(1);

  const html = await content();
  for (const kept of ['href="https://example.test/a"', 'font-size: 13.5pt', PICTURE])
    expect(html).toContain(kept);
  // The empty row and the three embedded elements are gone, so the one match left is the row that
  // has a cell.
  expect(html.match(/<(tr|iframe|object|embed)/g)).toEqual(['<tr']);
  // The line breaks behind the pictures are gone, even where a closing tag stands between the mark
  // and the picture; "words" stays one word.
  expect(html).toMatch(/<p>wor<img [^>]*>ds <strong>wo<\/strong><img [^>]*><strong>rd<\/strong><\/p>/);
  expect(html).toMatch(/<p>field (<span>)?result(<\/span>)?<\/p>/);
  // Link and target lose the same underscore, `#_Toc7` to `#Toc7` and `_Toc7` to `Toc7`, so the
  // link still finds its heading.
  expect(html).toMatch(/<a href="#Toc7">Scope<.*<a name="Toc7">/s);
  // One conversion in all: the second tap on Edit shows the editor that is already there.
  expect([(await calls('convert')).length, errors]).toEqual([1, []]);
});

test('zones, page breaks and pictures go in as the converter knows them; Back and the keyboard', async () => {
  const { page, bars, body, edit, insert, content } = await openOffer({ size: 'small' });
  await edit('<p>line</p>'.repeat(14));
  await body.locator('p').nth(8).tap();
  // Reports a keyboard of 300 pixels. The ninth line, where the caret is, must scroll up into the
  // room that is left.
  await page.evaluate(() => window.__varoKb(300));
  const caretBottom = async () => {
    const { y, height } = (await body.locator('p').nth(8).boundingBox())!;
    return y + height;
  };
  await expect.poll(caretBottom).toBeLessThan(340);
  await page.evaluate(() => window.__varoKb(0));

  await insert('Image');
  const chooser = page.waitForEvent('filechooser');
  await bars.locator('.tox-browse-url').tap();
  await (await chooser).setFiles({
    name: 'a.png',
    mimeType: 'image/png',
    buffer: Buffer.from(PNG, 'base64'),
  });
  await expect.poll(() => bars.getByLabel('Alternative description').inputValue()).toBe('a.png');
  await bars.getByRole('button', { name: 'Save' }).tap();
  await body.locator('img').waitFor();
  await body.locator('p').nth(6).tap();
  // Header is inserted twice, yet the text must follow directly after a single header. Both zones
  // land at the ends of the document, although the caret is in the middle.
  for (const item of ['Page break', 'Footer', 'Header', 'Header']) await insert(item);
  const html = (await content()).replaceAll('\n', '');
  expect(html).toMatch(/^<div title="header"><p>\s<\/p><\/div><p>line/);
  expect(html).toMatch(/<div title="footer"><p><sdfield type="PAGE" [^>]+>1<\/sdfield><\/p><\/div>$/);
  for (const part of ['<p style="page-break-before: always"></p>', PICTURE]) expect(html).toContain(part);

  // Puts the caret in the break's own paragraph, before its mark. Typed text must move to a
  // paragraph of its own, so that the one with the break stays empty.
  await body
    .locator('.mce-pagebreak')
    .evaluate(({ parentNode, ownerDocument }) => ownerDocument.getSelection()!.setPosition(parentNode, 0));
  await page.keyboard.type('before the break');
  expect((await content()).replaceAll('\n', '')).toContain(
    '<p>before the break</p><p style="page-break-before: always"></p>',
  );

  const back = () => page.evaluate(() => window.__varoBack!());
  await bars.getByRole('menuitem', { name: 'Format' }).tap();
  await bars.locator('.tox-menu').waitFor();
  expect(await back()).toBe(true);
  await insert('Link');
  await bars.locator('.tox-dialog').waitFor();
  // The first Back closes the dialog; the second finds nothing open and answers false.
  expect([await back(), await back()]).toEqual([true, false]);
});

test('an editor that does not load leaves nothing behind, and the next Edit starts anew', async () => {
  const { page, body, edit } = await openOffer();
  // Only the first request for the theme fails, so the second Edit can load it.
  await page.route('**/theme.min.js', (route) => route.abort(), { times: 1 });
  await edit('<p>text</p>');
  expect(await page.locator('#toast').innerText()).toContain('The editor could not be loaded.');
  // The failed start has removed its frame and left the pages in view. The locators look up their
  // frame at each use, so `body` then finds the new one.
  expect([await page.locator('.oframe').count(), await page.locator('.dv').isVisible()]).toEqual([0, true]);
  await edit('<p>text</p>');
  expect(await body.innerText()).toBe('text');
});
