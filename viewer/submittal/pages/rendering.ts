// One drawing of a page into a new canvas, cut into slices that let fingers and frames through.
import { S, type ViewerPage } from '../state.ts';
import { newCanvas, scrap } from './canvases.ts';
import { getPdfPage } from './pdf-pages.ts';
import { viewMoving } from './view.ts';

/** The document changed while it was drawn. */
class Stale extends Error {}

/** The drawing was cancelled or came too late: no failure of the page. */
export const isCancel = (error: unknown): boolean =>
  error instanceof Stale || (error as Error)?.name === 'RenderingCancelledException';

/** The part of a page that a tile shows, in device px of the whole page. */
export interface Cut {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Draws the page, or a part of it, at `rs` device px per page unit. */
export async function drawTo(page: ViewerPage, rs: number, cut?: Cut): Promise<HTMLCanvasElement> {
  const load = S.loadSeq;
  const pdf = await getPdfPage(page);
  if (load !== S.loadSeq) throw new Stale();
  const viewport = pdf.getViewport({ scale: rs });
  const canvas = newCanvas(cut?.width ?? viewport.width, cut?.height ?? viewport.height);
  page.held = true;
  try {
    const task = pdf.render({
      canvas,
      viewport,
      background: '#fff',
      transform: cut && [1, 0, 0, 1, -cut.x, -cut.y],
    });
    page.task = task;
    withoutFrames(task);
    task.onContinue = (go: () => void) => untilRest(page).then(() => yieldTask(go));
    await task.promise;
    // A large canvas that comes into the page while it scrolls would cost a frame.
    await untilRest(page);
    if (page.task !== task || load !== S.loadSeq) throw new Stale();
    return canvas;
  } catch (error) {
    scrap(canvas);
    throw error;
  }
}

/**
 * The library would have each slice wait for an animation frame: late on a busy page, for ever on a hidden one. Its
 * switch for this is private; should it be gone one day, drawings are slower and nothing else.
 */
function withoutFrames(task: object): void {
  const { _internalRenderTask } = task as { _internalRenderTask?: { _useRequestAnimationFrame: boolean } };
  if (_internalRenderTask) _internalRenderTask._useRequestAnimationFrame = false;
}

/** Cancels the running drawing of a page, if there is one. */
export function cancelDrawing(page: ViewerPage): void {
  page.task?.cancel();
  page.task = null;
}

const CHECK_MS = 60;

/** Previews always go on; other drawings hold still while the view moves, unless they were cancelled. */
async function untilRest(page: ViewerPage): Promise<void> {
  const { task } = page;
  const hold = () => page.task === task && page.jobKind !== 'preview' && viewMoving();
  while (task && (page.paused = hold())) await new Promise((wake) => setTimeout(wake, CHECK_MS));
}

const waiting: (() => void)[] = [];
const channel = new MessageChannel();
channel.port1.onmessage = () => waiting.shift()?.();

/** Runs the function as a task of its own, sooner than a timer would and without holding back input and frames. */
export function yieldTask(run: () => void): void {
  waiting.push(run);
  channel.port2.postMessage(0);
}
