// The screen's picture viewer, and which page it shows.
import type { PageAnswer } from '../../workshop/page-cache.ts';
import { needsSharper, viewer } from '../../workshop/picture/viewer.ts';
import type { PagePicture } from '../../workshop/record.ts';
import { $ } from '../base/page.ts';
import { C, F } from '../state.ts';
import { getPage, sharpPage } from './pages.ts';
import { viewerRules, type WireMark } from './viewer.ts';

export const V = viewer($('view'), viewerRules, () => {
  if (F.shown && blurred()) void sharpen(getPage(F.shown, true));
});

const blurred = () => needsSharper(V.scale(), Math.max(devicePixelRatio, C.dpr ? 1 : 0));

/** Counts the clearings: after one, the same page number may be of another submittal. */
let cleared = 0;

async function sharpen(asked: Promise<PageAnswer> | undefined): Promise<void> {
  const [key, before] = [V.key, cleared];
  const page = await asked;
  if (page?.ok && before === cleared && blurred()) V.sharpen(key, page.url);
}

/** Shows a page with a wire's marks and flies to them; with `keep` nothing moves. */
export function showPage(
  pp: number,
  { url, w, h }: PagePicture,
  marks: readonly WireMark[],
  keep = false,
): void {
  F.shown = pp;
  V.show(`p${pp}`, url, w, h, marks, keep);
  void sharpen(sharpPage(pp));
}

export function clearPage(): void {
  cleared++;
  F.shown = 0;
  V.clear();
}
