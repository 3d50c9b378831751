// The screens' icons: line drawings on a 24 × 24 grid, strokes 2 wide with round ends in the colour of the text.
// From Lucide 1.94.0, whose name stands behind a drawing that we call otherwise (licence: fonts/LICENCE-lucide.txt).
// For a new one take the shapes of its file in lucide-static/icons.
import { html, nothing, svg, type TemplateResult } from './markup.ts';

/**
 * Two strokes that cross in the middle of the grid, at (12, 12). In path data a capital letter
 * takes coordinates on the grid, and a small one steps from the current point. So M18 6 6 18 draws
 * from (18, 6) to (6, 18), and m6 6 12 12 starts at (6, 6) and goes 12 each way to (18, 18). Both
 * close and x show this constant, so a change here reaches both names.
 */
const cross = svg`<path d="M18 6 6 18"/><path d="m6 6 12 12"/>`; // x
/**
 * The arc starts at the right, (21, 12), and runs clockwise through the bottom and the left to the
 * top, (12, 3): three quarters of a circle of radius 9. A curve then leads down to (21, 8), the
 * corner of the arrowhead that the second path draws. Shared by refresh and rotr; rotl is a
 * drawing of its own, the mirror image, and has to be changed along with this one to stay a pair.
 */
const clockwise = svg`<path d="M21 12a9 9 0 1 1-9-9c2.52 0 4.93 1 6.74 2.74L21 8"/><path d="M21 3v5h-5"/>`; // rotate-cw
/**
 * The dot of the exclamation mark is a line only 0.01 long: the round ends of the stroke make it a
 * disc as wide as the line. With flat ends it would vanish. The same trick draws the dots in help,
 * info, door, list and more. Both alert and warn show this constant.
 */
const warning = svg`<path d="m21.73 18-8-14a2 2 0 0 0-3.48 0l-8 14A2 2 0 0 0 4 21h16a2 2 0 0 0 1.73-3"/><path d="M12 9v4"/><path d="M12 17h.01"/>`; // triangle-alert

/**
 * The shapes carry no svg element of their own and are of use only inside the one that icon()
 * draws. They need the svg tag rather than html, since lit would otherwise create the paths as
 * unknown HTML elements, which draw nothing. Nearly all leave colour and line width to what they
 * inherit; list and more set a stroke-width on single paths, which overrides the inherited one
 * there. With satisfies every value is checked to be a template while the keys stay known one by
 * one; a type annotation of Record would widen them to string.
 */
export const SHAPES = {
  alert: warning,
  back: svg`<path d="m12 19-7-7 7-7"/><path d="M19 12H5"/>`, // arrow-left
  bolt: svg`<path d="M15.914 4a1.5 1.5 0 0 0-2.474-1.561l-9 9A1.5 1.5 0 0 0 5.5 14h4.002a.5.5 0 0 1 .471.666L8.086 20a1.5 1.5 0 0 0 2.475 1.56l9-9A1.5 1.5 0 0 0 18.5 10h-3.997a.5.5 0 0 1-.472-.667z"/>`, // zap
  box: svg`<rect x="2" y="5" width="20" height="14" rx="2"/>`, // rectangle-horizontal
  check: svg`<path d="M20 6 9 17l-5-5"/>`,
  clip: svg`<path d="m16 6-8.414 8.586a2 2 0 0 0 2.829 2.829l8.414-8.586a4 4 0 1 0-5.657-5.657l-8.379 8.551a6 6 0 1 0 8.485 8.485l8.379-8.551"/>`, // paperclip
  clock: svg`<circle cx="12" cy="12" r="10"/><path d="M12 6v6l4 2"/>`,
  close: cross,
  copy: svg`<rect width="14" height="14" x="8" y="8" rx="2" ry="2"/><path d="M4 16c-1.1 0-2-.9-2-2V4c0-1.1.9-2 2-2h10c1.1 0 2 .9 2 2"/>`,
  cube: svg`<path d="M21 8a2 2 0 0 0-1-1.73l-7-4a2 2 0 0 0-2 0l-7 4A2 2 0 0 0 3 8v8a2 2 0 0 0 1 1.73l7 4a2 2 0 0 0 2 0l7-4A2 2 0 0 0 21 16Z"/><path d="m3.3 7 8.7 5 8.7-5"/><path d="M12 22V12"/>`, // box
  doc: svg`<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.704.706l3.588 3.588A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2z"/><path d="M14 2v5a1 1 0 0 0 1 1h5"/><path d="M10 9H8"/><path d="M16 13H8"/><path d="M16 17H8"/>`, // file-text
  door: svg`<path d="M19 21V5a2 2 0 0 0-2-2H7a2 2 0 0 0-2 2v16"/><path d="M2 21h20"/><path d="M9 12h.01"/>`, // door-closed
  down: svg`<path d="m6 9 6 6 6-6"/>`, // chevron-down
  eraser: svg`<path d="M21 21H8a2 2 0 0 1-1.42-.587l-3.994-3.999a2 2 0 0 1 0-2.828l10-10a2 2 0 0 1 2.829 0l5.999 6a2 2 0 0 1 0 2.828L12.834 21"/><path d="m5.082 11.09 8.828 8.828"/>`,
  external: svg`<path d="M15 3h6v6"/><path d="M10 14 21 3"/><path d="M18 13v6a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2h6"/>`, // external-link
  eye: svg`<path d="M2.062 12.348a1 1 0 0 1 0-.696 10.75 10.75 0 0 1 19.876 0 1 1 0 0 1 0 .696 10.75 10.75 0 0 1-19.876 0"/><circle cx="12" cy="12" r="3"/>`,
  eyeoff: svg`<path d="M10.733 5.076a10.744 10.744 0 0 1 11.205 6.575 1 1 0 0 1 0 .696 10.8 10.8 0 0 1-1.444 2.49"/><path d="M14.084 14.158a3 3 0 0 1-4.242-4.242"/><path d="M17.479 17.499a10.75 10.75 0 0 1-15.417-5.151 1 1 0 0 1 0-.696 10.75 10.75 0 0 1 4.446-5.143"/><path d="m2 2 20 20"/>`, // eye-off
  fit: svg`<path d="M8 3H5a2 2 0 0 0-2 2v3"/><path d="M21 8V5a2 2 0 0 0-2-2h-3"/><path d="M3 16v3a2 2 0 0 0 2 2h3"/><path d="M16 21h3a2 2 0 0 0 2-2v-3"/>`, // maximize
  hand: svg`<path d="M18 11V6a2 2 0 0 0-2-2 2 2 0 0 0-2 2"/><path d="M14 10V4a2 2 0 0 0-2-2 2 2 0 0 0-2 2v2"/><path d="M10 10.5V6a2 2 0 0 0-2-2 2 2 0 0 0-2 2v8"/><path d="M18 8a2 2 0 1 1 4 0v6a8 8 0 0 1-8 8h-2c-2.8 0-4.5-.86-5.99-2.34l-3.6-3.6a2 2 0 0 1 2.83-2.82L7 15"/>`,
  help: svg`<circle cx="12" cy="12" r="10"/><path d="M9 9.5a3 2.5 0 0 1 6 0c0 2-2 2-3 3.5"/><path d="M12 17h.01"/>`, // circle-question-mark
  image: svg`<rect width="18" height="18" x="3" y="3" rx="2"/><circle cx="9" cy="9" r="2"/><path d="m21 15-3.086-3.086a2 2 0 0 0-2.828 0L6 21"/>`,
  info: svg`<circle cx="12" cy="12" r="10"/><path d="M12 16v-4"/><path d="M12 8h.01"/>`,
  ink: svg`<path d="M7 3.5c5-2 7 2.5 3 4C1.5 10 2 15 5 16c5 2 9-10 14-7s.5 13.5-4 12c-5-2.5.5-11 6-2"/>`, // line-squiggle
  layers: svg`<path d="M12.83 2.18a2 2 0 0 0-1.66 0L2.6 6.08a1 1 0 0 0 0 1.83l8.58 3.91a2 2 0 0 0 1.66 0l8.58-3.9a1 1 0 0 0 0-1.83z"/><path d="M2 12a1 1 0 0 0 .58.91l8.6 3.91a2 2 0 0 0 1.65 0l8.58-3.9A1 1 0 0 0 22 12"/><path d="M2 17a1 1 0 0 0 .58.91l8.6 3.91a2 2 0 0 0 1.65 0l8.58-3.9A1 1 0 0 0 22 17"/>`,
  link: svg`<path d="m11 6 1.5-1.5a5 5 0 0 1 8.415 3.51A5 5 0 0 1 19.5 11.5L18 13"/><path d="m13 18-1.5 1.5a5 5 0 0 1-8.415-3.51A5 5 0 0 1 4.5 12.5L6 11"/><path d="m9 15 6-6"/>`,
  min: svg`<path d="M12 17V3"/><path d="m6 11 6 6 6-6"/><path d="M19 21H5"/>`, // arrow-down-to-line
  moon: svg`<path d="M20.985 12.486a9 9 0 1 1-9.473-9.472c.405-.022.617.46.402.803a6 6 0 0 0 8.268 8.268c.344-.215.825-.004.803.401"/>`,
  page: svg`<path d="M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.704.706l3.588 3.588A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2z"/><path d="M14 2v5a1 1 0 0 0 1 1h5"/>`, // file
  panelboard: svg`<rect width="18" height="18" x="3" y="3" rx="2"/><path d="M3 9h18"/><path d="M9 21V9"/>`, // panels-top-left
  pen: svg`<path d="M21.174 6.812a1 1 0 0 0-3.986-3.987L3.842 16.174a2 2 0 0 0-.5.83l-1.321 4.352a.5.5 0 0 0 .623.622l4.353-1.32a2 2 0 0 0 .83-.497z"/>`,
  pin: svg`<path d="M20 10c0 4.993-5.539 10.193-7.399 11.799a1 1 0 0 1-1.202 0C9.539 20.193 4 14.993 4 10a8 8 0 0 1 16 0"/><circle cx="12" cy="10" r="3"/>`, // map-pin
  plus: svg`<path d="M5 12h14"/><path d="M12 5v14"/>`,
  refresh: clockwise,
  rotl: svg`<path d="M3 12a9 9 0 1 0 9-9 9.75 9.75 0 0 0-6.74 2.74L3 8"/><path d="M3 3v5h5"/>`, // rotate-ccw
  rotr: clockwise,
  ruler: svg`<path d="M21.3 15.3a2.4 2.4 0 0 1 0 3.4l-2.6 2.6a2.4 2.4 0 0 1-3.4 0L2.7 8.7a2.41 2.41 0 0 1 0-3.4l2.6-2.6a2.41 2.41 0 0 1 3.4 0Z"/><path d="m14.5 12.5 2-2"/><path d="m11.5 9.5 2-2"/><path d="m8.5 6.5 2-2"/><path d="m17.5 15.5 2-2"/>`,
  save: svg`<path d="M15.2 3a2 2 0 0 1 1.4.6l3.8 3.8a2 2 0 0 1 .6 1.4V19a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z"/><path d="M17 21v-7a1 1 0 0 0-1-1H8a1 1 0 0 0-1 1v7"/><path d="M7 3v4a1 1 0 0 0 1 1h7"/>`,
  search: svg`<path d="m21 21-4.34-4.34"/><circle cx="11" cy="11" r="8"/>`,
  send: svg`<path d="M10.03 15.76a3 3 0 0 0-1.8-1.8l-5.71-2.08a1 1 0 0 1 .1-1.8l17-7a1 1 0 0 1 1.3 1.3l-7 17a1 1 0 0 1-1.86-.04z"/><path d="M20.7 3.3 9.34 14.66"/>`,
  share: svg`<circle cx="18" cy="5" r="3"/><circle cx="6" cy="12" r="3"/><circle cx="18" cy="19" r="3"/><line x1="8.59" x2="15.42" y1="13.51" y2="17.49"/><line x1="15.41" x2="8.59" y1="6.51" y2="10.49"/>`, // share-2
  sun: svg`<circle cx="12" cy="12" r="4"/><path d="M12 2v2"/><path d="M12 20v2"/><path d="m4.93 4.93 1.41 1.41"/><path d="m17.66 17.66 1.41 1.41"/><path d="M2 12h2"/><path d="M20 12h2"/><path d="m6.34 17.66-1.41 1.41"/><path d="m19.07 4.93-1.41 1.41"/>`,
  tag: svg`<path d="M12.586 2.586A2 2 0 0 0 11.172 2H4a2 2 0 0 0-2 2v7.172a2 2 0 0 0 .586 1.414l8.704 8.704a2.426 2.426 0 0 0 3.42 0l6.58-6.58a2.426 2.426 0 0 0 0-3.42z"/><circle cx="7.5" cy="7.5" r=".5" fill="currentColor"/>`,
  text: svg`<path d="M12 4v16"/><path d="M4 7V5a1 1 0 0 1 1-1h14a1 1 0 0 1 1 1v2"/><path d="M9 20h6"/>`, // type
  trash: svg`<path d="M10 11v6"/><path d="M14 11v6"/><path d="M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6"/><path d="M3 6h18"/><path d="M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2"/>`, // trash-2
  undo: svg`<path d="M9 14 4 9l5-5"/><path d="M4 9h10.5a5.5 5.5 0 0 1 5.5 5.5 5.5 5.5 0 0 1-5.5 5.5H11"/>`, // undo-2
  up: svg`<path d="m18 15-6-6-6 6"/>`, // chevron-up
  warn: warning,
  x: cross,
  xcircle: svg`<circle cx="12" cy="12" r="10"/><path d="m15 9-6 6"/><path d="m9 9 6 6"/>`, // circle-x
  zoom: svg`<circle cx="11" cy="11" r="8"/><line x1="21" x2="16.65" y1="21" y2="16.65"/><line x1="11" x2="11" y1="8" y2="14"/><line x1="8" x2="14" y1="11" y2="11"/>`, // zoom-in
  // Our own: dots drawn thicker so that they read as dots, and a bubble with a handset in place of a logo.
  list: svg`<path d="M8 6h13M8 12h13M8 18h13"/><path stroke-width="3" d="M3.5 6h.01M3.5 12h.01M3.5 18h.01"/>`,
  more: svg`<path stroke-width="3.2" d="M5 12h.01M12 12h.01M19 12h.01"/>`,
  whatsapp: svg`<path d="M3 21l1.7-4.6A9 9 0 1 1 8.2 20z"/><path d="M9 8.6c0 3.4 2.9 6.4 6.3 6.5l1.2-1.7-2-1.2-1.1.8a4.5 4.5 0 0 1-2-2l.8-1.1-1.2-2z"/>`,
} satisfies Record<string, TemplateResult>;

/**
 * The union of the keys above, so a new drawing is a valid name as soon as it has its entry, and
 * taking one out turns its remaining uses into type errors. For instance 'close' is accepted and
 * 'closed' is not. The check ends with compiling: a name that comes in as data and is cast to this
 * type may still have no drawing.
 */
export type IconName = keyof typeof SHAPES;

/** Arrows along the reading direction turn round in Arabic; nothing else does. */
const TURNING = new Set<IconName>(['back', 'send']);

/**
 * An icon, `size` px square, or as large as its place makes it (20 px). Hidden from assistive technology: a control
 * without words needs a label. An unknown name leaves an empty space of that size.
 */
export function icon(name: IconName, size?: number): TemplateResult {
  return html`<svg class=${TURNING.has(name) ? 'icon flip' : 'icon'} viewBox="0 0 24 24" aria-hidden="true" focusable="false"
    style=${size ? `width:${size}px;height:${size}px` : nothing}>${SHAPES[name]}</svg>`;
}
