// The page's regions, and whether they may move.

/**
 * The regions of the page as index.html has them, from the bar at the top to the sheet over everything. Each is
 * painted by one part of the page and may be measured, hidden or shown by others.
 */
export type RegionId =
  | 'app'
  | 'head'
  | 'panels'
  | 'stage'
  | 'labels'
  | 'amps'
  | 'tools'
  | 'views'
  | 'cap'
  | 'card'
  | 'layers'
  | 'find'
  | 'msg'
  | 'toast'
  | 'backdrop'
  | 'info';

/** The element of that id. */
export function el(id: RegionId): HTMLElement {
  return document.getElementById(id)!;
}

/** The user prefers reduced motion; read once, when the page loads. Flights then land at once and nothing flashes. */
export const REDUCED = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
