/*
 * Drives the editor's stage in a real page with fingers, a pen, a mouse and random commands, and
 * compares what it shows with a rendering made from scratch. `openInside` prepares the page, opens
 * the inside tab and installs the globals `mounted` and `showsWholeRendering`, so it must run
 * before any helper that reads them. Functions given to `page.evaluate` run in the page and hand
 * back copies, so a part read earlier keeps its old geometry. Model points become screen points
 * through `onScreen`, and positions are polled where the stage paints only with the next frame.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { Dice } from '../../../../devapp/sample/offer/random-panel.ts';
import { openDrawingPage } from '../../../../devapp/testing/drawing-page.ts';
import { fingersOn, flick, middleOf, swipe } from '../../../../devapp/testing/touch.ts';
import { anchorPoint, centreOf, rotPt } from '../../base/frames.ts';
import type { Point } from '../../base/primitive.ts';
import type { renderSVG } from '../../output/svg.ts';
import type { viewPage } from '../../pages/page.ts';
import type { MountedEditor } from '../mount.ts';

declare global {
  // Declared with `var`, since only that puts the names on the type of `window` too, where
  // `addChecks` assigns them.
  var mounted: MountedEditor;
  /** Whether the stage holds what the renderer writes for the document applied anew, and nothing is lifted. */
  var showsWholeRendering: () => boolean;
}

/**
 * Runs in the page, where this module's imports do not exist. It may import types only, and takes
 * the functions from the page's own `VaroPanelDraw`.
 */
function addChecks(): void {
  const PD = window.VaroPanelDraw as unknown as {
    applyAll(...args: unknown[]): NonNullable<typeof drawing.view>;
    viewPage: typeof viewPage;
    renderSVG: typeof renderSVG;
  };
  window.mounted = drawing.ed as MountedEditor;
  window.showsWholeRendering = () => {
    // Starts again from the automatic drawing and the moves, so nothing that the stage updated
    // step by step can leak into the expected result. The open tab must be one of the keys of
    // `views`.
    const view = PD.applyAll(drawing.auto, drawing.moves).views[drawing.tab as 'inside'];
    const sel = Object.fromEntries(drawing.sel.map((id) => [id, true]));
    const holder = document.createElement('div');
    holder.innerHTML = PD.renderSVG(PD.viewPage(view, drawing.lib), { sel });
    // Only the children are compared. The root's view box and size follow the camera and would
    // differ after each pan or zoom.
    const [whole, shown] = [holder.firstElementChild!.children, document.querySelector('.pde-svg')!.children];
    // The lengths come first: `every` walks the expected groups alone and would miss a surplus one
    // on the stage.
    const same = whole.length === shown.length && [...whole].every((group, i) => group.isEqualNode(shown[i]));
    return same && !document.querySelector('.pde-lifted');
  };
}

async function openInside(panel: string) {
  // A finger that a busy machine keeps waiting must not become a long press.
  const opened = await openDrawingPage({ panel, prepare: (page) => page.addInitScript(noLongPress) });
  const { page } = opened;
  await opened.showTab('inside');
  // The tab must have changed in the drawing itself before its view is read below.
  await page.waitForFunction(() => drawing.tab === 'inside');
  await page.evaluate(addChecks);
  // This copy is the part as it stood before the test touched it, and later positions are measured
  // against it.
  const part = await page.evaluate(() => drawing.view!.views.inside.items.find(({ pk }) => pk)!);
  return { ...opened, part };
}

function noLongPress(): void {
  // The native function is taken before it is replaced, or `patient` would call itself without
  // end.
  const { setTimeout } = window;
  // A delay of exactly 550 ms becomes a million, nearly 17 minutes. Others pass unchanged, such as
  // the 200 ms after which a sliding camera is applied.
  const patient = (run: () => void, ms: number) => setTimeout(run, ms === 550 ? 1e6 : ms);
  Object.assign(window, { setTimeout: patient });
}

/** Where a model point is on the screen. */
const onScreen = (page: Page, point: Point) =>
  page.evaluate((p): Point => {
    // `m2s` counts from the stage's corner, but pointer input counts from the viewport's, so the
    // stage's offset is added.
    const { left, top } = document.querySelector('.pde-stage')!.getBoundingClientRect();
    const [x, y] = mounted.m2s(p);
    return [left + x, top + y];
  }, point);

const plus = ([x, y]: Point, dx: number, dy: number): Point => [x + dx, y + dy];
/**
 * With a precision of 0, a coordinate may be off by less than half a pixel.
 */
const near = (point: Point) => point.map((value) => expect.closeTo(value, 0));
const stateOf = (page: Page) =>
  page.evaluate(() => ({
    items: drawing.moves.items,
    steps: mounted.counts().undo,
    whole: showsWholeRendering(),
  }));

test('a finger drags a part above the drawing, a second one cancels the drag and pinches, and a flick costs no tap', async () => {
  const { page, part, errors, showTab } = await openInside('SMDB-1');
  const fingers = await fingersOn(page);
  const group = `[data-pid="${part.pid}"]`;
  const at = await onScreen(page, centreOf(part));
  const drawnAt = await middleOf(page, `.pde-svg ${group}`);
  // Without snapping the part follows the finger exactly, so the distances below can be stated in
  // pixels.
  await page.evaluate(() => void (mounted._x.prefs.snap = 'off'));

  await fingers.down(at);
  await fingers.move(plus(at, 50, 30));
  // The lift is painted with the next animation frame, hence the poll. The overlay is drawn in
  // that same frame, so the box needs none.
  await expect.poll(() => middleOf(page, `.pde-lifted ${group}`)).toEqual(near(plus(drawnAt, 50, 30)));
  expect(await middleOf(page, '.pde-selbox')).toEqual(near(plus(at, 50, 30)));
  expect(await page.locator(`.pde-svg ${group}`).isVisible()).toBe(false);
  // The finger went 30 pixels down the screen, and the tip counts upwards, hence the minus sign.
  expect(await page.locator('.pde-tip').textContent()).toMatch(/^Δx [\d.]+ · Δy -[\d.]+ mm$/);

  const k = await page.evaluate(() => mounted.cam()!.k);
  await fingers.down(plus(at, 50, 30), plus(at, -50, 30));
  // The second finger must take the whole drag back: no moved item, no undo step and no lifted
  // layer.
  expect(await stateOf(page)).toEqual({ items: {}, steps: 0, whole: true });
  // The fingers go from 100 to 200 pixels apart, which doubles the zoom, and their middle goes
  // from 30 to 40 below `at`.
  await fingers.move(plus(at, 100, 40), plus(at, -100, 40));
  await expect.poll(() => page.evaluate(() => mounted.cam()!.k / 2)).toBeCloseTo(k);
  // While the fingers are down and after they lift, drawing and overlay stand where the camera has the part.
  for (const step of [async () => {}, fingers.up]) {
    await step();
    // The part's centre was 30 above the fingers' middle. Doubled that is 60, and from the new
    // middle at 40 it gives −20.
    await expect.poll(() => middleOf(page, '.pde-selbox')).toEqual(near(plus(at, 0, -20)));
    // The drawn group need not be centred on the part. Its distance from the part's centre doubles
    // with the zoom as well.
    expect(await middleOf(page, `.pde-svg ${group}`)).toEqual(
      near(plus(at, 2 * (drawnAt[0] - at[0]), 2 * (drawnAt[1] - at[1]) - 20)),
    );
  }

  await fingers.down(plus(at, 0, -20));
  await fingers.move(plus(at, 40, -20));
  // A touch that the system cancels must leave as little behind as the second finger did.
  await fingers.cancel();
  expect(await stateOf(page)).toEqual({ items: {}, steps: 0, whole: true });

  // A pinch that begins beside the selected part leaves it selected.
  await fingers.down([5, 400]);
  await fingers.down([5, 400], [100, 400]);
  await fingers.up();
  expect(await page.evaluate(() => drawing.sel)).toEqual([part.pid]);

  await page.locator('.pdh-hit').first().waitFor({ state: 'attached' });
  await flick(page, await middleOf(page, '.pde-h-se'), [60, 60]);
  await showTab('front');
  // The single step is the flick on the handle, as both earlier drags were taken back. The tab
  // changes only if the tap right after the flick counts.
  await expect.poll(() => page.evaluate(() => [drawing.tab, mounted.counts().undo])).toEqual(['front', 1]);
  await flick(page, [5, 400], [100, 100]);
  await showTab('inside');
  // The pinch had left a manual camera on this tab. Opening the tab again must fit it anew.
  await expect.poll(() => page.evaluate(() => [drawing.tab, mounted.cam()?.auto])).toEqual(['inside', true]);
  expect(errors).toEqual([]);
});

test('a part turned by 50° has its handles on it, and moves by a finger between its grips', async () => {
  const { page, part, errors } = await openInside('SMDB-1');
  const centre = await onScreen(page, centreOf(part));
  await page.touchscreen.tap(...centre);
  const handle = await middleOf(page, '.pde-hr');
  await page.keyboard.down('Shift');
  await page.mouse.move(...handle);
  await page.mouse.down();
  // The pointer goes to where the handle would be after 50° about the centre, so its angle changes
  // by just that much.
  await page.mouse.move(...rotPt(handle, centre, 50));
  await page.mouse.up();
  await page.keyboard.up('Shift');
  const partNow = () =>
    page.evaluate((pid) => drawing.view!.views.inside.items.find((pl) => pl.pid === pid)!, part.pid);
  const turned = await partNow();
  // 50° is nearer to a quarter turn than to none, so width and height change places and the
  // remaining lean is −40°.
  expect([turned.rot, turned.w, turned.h]).toEqual([50, part.h, part.w]);

  // At a quarter turn and −40°, the frame's top-left is what was the part's bottom-left.
  const corner = rotPt(anchorPoint(part, 0, 1), centreOf(part), 50);
  expect(await middleOf(page, '.pde-h-nw')).toEqual(near(await onScreen(page, corner)));

  await page.locator('.pdh-hit').first().waitFor({ state: 'attached' });
  const inside = await onScreen(page, anchorPoint(turned, 0.7, 0.5));
  const pressed = await page.evaluate(
    ([x, y]) => document.elementFromPoint(x, y)!.getAttribute('class'),
    inside,
  );
  // Secures the premise of the swipe: the press has to land on this element, not on the drawing
  // beneath it.
  expect(pressed).toBe('pdh-hit');
  await swipe(page, [inside, plus(inside, 0, 80)]);
  const moved = await partNow();
  // An unchanged size shows that the part was moved and not resized. 80 pixels make over 100 mm as
  // long as the zoom is below 0.8 pixels per mm.
  expect([moved.w, moved.h, moved.y > turned.y + 100]).toEqual([turned.w, turned.h, true]);
  expect(await stateOf(page)).toMatchObject({ steps: 2, whole: true });
  expect(errors).toEqual([]);
});

test('a palm disturbs no pen, and a keyboard that goes down moves nothing under a finger', async () => {
  const { page, part, errors } = await openInside('SMDB-1');
  const fingers = await fingersOn(page);
  // Playwright's own mouse cannot pose as a pen, so the events go through the DevTools protocol.
  const devtools = await page.context().newCDPSession(page);
  const pen = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', [x, y]: Point) =>
    devtools.send('Input.dispatchMouseEvent', { type, x, y, button: 'left', pointerType: 'pen' });
  await page.evaluate(() => void (mounted._x.prefs.snap = 'off'));
  const at = await onScreen(page, centreOf(part));

  await fingers.down([5, 600]);
  await pen('mousePressed', at);
  await pen('mouseMoved', plus(at, 20, 10));
  await fingers.up();
  await fingers.down([5, 600]);
  // While the pen drags, a resting palm must not even start a long press.
  expect(await page.evaluate(() => mounted._x.lp)).toBe(null);
  // Two touches would normally cancel the drag and pinch. Here the pen's drag has to go on to its
  // full 50 and 30 pixels.
  await fingers.down([5, 600], [30, 640]);
  await pen('mouseMoved', plus(at, 50, 30));
  await pen('mouseReleased', plus(at, 50, 30));
  await fingers.up();
  expect(await middleOf(page, '.pde-selbox')).toEqual(near(plus(at, 50, 30)));
  expect(await stateOf(page)).toMatchObject({ steps: 1, whole: true });

  const zoom = () => page.evaluate(() => mounted.cam()!.k);
  const whole = await zoom();
  await page.evaluate(() => window.__varoKb!(300));
  // The automatic fit follows the stage, which the keyboard has made smaller.
  await expect.poll(zoom).toBeLessThan(whole);
  const above = await middleOf(page, '.pde-selbox');
  await fingers.down(above);
  // The stage grows back while the finger is down. `followStageSize` must wait, or the drawing
  // would slip away under the finger.
  await page.evaluate(() => window.__varoKb!(0));
  for (const dx of [10, 20]) await fingers.move(plus(above, dx, 0));
  // The finger moved sideways only, so any other Δy would mean that the drawing had shifted.
  await expect.poll(() => page.locator('.pde-tip').textContent()).toMatch(/Δy 0 mm$/);
  await fingers.up();
  // Once the finger lifts, the postponed fit is made up for and gives exactly the first zoom.
  await expect.poll(zoom).toBe(whole);
  expect(errors).toEqual([]);
});

/** Runs in the page. Each row of `dice` makes one command or drag. */
async function playRandomly(dice: number[][]) {
  const stage = document.querySelector('.pde-stage')!;
  const { left, top } = stage.getBoundingClientRect();
  // The events bubble, so a press sent to a handle also reaches listeners on the stage.
  const send = (type: string, [x, y]: Point, target = stage) =>
    target.dispatchEvent(
      new PointerEvent(type, { clientX: left + x, clientY: top + y, pointerType: 'mouse', bubbles: true }),
    );
  async function drag(from: Point, to: Point, target = stage) {
    send('pointerdown', from, target);
    send('pointermove', to);
    // `requestAnimationFrame` serves as the promise's executor and gets `resolve` as its callback.
    // The wait lets the lift be painted before the release.
    await new Promise(requestAnimationFrame);
    send('pointerup', to);
  }
  const key = (name: string) =>
    stage.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true }));

  const loaded = JSON.stringify(drawing.moves);
  const wrong: number[] = [];
  let swapped = 0;
  for (const [step, [which, a, b, c]] of dice.entries()) {
    // `share` must be at least 0 and below 1. With 19 commands, 0.5 gives index 9, the lock. An
    // empty list gives undefined.
    const pick = <T>(list: readonly T[], share: number) => list[Math.floor(share * list.length)];
    const { items, shapes } = drawing.view!.views.inside;
    const parts = items.filter(({ movable }) => movable);
    const [one, other] = [pick(parts, a), pick(parts, b)];
    const [from, onOther] = [one, other].map(({ x, y, w, h }) => mounted.m2s([x + w / 2, y + h / 2]));
    // The target lies within 40 pixels of the start on each axis: 0.75 gives +20.
    const to: Point = [from[0] + 80 * b - 40, from[1] + 80 * c - 40];
    const byHandle = async () => {
      const handle = pick([...stage.querySelectorAll('.pde-h')], c);
      const box = handle?.getBoundingClientRect();
      // Without a handle on the stage there is no box, and the step does nothing.
      if (box) await drag([box.x + box.width / 2 - left, box.y + box.height / 2 - top], to, handle);
    };
    const byMenu = () => {
      // In the other cases the menu acts on whatever selection the earlier commands left.
      if (a < 0.4) mounted.select([...drawing.sel, one.pid, other.pid]);
      // An enabled row with a submenu is replaced by the submenu's rows. Disabled rows and those
      // without an id drop out.
      const rows = mounted
        .menuEntries()
        .flatMap((row) => ('id' in row && row.enabled ? (row.sub ?? row) : []));
      const ids = rows.flatMap((row) => ('id' in row ? row.id : []));
      const inWindows = ['props', 'ds', 'addsym', 'orveldel', 'orveladd'];
      mounted.runAct(
        pick(
          ids.filter((id) => !inWindows.includes(id)),
          c,
        ),
        { ...other, view: 'inside' },
      );
    };
    const commands = [
      () => drag(from, to),
      () => drag(from, to),
      byHandle,
      byHandle,
      () => {
        mounted.setTool(pick(['line', 'arrow', 'rect', 'ellipse'], c));
        return drag(from, to);
      },
      async () => {
        mounted.setTool('dim');
        // Three presses make a dimension: the first point, the second, and the place of its line.
        await drag(from, from);
        await drag(onOther, to);
        await drag(to, to);
        // Leaves the tool even if the dimension did not come about, so that the next drags move
        // parts again.
        mounted.setTool('select');
      },
      () => mounted.addSymbol('CT', one),
      () => mounted.paste(mounted.copy() ?? null),
      () => mounted.deleteSel(),
      () => mounted.lock(c < 0.5),
      () => mounted.select([one.pid, other.pid]) ?? mounted.swap(),
      () => mounted.select(shapes.filter((_, i) => i % 3 === step % 3).map(({ id }) => id)),
      () => mounted.edit('hide', ({ removed }) => removed.push(one.skey!)),
      () => mounted.edit('auto-dims', ({ auto_dims }) => void (auto_dims.overall = c < 0.5)),
      () => key(pick(['r', 'ArrowLeft', 'ArrowDown'], c)),
      byMenu,
      byMenu,
      byMenu,
      () => mounted.undo(),
    ];
    const [svg, text] = [mounted._x.svg, JSON.stringify(drawing.moves)];
    await pick(commands, which)();
    // The document changed but the SVG element is the same one: the drawing was updated in place.
    if (svg === mounted._x.svg && text !== JSON.stringify(drawing.moves)) swapped++;
    if (!showsWholeRendering()) wrong.push(step);
  }
  const last = JSON.stringify(drawing.moves);
  let steps = 0;
  // Undoes until nothing is left, checking the stage each time. The minus sign tells undos from
  // commands: −3 is the fourth undo.
  for (; mounted.undo(); steps++) if (!showsWholeRendering()) wrong.push(-steps);
  const undone = JSON.stringify(drawing.moves) === loaded;
  // As many redos as there were undos must lead back to the same text.
  for (let step = 0; step < steps; step++) mounted.redo();
  return { wrong, swapped, undone, redone: JSON.stringify(drawing.moves) === last };
}

test('through 100 random commands and drags the stage is the whole rendering, and all can be undone', async () => {
  const { page, errors } = await openInside('DB-GF');
  const dice = new Dice(14);
  // Rolled here and passed as plain numbers, because the function in the page cannot reach `Dice`.
  const rolls = Array.from({ length: 100 }, () => Array.from({ length: 4 }, () => dice.next()));
  const { swapped, ...outcome } = await page.evaluate(playRandomly, rolls);
  expect(outcome).toEqual({ wrong: [], undone: true, redone: true });
  // Without this bound the test would also pass if each change replaced the whole SVG.
  expect(swapped).toBeGreaterThan(30);
  expect(errors).toEqual([]);
});

test('every tab opens fitted, an automatic fit follows the stage, and a second mount is the first', async () => {
  const { page, errors } = await openInside('DB-GF');
  const camera = () => page.evaluate(() => mounted.cam()!);
  const fitted = await camera();
  await page.setViewportSize({ width: 360, height: 640 });
  await expect.poll(camera).toMatchObject({ auto: true, cw: 360 });
  await page.mouse.move(180, 320);
  await page.mouse.wheel(0, -100);
  // A turn of the wheel stores a camera of `x`, `y` and `k` alone, so `auto` is gone.
  await expect.poll(async () => (await camera()).auto).toBeUndefined();
  const manual = await camera();
  // `fitted` holds the stage's size too, so the comparison at the end needs the stage as it was at
  // the opening.
  await page.setViewportSize({ width: 390, height: 844 });
  // A manual camera does not record the stage's size, so the wait looks at the working state.
  await page.waitForFunction(() => mounted._x.cw === 390);
  expect(await camera()).toEqual(manual);

  const seen = await page.evaluate(() => {
    const printed = ['sheets', 'sld'].map((tab) => {
      mounted.show(tab);
      mounted.zoom100();
      return [mounted.cam()!.k.toFixed(3), document.querySelector('.pde-ov')!.innerHTML];
    });
    // No tab has a page from here on, and the stage must drop its SVG instead of keeping the last
    // one.
    mounted.setOpts({ pageOf: () => null });
    mounted.show('unknown');
    const empty = !document.querySelector('.pde-svg');
    mounted.show('inside');
    const again = window.VaroPanelDraw!.edit!.mount!(drawing, drawing.host) === mounted;
    return { printed, empty, again, camera: mounted.cam() };
  });
  // At a sheet scale of 1, the printed size is 96 / 25.4 pixels per millimetre, which rounds to
  // 3.780.
  expect(seen).toEqual({ printed: Array(2).fill(['3.780', '']), empty: true, again: true, camera: fitted });

  const afterDestroy = await page.evaluate(() => {
    // Makes an unsaved change, so that there is a draft to find in the storage after `destroy`.
    mounted.addSymbol('CT');
    // The stand-in would leave the page before the answer is read.
    window.VaroBridge.close = () => undefined;
    mounted.destroy();
    return [
      mounted.alive,
      mounted.state._edit,
      Object.keys(localStorage).filter((key) => key.includes('_draft_')).length,
    ];
  });
  expect(afterDestroy).toEqual([false, null, 1]);
  expect(errors).toEqual([]);
});
