// The screen's picture viewer, and which page it shows.
import { createPageView } from '../../workshop/page-view.ts';
import type { PagePicture } from '../../workshop/record.ts';
import { $ } from '../base/page.ts';
import { C, F } from '../state.ts';
import { getPage, sharpPage } from './pages.ts';
import { viewerRules, type WireMark } from './viewer.ts';

const view = createPageView($('view'), viewerRules, {
  fetch: (pp) => getPage(pp, true),
  peek: sharpPage,
  pixelRatio: () => Math.max(devicePixelRatio, C.dpr ? 1 : 0),
});

export const { V } = view;

export function showPage(pp: number, picture: PagePicture, marks: readonly WireMark[], keep: boolean): void {
  F.shown = pp;
  view.show(pp, picture, marks, keep);
}

export function clearPage(): void {
  F.shown = 0;
  view.clear();
}
