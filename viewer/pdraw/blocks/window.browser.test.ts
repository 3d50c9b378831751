// The block editor in the drawing page, by finger, mouse and keys, against the stand-in's library.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type DrawingPageOptions, openDrawingPage } from '../../../devapp/testing/drawing-page.ts';
import { doubleTap, fingersOn, swipe } from '../../../devapp/testing/touch.ts';
import type { Point } from '../base/primitive.ts';
import type { EditedSymbol } from './records.ts';
import type { BlockEditorState } from './state.ts';
import type { importSvg } from './svg-import.ts';
import type { blockEditor } from './window.ts';

/**
 * Exists only inside the page, once `openBlocks` has put it there, so it can be used only within
 * `evaluate`.
 */
declare const blocks: BlockEditorState;

/**
 * Finds the controls by their data attributes, so that the tests hold in either language. `state`
 * brings back a copy, not the live object: call it again after each action.
 */
function controlsOf(page: Page) {
  const button = (command: string) => page.locator(`[data-pb="${command}"]`);
  return {
    button,
    press: (command: string) => button(command).tap(),
    field: (name: string) => page.locator(`[data-field="${name}"]`),
    yes: () => page.locator('[role="alertdialog"] footer button').last().tap(),
    state: () => page.evaluate(() => blocks),
    /** Where points of the symbol are on the screen. */
    at: (...points: Point[]) =>
      page.locator('.pdb-canvas > svg').evaluate((picture: SVGSVGElement, all) => {
        // Scrolled before the matrix is read, because the matrix gives places on the screen as
        // they are now. The points of one gesture should come from one call, and are stale once
        // the canvas is scrolled or zoomed.
        picture.parentElement!.scrollIntoView({ block: 'nearest' });
        const placed = all.map(([x, y]) => new DOMPoint(x, y).matrixTransform(picture.getScreenCTM()!));
        return placed.map(({ x, y }): Point => [x, y]);
      }, points),
  };
}

/** Opened as a caller outside would, which gives the test its state. */
async function openBlocks(options: DrawingPageOptions) {
  const screen = await openDrawingPage(options);
  await screen.page.evaluate(() => {
    // This function runs in the page, where the imports of this module do not exist. `blockEditor`
    // is imported as a type alone, and the function itself is taken from the page's global.
    const open = window.VaroPanelDraw!.blockEditor as typeof blockEditor;
    Object.assign(window, { blocks: open(drawing.host).state });
  });
  await screen.page.locator('.win:not(.opening) .pdb').waitFor();
  return { ...screen, ...controlsOf(screen.page) };
}

test('on a small phone a finger draws, selects, moves and scrolls, and the symbol is saved as drawn', async () => {
  const { page, press, field, state, at, errors } = await openBlocks({ size: 'small', lang: 'ar' });
  await press('new');
  await press('tool:rect');
  // Drawn from the lower right corner to the upper left, this gives a rectangle at 10, 10 of 20 by
  // 20. The move below by 10, 5 brings it to the 20, 15 that is expected in the saved symbol.
  await swipe(page, await at([30, 30], [10, 10]), 2);
  await press('tool:poly');
  const [first, last] = await at([0, 45], [50, 45]);
  await page.touchscreen.tap(...first);
  // The double tap sets the last point and ends the polyline. It must leave one point there, not
  // two.
  await doubleTap(page, last);
  await press('tool:port');
  for (const place of await at([20, 0], [40, 0])) await page.touchscreen.tap(...place);
  await press('tool:select');
  // Two millimetres beside the outline.
  await swipe(page, await at([32, 20], [42, 25]), 2);
  await swipe(page, await at([40, 0], [50, 5]), 2);
  // Moving the port has left the rectangle selected, which the next line needs: `shape.rx` acts on
  // the selected shape.
  expect((await state()).sel).toBe(0);
  await field('shape.rx').fill('2');

  // Enlarged until the canvas is wider than its pane; otherwise there would be nothing to scroll.
  for (const _ of [1, 2, 3]) await press('zin');
  const scrolled = () => page.locator('.pdb-canvas').evaluate((pane) => pane.scrollLeft);
  const before = await scrolled();
  // The first finger has begun to move the rectangle when the second comes.
  const [one, further, other, end] = await at([20, 25], [25, 25], [30, 25], [26, 25]);
  const fingers = await fingersOn(page);
  await fingers.down(one);
  await fingers.move(further);
  await fingers.down(further, other);
  // The second finger goes from 30 to 26 while the first rests at 25, so their middle moves 2
  // units to the left and the pane scrolls to the right. The rectangle is saved at x 20, which
  // shows that the move begun by the first finger was taken back.
  await fingers.move(further, end);
  await fingers.up();
  expect(await scrolled()).toBeGreaterThan(before);

  await press('save');
  // Polled, because the list gets the new symbol only after the save has been answered.
  await expect.poll(async () => (await state()).list.at(-1)?.key).toBe('NEW_SYMBOL');
  const { list, cur, dirty } = await state();
  expect([cur, dirty]).toEqual([list.at(-1), false]);
  expect(cur?.geom).toMatchObject({
    prims: [
      { t: 'rect', x: 20, y: 15, w: 20, h: 20, rx: 2 },
      {
        t: 'poly',
        pts: [
          [0, 45],
          [50, 45],
        ],
      },
    ],
    ports: [
      { id: 'in', x: 20, y: 0 },
      { id: 'p2', x: 50, y: 5 },
    ],
  });
  expect(errors).toEqual([]);
});

test('mouse and keys; what is done during a save stays', async () => {
  const { page, press, button, field, state, at, yes, hold, release, errors } = await openBlocks({
    size: 'tablet',
  });
  // The save button is disabled while a save runs, so its return marks the end, including the
  // reading of the list.
  const saved = () => page.locator('[data-pb="save"]:enabled').waitFor();
  await press('new');
  await press('tool:poly');
  const [a, b, c] = await at([0, 0], [10, 0], [10, 10]);
  await page.mouse.click(...c);
  // Escape drops the polyline just begun. Its point would otherwise be the first of the next one,
  // which must have three.
  await page.keyboard.press('Escape');
  for (const place of [a, b]) await page.mouse.click(...place);
  await page.mouse.dblclick(...c);
  await page.keyboard.press('Shift+ArrowRight');
  // Backspace within a field belongs to the text. The shape is still selected from the step before
  // and must not be deleted. The 5 in the points below comes from Shift with the arrow.
  await field('symbol.name').press('Backspace');
  expect((await state()).cur?.geom.prims).toMatchObject([
    {
      pts: [
        [5, 0],
        [15, 0],
        [15, 10],
      ],
    },
  ]);

  // Drawn on while the answer is on its way.
  await hold('api', { path: '/paneldraw/symbol-save' });
  await press('save');
  // Duplicates the selected shape after the request has gone out, so the library gets one shape
  // while the working copy has two.
  await press('dupp');
  expect(await button('save').isDisabled()).toBe(true);
  await release('api');
  await saved();
  const { cur, dirty, list } = await state();
  // The answer gives the working copy its id and version, but does not replace its shapes. It
  // stays dirty, since the second shape has not been sent.
  expect([cur?.id, cur?.ver, cur?.geom.prims.length, dirty]).toEqual([list.at(-1)?.id, 1, 2, true]);

  // Another symbol opened and changed while the list is read again.
  await hold('api', { path: '/paneldraw/symbols?with_deleted=1' });
  await press('save');
  // The mark goes when the save itself is answered. The list is still held back at this point,
  // which leaves time to open another symbol.
  await page.locator('.pdb-foot .pdr-unsaved').waitFor({ state: 'detached' });
  await press('open:2');
  await field('symbol.name').fill('Other');
  await release('api');
  await saved();
  expect(await state()).toMatchObject({ cur: { id: 2, name: 'Other' }, dirty: true });
  // The late list is taken over for the saved symbol, without touching symbol 2, which is being
  // edited.
  expect((await state()).list.at(-1)).toMatchObject({ ver: 2, geom: { prims: [{}, {}] } });

  // A refusal leaves the working copy, and a change of tab drops it after asking.
  await field('symbol.key').fill('NEW_SYMBOL');
  await press('save');
  await page.getByText('Another symbol has this key and brand.').waitFor();
  expect(await state()).toMatchObject({ cur: { name: 'Other' }, dirty: true });
  await press('tab:rules');
  await yes();
  // `list` was read before symbol 2 was renamed, so its second entry is that symbol as stored: the
  // typed name and key are gone.
  expect(await state()).toMatchObject({ cur: list[1], dirty: false, tab: 'rules' });
  expect(errors).toEqual([]);
});

// Each of the three requests loses its answer in a different way, though the library has carried
// it out. The editor then has to read the library to learn what became of it.
test('a save, an undo and rules whose answer is lost are told from the library, and can be saved again', async () => {
  const { page, press, field, state, yes, errors, suffer } = await openBlocks({
    size: 'tablet',
    query: { lost: 'symbol-save:network,symbol-reset:status,rules-save:empty' },
  });
  const toasts = page.locator('#varo-orvel-toast');
  const idle = () => page.locator('[data-pb="save"]:enabled').waitFor();
  await press('new');
  await field('symbol.key').fill('mine');
  await press('save');
  await toasts.getByText('Symbol saved.').waitFor();
  await idle();
  expect(await toasts.innerText()).toContain('No answer came from the server.');
  const saved = (await state()).list.at(-1)!;
  // The id and the version come from the library, as the answer that would have told them was
  // lost. The key typed in small letters is stored in capitals.
  expect(await state()).toMatchObject({ cur: { id: saved.id, key: 'MINE', ver: 1 }, dirty: false });

  // No answer comes to the save, nor to the question after it. The symbol is changed further, and saved once more.
  await field('symbol.name').fill('Second');
  await suffer('network');
  await press('save');
  await idle();
  // With the question unanswered too, the editor cannot know whether 'Second' was stored. It keeps
  // version 1 and the unsaved mark.
  expect(await state()).toMatchObject({ cur: { name: 'Second', ver: 1 }, dirty: true });
  await field('symbol.name').fill('Third');
  await suffer('');
  await press('save');
  // Version 3 shows that 'Second' had been stored as 2. The editor still held version 1, and yet
  // its own lost save must not be taken for a colleague's change.
  await expect.poll(async () => (await state()).list.at(-1)).toMatchObject({ name: 'Third', ver: 3 });
  await idle();

  await press('undo');
  await yes();
  // An undo brings back the earlier content under a new number: 'Second' was version 2 and returns
  // as 4. The save after it therefore makes 5.
  await expect.poll(async () => (await state()).cur).toMatchObject({ name: 'Second', ver: 4 });
  await idle();
  await field('symbol.name').fill('Fourth');
  await press('save');
  await expect.poll(async () => (await state()).list.at(-1)).toMatchObject({ name: 'Fourth', ver: 5 });
  // Repeating the save of a new symbol must not create it twice.
  expect((await state()).list.filter(({ key }) => key === 'MINE')).toHaveLength(1);

  await idle();
  await press('tab:rules');
  await field('rules.text').fill('{"sheet": {"margin": 17}}');
  await press('rsave');
  await page.locator('.pdb-message.ok').getByText('Rules saved.').waitFor();
  expect(errors).toEqual([]);
});

test("a colleague's rules and his newer version of a symbol stay", async () => {
  const { page, press, button, field, state, yes, errors, ...screen } = await openBlocks({ size: 'tablet' });
  // A second page in the same room shares the stored library, but has a window state of its own.
  const { page: his } = await openDrawingPage({ size: 'tablet', room: screen.room });
  // Read through his page, so the failures and delays set on the first page do not affect it.
  const stored = () => his.evaluate(() => drawing.host.api('/paneldraw/symbols?with_deleted=1'));
  const heSaves = (path: string, body: object) =>
    his.evaluate(([to, sent]) => drawing.host.api(to, { method: 'POST', body: sent }), [path, body] as const);
  const margin = (sheet: number) => ({ sheet: { margin: sheet } });
  // Waits for the button as well as for the message. Without that, the next press could come
  // during the save, or the same message from the try before could be taken for the new one.
  async function saveMargin(sheet: number, message: string): Promise<void> {
    await field('rules.text').fill(JSON.stringify(margin(sheet)));
    await press('rsave');
    await page.locator('.pdb-message').getByText(message).waitFor();
    await button('rsave').and(page.locator(':enabled')).waitFor();
  }

  await press('tab:rules');
  await heSaves('/paneldraw/rules-save', { rules: JSON.stringify(margin(17)) });
  // Tried twice, because having been warned does not make his rules known to this window. The
  // second try must be refused like the first, with the typed 18 still in the field.
  for (const _ of [1, 2]) await saveMargin(18, 'A colleague has changed the rules');
  expect((await stored()).rules).toEqual(margin(17));
  expect(await field('rules.text').inputValue()).toContain('18');
  // Leaving the tab and coming back reads his 17 into the field, and from then on a save builds on
  // his rules.
  await press('tab:symbols');
  await press('tab:rules');
  expect(await field('rules.text').inputValue()).toContain('17');

  // What this window has sent is its own, also when no answer has told whether it is stored.
  await screen.hold('api', { path: '/paneldraw/rules-save' });
  await field('rules.text').fill(JSON.stringify(margin(19)));
  await press('rsave');
  await screen.answered('api');
  await screen.suffer('network');
  // The rules with 19 have been sent, but the window is told only of a network failure. The
  // network is cut before this, so that asking the library fails as well.
  await screen.release('api', { ok: false, code: 'network' });
  await page.locator('.pdb-message').getByText('No answer came').waitFor();
  await button('rsave').and(page.locator(':enabled')).waitFor();
  await screen.suffer('');
  // The window last read 17 and has had no word about 19. The save must pass all the same, since
  // what may be stored there is its own.
  await saveMargin(20, 'Rules saved.');
  await saveMargin(21, 'Rules saved.');
  expect((await stored()).rules).toEqual(margin(21));

  await press('tab:symbols');
  const symbol = () => state().then(({ cur }) => cur!);
  // Waits for the list and then for the undo button, so that the colleague's change comes after
  // this save and its reading have ended.
  async function saveName(name: string): Promise<void> {
    await field('symbol.name').fill(name);
    await press('save');
    await expect.poll(async () => (await state()).list[0].name).toBe(name);
    await button('undo').and(page.locator(':enabled')).waitFor();
  }
  async function undo(): Promise<void> {
    await press('undo');
    await yes();
  }
  // Reads the symbol afresh, so that his save carries the current version and is accepted. The
  // geometry is an object when read, but is sent as JSON text.
  const heRenames = async (name: string) => {
    const [first] = (await stored()).symbols as EditedSymbol[];
    await heSaves('/paneldraw/symbol-save', { ...first, name, geom: JSON.stringify(first.geom) });
  };
  await saveName('Mine');
  await heRenames('His');
  // Refused, because the library has his version and not the one that this window would undo. The
  // window shows 'His' instead, and the second undo, now made knowingly, brings back 'Mine'.
  await undo();
  await page.getByText('A colleague has changed this symbol').waitFor();
  await expect.poll(async () => (await symbol()).name).toBe('His');
  await button('undo').and(page.locator(':enabled')).waitFor();
  await undo();
  await expect.poll(async () => (await symbol()).name).toBe('Mine');

  // What is not saved stays in the fields.
  await saveName('Mine again');
  await heRenames('His again');
  await field('symbol.name').fill('Half typed');
  await undo();
  // The list shows his newer version while the working copy keeps the typed name. The undo has
  // changed nothing in the library either.
  await expect.poll(async () => (await state()).list[0].name).toBe('His again');
  expect(await state()).toMatchObject({ cur: { name: 'Half typed' }, dirty: true });
  expect(((await stored()).symbols as EditedSymbol[])[0].name).toBe('His again');
  expect(errors).toEqual([]);
});

test('a library that cannot be read is asked for again', async () => {
  const { page, command, suffer } = await openDrawingPage({ size: 'tablet', lang: 'ar' });
  // Cut after the page has loaded and before the editor is opened, so that only the reading of the
  // library fails.
  await suffer('network');
  await command('editor');
  const again = page.getByRole('button', { name: 'إعادة المحاولة' });
  await again.waitFor();
  await suffer('');
  await again.tap();
  await page.locator('.pdb-canvas > svg').waitFor();
});

test('the drawing behind follows a deleted symbol and saved rules', async () => {
  const { page, command, calls } = await openDrawingPage({ size: 'tablet' });
  const { press, field, yes } = controlsOf(page);
  // Asks the drawing's own library, not the editor's list: the two are separate, and the drawing
  // has to follow.
  const known = () => page.evaluate(() => drawing.lib.all.some(({ id }) => id === 1));
  await command('editor');
  // What was typed and not saved stays through both.
  await field('symbol.name').fill('Half typed');
  await press('del');
  await yes();
  await expect.poll(known).toBe(false);
  await press('restore');
  await expect.poll(known).toBe(true);
  await page.locator('[data-pb="del"]').waitFor();
  expect(await field('symbol.name').inputValue()).toBe('Half typed');

  await press('tab:rules');
  // Confirms that 'Half typed' may be dropped. It has stayed unsaved through the deletion and the
  // restoring.
  await yes();
  await field('rules.text').fill('{"sheet": {"margin": "wide"}}');
  await press('rsave');
  expect(await page.locator('.pdb-message.err').textContent()).toBe('Not valid JSON: sheet.margin');
  // The faulty rules are stopped in the window, so no request may have gone out.
  expect(JSON.stringify(await calls('api'))).not.toContain('rules-save');
  await field('rules.text').fill('{"sheet": {"margin": 17}}');
  await press('rsave');
  await expect.poll(() => page.evaluate(() => drawing.rules.sheet.margin)).toBe(17);
  await press('tab:symbols');
  await press('tab:rules');
  // Typed on one line, the rules come back set out with two spaces for each level.
  expect(await field('rules.text').inputValue()).toContain('\n    "margin": 17\n');
});

test('without the right a shape can be looked at, not changed', async () => {
  const { page, button, field, state, at } = await openBlocks({ size: 'tablet', role: 'technician' });
  const { cur } = await state();
  // With the right, this would drag the shape in the middle to the corner, and the key after it
  // would delete it. Here it only selects the shape, which is why `shape.lw` is there to be looked
  // at, disabled.
  await swipe(page, await at([cur!.w / 2, cur!.h / 2], [0, 0]), 2);
  await page.keyboard.press('Delete');
  expect(await state()).toMatchObject({ cur, dirty: false });
  expect([await field('shape.lw').isDisabled(), await button('tool:line').isDisabled()]).toEqual([
    true,
    true,
  ]);
  expect(await page.locator('.pdb-foot button, .pde-btns button').count()).toBe(0);
});

/** Spans 100 × 50 units. */
const FOREIGN = `<?xml version="1.0"?>
<?xml-stylesheet href="/far/0.css"?>
<!DOCTYPE svg [<!ENTITY word "Q1">]>
<svg xmlns="http://www.w3.org/2000/svg" xmlns:x="http://www.w3.org/1999/xlink" width="30mm" viewBox="-5 -5 400 200" onload="window.ran = 1">
  <defs><circle r="500"/><style>
    @import "/far/1.css"; @\\69mport u\\72l(/far/2.css);
    body, .win { display: none !important } :host { display: none !important }
    svg { background: url(/far/3.png) } :root, :host { --paint: #08f }
    g.box rect { fill: var(--paint); stroke: red; stroke-width: .6 } .turned { transform: rotate(90deg) }
  </style></defs>
  <script>window.ran = 1</script>
  <image href="/far/4.png" width="9" height="9" onerror="window.ran = 1"/><use x:href="/far/5.svg#a"/>
  <foreignObject><img xmlns="http://www.w3.org/1999/xhtml" src="/far/6.png" onerror="window.ran = 1"/><svg><rect width="900"/></svg></foreignObject>
  <g class="box" transform="translate(100 20)"><g transform="scale(2)"><rect width="12.5%" height="25"/></g>
    <g class="turned"><path d="m0-10 3 0m3 0 3 0" style="mask: url('/far/7.png')" stroke="url(/far/8.svg#a)" stroke-width="1.2"/></g>
    <polyline points="0,0 20 20,7" fill="red"/><text x="50 60" y="25" style="font-size: 4px" text-anchor="end"> &word;<script>2</script> </text>
  </g>
</svg>`;

test('a foreign SVG comes in its shape, runs nothing and fetches nothing', async () => {
  const { page, press, state, errors } = await openBlocks({
    size: 'tablet',
    // The page's own policy would hide what the import lets through.
    prepare: async (fresh) =>
      (await fresh.context().newCDPSession(fresh)).send('Page.setBypassCSP', { enabled: true }),
  });
  const fetched: string[] = [];
  // Each address in the sample contains `/far/`, so a single request for one of them shows up
  // here, even if it fails.
  page.on('request', (request) => request.url().includes('/far/') && fetched.push(request.url()));
  const pick = (text: string) =>
    page
      .locator('.pdb-file input')
      .setInputFiles({ name: 'a.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(text) });
  await press('new');
  // The tags do not match, so this is no well-formed XML. The refusal must leave the editor ready
  // for the next file.
  await pick('<svg><rect></svg>');
  await page.getByText('The SVG could not be read.').waitFor();
  await pick(FOREIGN);
  await page.getByText('Imported 5 shapes.').waitFor();
  const stroke = (...ys: number[]) => ({
    t: 'poly',
    pts: ys.map((y) => [5, y]),
    closed: false,
    lw: 'heavy',
    c: '#000',
  });
  // The rectangle is 12.5% of the 400 wide view box, doubled: 100 × 50 units, starting at 100, 20.
  // In a box of 50 × 50 the scale is 0.5, and 12.5 is left above and below. Its stroke of 0.6
  // becomes 0.3 mm, which is 'normal'; the path's 1.2 becomes 0.6, which is 'heavy'. The path is
  // turned, so its two runs stand upright at x 5. The polyline's odd last number is dropped, which
  // leaves two points and thus a line. The shapes in the definitions and in the foreign object do
  // not count.
  expect((await state()).cur?.geom.prims).toEqual([
    {
      t: 'poly',
      pts: [
        [0, 12.5],
        [50, 12.5],
        [50, 37.5],
        [0, 37.5],
      ],
      closed: true,
      lw: 'normal',
      c: '#ff0000',
      f: '#0088ff',
    },
    stroke(12.5, 13.25, 14),
    stroke(15.5, 16.25, 17),
    { t: 'line', x1: 0, y1: 12.5, x2: 10, y2: 22.5, lw: 'thick', c: '#000' },
    { t: 'text', x: 25, y: 25, s: 2, v: 'Q1', anchor: 'end', c: '#000' },
  ]);

  const odd = [
    '',
    '<html/>',
    '<SVG/>',
    '<svg viewBox="0 0 9 9" width="0"><circle r="2"/></svg>',
    '<svg><text>A</text></svg>',
  ];
  // Called in the page, because the import needs the browser's layout and styles.
  const read = await page.evaluate(
    (texts) => texts.map((text) => (window.VaroPanelDraw!.importSvg as typeof importSvg)(text, 50, 50)),
    odd,
  );
  // An SVG element without shapes gives an empty list, not null. The circle, 4 units wide, is
  // scaled by 12.5, so its first point lies at 50, 25, although the file asks for a width of 0. A
  // lone text has no extent: it keeps the scale 1, so the browser's 16 pixels stay 16, and it is
  // centred at 25.
  expect(read).toMatchObject([
    null,
    null,
    [],
    [{ pts: { length: 36, 0: [50, 25] }, f: '#000000' }],
    [{ x: 25, s: 16 }],
  ]);
  // The scripts and handlers in the sample set `ran` on the window, so its absence shows that none
  // of them was run.
  expect([await page.evaluate(() => 'ran' in window), fetched, errors]).toEqual([false, [], []]);
});
