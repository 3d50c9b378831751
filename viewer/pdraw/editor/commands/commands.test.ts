/*
 * Drives the editing commands through an editor opened on a named panel and checks what they leave
 * behind: the stored moves, the elements resolved from them, the undo steps and the toasts. A
 * scene writes its shapes and symbols straight into the moves before the first command, so the
 * undo count starts at zero. Commands act on the current selection, so a test picks ids, runs a
 * command and then looks the elements up again. The clipboard belongs to the module and outlives a
 * test, so a test that pastes has to copy first.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { editorOn } from '../../../../devapp/testing/drawing-editor.ts';
import { centreOf } from '../../base/frames.ts';
import type { Shape } from '../../moves/document.ts';
import { apply, counts, undo } from '../editing.ts';
import { curView, itemById, select, shapeRes } from '../selection.ts';
import { alignmentMoves, alignSel } from './alignment.ts';
import { clipCount, copySel, duplicate, paste } from './clipboard.ts';
import { isBusbarLine } from './elements.ts';
import { setLockSel, toggleLock } from './locks.ts';
import { reorder } from './order.ts';
import { deleteSel, hideSel, showItem } from './removal.ts';
import { setStyle, setStyleOn } from './style.ts';
import { addSymbol, rememberAddPoint } from './symbols.ts';
import { mirrorSel, nudge, resetItem, rotateSel, swap } from './transform.ts';

const box = (id: string, x = 0, y = 0): Shape => ({ id, t: 'rect', x, y, w: 20, h: 10 });
const line: Shape = { id: 's1', t: 'line', x1: 0, y1: 0, x2: 30, y2: 10 };
const text: Shape = { id: 's2', t: 'text', x: 5, y: 5, text: 'Note' };
/**
 * With a key, end a holds to the top-left corner of that part, and its own x and y of 0 give way
 * to the part's position. End b is a free point.
 */
const dimensionTo = (k?: string): Shape => ({
  id: 's3',
  t: 'dim',
  a: { k, ax: 0, ay: 0, x: 0, y: 0 },
  b: { x: 7, y: 9 },
  dt: 'h',
  off: 20,
});
const lockedNote = ['1 locked parts were not moved', 'info'];

/** An editor with these shapes, and three added symbols of 40 × 20 that stand in a row, 100 mm apart. */
function scene(shapes: Shape[] = [], panel = 'SMDB-1') {
  const opened = editorOn(panel);
  const { editor, S } = opened;
  const symbols = [1, 2, 3].map((n) => `add:inside:${n}`);
  const plain = { sym: 'CT', y: 0, w: 40, h: 20, rot: 0, mx: 0, my: 0, layer: 'dev', role: 'added' } as const;
  S.moves.added.inside = symbols.map((pid, i) => ({ pid, x: 100 * i, attrs: {}, ...plain }));
  // The shape constants are shared by several tests, and commands such as the style ones write
  // into the stored records. Without the clone one test would change the input of the next.
  S.moves.shapes.inside = structuredClone(shapes);
  // The moves were written directly, not through a command, so they have to be applied before the
  // view shows the new elements.
  apply(editor);
  const withRole = (wanted: string) => curView(editor)!.items.find(({ role }) => role === wanted)!;
  return {
    ...opened,
    symbols,
    withRole,
    pick: (...ids: string[]) => select(editor, ids),
    // Looked up at each call, so it gives the element as the last command left it.
    item: (pid: string) => itemById(editor, pid)!,
    shapes: () => S.moves.shapes.inside!,
    steps: () => counts(editor).undo,
  };
}

// Runs after a failed test too, so a fake clock cannot leak into the tests that follow.
afterEach(() => void vi.useRealTimers());

describe('turning and mirroring', () => {
  test('a part turns about its centre, and four turns leave no edit', () => {
    const { editor, S, withRole, pick, item, steps } = scene();
    const was = withRole('incomer');
    pick(was.pid);
    rotateSel(editor, 90);
    expect(item(was.pid)).toMatchObject({ rot: 90, w: was.h, h: was.w });
    expect(centreOf(item(was.pid))).toEqual(centreOf(was).map((value) => expect.closeTo(value)));
    for (let turn = 1; turn < 4; turn++) rotateSel(editor, 90);
    // The fourth turn brings the angle back to 0, which removes the stored entry for the part. The
    // undo steps of all four turns remain.
    expect([S.moves.items, steps()]).toEqual([{}, 4]);
  });

  test('several turn a quarter about the middle of those that are free', () => {
    const { editor, symbols, pick, item, toasts } = scene();
    pick(symbols[2]);
    setLockSel(editor, true);
    pick(...symbols);
    rotateSel(editor, -5);
    // The free pair spans 0 to 140 by 0 to 20, so its middle is (70, 10). The first centre (20,
    // 10) lies 50 to the left and goes to (70, 60); with the sides swapped to 20 × 40 its corner
    // is (60, 40). The angle of -5 gives only the direction, hence 270. The locked third neither
    // moves nor shifts the middle.
    expect(symbols.map(item)).toMatchObject([
      { x: 60, y: 40, w: 20, h: 40, rot: 270 },
      { x: 60, y: -60, rot: 270 },
      { x: 200, y: 0, rot: 0 },
    ]);
    expect(toasts).toEqual([lockedNote]);
  });

  test('each element is mirrored where it stands; what looks the same afterwards is no step', () => {
    const { editor, symbols, pick, item, shapes, steps } = scene([
      line,
      text,
      box('s4'),
      { ...box('s5'), rot: 30 },
    ]);
    pick('s2', 's4');
    mirrorSel(editor, 'x');
    // A text and an unturned rectangle come out of the mirroring unchanged, so no undo step is
    // recorded.
    expect(steps()).toBe(0);
    pick(...symbols, 's1', 's5');
    mirrorSel(editor, 'y');
    expect(symbols.map(item)).toMatchObject([0, 100, 200].map((x) => ({ x, mx: 0, my: 1 })));
    // The line swaps its y values about its own middle, and a turn of 30 becomes 330. The text and
    // s4 were not picked this time; the empty object matches whatever s4 holds.
    expect(shapes()).toMatchObject([{ x1: 0, y1: 10, x2: 30, y2: 0 }, text, {}, { rot: 330 }]);
  });
});

describe('arranging', () => {
  // The y ranges are the x ranges negated, so each vertical mode gives the opposite distances of a
  // horizontal one: t mirrors r, and b mirrors l.
  const boxes = [
    [10, 20],
    [50, 90],
    [25, 31],
  ].map(([x0, x1]) => ({ x0, x1, y0: -x1, y1: -x0 }));
  // The x centres are 15, 70 and 28, and the union runs from 10 to 90. Mode c therefore aims at
  // 50, which gives 35, -20 and 22. Mode h keeps the outer centres and puts the middle one at (15
  // + 70) / 2 = 42.5, a move of 14.5. The last row is a name that every plain object inherits,
  // which must count as an unknown mode.
  test.each([
    ['l', 0, [0, -40, -15]],
    ['c', 0, [35, -20, 22]],
    ['r', 0, [70, 0, 59]],
    ['t', 1, [-70, 0, -59]],
    ['m', 1, [-35, 20, -22]],
    ['b', 1, [0, 40, 15]],
    ['h', 0, [0, 0, 14.5]],
    ['v', 1, [0, 0, -14.5]],
    ['constructor', 0, []],
  ])('alignment %s', (mode, axis, distances) => {
    expect(alignmentMoves(boxes, mode)).toEqual(distances.map((d) => (axis ? [0, d] : [d, 0])));
  });

  test('parts and shapes line up in one step, and fixed parts do not count', () => {
    const { editor, withRole, pick, item, shapes, steps } = scene([box('s1', 40)]);
    const { pid } = withRole('incomer');
    pick('in:plate', pid, 's1', 'add:inside:2');
    alignSel(editor, 'l');
    // The target is the left edge of s1, the leftmost of the three free elements. The plate is
    // picked but fixed, so its edge does not enter the union.
    expect([item(pid), item('add:inside:2'), shapes()[0]]).toMatchObject([{ x: 40 }, { x: 40 }, { x: 40 }]);
    expect(steps()).toBe(1);
  });

  test('two parts swap their centres and keep their sizes; anything else is refused with the reason', () => {
    const { editor, withRole, pick, item, toasts } = scene([line]);
    const [a, b] = [withRole('incomer'), withRole('feeder')];
    for (const others of [['s1'], ['in:plate'], [b.pid, 's1']]) {
      pick(a.pid, ...others);
      // Taking each toast off the list leaves it empty, so the check at the end of the test sees
      // the locked note alone.
      expect([swap(editor), toasts.pop()]).toEqual([false, ['Swap needs two parts of the drawing.', 'err']]);
    }
    pick(a.pid, b.pid);
    expect(swap(editor)).toBe(true);
    expect([a, b].map(({ pid }) => centreOf(item(pid)))).toEqual(
      [b, a].map((pl) => centreOf(pl).map((v) => expect.closeTo(v))),
    );
    expect(item(a.pid)).toMatchObject({ w: a.w, h: a.h, rot: a.rot });
    pick(a.pid);
    toggleLock(editor);
    pick(a.pid, b.pid);
    expect([swap(editor), toasts]).toEqual([false, [lockedNote]]);
  });

  test('a half locked selection is locked whole, and a move is reset only once it is unlocked', () => {
    const { editor, S, withRole, pick, item, shapes, toasts } = scene([line]);
    const { pid, skey } = withRole('incomer');
    pick('in:plate');
    // A fixed part has no lock to write, so the edit changes nothing and reports false.
    expect(setLockSel(editor, true)).toBe(false);
    pick(pid);
    nudge(editor, 3, 0);
    toggleLock(editor);
    expect([resetItem(editor), toasts]).toEqual([false, [lockedNote]]);
    pick(pid, 's1', 'add:inside:1', 'in:plate');
    // The incomer is locked already, but the line and the symbol are still free, so this call
    // locks all three. At the next call nothing is free, since the plate never counts, and
    // everything is unlocked.
    toggleLock(editor);
    expect([item(pid).lock, shapes()[0].lock, item('add:inside:1').lock]).toEqual([1, 1, 1]);
    toggleLock(editor);
    // Unlocking leaves the earlier nudge of 3 in place, and no trace of the lock in the stored
    // entry.
    expect(S.moves.items).toEqual({ [skey!]: { dx: 3 } });
    pick(pid);
    expect([resetItem(editor), resetItem(editor), S.moves.items]).toEqual([true, false, {}]);
  });

  test('shapes and symbols go to the front or the back in their own order', () => {
    const { editor, S, symbols, pick, shapes } = scene(['s1', 's2', 's3'].map((id) => box(id)));
    pick('s2', 's1');
    // The second call would produce the order that is already there, so it is no step and returns
    // false.
    expect([reorder(editor, true), reorder(editor, true)]).toEqual([true, false]);
    // s2 was picked before s1, yet they keep their order in the document, not that of the
    // selection.
    expect(shapes().map(({ id }) => id)).toEqual(['s3', 's1', 's2']);
    pick(symbols[2]);
    reorder(editor, false);
    expect(S.moves.added.inside!.map(({ x }) => x)).toEqual([200, 0, 100]);
  });
});

describe('removing', () => {
  test('Delete takes what the user added, also locked, and hides a bar; other parts stay, with the reason', () => {
    const { editor, S, withRole, pick, shapes, toasts, steps } = scene([{ ...line, lock: 1 }], 'MDB-2');
    const [bar, breaker] = [curView(editor)!.items.find(isBusbarLine)!, withRole('feeder')];
    pick(breaker.pid);
    expect(deleteSel(editor)).toBe(false);
    pick('s1', 'add:inside:2', bar.pid, breaker.pid);
    expect(deleteSel(editor)).toBe(true);
    expect([shapes(), S.moves.added.inside!.length, S.moves.removed]).toEqual([[], 2, [bar.skey]]);
    expect([S.sel, steps()]).toEqual([[breaker.pid], 1]);
    // One toast comes from the refused delete of the breaker alone, the other from the mixed one,
    // which still removed the rest.
    expect(toasts).toEqual(Array(2).fill(['Generated items cannot be deleted — hide them instead.', 'err']));
    showItem(editor, bar.skey!);
    expect(itemById(editor, bar.pid)).toEqual(bar);
  });

  test('Hide leaves the enclosure, shapes and added symbols', () => {
    const { editor, S, pick, item, toasts } = scene([line]);
    const { skey } = item('in:plate');
    pick('in:encl', 'in:plate', 's1', 'add:inside:1');
    hideSel(editor);
    // A fixed plate can be hidden. Shapes and added symbols are passed over without a toast, and
    // whatever was not hidden stays selected.
    expect([S.moves.removed, S.sel]).toEqual([[skey], ['in:encl', 's1', 'add:inside:1']]);
    expect(toasts).toEqual([['The enclosure cannot be hidden.', 'err']]);
  });
});

describe('the clipboard', () => {
  test('pastes cascade, but one at a point leaves the clipboard alone; copies are new, unlocked and stamped', () => {
    const { editor, S, pick, shapes, toasts } = scene([{ ...box('s1', 50, 60), lock: 1 }]);
    // A shape in the other view already holds s7, so the copies must start at s8: numbering looks
    // at both views.
    S.moves.shapes.front = [box('s7')];
    S.data = { ...S.data, me: { eid: 12 } };
    pick('add:inside:2', 's1');
    copySel(editor);
    expect(toasts).toEqual([['Copied 2 shape(s).', 'ok']]);
    // The copied pair starts at x 50, from the rectangle, and y 0, from the symbol. Landing that
    // corner on (500, 500) moves both by 450 and 500, so the rectangle goes from (50, 60) to (500,
    // 560).
    paste(editor, { x: 500, y: 500 });
    // Measured from the original at (50, 60), since a paste at a point does not update the
    // clipboard. The next one starts from this copy and lands at (70, 80).
    paste(editor);
    paste(editor);
    const stamp = { by: 12, at: expect.stringMatching(/^\d{4}-.*Z$/) };
    expect(shapes().slice(1)).toEqual(
      [box('s8', 500, 560), box('s9', 60, 70), box('s10', 70, 80)].map((copy) => ({ ...copy, ...stamp })),
    );
    expect(S.moves.added.inside!.slice(3)).toMatchObject([
      { x: 550, y: 500 },
      { x: 110, y: 10 },
      { x: 120, y: 20 },
    ]);
    expect(S.sel).toEqual(['s10', 'add:inside:6']);
  });

  test('a copied dimension holds to no part, and a copied bar is a symbol, also in another panel', () => {
    const { editor, pick } = scene([dimensionTo('add:inside:2')], 'MDB-2');
    const bar = curView(editor)!.items.find((pl) => isBusbarLine(pl) && pl.ph)!;
    pick('s3', bar.pid);
    copySel(editor);
    const other = editorOn('DB-GF');
    other.S.tab = 'front';
    paste(other.editor);
    const [[copy], [symbol]] = [other.S.moves.shapes.front!, other.S.moves.added.front!];
    // End a was resolved to the corner of the second symbol, (100, 0), and stored as a free point.
    // The paste then adds 10 to both ends.
    expect(copy).toEqual(expect.objectContaining({ a: { x: 110, y: 10 }, b: { x: 17, y: 19 }, off: 20 }));
    const { sym, w, h, ph } = bar;
    expect(symbol).toMatchObject({
      pid: 'add:front:1',
      role: 'added',
      sym,
      w,
      h,
      ph,
      x: expect.closeTo(bar.x + 10),
    });
  });

  test('Duplicate of a breaker does not paste what was copied before', () => {
    const { editor, withRole, pick, steps } = scene([line]);
    pick('s1');
    copySel(editor);
    pick(withRole('feeder').pid);
    // The breaker cannot be copied, so duplicate stops before pasting, and the line copied earlier
    // stays on the clipboard.
    expect([duplicate(editor), steps(), clipCount()]).toEqual([false, 0, 1]);
  });

  test('a view takes 2,000 shapes, and a read-only one none', () => {
    const { editor, S, pick, shapes, toasts } = scene(
      Array.from({ length: 1999 }, (_, i) => box(`s${i + 1}`)),
    );
    pick('s1', 's2');
    // Two more would make 2,001, so neither is added. One more reaches the limit exactly and is
    // accepted.
    expect([duplicate(editor), toasts.pop()]).toEqual([
      false,
      ['Too many shapes in this view (2,000 at most).', 'err'],
    ]);
    pick('s1');
    expect([duplicate(editor), shapes().length]).toEqual([true, 2000]);
    S.tab = 'sld';
    expect(paste(editor)).toBe(false);
  });

  test.each([
    ['added', (editor) => addSymbol(editor, 'CT')],
    ['pasted', (editor) => paste(editor)],
  ] as [string, typeof paste][])(
    "a symbol that is %s does not take over a deleted one's dimension",
    (_, create) => {
      const { editor, S, pick } = scene([dimensionTo('add:inside:3')]);
      pick('add:inside:3');
      copySel(editor);
      deleteSel(editor);
      create(editor);
      // Number 3 is free again but still named by the dimension. Reusing it would tie the
      // dimension to the new symbol; instead it keeps its last point, (200, 0).
      expect(S.sel).toEqual(['add:inside:4']);
      expect(shapeRes(editor, 's3')).toMatchObject({ _det: true, _p1: [200, 0] });
    },
  );
});

test('a symbol lands on the point that was pressed for it, once, on that tab, within two minutes', () => {
  vi.useFakeTimers();
  const { editor, S, item } = scene();
  // Remembers a point on the inside tab, lets the time pass, changes the tab if asked, and returns
  // the centre of the symbol that was added.
  const landing = (seconds: number, tab = 'inside') => {
    S.tab = 'inside';
    rememberAddPoint(editor, { x: 70, y: 80 });
    vi.advanceTimersByTime(seconds * 1000);
    S.tab = tab;
    addSymbol(editor, 'ct');
    return centreOf(item(S.sel[0])).map(Math.round);
  };
  // The limit is exclusive: at exactly 120 seconds the point has lapsed and the symbol goes to the
  // middle of the view, while at 119 it still counts.
  expect([landing(120), landing(1, 'front'), landing(119)]).toEqual([
    [400, 600],
    [400, 600],
    [70, 80],
  ]);
  // The previous call used up the remembered point, so this symbol lands in the middle.
  addSymbol(editor, 'CT');
  expect(centreOf(item(S.sel[0])).map(Math.round)).toEqual([400, 600]);
  expect(addSymbol(editor, 'NO_SUCH')).toBe(false);
});

describe('style', () => {
  // Numbers are held within the limits of their field, and text that is no number gives the
  // default. An invalid colour is refused outright, so the last row shows the colour that was set
  // before.
  test.each([
    ['lw', 10, 5],
    ['lw', 'thick', 0.35],
    ['fo', '150', 100],
    ['fo', 33.6, 34],
    ['ts', 0.1, 0.5],
    ['c', ' #ABC ', '#abc'],
    ['c', '#GGG', '#d32f2f'],
  ] as const)('%s given as %j is %j', (field, value, kept) => {
    const { editor } = scene();
    setStyle(editor, field, value);
    expect(editor.x.style[field]).toBe(kept);
  });

  test('the tool strip gives each kind of shape its own fields; the Properties give all to all', () => {
    const { editor, pick, shapes } = scene([line, text, dimensionTo()]);
    pick('s1', 's2', 's3');
    setStyle(editor, 'ts', 5);
    setStyle(editor, 'f', '#123');
    setStyle(editor, 'fc', '#456');
    const styles = () => shapes().map((shape) => [shape.st, 'ts' in shape]);
    // Only the text and the dimension take a text size, and only the line and the text take a
    // fill. The strip writes fc to no shape, though it is remembered for new ones.
    expect(styles()).toEqual([
      [{ f: '#123' }, false],
      [{ f: '#123' }, true],
      [undefined, true],
    ]);
    setStyleOn(editor, null, 'f', '');
    // An empty width means leave as it is, so nothing is written, whereas the empty fill above
    // removes the stored one.
    setStyleOn(editor, null, 'lw', '');
    setStyleOn(editor, null, 'dash', 'dotted');
    expect(shapes().map(({ st }) => st)).toEqual(Array(3).fill({ dash: 'dotted' }));
    // Passing null restyles the selection without touching the style for new shapes, so dash is
    // still solid here.
    expect(editor.x.style).toMatchObject({ f: '#123', fc: '#456', dash: 'solid' });
    undo(editor);
    expect(shapes()[2].st).toBeUndefined();
  });
});
