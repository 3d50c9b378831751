/*
 * Drives the Word view in a browser page: small helpers write WordprocessingML, `openBody` puts it
 * into a generated sample DOCX and opens that, and each test reads what then stands on the screen.
 * The checks thus cover the whole way through size check, repair, drawing and zoom, and look at
 * computed styles, visible text and positions instead of at the repaired XML. Each test opens its
 * own document, but the steps inside a test build on the state that earlier steps left.
 */
import JSZip from 'jszip';
import { expect, test } from 'vitest';
import { docx } from '../../../../devapp/sample/office/docx.ts';
import { openOfficePage, untilSettled } from '../../../../devapp/testing/office-page.ts';
import { doubleTap, fingersOn } from '../../../../devapp/testing/touch.ts';

/**
 * Text goes into the markup unescaped, here and in the helpers below, so `&` or `<` must be passed
 * as XML entities.
 */
const run = (text: string, properties = '') => `<w:r><w:rPr>${properties}</w:rPr><w:t>${text}</w:t></w:r>`;
const paragraph = (text: string, properties = '') => `<w:p><w:pPr>${properties}</w:pPr>${run(text)}</w:p>`;
const cell = (content: string, properties = '') => `<w:tc><w:tcPr>${properties}</w:tcPr>${content}</w:tc>`;
const table = (properties: string, ...cells: string[]) =>
  `<w:tbl><w:tblPr>${properties}</w:tblPr><w:tr>${cells.join('')}</w:tr></w:tbl>`;

/** Opens a document with this body and these lists; `outside` holds the addresses that it names by id. */
async function openBody(body: string, outside: Record<string, string> = {}, lists = '') {
  const empty = { runs: [] };
  const zip = await JSZip.loadAsync(await docx({ rtl: false, header: empty, footer: empty, body: [] }));
  // Puts the XML in front of the first `before`. Without that marker the part stays unchanged and
  // no error is raised, and a `$` sequence in `xml` would be read as a replacement pattern.
  const insert = async (path: string, before: string, xml: string) =>
    zip.file(path, (await zip.file(path)!.async('string')).replace(before, xml + before));
  const related = Object.entries(outside).map(
    ([id, to]) => `<Relationship Id="${id}" Type="hyperlink" Target="${to}" TargetMode="External"/>`,
  );
  await insert('word/document.xml', '<w:sectPr>', body);
  await insert('word/_rels/document.xml.rels', '</Relationships>', related.join(''));
  await insert('word/numbering.xml', '</w:numbering>', lists);
  // Compression keeps the file small even when the body is twenty million spaces.
  const bytes = await zip.generateAsync({ type: 'uint8array', compression: 'DEFLATE' });
  return openOfficePage({ file: { name: 'a.docx', bytes } });
}

test('right-to-left tables and paragraphs stand as in a word processor', async () => {
  // One physical side and one logical side: in a right-to-left table `left` becomes right and
  // `start` becomes right, while in any other `left` stays and `start` becomes left.
  const sides = `<w:tcBorders><w:left w:val="single" w:sz="8" w:color="FF0000"/></w:tcBorders>
    <w:tcMar><w:start w:w="600" w:type="dxa"/></w:tcMar>`;
  // `OFF` turns the property off, so this table keeps its own direction inside a right-to-left
  // one; `ownCells` must not repair its cells with the outer table's.
  const inner = table('<w:bidiVisual w:val="OFF"/>', cell(paragraph('inner'), sides));
  const { page } = await openBody(
    table('<w:bidiVisual/>', cell(paragraph('first'), sides), cell(inner + paragraph('second'))) +
      paragraph('start', '<w:bidi/><w:jc w:val="left"/>') +
      paragraph('middle', '<w:bidi/><w:jc w:val="center"/>'),
  );
  const look = (text: string) =>
    page.locator('.fvd-in p', { hasText: text }).evaluate((p) => {
      const { direction, textAlign } = getComputedStyle(p);
      const box = getComputedStyle(p.parentElement!);
      const red = ['Left', 'Right'].filter(
        (side) => Reflect.get(box, `border${side}Color`) === 'rgb(255, 0, 0)',
      );
      const margin =
        Number.parseFloat(box.paddingLeft) > Number.parseFloat(box.paddingRight) ? 'Left' : 'Right';
      return { direction, textAlign, red, margin, x: p.getBoundingClientRect().x };
    });
  const [first, second] = [await look('first'), await look('second')];
  // The cell's sides are mirrored, yet its paragraph stays left-to-right, because `fvdBidiFix`
  // reads directions while the tables are set to `ltr`.
  expect(first).toMatchObject({ direction: 'ltr', red: ['Right'], margin: 'Right' });
  expect(first.x).toBeGreaterThan(second.x);
  // The table names no alignment, so the repair adds `left` and swaps it to `right`; even its
  // second cell then lies in the right half.
  expect(second.x).toBeGreaterThan(page.viewportSize()!.width / 2);
  expect(await look('inner')).toMatchObject({ red: ['Left'], margin: 'Left' });
  // In a right-to-left paragraph `left` means the start and is mirrored after drawing; `center`
  // has no opposite and stays.
  expect(await look('start')).toMatchObject({ direction: 'rtl', textAlign: 'right' });
  expect(await look('middle')).toMatchObject({ direction: 'rtl', textAlign: 'center' });
});

test('a hostile document navigates nowhere, fetches nothing and stays below the head', async () => {
  // The id serves as the link's text too, so a locator finds a link by the name of its
  // relationship.
  const link = (id: string) => `<w:p><w:hyperlink r:id="${id}">${run(id)}</w:hyperlink></w:p>`;
  const picture = `<w:p><w:r><w:drawing><inline><graphic><graphicData><pic><blipFill><blip r:embed="photo"/></blipFill>
    <spPr><xfrm/></spPr></pic></graphicData></graphic></inline></w:drawing></w:r></w:p>`;
  const { page, errors } = await openBody(link('script') + link('web') + picture, {
    script: 'javascript:alert(1)',
    web: 'https://example.test/a',
    photo: 'https://example.test/a.png',
  });
  const address = page.url();
  expect(await page.locator('.fvd-in a', { hasText: 'script' }).getAttribute('href')).toBeNull();
  await page.locator('.fvd-in a', { hasText: 'web' }).tap();
  expect(await page.locator('#toast').innerText()).toContain('https://example.test/a');
  expect(await page.locator('.fvd-in img').getAttribute('src')).toMatch(/^data:/);

  // What a document can write through a colour value.
  await page
    .locator('.fvd-sty style')
    .last()
    .evaluate((style) => {
      style.append(':host { position: fixed !important; inset: 0 !important; z-index: 9999 !important }');
    });
  // For a point inside a shadow tree the document answers with the host, which has no `#head`
  // above it, so a view lying over the head would give false.
  expect(await page.evaluate(() => !!document.elementFromPoint(20, 20)?.closest('#head'))).toBe(true);
  expect([page.url(), errors]).toEqual([address, []]);
});

test('the pages show what the document says now: changes accepted, and content controls with their text', async () => {
  const by = 'w:id="1" w:author="A"';
  const control = (content: string) => `<w:sdt><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  const { page } = await openBody(
    paragraph('the price').replace('</w:p>', `<w:moveTo ${by}>${run(' moved here')}</w:moveTo></w:p>`) +
      table('', control(cell(paragraph('27 May')))) +
      `<w:p><w:hyperlink w:anchor="a"><w:ins ${by}>${run('new link')}</w:ins></w:hyperlink>
        <w:fldSimple w:instr="SEQ Table">${run(' 4')}</w:fldSimple>${run('aside', '<w:vanish/>')}</w:p>
        <w:p><w:r><w:t>16</w:t><w:noBreakHyphen/><w:t>32 k</w:t><w:sym w:font="Symbol" w:char="F057"/></w:r></w:p>`,
  );
  // `innerText` follows the rendering, so the run with `w:vanish` is missing from it;
  // `textContent` would include it.
  const text = await page.locator('.fvd-in article').innerText();
  expect(text.split(/\s*\n\s*/).filter(Boolean)).toEqual([
    'the price moved here',
    '27 May',
    'new link 4',
    '16‑32 kΩ',
  ]);
});

test('clauses are numbered with Arabic letters where the file says so', async () => {
  // Each format gets a list of its own, with ids 70 and 71, which must not occur in the sample's
  // numbering already.
  const formats = ['arabicAlpha', 'arabicAbjad'];
  const { page } = await openBody(
    formats
      .map((_, n) => `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="${n + 70}"/></w:numPr>`)
      .flatMap((look) => [1, 2, 3].map(() => paragraph('clause', look)))
      .join(''),
    {},
    formats
      .map(
        (format, n) => `<w:abstractNum w:abstractNumId="${n + 70}"><w:lvl w:ilvl="0"><w:start w:val="1"/>
          <w:numFmt w:val="${format}"/><w:lvlText w:val="%1"/></w:lvl></w:abstractNum>
          <w:num w:numId="${n + 70}"><w:abstractNumId w:val="${n + 70}"/></w:num>`,
      )
      .join(''),
  );
  // Only the accessibility tree tells what a counter shows.
  const { nodes } = await (await page.context().newCDPSession(page)).send('Accessibility.getFullAXTree');
  const texts = nodes.filter(({ role }) => role?.value === 'StaticText').map(({ name }) => name?.value);
  // Keeps the lone Arabic letters and drops the word `clause`. Both lists begin with the same two
  // letters, so the third one tells alphabetical from abjad order.
  expect(texts.filter((text) => /^[ء-ي]$/.test(text)).join('')).toBe('أبتأبج');
});

test('a document that unpacks to too much ends in the failure view', async () => {
  // Spaces hold no tags, so it is the byte limit that refuses this: the part's own markup comes on
  // top of the 20,000,000.
  const { page } = await openBody(' '.repeat(20_000_000));
  expect(await page.locator('#msg b').innerText()).toBe('This document could not be read here.');
});

test('zoom, Find and the Reading layout', async () => {
  // `İ` becomes two code units in lower case, so positions taken from a lowered copy would be off
  // by two here. The two matches touch, and `axb` shows that the dot is literal.
  const { page, errors } = await openBody(paragraph('İİ a.bA.B axb'));
  const tap = (command: string) => page.locator(`[data-a="${command}"]`).tap();
  const zoom = () => page.locator('#pct').innerText();
  const count = () => page.locator('#fcnt').innerText();

  // Fitted to a view of 390 px: a page of 794 px, for example, gives 388 / (794 + 34) = 0.469.
  expect(await zoom()).toBe('47%');
  // The zoom is not above 1.3 times the fitted one, so a double tap doubles the fitted zoom.
  await doubleTap(page, [200, 300]);
  await expect.poll(zoom).toBe('94%');
  const fingers = await fingersOn(page);
  await fingers.down([180, 400], [220, 400]);
  // The fingers go from 40 px apart to 360, nine times as far; 0.94 × 9 = 8.46 is clamped to 4.
  await fingers.move([20, 400], [380, 400]);
  await fingers.up();
  // A zoom chosen by hand must survive a new width. After `fit` the zoom counts as fitted again,
  // so the change back to 390 px is followed.
  await page.setViewportSize({ width: 500, height: 844 });
  await expect.poll(zoom).toBe('400%');
  await tap('fit');
  await page.setViewportSize({ width: 390, height: 844 });
  await expect.poll(zoom).toBe('47%');

  await tap('find');
  await page.keyboard.type(' A.b ');
  await expect.poll(count).toBe('1 / 2');
  expect(await page.locator('mark').allTextContents()).toEqual(['a.b', 'A.B']);
  // Going back from the first match wraps round to the last.
  await page.keyboard.press('Shift+Enter');
  expect([await count(), await page.locator('mark.cur').innerText()]).toEqual(['2 / 2', 'A.B']);
  // The first call closes Find and answers true; the second finds nothing left to close.
  expect(await page.evaluate(() => [window.__varoBack!(), window.__varoBack!()])).toEqual([true, false]);
  expect(await page.locator('mark').count()).toBe(0);

  await tap('layout');
  await untilSettled(page);
  // `scrollWidth` is at least the view's own width, so 390 means that nothing sticks out sideways.
  expect(await page.locator('.dv').evaluate((view) => view.scrollWidth)).toBe(390);
  expect([await zoom(), await page.evaluate(() => localStorage.oed_wv), errors]).toEqual([
    '100%',
    'read',
    [],
  ]);
});
