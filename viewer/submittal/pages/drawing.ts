// One drawing of a page into a new canvas, cut into slices that let fingers and frames through.
import { S, type ViewerPage } from '../state.ts';
import { getPdfPage } from './reading.ts';
import { newCanvas, scrap } from './surfaces.ts';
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
  try {
    const task = pdf.render({
      canvas,
      viewport,
      background: '#fff',
      transform: cut && [1, 0, 0, 1, -cut.x, -cut.y],
    });
    page.task = task;
    task.onContinue = (go: () => void) => contLater(page, go);
    await task.promise;
    if (load !== S.loadSeq) throw new Stale();
    return canvas;
  } catch (error) {
    scrap(canvas);
    throw error;
  }
}

const CHECK_MS = 60;

/** Between two slices: previews go on, other drawings hold still while the view moves. */
function contLater(page: ViewerPage, go: () => void) {
  const { task } = page;
  page.paused = page.jobKind !== 'preview' && viewMoving();
  if (!page.paused) return yieldTask(go);
  setTimeout(() => {
    // Cancelled meanwhile: the page may be drawing something else by now.
    if (page.task === task) contLater(page, go);
  }, CHECK_MS);
}

const waiting: (() => void)[] = [];
const channel = new MessageChannel();
channel.port1.onmessage = () => waiting.shift()?.();

/** Runs the function as a task of its own, sooner than a timer would and without holding back input and frames. */
function yieldTask(run: () => void): void {
  waiting.push(run);
  channel.port2.postMessage(0);
}
