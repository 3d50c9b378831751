// Renders the view into a picture.
import type { PerspectiveCamera, Scene, WebGLRenderer } from 'three';
import type { SceneLibrary, StageFrame } from './contract.ts';

/** What pictures are taken with. Others wrap the renderer's `render`, so it is always called through the object. */
export interface RenderTools {
  L: SceneLibrary;
  renderer: WebGLRenderer;
  scene: Scene;
  cam: PerspectiveCamera;
}

export type Painter = (surface: CanvasRenderingContext2D) => void;

const newSurface = (width: number, height: number): CanvasRenderingContext2D => {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const surface = canvas.getContext('2d');
  if (!surface) throw new Error('no 2D surface');
  return surface;
};

/** Lost graphics draw nothing without a word, and the view hears of the loss only later. */
function expose({ renderer, scene, cam }: RenderTools): void {
  renderer.render(scene, cam);
  if (renderer.getContext().isContextLost()) throw new Error('graphics context lost');
}

/**
 * The present view as a canvas, with what `draw` adds. The renderer's own canvas can only be read right after it was
 * drawn, so the caller must encode the answer before the page's next frame.
 */
export function viewPicture(tools: RenderTools, draw: Painter | undefined, log: (text: string) => void) {
  expose(tools);
  const canvas = tools.renderer.domElement;
  if (!draw) return canvas;
  const surface = newSurface(canvas.width, canvas.height);
  surface.drawImage(canvas, 0, 0);
  try {
    draw(surface);
  } catch (problem) {
    log(`shot overlay: ${problem instanceof Error ? problem.message : problem}`);
  }
  return surface.canvas;
}

/**
 * Draws what a frame shows as a picture of its own size, and leaves renderer and camera as they were, whatever fails.
 * The caller puts the camera's view offset back and draws the stage again, both before the page's next frame.
 */
export function cropPicture(
  tools: RenderTools,
  picture: { width: number; height: number; background: string },
  stage: { width: number; height: number; shift: number },
  frame: StageFrame,
  draw: Painter | undefined,
): HTMLCanvasElement {
  const { L, renderer, cam } = tools;
  const { width, height, background } = picture;
  const ratio = renderer.getPixelRatio();
  const size = renderer.getSize(new L.Vector2());
  const { aspect } = cam;
  try {
    const surface = newSurface(width, height);
    renderer.setPixelRatio(1);
    renderer.setSize(width, height, false);
    cam.aspect = stage.width / stage.height;
    cam.setViewOffset(stage.width, stage.height, frame.x, frame.y + stage.shift, frame.w, frame.h);
    cam.updateProjectionMatrix();
    expose(tools);
    surface.fillStyle = background;
    surface.fillRect(0, 0, width, height);
    surface.drawImage(renderer.domElement, 0, 0, width, height);
    draw?.(surface);
    return surface.canvas;
  } finally {
    renderer.setPixelRatio(ratio);
    renderer.setSize(size.x, size.y, false);
    cam.aspect = aspect;
  }
}
