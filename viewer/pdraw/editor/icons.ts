// The icons of the tool strip, the context menu and the Properties, on the 24 × 24 grid of the screens' icons.
// A name behind a drawing is the one it has in Lucide.
import { SHAPES } from '../../kit/icons.ts';
import { html, svg, type TemplateResult } from '../../kit/markup.ts';
import { own } from '../base/values.ts';

const ICONS = {
  select: svg`<path d="M13.97 15.76a3 3 0 0 1 1.8-1.8l5.71-2.08a1 1 0 0 0-.1-1.8l-17-7a1 1 0 0 0-1.3 1.3l7 17a1 1 0 0 0 1.86-.04z" fill="currentColor"/>`, // mouse-pointer-2
  line: svg`<path d="M22 2 2 22"/>`, // slash
  arrow: svg`<path d="M13 5h6v6"/><path d="M19 5 5 19"/>`, // move-up-right
  rect: SHAPES.box,
  ellipse: svg`<ellipse cx="12" cy="12" rx="10" ry="6"/>`,
  text: SHAPES.text,
  dim: svg`<path d="M3 5v14"/><path d="M21 5v14"/><path d="M3 12h18"/><path d="m7 8-4 4 4 4"/><path d="m17 8 4 4-4 4"/>`,
  measure: SHAPES.ruler,
  undo: SHAPES.undo,
  redo: svg`<path d="m15 14 5-5-5-5"/><path d="M20 9H9.5A5.5 5.5 0 0 0 4 14.5 5.5 5.5 0 0 0 9.5 20H13"/>`, // redo-2
  fit: SHAPES.fit,
  enlarge: svg`<path d="M15 3h6v6"/><path d="m21 3-7 7"/><path d="m3 21 7-7"/><path d="M9 21H3v-6"/>`, // maximize-2
  eye: SHAPES.eye,
  props: svg`<path d="M8 2v4"/><path d="M12 2v4"/><path d="M16 2v4"/><rect width="16" height="18" x="4" y="4" rx="2"/><path d="M8 10h6"/><path d="M8 14h8"/><path d="M8 18h5"/>`, // notepad-text
  ds: SHAPES.doc,
  rot: SHAPES.rotr,
  rotm: SHAPES.rotl,
  mirror: svg`<path d="M12 14v2"/><path d="M12 20v2"/><path d="M12 2v2"/><path d="M12 8v2"/><path d="M20.288 16.703A1 1 0 0 0 22 16V8a1 1 0 0 0-1.712-.703l-3.99 3.991a1 1 0 0 0-.001 1.424z"/><path d="M3.712 16.703A1 1 0 0 1 2 16V8a1 1 0 0 1 1.712-.703l3.99 3.991a1 1 0 0 1 .001 1.424z"/>`, // flip-vertical-2
  swap: svg`<path d="M8 3 4 7l4 4"/><path d="M4 7h16"/><path d="m16 21 4-4-4-4"/><path d="M20 17H4"/>`, // arrow-left-right
  front: svg`<rect x="3" y="3" width="12" height="12" rx="2" fill="currentColor"/><path d="M18 9h1a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2h-8a2 2 0 0 1-2-2v-1"/>`,
  back: svg`<rect x="9" y="9" width="12" height="12" rx="2" fill="currentColor"/><path d="M15 6V5a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v8a2 2 0 0 0 2 2h1"/>`,
  reset: svg`<path d="M12 5a8 8 0 1 1-7.4 4.9"/><path d="m15 2-3 3 3 3"/>`,
  lock: svg`<rect width="18" height="11" x="3" y="11" rx="2" ry="2"/><path d="M7 11V7a5 5 0 0 1 10 0v4"/>`,
  unlock: svg`<rect width="18" height="11" x="3" y="11" rx="2" ry="2"/><path d="M7 11V7a5 5 0 0 1 9.9-1"/>`, // lock-open
  copy: SHAPES.copy,
  dup: svg`<rect x="3" y="3" width="12" height="12" rx="2"/><rect x="9" y="9" width="12" height="12" rx="2"/>`,
  hide: SHAPES.eyeoff,
  del: SHAPES.trash,
  orveldel: svg`<path d="M3 6h18"/><path d="M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6"/><path d="M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2"/><path d="m9.5 11.5 5 5"/><path d="m14.5 11.5-5 5"/>`,
  orveladd: svg`<rect width="18" height="18" x="3" y="3" rx="2"/><path d="M8 12h8"/><path d="M12 8v8"/>`, // square-plus
  align: svg`<path d="M4 3v18"/><path d="M8 7h12"/><path d="M8 12h6"/><path d="M8 17h9"/>`,
  paste: svg`<rect width="8" height="4" x="8" y="2" rx="1" ry="1"/><path d="M16 4h2a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h2"/><path d="M12 11h4"/><path d="M12 16h4"/><path d="M8 11h.01"/><path d="M8 16h.01"/>`, // clipboard-list
  add: svg`<circle cx="12" cy="12" r="10"/><path d="M8 12h8"/><path d="M12 8v8"/>`, // circle-plus
  z100: SHAPES.search,
  all: svg`<path d="M5 3a2 2 0 0 0-2 2"/><path d="M19 3a2 2 0 0 1 2 2"/><path d="M21 19a2 2 0 0 1-2 2"/><path d="M5 21a2 2 0 0 1-2-2"/><path d="M9 3h1"/><path d="M14 3h1"/><path d="M9 21h1"/><path d="M14 21h1"/><path d="M3 9v1"/><path d="M3 14v1"/><path d="M21 9v1"/><path d="M21 14v1"/><rect x="9" y="9" width="6" height="6" rx="1"/>`,
};

export type EditorIcon = keyof typeof ICONS;

/** Without a known name it is an empty space of the same size. */
export function icon(name?: string | null, className = 'pde-i'): TemplateResult {
  return html`<svg class=${className} viewBox="0 0 24 24" aria-hidden="true">${own(ICONS, name ?? '')}</svg>`;
}
