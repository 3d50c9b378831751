// The 3D view alone on a page, with the sample's models.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type {} from '../../bench/scene.ts';
import { oddModel, SHOWN } from '../../devapp/testing/odd-models.ts';
import { errorsOf, openContext } from '../../devapp/testing/open.ts';
import { swipe } from '../../devapp/testing/touch.ts';
import type { PanelView } from './contract.ts';

declare global {
  interface Window {
    view: PanelView;
    heard: { frames: number; moves: number };
    lib: typeof import('./library.ts').lib;
  }
}
/**
 * Functions passed to `evaluate` run in the page, where these bare names resolve to properties of
 * `window`. That is why assigning `window.view` is enough to make a later `view` mean the new one.
 */
declare const scene: Window['scene'];
declare const view: Window['view'];
declare const heard: Window['heard'];

/** A page with one panel on a small stage, drawn once. */
async function open(loc = 'MCC-1'): Promise<{ page: Page; errors: string[] }> {
  const page = await (await openContext('phone')).newPage();
  const errors = errorsOf(page);
  await page.goto('/bench/scene.html');
  await page.waitForFunction(() => window.scene);
  await page.evaluate(async (name) => {
    // Fixed numbers below rest on this height, such as the 360 given to `renderCrop` and a grid of
    // taps that reaches down to y = 268.
    scene.stage.style.height = '360px';
    window.view = scene.open();
    await scene.load(view, scene.panelModel(scene.project.panels.find((panel) => panel.loc === name)!));
    await scene.frames(2);
  }, loc);
  return { page, errors };
}

test('looks as the 3D library draws the same model mesh by mesh', async () => {
  const { page } = await open();
  const differences = await page.evaluate(async () => {
    // This has to be the panel that `open` loaded, because `view` is not loaded again here and
    // both sides must show the same model.
    const bytes = scene.panelModel(scene.project.panels[1]);
    const plain = await scene.plainModel(bytes);
    // The states pile up in this order, as nothing is undone between them: the see-through one
    // still has its edge lines, and the repainted duct is compared with parts hidden.
    const states: Record<string, () => unknown> = {
      solid: () => {},
      'with edge lines': async () => {
        view.setEdges(true);
        // The lines may arrive some time after `setEdges` returns, so the comparison waits until
        // every mesh carries them.
        await scene.until(() => view.meshes.every((mesh) => mesh.userData.l3dEdges));
        await scene.addEdges(scene.L, plain);
      },
      'see-through': () => {
        scene.switches.opacity = 25;
        view.paint();
      },
      'a part selected': () => view.select('K11'),
      'parts hidden': () => {
        scene.switches.hidden.add('rails').add('Q11');
        view.paint();
      },
      // As the wire route does it: after `paint`, mesh by mesh.
      'a duct repainted': () => {
        for (const mesh of view.objs.get('E1')!.meshes) {
          mesh.material = new scene.L.MeshBasicMaterial({ color: 0xff0000 });
          mesh.renderOrder = 3;
        }
      },
    };
    const shares: [string, number][] = [];
    for (const [name, change] of Object.entries(states)) {
      await change();
      shares.push([name, scene.difference(view, plain)]);
    }
    return shares;
  });
  // Edge lines behind each other blend in another order.
  for (const [name, share] of differences) expect(share, name).toBeLessThan(0.01);
  // The first state has no edge lines yet, so its limit can be twenty times tighter than the 0.01
  // for the rest.
  expect(differences[0][1]).toBeLessThan(0.0005);
});

test('files of other programs look as the 3D library draws them, with and without normals', async () => {
  const { page, errors } = await open();
  const names = [
    'no indices',
    'a mirrored and stretched node',
    'unaligned values',
    'a strip',
    'colours on its points',
    'a texture',
    'a morph target',
    'a skin',
    'instances',
  ];
  for (const name of names)
    for (const normals of [false, true]) {
      const share = await page.evaluate(
        async (file) => {
          // The file comes into the page as a plain list of numbers and is turned back into bytes
          // here.
          const bytes = new Uint8Array(file);
          const problem = await scene.load(view, bytes);
          // `load` resolves to the problem instead of rejecting, and to null when it went well. A
          // problem is handed back as text, which fails the comparison with a number below and so
          // shows up in the message.
          return problem ? String(problem) : scene.difference(view, await scene.plainModel(bytes));
        },
        [...oddModel(SHOWN[name][0], normals)],
      );
      // Not a number when nothing is drawn.
      expect(share, name).toBeLessThan(0.001);
    }
  expect(errors).toEqual([]);
});

test('a lost graphics context ends a view; a new one shows the same, twice', async () => {
  const { page } = await open();
  const told = await page.evaluate(async () => {
    const bytes = scene.panelModel(scene.project.panels[1]);
    // Three pictures are collected in the end: this one, and one of the new view in each round,
    // taken before that round's loss.
    const looks = [await scene.snapshot(view)];
    const heard: string[] = [];
    for (let round = 0; round < 2; round++) {
      view.dispose();
      window.view = scene.open({
        frame: () => heard.push('frame'),
        lost: () => heard.push('lost'),
        restored: () => heard.push('restored'),
      });
      await scene.load(view, bytes);
      await scene.frames(2);
      looks.push(await scene.snapshot(view));
      // Forgets the frames drawn while loading. From here on a single drawn frame would add
      // "frame" to the list, so the expected pair also proves that `setEdges`, `view` and `render`
      // draw nothing, even after the context is back.
      heard.length = 0;
      // Fetched before the loss, since a lost context hands out no extensions and the same object
      // is needed to restore it.
      const context = view.renderer.getContext().getExtension('WEBGL_lose_context')!;
      context.loseContext();
      await scene.until(() => heard.includes('lost'));
      view.setEdges(true);
      view.view('front');
      await scene.frames(3);
      context.restoreContext();
      await scene.until(() => heard.includes('restored'));
      view.render();
      await scene.frames(3);
    }
    // `heard` covers the last round alone, while `looks` spans both. `lost` is expected to stay
    // true after the restoring: the old view does not come back to life, a new one has to be
    // opened.
    return { heard, same: looks.every((look) => look === looks[0]), lost: view.lost };
  });
  expect(told).toEqual({ heard: ['lost', 'restored'], same: true, lost: true });
});

test('of loads that overtake each other only the newest shows', async () => {
  const { page, errors } = await open();
  const told = await page.evaluate(async () => {
    const [large, small] = scene.project.panels.map((panel) => scene.panelModel(panel));
    // The second load starts before the first has ended, so the large model must report itself
    // stale and the 65 parts counted next are the small one's.
    const results = await Promise.all([scene.load(view, large), scene.load(view, small)]);
    const parts = view.list.length;
    // Sixty-four zero bytes are no model. The load resolves to an Error, and the parts shown
    // before must still be there.
    const broken = await scene.load(view, new Uint8Array(64));
    const kept = view.list.length === parts;
    // Still under way when the view is disposed of, so it has to end as stale. The second
    // `dispose` checks that repeating it does no harm.
    const late = scene.load(view, large);
    view.dispose();
    view.dispose();
    return { results, parts, broken: broken instanceof Error, kept, late: await late };
  });
  expect(told).toEqual({
    results: [{ stale: true }, null],
    parts: 65,
    broken: true,
    kept: true,
    late: { stale: true },
  });
  expect(errors).toEqual([]);
});

test('a tap finds the part behind doors only when they are see-through, open or passed over', async () => {
  const { page } = await open();
  const told = await page.evaluate(async () => {
    view.view('front', null, false);
    await scene.frames(2);
    const { width, height } = view.renderer.domElement.getBoundingClientRect();
    // Taps where the part is projected on the stage and tells what was hit there, which may be
    // something in front of it, or undefined for nothing.
    const tap = (id: string) => {
      const { x, y } = view.screen(view.objs.get(id)!, width, height);
      return view.pick(x, y)?.id;
    };
    const found = [tap('K11')];
    view.seeAll = true;
    found.push(tap('K11'));
    view.seeAll = false;
    scene.switches.opacity = 25;
    // The opacity counts for taps without a call of `paint` in between. H11 can still be hit at
    // 25, and the stage's corner holds nothing.
    found.push(tap('K11'), tap('H11'), view.pick(2, 2)?.id);
    // Back to solid first, so that the last tap reaches K11 because the doors are off and not
    // because they are see-through.
    scene.switches.opacity = 100;
    scene.switches.doors = false;
    view.paint();
    return [...found, tap('K11')];
  });
  expect(told).toEqual(['door1', 'K11', 'K11', 'H11', undefined, 'K11']);
});

test('positions in whole numbers are measured and touched like any others', async () => {
  const { page } = await open();
  const [whole, plain] = await page.evaluate(async () => {
    const panel = scene.withoutDoors(scene.project.panels[1]);
    const told: { sizes: number[][]; taps: (string | undefined)[] }[] = [];
    for (const quantised of [true, false]) {
      await scene.load(view, scene.panelModel(panel, { quantised }));
      view.view('front', null, false);
      await scene.frames(2);
      // The taps form a grid of 6 columns and 10 rows: the first is at (130, 70), the last, i =
      // 59, at (130 + 5 × 25, 70 + 9 × 22) = (255, 268).
      told.push({
        sizes: view.list.map((part) => view.size(part).toArray()),
        taps: Array.from(
          { length: 60 },
          (_, i) => view.pick(130 + (i % 6) * 25, 70 + Math.floor(i / 6) * 22)?.id,
        ),
      });
    }
    return told;
  });
  expect(whole.taps).toEqual(plain.taps);
  // Equal lists would prove little if the taps all hit one part or none, hence more than ten
  // different answers.
  expect(new Set(whole.taps).size).toBeGreaterThan(10);
  // Parts are paired by their place in the list, so both loads must list them in the same order.
  const apart = whole.sizes.flatMap((size, i) =>
    size.map((side, axis) => Math.abs(side - plain.sizes[i][axis])),
  );
  expect(Math.max(...apart)).toBeLessThan(0.0001);
});

test('frames are drawn while something moves, and none after that', async () => {
  const { page } = await open();
  await page.evaluate(async () => {
    scene.switches.still = false;
    view.dispose();
    window.heard = { frames: 0, moves: 0 };
    window.view = scene.open({ frame: () => heard.frames++, move: () => heard.moves++ });
    await scene.load(view, scene.panelModel(scene.project.panels[1]));
    await scene.frames(3);
  });
  const idle = () =>
    page.evaluate(async () => {
      await scene.rest(view);
      // Copies the count as it is now; `heard.frames` goes on counting during the second that
      // follows.
      const { frames } = heard;
      await new Promise((settle) => setTimeout(settle, 1000));
      return heard.frames - frames;
    });
  expect(await idle()).toBe(0);
  await swipe(page, [
    [100, 180],
    [260, 200],
  ]);
  expect(await idle()).toBe(0);
  // Shows that the swipe did move the view; without that, the idle count after it would say
  // nothing.
  expect(await page.evaluate(() => heard.moves)).toBeGreaterThan(0);

  // A finger stops a flight where it is; the target is then drawn where the flight would have brought it.
  const stopped = await page.evaluate(async () => {
    // A copy is needed, because the camera's position is changed in place during the flight.
    const start = view.cam.position.clone();
    view.focus(view.objs.get('K11')!, 100);
    await scene.until(() => view.cam.position.distanceTo(start) > 0.01);
    // The controls send this event when a finger goes down, so it stands for a touch in the middle
    // of the flight.
    view.ctl.dispatchEvent({ type: 'start' } as never);
    const there = view.cam.position.clone();
    await scene.frames(3);
    return { moved: view.cam.position.distanceTo(there), shift: view.cam.view?.offsetY };
  });
  expect(stopped).toEqual({ moved: expect.closeTo(0), shift: 50 });
});

test('a flight ends at the shift that was asked for on its way', async () => {
  const { page } = await open();
  const shifts = await page.evaluate(async () => {
    scene.switches.still = false;
    view.dispose();
    // Frames and the clock move only by hand, from before the view is made.
    const due: FrameRequestCallback[] = [];
    let now = 0;
    window.requestAnimationFrame = (frame) => due.push(frame);
    performance.now = () => now;
    window.view = scene.open();
    await scene.load(view, scene.panelModel(scene.project.panels[1]));
    // `splice` empties the queue before the frames run. A frame that asks for the next one thus
    // waits for the following call instead of running again in this loop.
    const shiftAt = (ms: number) => {
      now = ms;
      for (const frame of due.splice(0)) frame(ms);
      return view.cam.view?.enabled ? view.cam.view.offsetY : 0;
    };
    // The card that the part was framed above closes half way.
    view.focus(view.objs.get('K11')!, 100);
    // The flight takes 380 ms and leads to a shift of 50, as in the test above, so half way it
    // stands at 25. The new target of 0 must then replace the 50 at the end.
    const halfWay = shiftAt(190);
    view.setShift(0, true);
    return [halfWay, shiftAt(380)];
  });
  expect(shifts).toEqual([25, 0]);
});

test('no picture is taken of graphics that are lost, also before the view hears of it', async () => {
  const { page } = await open();
  const told = await page.evaluate(async () => {
    view.renderer.getContext().getExtension('WEBGL_lose_context')!.loseContext();
    const png = new Promise<Blob | null>((done) => view.shot(done, () => {}));
    let cropped = true;
    try {
      view.renderCrop(480, 360, { x: 0, y: 0, w: 240, h: 180 }, 390, 360);
    } catch {
      cropped = false;
    }
    // `view.lost` is read before the `await`, in the same task as the loss, when the page has not
    // yet delivered the event.
    return { heard: view.lost, cropped, shot: (await png) !== null };
  });
  expect(told).toEqual({ heard: false, cropped: false, shot: false });
});

test('a picture of a frame is what the stage shows there, and the stage stays as it was', async () => {
  const { page } = await open();
  const told = await page.evaluate(async () => {
    const [width, height] = [scene.stage.clientWidth, scene.stage.clientHeight];
    const frame = { x: 60, y: 40, w: 240, h: 180 };
    view.fitFrame({ fw: 240, fh: 180, H: height, shift: 50, animate: false });
    const before = await scene.snapshot(view);
    // Starts as `behind: true`, so the check below fails if the drawing callback never runs.
    let centre = { x: 0, y: 0, behind: true };
    const crop = view.renderCrop(480, 360, frame, width, height, '#fff', (surface, project) => {
      centre = project(view.box().getCenter(new scene.L.Vector3()));
      surface.fillStyle = '#f00';
      surface.fillRect(0, 0, 4, 4);
    });
    // A pixel inside the red square of 4 × 4. On the white ground red and green would be equal, so
    // r > g shows that the callback's drawing lies on top.
    const [r, g] = crop.getContext('2d')!.getImageData(2, 2, 1, 1).data;
    const png = await new Promise<Blob | null>((done) =>
      view.shot(done, () => {
        throw new Error('no overlay');
      }),
    );
    const same = (await scene.snapshot(view)) === before;
    view.clear();
    return {
      size: [crop.width, crop.height],
      red: r > g,
      same,
      png: png?.type,
      centre,
      nothing: view.fitFrame(),
    };
  });
  expect(told).toMatchObject({ size: [480, 360], red: true, same: true, png: 'image/png', nothing: false });
  expect(told.centre.behind).toBe(false);
  // The crop is 480 wide, twice the frame's 240. The model's centre must land within 40 pixels of
  // its middle at 240, which shows that `project` answers in the crop's own pixels.
  expect(told.centre.x).toBeGreaterThan(200);
  expect(told.centre.x).toBeLessThan(280);
});

test('the 3D library is asked for again under a new address after it failed', async () => {
  const page = await (await openContext('phone')).newPage();
  const asked: (string | null)[] = [];
  await page.route('**/viewer/scene/three.ts*', (route) => {
    asked.push(new URL(route.request().url()).searchParams.get('r'));
    // The request is noted before it is counted, so the first two are broken off and the third
    // goes through.
    return asked.length < 3 ? route.abort() : route.continue();
  });
  await page.goto('/bench/bridge.html');
  const content = "import { lib } from '/viewer/scene/library.ts'; window.lib = lib;";
  await page.addScriptTag({ type: 'module', content });
  await page.waitForFunction(() => window.lib);
  const told = await page.evaluate(async () => {
    const results: string[] = [];
    for (let i = 0; i < 3; i++) {
      // Two calls at once must share one request and one outcome: six calls lead to three
      // requests, and a failure is logged once, through the first caller's function.
      const both = [window.lib(() => results.push('logged')), window.lib(() => {})];
      const [one, other] = await Promise.allSettled(both);
      results.push(one.status === other.status ? one.status : 'differ');
    }
    return results;
  });
  expect(told).toEqual(['logged', 'rejected', 'logged', 'rejected', 'fulfilled']);
  expect(asked).toEqual([null, '1', '2']);
});
