// The regions of the page as index.html has them.

export type RegionId =
  | 'app'
  | 'head'
  | 'wsrc'
  | 'prog'
  | 'fbar'
  | 'tabs'
  | 'work'
  | 'left'
  | 'ltabs'
  | 'pos'
  | 'd3'
  | 'split'
  | 'right'
  | 'pchips'
  | 'view'
  | 'msg'
  | 'dtools'
  | 'miss'
  | 'mkbar'
  | 'mkr'
  | 'mech'
  | 'notes'
  | 'alldone'
  | 'snack'
  | 'bar'
  | 'sheetwrap'
  | 'refusals'
  | 'toast';

/** The element of that id. */
export function el(id: RegionId): HTMLElement {
  return document.getElementById(id)!;
}

/** Whether the layout shows a pane now. */
export const posVisible = (): boolean => !el('left').hidden && !el('pos').hidden;
export const d3Visible = (): boolean => !el('left').hidden && !el('d3').hidden;
export const drawVisible = (): boolean => !el('right').hidden;
