/*
 * Drives the gesture handlers with simulated pointers on a real editor and checks the document,
 * the selection, the undo count, the tip and the toasts that result. A helper sets up the stage
 * and returns functions that press, move and release in model millimetres, handing each event to
 * the select tool, the running drag or the drawing tool as the editor's state asks. The tests
 * build on one another's vocabulary but not on one another's state, since each opens its own
 * editor. Most expected numbers follow from shapes placed around (-500, -500), clear of the
 * panel's own parts.
 */
import { describe, expect, test } from 'vitest';
import { editorOn } from '../../../../devapp/testing/drawing-editor.ts';
import { anchorPoint, centreOf, rotPt } from '../../base/frames.ts';
import type { Point } from '../../base/primitive.ts';
import type { ResolvedDimension, Shape } from '../../moves/document.ts';
import { portsOf } from '../../primitives/flatten.ts';
import { setLockSel } from '../commands/locks.ts';
import { counts, documentText, dragCancel, edit, refresh, undo } from '../editing.ts';
import type { SnapPreferences } from '../preferences.ts';
import { curView, itemById, select, shapeRes } from '../selection.ts';
import { handleAt, handlesOf } from '../stage/handles.ts';
import { snapAt } from '../stage/snapping.ts';
import type { Tool } from '../state.ts';
import { setTool } from '../tools.ts';
import type { Pointer } from './drag.ts';
import { toolCancel, toolDown, toolMove, toolUp } from './drawing-tools.ts';
import { dragStep, dragUp, selectDown } from './select-tool.ts';

type Keys = Partial<Pointer>;

/** An editor whose stage shows the model at `k` pixels to a millimetre, and a pointer that is given model points. */
function onStage(snap: SnapPreferences['snap'] = 'off', k = 1, panel = 'SMDB-1') {
  const opened = editorOn(panel);
  const { editor } = opened;
  const { x } = editor;
  // With no page shift and the camera at the origin, a stage pixel is a model millimetre times
  // `k`. At the default `k` of 1 the two are equal, so distances in the tests can be read as
  // either.
  x.page = { w: 1000, h: 1000, lwScale: 1, tx: 0, ty: 0 };
  x.cams.inside = { x: 0, y: 0, k };
  x.prefs.snap = snap;
  const q = ([px, py]: Point): Point => [px * k, py * k];
  // The pointer id is the same throughout, because `toolUp` ignores a pointer other than the one
  // that pressed. A case may override the type or add modifier keys.
  const pointer = (keys?: Keys) => ({ pointerId: 1, pointerType: 'mouse', ...keys });
  const down = (p: Point, keys?: Keys, onGrip = false) =>
    x.tool === 'select'
      ? selectDown(editor, pointer(keys), q(p), onGrip)
      : toolDown(editor, pointer(keys), q(p));
  const move = (p: Point, keys?: Keys) =>
    x.drag ? dragStep(editor, x.drag, pointer(keys), q(p)) : toolMove(editor, pointer(keys), q(p));
  // `dragUp` takes no point, so a drag ends where its last move put it. A drawing tool does read
  // the point of the release.
  const up = (p: Point, keys?: Keys) =>
    x.drag ? dragUp(editor, x.drag) : toolUp(editor, pointer(keys), q(p));
  // Handles are placed in stage pixels. Dividing by `k` gives a model point, which `down`
  // multiplies again, so the press lands exactly on the handle.
  const handle = (name: string) =>
    handlesOf(editor)
      .find((each) => each.name === name)!
      .q.map((v) => v / k) as Point;
  return {
    ...opened,
    x,
    down,
    move,
    up,
    handle,
    parts: curView(editor)!.items.filter(({ pk, movable }) => pk && movable),
    // Read afresh at each call: every step of a drag replaces `S.moves` with a newly parsed
    // document, so an array kept from before would show old shapes.
    shapes: () => editor.S.moves.shapes.inside!,
    click(p: Point, keys?: Keys) {
      down(p, keys);
      up(p, keys);
    },
    drag(from: Point, to: Point, keys?: Keys) {
      // Shift on a press with the select tool toggles what lies under it, so it is held back until
      // the move, where it constrains the drag instead. Drawing tools get it from the start.
      down(from, x.tool === 'select' ? { ...keys, shiftKey: false } : keys);
      move(to, keys);
      up(to, keys);
    },
    dragHandle(name: string, to: Point, keys?: Keys) {
      down(handle(name), {}, true);
      move(to, keys);
      up(to);
    },
    add(shape: Shape) {
      // Adding is an undo step of its own, which tests that count steps must include. The new
      // shape ends up selected, so its handles can be used at once.
      edit(editor, 'shape-add', ({ shapes }) => shapes.inside!.push(shape));
      select(editor, [shape.id]);
    },
  };
}

const plus = ([x, y]: Point, dx: number, dy: number): Point => [x + dx, y + dy];
/**
 * With one digit, `closeTo` accepts a difference below 0.05, enough to absorb the rounding of
 * turned and moved coordinates. It maps a list of any length, not just a point.
 */
const near = (point: Point) => point.map((value) => expect.closeTo(value, 1));

/** Far from everything that the panel draws. */
const OUT: Point = [-500, -500];

describe('selecting and moving', () => {
  test('a click, a trembling tap and a drag back to its start record nothing', () => {
    const { editor, S, parts, down, move, up, click } = onStage('both');
    const at = centreOf(parts[0]);
    click(at);
    down(at);
    // The finger strays by about 2.8 pixels, less than `CLICK_SLOP`, so the tap must not become a
    // move.
    move(plus(at, 2, 2), { pointerType: 'touch' });
    up(at);
    down(at);
    // This drag really leaves the click range and then returns. The document is then equal to the
    // one at the press, so neither an undo step nor the dirty flag may remain.
    for (const to of [plus(at, 40, 40), at]) move(to);
    up(at);
    expect([S.sel, counts(editor).undo, S.dirty]).toEqual([[parts[0].pid], 0, false]);
    click(at, { shiftKey: true });
    expect(S.sel).toEqual([]);
  });

  test('any member drags the selection as one step, and locked ones stay', () => {
    const { editor, x, parts, toasts, changes, down, move, up } = onStage();
    const three = parts.slice(0, 3);
    select(editor, [three[2].pid]);
    // Locking is the first of the two undo steps counted below; the whole drag is the second.
    setLockSel(editor, true);
    select(
      editor,
      three.map(({ pid }) => pid),
    );
    const at = centreOf(three[1]);
    down(at);
    // The second move is 30 from the press, not from the first move. If steps added up, the parts
    // would end at 35. The tip counts y upward, so -12.5 reads as 12.5.
    for (const to of [plus(at, 5, 5), plus(at, 30, -12.5)]) move(to);
    expect(x.tipTxt).toBe('Δx 30 · Δy 12.5 mm');
    up(at);
    expect(three.map((pl) => itemById(editor, pl.pid)!.x - pl.x)).toEqual(near([30, 30, 0] as never));
    expect([counts(editor).undo, changes.at(-1), x.tipTxt]).toEqual([2, 'move', '']);
    expect(toasts).toEqual([['1 locked parts were not moved', 'info']]);
  });

  test.each([
    ['a corner meets an object', {}, [100, 20], [-400, -480]],
    ['Shift keeps the other axis', { shiftKey: true }, [97, 6], [-405, -501]],
    ['far from objects the top-left meets the grid', {}, [43, 1], [-460, -500]],
    ['Alt snaps to nothing', { altKey: true }, [100, 20], [-401, -481]],
  ] as const)('moving with snapping: %s', (_name, keys, [dx, dy], corner) => {
    const { add, drag, shapes } = onStage('both');
    add({ id: 's1', t: 'line', x1: -400, y1: -480, x2: -400, y2: -900 });
    add({ id: 's2', t: 'rect', x: -501, y: -501, w: 200, h: 200 });
    // The press is on the left edge of the box, whose top-left corner starts at (-501, -501). A
    // shift of (100, 20) brings that corner to (-401, -481), within reach of the line's end at
    // (-400, -480). With Shift, 97 gives -404, which the grid makes -405, while y stays at -501
    // although that is off the grid.
    drag([-501, -400], [-501 + dx, -400 + dy], keys);
    expect(shapes()[1]).toMatchObject({ x: corner[0], y: corner[1] });
  });

  test('a part does not snap to its own label, nor to a dimension that holds to it', () => {
    const { editor, x, add, down, move } = onStage('objects', 1, 'DB-GF');
    const label = curView(editor)!.items.find(({ follow }) => follow && itemById(editor, follow)?.movable)!;
    const part = itemById(editor, label.follow!)!;
    // The first end is anchored to the part's own top-left corner, so this dimension moves along
    // with the part and would always offer a point to snap to.
    add({
      id: 's1',
      t: 'dim',
      a: { k: part.skey, ax: 0, ay: 0, x: 0, y: 0 },
      b: { x: -90, y: -90 },
      dt: 'h',
      off: -900,
    });
    select(editor, [part.pid]);
    down(centreOf(part), {}, true);
    const snappedTo = new Set<string>();
    // Tries 21 by 41 offsets around the start, each measured from the press, and collects whatever
    // the mark names.
    for (let dx = -20; dx <= 20; dx += 2) {
      for (let dy = -40; dy <= 40; dy += 2) {
        move(plus(centreOf(part), dx, dy));
        if (x.mark && 'id' in x.mark) snappedTo.add(x.mark.id);
      }
    }
    // Guards the next check, which would also pass if nothing had snapped at all.
    expect(snappedTo.size).toBeGreaterThan(0);
    expect([part.pid, label.pid, 's1'].filter((id) => snappedTo.has(id))).toEqual([]);
  });

  test('a band takes what lies wholly inside, in either direction, and Shift adds', () => {
    const { S, add, drag, down, move, up } = onStage();
    for (const [i, y] of [-450, -350].entries()) add({ id: `s${i}`, t: 'rect', x: -450, y, w: 50, h: 50 });
    // Dragged up and to the left, the band covers y from -500 to -320. It holds s0, which ends at
    // -400, but cuts through s1, which reaches down to -300.
    drag([-300, -320], OUT);
    expect(S.sel).toEqual(['s0']);
    // Pressed directly, since `drag` would take Shift off the press, and here the press must carry
    // it to keep s0 selected.
    down([-480, -370], { shiftKey: true });
    move([-300, -200]);
    up([-300, -200]);
    expect(S.sel).toEqual(['s0', 's1']);
  });

  test('a drag is cancelled by a command, and kept as a step when the window lays the panel out again', () => {
    const { editor, x, parts, down, move } = onStage();
    const [loaded, at] = [documentText(editor), centreOf(parts[0])];
    // `refresh` has to come last: it keeps the moved document, while the other two restore the
    // loaded one for the next round. `undo` finds no finished step here and only ends the drag.
    for (const [interrupt, steps] of [
      [dragCancel, 0],
      [undo, 0],
      [refresh, 1],
    ] as const) {
      down(at);
      move(plus(at, 50, 0));
      expect(documentText(editor)).not.toBe(loaded);
      interrupt(editor);
      expect([x.drag, counts(editor).undo, documentText(editor) === loaded]).toEqual([null, steps, !steps]);
    }
  });
});

describe('handles', () => {
  // Without Shift or Alt, 50° settles on 45°; with either key the angle is kept, and a negative
  // one is brought into the range from 0 to 360. Width and height are exchanged at 45° and 91°,
  // but not at 44°.
  test.each([
    [44, { shiftKey: true }, 44, false],
    [91, { shiftKey: true }, 91, true],
    [50, {}, 45, true],
    [-7.25, { altKey: true }, 352.75, false],
  ])('turning a part by %d° with %o', (degrees, keys, rot, swapped) => {
    const { editor, parts, handle, dragHandle } = onStage();
    // A part with unequal sides is needed, or an exchange of width and height would go unseen.
    const part = parts.find((pl) => !pl.rot && pl.w !== pl.h)!;
    select(editor, [part.pid]);
    dragHandle('rot', rotPt(handle('rot'), centreOf(part), degrees), keys);
    const turned = itemById(editor, part.pid)!;
    expect([turned.rot, turned.w, counts(editor).undo]).toEqual([rot, swapped ? part.h : part.w, 1]);
    // Exchanging the sides also changes x and y, so the centre is what must stay put.
    expect(centreOf(turned)).toEqual(near(centreOf(part)));
  });

  // The pointer ends 160 right of and 70 below the fixed corner. With Shift the larger scale wins,
  // 1.6 over 1.4, giving 160 by 80. With Alt the centre (-450, -475) is fixed, so the half sides
  // are 110 and 45.
  test.each([
    ['se', {}, { x: -500, y: -500, w: 160, h: 70 }],
    ['se', { shiftKey: true }, { x: -500, y: -500, w: 160, h: 80 }],
    ['se', { altKey: true }, { x: -560, y: -520, w: 220, h: 90 }],
    ['e', {}, { x: -500, y: -500, w: 160, h: 50 }],
  ])('resizing a box by %s with %o', (name, keys, box) => {
    const { add, dragHandle, shapes } = onStage();
    add({ id: 's1', t: 'rect', x: -500, y: -500, w: 100, h: 50 });
    dragHandle(name, [-340, -430], keys);
    expect(shapes()[0]).toMatchObject(box);
  });

  // Offsets count from the top-left corner of the frame. At (50, 24) the middle of the right edge
  // is about 11 away and the corner 19, so `e` wins; at (50, 32) it is 16 against 13, so `se`
  // does.
  test.each([
    ['the middle, under all grips', 40, [20, 20], null],
    ['inside, beside a handle', 40, [32, 32], null],
    ['the inner half of a drawn handle', 40, [38, 38], 'se'],
    ['outside, where three grips overlap', 40, [50, 24], 'e'],
    ['the same, nearer to the corner', 40, [50, 32], 'se'],
    ['between the top and the rotation handle', 40, [20, -14], 'rot'],
    ['just beside a tiny frame', 10, [14, 14], null],
    ['outside the handles of that frame', 10, [20, 20], 'se'],
  ] as const)('a press on a grip: %s', (_name, side, [dx, dy], name) => {
    const { editor, add } = onStage();
    add({ id: 's1', t: 'rect', x: -500, y: -500, w: side, h: side });
    expect(handleAt(editor, plus(OUT, dx, dy), true)?.name ?? null).toBe(name);
  });

  test('the handles of a small element stand clear of it and of each other, and resize it without a jump', () => {
    const { add, handle, dragHandle, shapes } = onStage();
    add({ id: 's1', t: 'rect', x: -500, y: -500, w: 6, h: 34 });
    expect(['nw', 'n', 'se', 'rot'].map(handle)).toEqual([
      [-509, -506],
      [-497, -506],
      [-485, -460],
      [-497, -530],
    ]);
    // The handle starts 9 right of and 6 below the real corner. The box must grow by the pointer's
    // travel alone, from 6 by 34 to 46 by 44. At that size the handles sit on the corners again.
    dragHandle('se', plus(handle('se'), 40, 10));
    expect(shapes()[0]).toMatchObject({ x: -500, y: -500, w: 46, h: 44 });
    expect(handle('nw')).toEqual(OUT);
  });

  test('between a tiny element and its handles a drag moves it, and a tap picks its neighbour', () => {
    const { S, add, down, move, up, shapes } = onStage();
    // The point is 13 right of the box's left edge, exactly on the line added first, so the
    // selected box and its neighbour compete for the press.
    const [finger, beside] = [{ pointerType: 'touch' }, plus(OUT, 13, 10)];
    add({ id: 's1', t: 'line', x1: -487, y1: -500, x2: -487, y2: -400 });
    add({ id: 's2', t: 'rect', x: -500, y: -500, w: 4, h: 20 });
    down(beside, finger, true);
    move(plus(beside, 0, 30), finger);
    up(plus(beside, 0, 30), finger);
    expect(shapes()[1]).toMatchObject({ x: -500, y: -470, w: 4 });
    down(plus(beside, 0, 30), finger, true);
    up(plus(beside, 0, 30), finger);
    expect(S.sel).toEqual(['s1']);
  });

  test('a text beside the selected part is dragged, also where the part has a grip', () => {
    const { S, x, parts, add, down } = onStage();
    const { pid, x: left, y, w, h } = parts[0];
    const at: Point = [left + w + 15, y + h / 2];
    add({ id: 's1', t: 'text', x: at[0] - 5, y: at[1] + 3, text: 'Spare', ts: 8, st: {} } as Shape);
    // Adding the text selected it, so the selection is put back on the part. The press must then
    // take the text, unlike a line in the same position, which yields to the selected element.
    S.sel = [pid];
    down(at, { pointerType: 'touch' }, true);
    expect([S.sel, x.drag?.kind]).toEqual([['s1'], 'move']);
  });

  test('a handle taken by its grip does not jump to the finger, and a tap on a grip picks what shows there', () => {
    const { S, add, down, move, up, shapes } = onStage();
    add({ id: 's1', t: 'line', x1: -440, y1: -470, x2: -440, y2: -300 });
    add({ id: 's2', t: 'rect', x: -500, y: -500, w: 40, h: 40 });
    // The press is 15 off the corner both ways. Moving by (5, -10) changes 40 by 40 into 45 by 30;
    // a corner that jumped to the pointer would give 60 by 45.
    down([-445, -445], {}, true);
    move([-440, -455]);
    up([-440, -455]);
    expect(shapes()[1]).toMatchObject({ w: 45, h: 30 });
    down([-440, -465], {}, true);
    up([-440, -465]);
    expect(S.sel).toEqual(['s1']);
  });

  test('the ends of a line and of a dimension, and the dimension line', () => {
    const { editor, parts, add, dragHandle, shapes, x } = onStage('objects');
    add({ id: 's1', t: 'arrow', x1: -500, y1: -500, x2: -400, y2: -400 });
    dragHandle('p2', [-300, -490], { shiftKey: true });
    expect(shapes()[0]).toMatchObject({ x2: -300, y2: -500 });
    add({ id: 's2', t: 'dim', a: { x: -200, y: -200 }, b: { x: -100, y: -200 }, dt: 'h', off: -20 });
    // The offset is counted from the first end: -263 less -200 is -63.
    dragHandle('o', [-150, -263]);
    // Dropped a millimetre off the centre, the end snaps to it and is stored as a fraction of the
    // part, while the other end stays a plain point.
    dragHandle('b', plus(centreOf(parts[0]), 1, 1));
    expect(shapes()[1]).toMatchObject({
      off: -63,
      a: { x: -200, y: -200 },
      b: { k: parts[0].skey, ax: 0.5, ay: 0.5 },
    });
    select(editor, ['s1', 's2']);
    expect([handlesOf(editor), x.mark]).toEqual([[], null]);
  });
});

describe('snapping', () => {
  // Reach ends at exactly 8 pixels. At 8.01 the point (-509.01, -501) falls to the grid, or stays
  // as it is when only objects count. The anchor is null because a line's end is no part to hold
  // to.
  test.each([
    ['both', 8, {}, [-501, -501]],
    ['both', 8.01, {}, [-510, -500]],
    ['objects', 8.01, {}, [-509.01, -501]],
    ['grid', 1, {}, [-500, -500]],
    ['off', 1, {}, [-502, -501]],
    ['both', 1, { altKey: true }, [-502, -501]],
  ] as const)('with "%s", %d px from an end and %o', (mode, away, keys, p) => {
    const { editor, add } = onStage(mode);
    add({ id: 's1', t: 'line', x1: -501, y1: -501, x2: -400, y2: -400 });
    expect(snapAt(editor, keys, [-501 - away, -501])).toMatchObject({ p: near([...p]), anchor: null });
  });

  test('a turned part snaps by its turned ports, and a dimension that holds to one goes on with the part', () => {
    const { editor, S, parts, handle, dragHandle, drag, click } = onStage('both', 4);
    const upright = parts.find((pl) => !pl.rot)!;
    const ports = Object.values(portsOf(upright, S.lib.get(upright.sym)!));
    select(editor, [upright.pid]);
    dragHandle('rot', rotPt(handle('rot'), centreOf(upright), 50), { shiftKey: true });
    // The ports were read before the turn, so they are rotated by hand about the centre. This
    // checks the snapping against a separately computed position.
    const port = rotPt(ports[0], centreOf(upright), 50);
    setTool(editor, 'dim');
    // At 4 pixels to a millimetre the first click misses the port by 2 pixels each way, near
    // enough to snap. The other two set the free end and the place of the dimension line.
    for (const at of [plus(port, 0.5, 0.5), OUT, OUT]) click(at);
    const drawn = () => shapeRes(editor, 's1') as ResolvedDimension;
    expect([drawn()._p1, drawn().a.k, drawn().b]).toEqual([near(port), upright.skey, { x: -500, y: -500 }]);
    setTool(editor, 'select');
    const hold = anchorPoint(itemById(editor, upright.pid)!, 0.6, 0.7);
    drag(hold, plus(hold, 33, 0), { altKey: true });
    expect(drawn()._p1).toEqual(near(plus(port, 33, 0)));
  });
});

describe('drawing', () => {
  test.each([
    ['line', {}, { x1: -500, y1: -500, x2: -540, y2: -490 }],
    ['arrow', { shiftKey: true }, { x2: -540, y2: -500, head: 'end' }],
    ['rect', {}, { x: -540, y: -500, w: 40, h: 10, rx: 0 }],
    ['ellipse', { shiftKey: true }, { cx: -520, cy: -480, rx: 20, ry: 20 }],
  ] as [Tool, Keys, object][])('a %s with %o, by a drag and by two clicks', (tool, keys, geometry) => {
    const { editor, S, x, drag, click, shapes } = onStage();
    const to = plus(OUT, -40, 10);
    setTool(editor, tool);
    drag(OUT, to, keys);
    // Finishing a shape returns to the select tool, so the drawing tool has to be chosen again.
    setTool(editor, tool);
    // The first click ends within `CLICK_SLOP` of its press, so the draft waits, and the second
    // press commits it. Shift makes the 40 by 10 ellipse 40 by 40, hence the centre (-520, -480).
    for (const at of [OUT, to]) click(at, keys);
    const expected = { t: tool, ...geometry, layer: 'user', st: { c: '#d32f2f' }, at: expect.any(String) };
    expect(shapes()).toMatchObject([expected, expected]);
    expect([S.sel, x.tool, counts(editor).undo]).toEqual([['s2'], 'select', 2]);
  });

  test('a line of 0.4 mm is dropped, and a full view takes no text', () => {
    const { editor, x, drag, click, shapes, toasts } = onStage('off', 20);
    setTool(editor, 'line');
    // At 20 pixels to a millimetre this is 8 pixels, too far for a click, so the release does
    // commit the draft; only `SMALLEST_SHAPE` then rejects it.
    drag(OUT, plus(OUT, 0.4, 0));
    expect([shapes(), x.draft]).toEqual([[], null]);
    // Fills the view to 1,999 shapes without going through `edit`. The first text is the last that
    // fits, and the second is refused, which leaves the text tool active.
    for (let n = 1; n < 2000; n++) shapes().push({ id: `s${n}`, t: 'line', x1: 0, y1: 0, x2: 1, y2: 1 });
    for (let text = 0; text < 2; text++) {
      setTool(editor, 'text');
      click(OUT);
    }
    expect(shapes().at(-1)).toMatchObject({ id: 's2000', t: 'text', text: 'Text', x: -500, ts: 3.5 });
    expect([x.tool, toasts]).toEqual(['text', [['Too many shapes in this view (2,000 at most).', 'err']]]);
  });

  test.each([
    [[50, -20], {}, 'h', -20, '100 mm'],
    [[130, 0], {}, 'v', 130, '0 mm'],
    [[50, -20], { shiftKey: true }, 'v', 50, '0 mm'],
  ] as const)('a dimension whose line is put at %o with %o', ([dx, dy], keys, dt, off, tip) => {
    const { editor, x, click, move, shapes } = onStage();
    setTool(editor, 'dim');
    // The second click, 0.3 mm from the first, is not taken as an end, so the third one sets it.
    for (const along of [0, 0.3, 100]) click(plus(OUT, along, 0));
    move(plus(OUT, dx, dy), keys);
    expect(x.tipTxt).toBe(tip);
    // The mouse clicks far from where it last moved, yet the line must stay where that move showed
    // it.
    click([0, 0]);
    expect(shapes()).toMatchObject([{ a: { x: -500 }, b: { x: -400 }, dt, off }]);
    expect([x.tool, x.dim]).toEqual(['dim', null]);
  });

  test.each([
    ['above the middle', [100, 0], [50, -20], 'h', -20],
    ['above one end', [100, 3], [95, -20], 'h', -20],
    ['beside one above the other', [0, 80], [30, 0], 'v', 30],
    ['beside a slope', [100, 60], [130, 30], 'v', 130],
    ['below a slope', [100, 60], [50, 90], 'h', 90],
  ] as const)('a dimension by three taps of a finger, the last %s', (_name, second, third, dt, off) => {
    const { editor, click, shapes } = onStage();
    setTool(editor, 'dim');
    // A finger sends no moves between taps, so the last tap itself places the line. The offset is
    // its distance from the first point, down for `h` and across for `v`.
    for (const [dx, dy] of [[0, 0], second, third]) click(plus(OUT, dx, dy), { pointerType: 'touch' });
    expect(shapes()).toMatchObject([{ b: { x: -500 + second[0], y: -500 + second[1] }, dt, off }]);
  });

  test.each([
    ['rect', 0],
    ['rect', 1],
    ['text', 0],
    ['dim', 1],
    ['dim', 2],
    ['measure', 1],
  ] as const)('the first finger of a pinch does nothing with the %s tool after %d taps', (tool, taps) => {
    const { editor, x, click, down, up, shapes } = onStage();
    const finger = { pointerType: 'touch' };
    setTool(editor, tool);
    for (let tap = 0; tap < taps; tap++) click(plus(OUT, 50 * tap, 0), finger);
    // Copied, because the tools change these objects in place and a reference would compare equal
    // to itself.
    const before = structuredClone([x.draft, x.dim, x.measure]);
    down([-300, -300], finger);
    // A press that began something is put back from the copy in `x.press`; one that would add a
    // shape was deferred and has done nothing yet. With the press cleared, the release that
    // follows is ignored.
    toolCancel(editor);
    up([-200, -200], finger);
    expect([shapes(), x.draft, x.dim, x.measure]).toEqual([[], ...before]);
  });

  test('a measurement counts y upward, and goes with the tool', () => {
    const { editor, x, click } = onStage();
    setTool(editor, 'measure');
    // The second point has the smaller y, which is higher on the stage, so the tip tells +10 and
    // 90°.
    for (const at of [OUT, plus(OUT, 0, -10)]) click(at);
    expect([x.tipTxt, x.measure?.done, counts(editor).undo]).toEqual(['dx 0 · dy 10 · 10 mm · 90°', true, 0]);
    setTool(editor, 'line');
    expect(x.measure).toBeNull();
  });
});
