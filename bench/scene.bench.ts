import type { Page } from 'playwright-core';
import { largeModel } from '../devapp/sample/model/variants.ts';
import { project } from '../devapp/sample/project.ts';
import type { Measurement } from './measure.ts';
import type {} from './scene.ts';

// Panels of 5,000 parts together, about two million triangles, in our view and as the 3D library shows them by itself.

declare const scene: Window['scene'];

let large: Buffer | undefined;
const PAGE = '/bench/scene.html';
const ADDRESS = '/large.glb';

/** Brings the model into the page. It is made once, outside the browser. */
async function bring(page: Page): Promise<void> {
  large ??= Buffer.from(largeModel(project.panels[0]));
  await page.route(`**${ADDRESS}`, (route) => route.fulfill({ body: large }));
  await page.waitForFunction(() => window.scene);
  await page.evaluate(async (address) => {
    scene.large = new Uint8Array(await (await fetch(address)).arrayBuffer());
  }, ADDRESS);
}

/** `choose` takes one figure of each side when `run` brings more. */
const onLargeModel = <Figures = number>(
  name: string,
  unit: string,
  run: () => Promise<{ ours: Figures; other: Figures }>,
  choose: (figures: Figures) => number = Number,
): Measurement => ({
  name: `scene-${name}`,
  unit,
  path: PAGE,
  async run(page: Page) {
    await bring(page);
    const { ours, other } = await page.evaluate(run);
    return { ours: choose(ours as Figures), other: choose(other as Figures) };
  },
});

/** From the model's bytes until the first frame is handed to the graphics card. Each side starts on a fresh page. */
export const firstFrame: Measurement = {
  name: 'scene-first-frame',
  unit: 'ms',
  path: PAGE,
  async run(page) {
    await bring(page);
    const ours = await page.evaluate(async () => {
      let drawn = 0;
      const view = scene.open({ frame: () => (drawn = performance.now()) });
      await scene.frames(3);
      drawn = 0;
      const start = performance.now();
      await scene.load(view, scene.large);
      await scene.until(() => drawn > 0);
      return drawn - start;
    });
    await page.reload();
    await bring(page);
    const other = await page.evaluate(async () => {
      const plain = new scene.PlainView(scene.L, scene.stage);
      await scene.frames(3);
      const start = performance.now();
      await plain.load(scene.large);
      return performance.now() - start;
    });
    return { ours, other };
  },
};

/** Script of one frame while the model turns. */
export const turning = onLargeModel('turning', 'ms-a-frame', async () => {
  const script = async ({
    renderer,
    scene: all,
    cam,
  }: Pick<InstanceType<typeof scene.PlainView>, 'renderer' | 'scene' | 'cam'>) => {
    const gl = renderer.getContext();
    const times: number[] = [];
    for (let i = 0; i < 6; i++) {
      cam.position.applyAxisAngle(cam.up, 0.02);
      cam.lookAt(0, 1, 0);
      const start = performance.now();
      renderer.render(all, cam);
      times.push(performance.now() - start);
      // Reading waits for the picture: what the graphics card does is not script.
      gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
      await scene.frames(1);
    }
    // The first frames still send buffers and make programs.
    return times.slice(2).sort((a, b) => a - b)[2];
  };
  const view = scene.open();
  await scene.load(view, scene.large);
  const ours = await script(view);
  view.dispose();
  const plain = new scene.PlainView(scene.L, scene.stage);
  await plain.load(scene.large);
  return { ours, other: await script(plain) };
});

/** Times of taps all over the model, the shortest first. */
const picks = async () => {
  const { stage, L, switches, large } = scene;
  const { clientWidth: width, clientHeight: height } = stage;
  const time = (pick: (x: number, y: number) => unknown) =>
    Array.from({ length: 49 }, (_, i) => {
      const [x, y] = [(i % 7) + 0.5, Math.floor(i / 7) + 0.5];
      const start = performance.now();
      pick((x / 7) * width, height * (0.35 + (0.3 * y) / 7));
      return performance.now() - start;
    }).sort((a, b) => a - b);
  switches.opacity = 25;
  const view = scene.open();
  await scene.load(view, large);
  await scene.frames(2);
  const ours = time((x, y) => view.pick(x, y));
  view.dispose();
  const plain = new scene.PlainView(L, stage);
  await plain.load(large);
  const ray = new L.Raycaster();
  const other = time((x, y) => {
    ray.setFromCamera(new L.Vector2((x / width) * 2 - 1, 1 - (y / height) * 2), plain.cam);
    return ray.intersectObject(plain.model.root);
  });
  return { ours, other };
};

export const usualTap = onLargeModel('tap', 'ms', picks, (times) => times[24]);
export const worstTap = onLargeModel('tap-worst', 'ms', picks, (times) => times[48]);

/** Until the last edge line is made. Both sides work in slices of 12 ms, one a frame. */
export const edgeLines = onLargeModel('edge-lines', 'ms', async () => {
  const view = scene.open();
  await scene.load(view, scene.large);
  await scene.frames(3);
  // Nothing is drawn meanwhile: without a graphics card every frame would hold the page up, on both sides.
  view.renderer.render = () => {};
  const time = async (work: () => Promise<void>) => {
    const start = performance.now();
    await work();
    return performance.now() - start;
  };
  const ours = await time(() => {
    view.setEdges(true);
    return scene.until(() => view.meshes.every((mesh) => mesh.userData.l3dEdges));
  });
  view.dispose();
  const plain = await scene.plainModel(scene.large);
  return { ours, other: await time(() => scene.addEdges(scene.L, plain)) };
});
