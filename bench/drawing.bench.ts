// The drawing editor on a board of 500 parts, zoomed out as it opens: a frame of a drag, one edit and a frame of a
// pinch, each beside the plain way (plain-editor.ts) in the same window. The figures are the main thread's.
import type { Page } from 'playwright-core';
import { watchOpening } from '../devapp/testing/drawing-global.ts';
import type { MountedEditor } from '../viewer/pdraw/editor/mount.ts';
import { at60Hz, metricsOf } from './fingers.ts';
import type { Measurement } from './measure.ts';
import { type Engine, usePlainEditor } from './plain-editor.ts';

const PATH = '/viewer/pdraw/index.html?room=bench-drawing&guides=off&panel=MDB-500';

const MOVES = 90;
const LEAST_FRAMES = 6;
const EDITS = 5;

type Place = { x: number; y: number };
type Counter = 'TaskDuration' | 'ScriptDuration';

declare global {
  /** The frames so far that answered a finger's move. */
  var movedFrames: number;
}

function countFrames(): void {
  let pending = 0;
  window.movedFrames = 0;
  const count = () => {
    pending = 0;
    movedFrames++;
  };
  window.addEventListener('pointermove', () => (pending ||= requestAnimationFrame(count)), { capture: true });
}

/** Opens the Inside tab, and answers the breaker nearest to the middle of the stage. */
async function openBoard(page: Page): Promise<Place & { pid: string }> {
  await page.addInitScript(watchOpening, {});
  await page.reload();
  await page.locator('[data-pdtab="inside"]').tap({ timeout: 120_000 });
  await page.waitForFunction(() => drawing.tab === 'inside' && !drawing.busy);
  await page.evaluate(countFrames);
  await page.waitForTimeout(1000);
  return page.evaluate(() => {
    const editor = drawing.ed as MountedEditor;
    const { left, top, width, height } = document.querySelector('.pde-stage')!.getBoundingClientRect();
    const parts = drawing.view!.views.inside.items.filter((pl) => pl.pk && pl.movable);
    if (parts.length < 400) throw new Error(`Only ${parts.length} parts are drawn`);
    const places = parts.map(({ pid, x, y, w, h }) => ({ pid, q: editor.m2s([x + w / 2, y + h / 2]) }));
    const offCentre = ([x, y]: number[]) => Math.hypot(x - width / 2, y - height / 2);
    const [{ pid, q }] = places.sort((a, b) => offCentre(a.q) - offCentre(b.q));
    return { pid, x: left + q[0], y: top + q[1] };
  });
}

/** Milliseconds for each frame that shows a move of the fingers; a side that drops frames gains nothing. */
async function frameCost(
  page: Page,
  fingersAt: (step: number) => Place[],
  counter: Counter,
): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  let step = 0;
  const touch = (type: 'touchStart' | 'touchMove') =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: fingersAt(step++).map((place, id) => ({ id, ...place })),
    });
  const frames = () => page.evaluate(() => movedFrames);
  // The first moves follow the press at once, or it would be a long one. They lift the part and warm the code up.
  await Promise.all([touch('touchStart'), at60Hz(MOVES, () => touch('touchMove'))]);
  const [first, before] = [await frames(), await metricsOf(devtools)];
  while ((await frames()) - first < LEAST_FRAMES) await at60Hz(MOVES, () => touch('touchMove'));
  const [last, after] = [await frames(), await metricsOf(devtools)];
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  return (1000 * (after[counter] - before[counter])) / (last - first);
}

/** Measures our editor, which must change what `shown` reads, and then the plain one. */
async function bothSides(page: Page, pid: string, shown: () => unknown, measure: () => Promise<number>) {
  const atFirst = await page.evaluate(shown);
  const ours = await measure();
  if ((await page.evaluate(shown)) === atFirst) throw new Error('The editor did not follow');
  await page.evaluate(() => (drawing.ed as MountedEditor).fit());
  await page.evaluate(usePlainEditor, pid);
  await page.waitForTimeout(500);
  return { ours, other: await measure() };
}

const documentText = () => JSON.stringify(drawing.moves);

function dragging(name: string, counter: Counter): Measurement {
  return {
    name,
    unit: 'ms',
    path: PATH,
    async run(page) {
      const { pid, x, y } = await openBoard(page);
      const circling = (step: number) => [{ x: x + 80 * Math.sin(step / 9), y: y + 30 * Math.sin(step / 5) }];
      return bothSides(page, pid, documentText, () => frameCost(page, circling, counter));
    },
  };
}

export const drag = dragging('drawing-drag', 'TaskDuration');
export const dragScript = dragging('drawing-drag-script', 'ScriptDuration');

export const pinch: Measurement = {
  name: 'drawing-pinch',
  unit: 'ms',
  path: PATH,
  async run(page) {
    const { pid, x, y } = await openBoard(page);
    const spreading = (step: number) =>
      [-1, 1].map((side) => ({ x: x + side * (70 - 35 * Math.cos(step / 6)), y: y + 10 * side }));
    const zoom = () => (drawing.ed as MountedEditor).cam()!.k;
    return bothSides(page, pid, zoom, () => frameCost(page, spreading, 'TaskDuration'));
  },
};

/** Milliseconds from an edit until its frame is painted. */
async function editCost(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  const edit = (dx: number) =>
    page.evaluate(async (by) => {
      nudge(by);
      await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
    }, dx);
  for (const dx of [10, 20]) await edit(dx);
  const before = await metricsOf(devtools);
  for (let i = 1; i <= EDITS; i++) await edit(20 + 10 * i);
  return (1000 * ((await metricsOf(devtools)).TaskDuration - before.TaskDuration)) / EDITS;
}

export const oneEdit: Measurement = {
  name: 'drawing-edit',
  unit: 'ms',
  path: PATH,
  async run(page) {
    const { pid } = await openBoard(page);
    await page.evaluate((id) => {
      const editor = drawing.ed as MountedEditor;
      const { setItemGeom } = (window.VaroPanelDraw as unknown as Engine).edit.ops;
      const part = drawing.view!.views.inside.items.find((pl) => pl.pid === id)!;
      editor.select([id]);
      window.nudge = (dx) =>
        void editor.edit('move', (moves) =>
          setItemGeom(moves, editor._x.idx, 'inside', part, { x: part.x + dx }),
        );
    }, pid);
    return bothSides(page, pid, documentText, () => editCost(page));
  },
};
