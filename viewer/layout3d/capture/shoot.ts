/*
 * Takes the picture for a price request and sends it. capShoot draws the frame's content to a
 * canvas, encodes it as JPEG, uploads it and enters the result in S.cap, from which capPaint
 * redraws the bar. The canvas is drawn before the first await, so the picture shows the view as it
 * was at the tap.
 */
import { call, log } from '../shell/app.ts';
import { el } from '../shell/elements.ts';
import { REDUCED } from '../shell/motion.ts';
import { t } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { measGet } from '../stage/measuring.ts';
import { shownTags } from '../stage/tags.ts';
import { cfg, S } from '../state.ts';
import { CAP_H, CAP_W, type CaptureFrame } from './frame.ts';
import { capDrawCaption, capDrawTag } from './ink.ts';
import { capJpeg, encoderOf } from './jpeg.ts';
import { capFr, capPaint } from './layer.ts';
import { capCaption, capErr } from './words.ts';

/** Keeps the legend of the dimensions above the caption. */
const CAPTION_SCALE = 1.6;

const THUMBS = 4;

/** What the frame shows, with tags, dimensions and caption. */
function takePicture(frame: CaptureFrame, exportName: string): HTMLCanvasElement {
  const view = S.view!;
  // A frame 370 px wide gives about 3.46, so what is written keeps its proportion to the panel on
  // every screen.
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
      // Later drawing covers earlier: tags first, then dimensions, and the caption on top.
      for (const part of shownTags()) {
        const { x, y, behind } = view.screen(part, CAP_W, CAP_H);
        if (!behind && x >= 0 && x <= CAP_W && y >= 0 && y <= CAP_H) capDrawTag(g, part.tag, x, y, k);
      }
      // A failure here costs the picture only its dimensions; the caption is still written.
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
  // Panel and view are held from here on, so label and export id match the rendered picture even
  // if S.cur changes during the upload.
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
  // Nothing is awaited between the check of busy and this line, so a second tap cannot slip in. A
  // failed rendering returns earlier and leaves the shutter free.
  cap.busy = true;
  flash(frame);
  capPaint();
  const jpg = await capJpeg(encoderOf(canvas));
  if (!jpg) log('capture: no JPEG');
  const answer = jpg && (await call('rfq_shot', { label: cur.panel, export_id: cur.exportId }, { jpg }));
  cap.busy = false;
  if (answer?.ok) {
    const { count, duplicate } = answer;
    // The server's count wins if it is a whole number from 0 up. Otherwise it is reckoned here: 11
    // becomes 12, or stays 11 for a duplicate.
    const told = typeof count === 'number' && Number.isInteger(count) && count >= 0;
    cap.count = told ? count : cap.count + (duplicate ? 0 : 1);
    if (!duplicate) keepThumb(jpg!);
    toast(t(duplicate ? 'Duplicate picture' : 'Picture added'), duplicate ? '' : 'ok');
  } else toast(answer ? capErr(answer) : t('The picture could not be taken.'), 'err');
  capPaint();
}

function keepThumb(picture: Blob): void {
  const thumbs = [URL.createObjectURL(picture), ...S.cap!.thumbs];
  // The newest comes first; splice cuts off what lies past the fourth, and revoking those
  // addresses lets the browser free their pictures.
  for (const dropped of thumbs.splice(THUMBS)) URL.revokeObjectURL(dropped);
  // A new array, not a changed one: capRecount compares the arrays to notice a picture added while
  // it was asking.
  S.cap!.thumbs = thumbs;
}

/** The frame lights up for a moment, as a camera's does. */
function flash({ x, y, w, h }: CaptureFrame): void {
  if (REDUCED) return;
  const light = document.createElement('div');
  light.className = 'flash';
  light.style.cssText = `left:${x}px;top:${y}px;width:${w}px;height:${h}px`;
  // The frame's numbers are px of the stage, so the light has to hang there.
  el('stage').append(light);
  setTimeout(() => light.remove(), 400);
}
