import { on } from '../events.ts';
import { pages } from '../state.ts';
import { ui } from '../ui.ts';
import { paintLinks } from './links.ts';
import { onScrollEvent, onViewerResize } from './moves.ts';

/** Follows the scrolling and the size of the reading area. Called once, when the screen has been built. */
export function bindPages(): void {
  ui.viewer.addEventListener('scroll', onScrollEvent, { passive: true });
  new ResizeObserver(onViewerResize).observe(ui.viewer);
  on('built', () => paintLinks(pages[0]));
  on('pageRead', paintLinks);
}
