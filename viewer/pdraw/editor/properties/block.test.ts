// What the Properties show for each kind of selection, and what their fields and buttons write.
import { afterEach, describe, expect, test, vi } from 'vitest';
import { editorOn } from '../../../../devapp/testing/drawing-editor.ts';
import { attributesOf, markupOf, textOf } from '../../../../devapp/testing/template-text.ts';
import { boundsAround, centreOf, plCorners } from '../../base/frames.ts';
import type { Shape } from '../../moves/document.ts';
import { addSymbol } from '../commands/symbols.ts';
import { apply, counts, documentText, undo } from '../editing.ts';
import { curView, itemById, select } from '../selection.ts';
import { changeField, runAction, selectionContent } from './block.ts';
import { propsItem } from './part.ts';
import { commitText, typeText } from './shape-edits.ts';

/**
 * Opens an editor on a sample drawing. The readers it returns are functions that build the content
 * anew at each call, so they show the state after the latest change. `items` and `height`, by
 * contrast, are taken once, before any edit.
 */
function open(lang = 'en') {
  const opened = editorOn('SMDB-1', { datasheets() {} }, lang);
  const { editor, S } = opened;
  const { items, h: height } = curView(editor)!;
  const content = () => selectionContent(editor);
  return {
    ...opened,
    height,
    byRole: (role: string) => items.find((pl) => pl.role === role)!,
    // Looks the part up again at each call, while what `byRole` answers is the placement from the
    // time of opening. Comparing the two shows what an edit did.
    drawn: () => itemById(editor, S.sel[0])!,
    text: () => textOf(content()),
    // Style buttons are left out, as they would swamp the lists that the tests compare.
    actions: () => attributesOf(content(), 'data-pa').filter((action) => !action.startsWith('st:')),
    /** By key: what the inputs show. */
    fields: () =>
      Object.fromEntries(
        [...markupOf(content()).matchAll(/<input[^>]* data-f="([^"]+)"[^>]* value="([^"]*)"/g)].map(
          ([, ...pair]) => pair,
        ),
      ),
    /** Puts the shapes on the drawing, selected, and answers a reader of their records. */
    draw(...shapes: object[]) {
      // Written straight into the document, past the editing functions, so no undo step arises and
      // the counts of a test start at 0. The ids are s1, s2 and so on, and earlier shapes of the
      // view are replaced.
      S.moves.shapes.inside = shapes.map((shape, i) => ({ id: `s${i + 1}`, ...shape }) as Shape);
      // Brings the view up to date with the document before the new shapes are selected.
      apply(editor);
      select(
        editor,
        S.moves.shapes.inside.map(({ id }) => id),
      );
      // Reads through `S.moves` at each call instead of holding a record, so a record that an edit
      // replaced is not missed.
      return (i = 0) => S.moves.shapes.inside![i];
    },
  };
}

function onFeeder(lang?: string) {
  const opened = open(lang);
  const feeder = opened.byRole('feeder');
  select(opened.editor, [feeder.pid]);
  return { ...opened, feeder };
}

/**
 * The samples leave out `id`, which `draw` supplies. Tests spread them to vary a member, so the
 * constants themselves stay unchanged.
 */
const LINE = { t: 'arrow', x1: 0, y1: 100, x2: 50, y2: 100 };
const BOX = { t: 'rect', x: 5, y: 10, w: 30, h: 40 };
const ELLIPSE = { t: 'ellipse', cx: 50, cy: 60, rx: 10, ry: 5 };
const TEXT = { t: 'text', x: 5, y: 10, text: 'Text', ts: 3.5 };
const DIMENSION = { t: 'dim', a: { x: 0, y: 0 }, b: { x: 100.26, y: 0 }, dt: 'h', off: -20 };

// Takes back the stubbed animation frames even when the test that set them fails.
afterEach(() => vi.unstubAllGlobals());

describe('a part', () => {
  test('X and Y put the bottom-left of its turned bounds there, and each change is one step', () => {
    const { editor, drawn, fields, height, changes } = onFeeder();
    // The turn comes first, as the bounds that X and Y place depend on it. The empty Y counts as
    // 0.
    for (const [key, value] of Object.entries({ rot: '-50', x: '12.5', y: '' }))
      changeField(editor, key, value);
    // The view's y runs downwards, so the bottom edge is `y1`, and a Y of 0 puts it at the full
    // height of the view.
    const { x0, y1 } = boundsAround(plCorners(drawn()));
    expect([x0, y1]).toEqual([expect.closeTo(12.5, 1), expect.closeTo(height, 1)]);
    expect(fields()).toMatchObject({ rot: '-50', x: '12.5', y: '0' });
    // The first entry comes from `onFeeder`, then one for each of the three fields.
    expect(changes).toEqual(['select', 'props', 'props', 'props']);
  });

  test('a size keeps the centre, is at least 1, and stays when its field is left empty', () => {
    const { editor, drawn, feeder } = onFeeder();
    // An empty size is ignored, unlike an empty position, and leaves no undo step.
    changeField(editor, 'h', '');
    expect(counts(editor).undo).toBe(0);
    changeField(editor, 'w', '0.4');
    expect([drawn().w, drawn().h, centreOf(drawn())]).toEqual([1, feeder.h, centreOf(feeder)]);
  });

  // The turn ends at 180 + 90 = 270, so the resets are tried on a part whose width and height are
  // swapped. The record itself must be gone afterwards, not just emptied of its members.
  test('the three resets leave no edit behind, whatever the turn', () => {
    const { editor, S } = onFeeder();
    for (const [key, value] of Object.entries({ rot: '180', w: '33', x: '7' }))
      changeField(editor, key, value);
    runAction(editor, 'rot90');
    for (const action of ['reset-size', 'reset-pos', 'reset-rot']) runAction(editor, action);
    expect(S.moves.items).toEqual({});
  });

  test('a part drawn more than 1 mm off its size is warned of, measured upright, until its size is reset', () => {
    const { editor, drawn, text, actions } = onFeeder();
    changeField(editor, 'rot', '270');
    const { w, h } = drawn();
    // Exactly 1 mm off is still within the tolerance: the part counts as resized, but no
    // difference is reported. A turn of 270 is shown as -90.
    changeField(editor, 'w', `${w + 1}`);
    expect(text()).toContain(`Drawn ${w + 1} × ${h} (turned -90°) resized by user ⚠`);
    expect(text()).not.toContain('differs');
    // With a drawn width of 100, 105 is 5 mm off and is reported. The part lies on its side, so
    // the warning swaps the sides and measures it upright: h × 105 against h × 100.
    changeField(editor, 'w', `${w + 5}`);
    expect(text()).toContain(`Drawn ${h} × ${w + 5} differs from its size ${h} × ${w} (`);
    // While the warning stands, the size reset is the first button offered.
    runAction(editor, actions()[0]);
    expect([drawn().w, text().includes('differs')]).toEqual([w, false]);
  });

  test('a lock refuses all but the texts', () => {
    const { editor, S, feeder, toasts, actions } = onFeeder();
    runAction(editor, 'lock');
    // The mirror is refused with a message; the attribute after it is stored, angle brackets and
    // all. The exact comparison shows that nothing of the mirror got into the record.
    changeField(editor, 'mx', true);
    changeField(editor, 'attr:TAG', '<Q9>');
    expect(S.moves.items[feeder.skey!]).toEqual({ lock: 1, attrs: { TAG: '<Q9>' } });
    expect(toasts).toEqual([['1 locked parts were not moved', 'info']]);
    expect(actions()).toEqual(['unlock', 'hide']);
  });

  test("an added symbol has no place to go back to, and its size is the library's", () => {
    const { editor, S, drawn, actions } = open();
    addSymbol(editor, 'MCB_3P');
    const { w, h } = S.lib.get('MCB_3P')!;
    // The one step counted is the adding itself: this reset takes none.
    runAction(editor, 'reset-pos');
    expect(counts(editor).undo).toBe(1);
    changeField(editor, 'w', '500');
    // After the quarter turn the library's width lies along the view's height, so the reset must
    // give w = h and h = w instead of undoing the turn.
    runAction(editor, 'rot90');
    runAction(editor, 'reset-size');
    expect(drawn()).toMatchObject({ w: h, h: w, rot: 90 });
    expect(actions().at(-1)).toBe('delete');
    expect(attributesOf(selectionContent(editor), 'data-ds')).toEqual([]);
  });

  test('it tells its identity and ratings; read-only it has no buttons and no enabled field', () => {
    const { editor, S, feeder, text } = onFeeder();
    const { tag, current, line_id } = S.model.parts.find(({ key }) => key === feeder.pk)!;
    expect(text()).toMatch(
      new RegExp(
        `^${tag} feeder Identity Tag ${tag} Role feeder Device MCCB .* Orvel line ${line_id} .* Current ${current} A`,
      ),
    );
    // The changed copy is resized and locked, which would otherwise call for a reset and an unlock
    // button. Read-only must suppress both.
    const readOnly = propsItem(editor, { ...feeder, w: 999, lock: 1 }, true);
    expect(attributesOf(readOnly, 'data-pa')).toEqual([]);
    // The question mark belongs to the attribute's name in the template and is escaped for the
    // pattern. All eleven fields must be disabled.
    expect(attributesOf(readOnly, '\\?disabled')).toEqual(Array(11).fill('true'));
    // The data sheet can still be reached when nothing may be edited.
    expect(attributesOf(readOnly, 'data-ds')).toEqual([feeder.skey]);
  });

  test('a fixed one has no fields, and the enclosure cannot be hidden', () => {
    const { editor, byRole, text, actions, fields } = open();
    select(editor, [byRole('enclosure').pid]);
    expect(text()).toMatch(/Enclosure \d+×\d+×\d+ mm Orvel \d+:1 «.+» Plate face \d+ × \d+ mm$/);
    expect([actions(), fields()]).toEqual([[], {}]);
    select(editor, [byRole('plate').pid]);
    expect(actions()).toEqual(['hide']);
  });
});

describe('a shape', () => {
  // Each row gives the shape, the field, the input and what must be stored. Numbers are rounded
  // (7.126 to 7.13), held within limits (1e300 to 1e6) or brought into the circle (-90 to 270). An
  // unknown choice falls back to a valid one, and a text of 250 characters is cut to 200.
  test.each([
    [LINE, 'g:x2', '7.126', { x2: 7.13 }],
    [LINE, 'head', 'nowhere', { head: 'end' }],
    [BOX, 'g:w', '0.2', { w: 0.5 }],
    [BOX, 'g:rx', '-3', { rx: 0 }],
    [BOX, 'g:rot', '-90', { rot: 270 }],
    [BOX, 'g:x', '1e300', { x: 1e6 }],
    [ELLIPSE, 'g:rx', '0', { rx: 0.25 }],
    [TEXT, 'tsc', '120', { ts: 100 }],
    [TEXT, 'bg', true, { bg: 1 }],
    [DIMENSION, 'dt', 'x', { dt: 'a' }],
    [DIMENSION, 'dtext', 'x'.repeat(250), { text: 'x'.repeat(200) }],
  ])('case %#: what is typed is stored within its limits', (shape, key, value, stored) => {
    const { editor, draw } = open();
    const record = draw(shape);
    changeField(editor, key, value);
    expect(record()).toMatchObject(stored);
  });

  // `below` is the distance from the stored y down to the edge the field speaks of. A box stores
  // its top edge and is 40 high, so 25 typed in a view 800 high is stored as 800 - 25 - 40 = 735;
  // a line stores 775.
  test.each([
    [LINE, 'g:y1', 'y1', 0],
    [BOX, 'g:yb', 'y', 40],
    [ELLIPSE, 'g:cy', 'cy', 0],
    [TEXT, 'g:y', 'y', 0],
  ])('case %#: y counts upwards from the bottom edge, both ways', (shape, key, member, below) => {
    const { editor, draw, fields, height } = open();
    const record = draw(shape);
    changeField(editor, key, '25');
    expect(record()).toMatchObject({ [member]: height - 25 - below });
    expect(fields()[key]).toBe('25');
  });

  test('a custom text size shows its field and takes no step', () => {
    const { editor, draw, fields } = open();
    draw(TEXT);
    expect(fields().tsc).toBeUndefined();
    changeField(editor, 'ts', 'c');
    // Choosing 'c' just opens the field with the present size, and the document does not change
    // until a size is given.
    expect([fields().tsc, counts(editor).undo]).toEqual(['3.5', 0]);
    changeField(editor, 'ts', '5');
    expect(fields().tsc).toBeUndefined();
    // 4 is not among the sizes on offer, so the field shows without being asked for.
    draw({ ...TEXT, ts: 4 });
    expect(fields().tsc).toBe('4');
  });

  test('locked, it refuses its geometry and takes a style, which new shapes take too', () => {
    const { editor, draw, toasts, actions } = open();
    const record = draw({ ...BOX, lock: 1 });
    changeField(editor, 'g:x', '99');
    // Switching the fill on takes the remembered fill colour, here the default. The single message
    // counted below is for the refused X.
    changeField(editor, 'st:fon', true);
    runAction(editor, 'st:c:#188038');
    expect(record()).toMatchObject({ x: 5, st: { f: '#fff59d', c: '#188038' } });
    expect(editor.x.style).toMatchObject({ f: '#fff59d', c: '#188038' });
    expect([toasts.length, actions()]).toEqual([1, ['unlock', 'front', 'back', 'dup', 'delete']]);
  });

  test('a dimension tells what its ends hold to', () => {
    const { editor, byRole, draw, text } = open();
    const { skey, pid, attrs } = byRole('feeder');
    // `k` ties the end to the part by its key, in place of the fixed point that the other end has.
    draw({ ...DIMENSION, a: { k: skey, ax: 0, ay: 0 } });
    expect(text()).toContain(`End 1 held to ${attrs.TAG} End 2 free point`);
    select(editor, [pid]);
    // Hiding the part empties the selection, so the next text is that of the whole view, which
    // counts the detached dimensions. The dimension itself stays and names the lost end once it is
    // selected.
    runAction(editor, 'hide');
    expect(text()).toContain('1 dimension(s) detached');
    select(editor, ['s1']);
    expect(text()).toContain('End 1 detached ⚠');
  });

  test('typing is drawn once a frame, and is one step when the field is left', () => {
    // Frames wait here until the test runs them. One is pending at most, so cancelling can simply
    // take the last.
    const frames: (() => void)[] = [];
    vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
    vi.stubGlobal('cancelAnimationFrame', () => frames.pop());
    const { editor, S, draw } = open();
    draw(TEXT);
    const before = documentText(editor);
    // The second letter must not ask for another frame: both are drawn together by the one that is
    // waiting.
    for (const text of ['S', 'Sp']) typeText(editor, text);
    expect(frames).toHaveLength(1);
    frames.pop()!();
    // The frame changes what is drawn, but the document does not count as changed until the field
    // is left.
    expect([curView(editor)!.shapes[0], S.dirty]).toMatchObject([{ text: 'Sp' }, false]);
    // Typing the original text back and leaving the field must record nothing.
    typeText(editor, 'Text');
    commitText(editor);
    expect([curView(editor)!.shapes[0], S.dirty]).toMatchObject([{ text: 'Text' }, false]);
    for (const text of ['S', 'Spare']) typeText(editor, text);
    commitText(editor);
    expect([curView(editor)!.shapes[0], S.dirty]).toMatchObject([{ text: 'Spare' }, true]);
    // One undo restores the document from before the first letter and leaves no step, so neither
    // the single letters nor the unchanged text were recorded.
    undo(editor);
    expect([documentText(editor), counts(editor).undo]).toEqual([before, 0]);
  });
});

test('of several only the style is set, dimensions included, and new shapes keep theirs', () => {
  const { editor, S, draw, byRole, actions } = open();
  const record = draw({ ...BOX, lock: 1 }, DIMENSION);
  // Neither change may take a step: an empty width is no value, and a position does not apply to
  // several shapes at once.
  changeField(editor, 'st:lw', '');
  changeField(editor, 'g:x', '3');
  expect(counts(editor).undo).toBe(0);
  changeField(editor, 'st:lw', '0.5');
  // The locked box takes the width too. The style of new shapes keeps 0.35, whereas a change to a
  // single shape would carry over to it.
  expect([record(0).st, record(1).st, editor.x.style.lw]).toEqual([{ lw: 0.5 }, { lw: 0.5 }, 0.35]);
  expect(actions().slice(10)).toEqual(['delete', 'lockall', 'unlockall']);
  select(editor, [byRole('enclosure').pid, byRole('plate').pid]);
  expect([S.sel.length, actions().slice(10)]).toEqual([2, ['hide']]);
});

test('with nothing selected, hidden items can be shown and edits without a part dropped', () => {
  const { editor, S, byRole, text, actions, changes } = open();
  const { skey } = byRole('feeder');
  // The edits are planted directly, with keys that match no part. The first key contains colons
  // itself, so `drop:in:gone:1` must be split at its first colon alone.
  Object.assign(S.moves, { removed: [skey], items: { 'in:gone:1': { dx: 1 }, b: { dx: 2 }, c: { dx: 3 } } });
  apply(editor);
  expect(text()).toMatch(/Box size used by the layout \d+×\d+×\d+ mm.* 3 edit\(s\) no longer match a part/);
  expect(actions()).toEqual([`show:${skey}`, 'showall', 'drop:in:gone:1', 'drop:b', 'drop:c', 'dropall']);
  runAction(editor, 'drop:in:gone:1');
  expect(Object.keys(S.moves.items)).toEqual(['b', 'c']);
  for (const action of ['dropall', `show:${skey}`]) runAction(editor, action);
  // Dropping all counts as one change, whatever the number of edits.
  expect([actions(), changes]).toEqual([[], ['drop', 'drop', 'show']]);
  S.tab = 'sld';
  expect(text()).toBe('View only');
});

test('in Arabic no label, choice or tip stays English', () => {
  // Each `draw` replaces the shapes before it, so the content is built at once, within the same
  // step. `draw` answers a function, which is truthy, and so `&&` passes the content on.
  const { editor, draw, byRole } = open('ar');
  const contents = [
    [LINE],
    [{ ...BOX, st: { f: '#abc' }, lock: 1 }],
    [ELLIPSE],
    [{ ...TEXT, text: '' }],
    [DIMENSION],
    [BOX, LINE],
  ].map((shapes) => draw(...shapes) && selectionContent(editor));
  // The flags are set by hand to bring out the texts for a turned, resized and moved part
  // together.
  contents.push(propsItem(editor, { ...byRole('feeder'), w: 999, rot: 90, resized: true, moved: true }));
  // Values such as tags and sizes stand in `bdi` elements and may be Latin, so they go first. Then
  // the tags go, the tips are added, and colours and entities are removed. Two lowercase Latin
  // letters in a row after that mean an untranslated word.
  const outsideValues = markupOf(contents).replace(/<bdi.*?<\/bdi>/g, '');
  const words = [outsideValues.replace(/<[^>]*>/g, ' '), ...attributesOf(contents, 'title')].join(' ');
  expect(words.replace(/#\w+|&\w+;|Orvel/g, '').match(/[a-z]{2,}/g)).toBeNull();
});
