// Lifts the drawing while a sheet is open, so that the sheet does not cover the mark that it is about.
import type { Box } from '../../kit/geometry.ts';
import { markUnit } from '../../marks/geometry.ts';
import { ui } from '../base/elements.ts';
import { hint } from '../base/messages.ts';
import { contentOfEl } from '../pages/column.ts';
import { S, type ViewerPage } from '../state.ts';

/** A pin and its number reach so far above the place they stand at, in size units. */
const PIN = 28;
/** Px below the place that stay in sight, and px that buttons take at the top of the drawing. */
const BELOW = 12;
const BUTTONS = 60;
const SLIDE = { duration: 220, easing: 'cubic-bezier(.2, .7, .2, 1)' };

let lifted = 0;

/** What has to be seen while the sheet is open. */
let about: { sheet: HTMLElement; page: ViewerPage; part: () => Box } | null = null;

function lift(by: number): void {
  if (by === lifted) return;
  const { viewer, sizer } = ui;
  // The reading area grows downwards by as much: there is drawing beside the sheet, and the last page can move too.
  viewer.style.top = `${-by}px`;
  sizer.style.marginBottom = `${by}px`;
  const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
  if (!still) viewer.animate({ transform: [`translateY(${by - lifted}px)`, 'none'] }, SLIDE);
  lifted = by;
}

/** Moves the drawing as far up as it has to be now: the part was changed, the keyboard came or the phone was turned. */
export function fitSight(): void {
  if (!about) return;
  const { sheet, page, part } = about;
  const [left, top, right, bottom] = part();
  const desk = ui.viewer.parentElement!.getBoundingClientRect();
  // Where the sheet will stand: it is still sliding in.
  const free = sheet.parentElement!.getBoundingClientRect().top + sheet.offsetTop - desk.top;
  const onDesk = (x: number, y: number) =>
    contentOfEl(page, S.rot, { x: x * page.scale, y: y * page.scale }).y - ui.viewer.scrollTop;
  const [high, low] = [onDesk(left, top), onDesk(right, bottom)].sort((a, b) => a - b);
  const head = high - PIN * markUnit(page.w1) * page.scale;
  lift(Math.max(0, Math.min(low + BELOW - free, head - BUTTONS)));
}

const sizes = new ResizeObserver(fitSight);

/** Keeps a part of a page, in page units, in sight above the open sheet until `releaseSight`. */
export function keepInSight(sheet: HTMLElement, page: ViewerPage, part: () => Box): void {
  about = { sheet, page, part };
  // The tool's hint would cover the part.
  hint('');
  // The layer around the sheet gets smaller with the keyboard. The first look comes by itself.
  sizes.observe(sheet);
  sizes.observe(sheet.parentElement!);
}

/** The sheet closes: the drawing goes back to where it was. */
export function releaseSight(): void {
  about = null;
  sizes.disconnect();
  lift(0);
}
