// Taking a picture for a price request: rendering it, writing tags and caption on it, and sending it.
import { noVerdict } from '../../kit/failure.ts';
import { call, log } from '../base/app.ts';
import { el, REDUCED } from '../base/elements.ts';
import { t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { shownTags } from '../stage/labels.ts';
import { measGet } from '../stage/measuring.ts';
import { cfg, S } from '../state.ts';
import { CAP_H, CAP_W, type CaptureFrame } from './frame.ts';
import { capJpeg, encoderOf } from './jpeg.ts';
import { capFr, capPaint, capRecount } from './mode.ts';
import { capCaption, capErr } from './texts.ts';

/** Keeps the legend of the dimensions above the caption. */
const CAPTION_SCALE = 1.6;

const THUMBS = 4;

/** What the frame shows, with tags, dimensions and caption. */
function takePicture(frame: CaptureFrame, exportName: string): HTMLCanvasElement {
  const view = S.view!;
  const k = CAP_W / Math.max(1, frame.w);
  const tool = measGet();
  return view.renderCrop(
    CAP_W,
    CAP_H,
    frame,
    frame.W,
    frame.H,
    S.bg === 'dark' ? '#1b2129' : '#eef1f5',
    (g, project) => {
      for (const part of shownTags()) {
        const { x, y, behind } = view.screen(part, CAP_W, CAP_H);
        if (!behind && x >= 0 && x <= CAP_W && y >= 0 && y <= CAP_H) capDrawTag(g, part.tag, x, y, k);
      }
      try {
        tool?.draw(g, project, k, CAP_W, CAP_H, { dims: true, capK: CAPTION_SCALE });
      } catch (failure) {
        log(`capture dimensions: ${(failure as Error).message}`);
      }
      capDrawCaption(g, capCaption(cfg.title ?? '', exportName, new Date()), CAP_W, CAP_H);
    },
  );
}

/** Takes one picture of what the frame shows and adds it to the price request. */
export async function capShoot(): Promise<void> {
  const { cap, view, cur } = S;
  if (!cap || cap.busy || !view || view.dead || view.lost || !cur || S.msgKind) return;
  const frame = capFr();
  let canvas: HTMLCanvasElement;
  try {
    canvas = takePicture(frame, cur.panel);
  } catch (failure) {
    log(`capture render: ${(failure as Error).message}`);
    toast(t('The picture could not be taken.'), 'err');
    return;
  }
  cap.busy = true;
  capFlash(frame);
  capPaint();
  const jpg = await capJpeg(encoderOf(canvas));
  if (!jpg) log('capture: no JPEG');
  const answer = jpg && (await call('rfq_shot', { label: cur.panel, export_id: cur.exportId }, { jpg }));
  cap.busy = false;
  if (answer?.ok) {
    const { count, duplicate } = answer;
    const told = typeof count === 'number' && Number.isInteger(count) && count >= 0;
    cap.count = told ? count : cap.count + (duplicate ? 0 : 1);
    if (!duplicate) keepThumb(jpg!);
    toast(t(duplicate ? 'Duplicate picture' : 'Picture added'), duplicate ? '' : 'ok');
  } else toast(answer ? capErr(answer) : t('The picture could not be taken.'), 'err');
  capPaint();
  // The count tells whether a picture whose answer got lost was added.
  if (answer && noVerdict(answer)) void capRecount();
}

function keepThumb(picture: Blob): void {
  const thumbs = [URL.createObjectURL(picture), ...S.cap!.thumbs];
  for (const dropped of thumbs.splice(THUMBS)) URL.revokeObjectURL(dropped);
  S.cap!.thumbs = thumbs;
}

/** The frame lights up for a moment, as a camera's does. */
function capFlash({ x, y, w, h }: CaptureFrame): void {
  if (REDUCED) return;
  const light = document.createElement('div');
  light.className = 'flash';
  light.style.cssText = `left:${x}px;top:${y}px;width:${w}px;height:${h}px`;
  el('stage').append(light);
  setTimeout(() => light.remove(), 400);
}

// What is written on a picture beside the dimensions.

/** Fonts that every phone has in both languages: a web font might not have loaded yet. */
const FONT = 'system-ui, Roboto, "Noto Sans Arabic", "Noto Sans", sans-serif';

/** Writes a device's tag on its plate, centred on a place. `k`: picture pixels for each pixel of the stage. */
function capDrawTag(g: CanvasRenderingContext2D, tag: string, x: number, y: number, k: number): void {
  if (!tag) return;
  g.save();
  g.font = `600 ${11 * k}px ${FONT}`;
  g.direction = 'ltr';
  g.textAlign = 'center';
  g.textBaseline = 'middle';
  const width = g.measureText(tag).width + 12 * k;
  const height = 16 * k;
  const box = [x - width / 2, y - height / 2, width, height] as const;
  g.beginPath();
  // Web views before Chromium 99 have no rounded ones.
  if (g.roundRect) g.roundRect(...box, 5 * k);
  else g.rect(...box);
  g.fillStyle = 'rgb(255 255 255 / .9)';
  g.fill();
  g.lineWidth = k;
  g.strokeStyle = '#2f80ed';
  g.stroke();
  g.fillStyle = '#0b2f5c';
  g.fillText(tag, x, y + 0.5 * k);
  g.restore();
}

const RIGHT_TO_LEFT = /[\u0590-\u08ff]/;

/** Writes the caption on a dark strip along the foot of a W × H picture. */
function capDrawCaption(g: CanvasRenderingContext2D, text: string, W: number, H: number): void {
  const s = W / 1280;
  const size = Math.round(19 * s);
  const strip = Math.round(size + 18 * s);
  const margin = Math.round(16 * s);
  const rtl = RIGHT_TO_LEFT.test(text);
  g.save();
  g.fillStyle = 'rgb(15 20 26 / .62)';
  g.fillRect(0, H - strip, W, strip);
  g.font = `600 ${size}px ${FONT}`;
  g.fillStyle = '#fff';
  g.textBaseline = 'middle';
  g.direction = rtl ? 'rtl' : 'ltr';
  g.textAlign = rtl ? 'right' : 'left';
  g.fillText(text, rtl ? W - margin : margin, H - strip / 2, W - 2 * margin);
  g.restore();
}
