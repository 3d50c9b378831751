// A picture viewer that shows submittal pages, and swaps in a page's sharper copy when the zoom calls for it.
import type { PageAnswer } from './page-cache.ts';
import { needsSharper, type PictureBox, type ViewerRules, viewer } from './picture/viewer.ts';
import type { PagePicture } from './record.ts';

export interface SharperPages {
  fetch(pp: number): Promise<PageAnswer>;
  /** The sharper copy if it has been asked for already. */
  peek(pp: number): Promise<PageAnswer> | undefined;
  pixelRatio(): number;
}

export function createPageView<Mark extends PictureBox>(
  view: HTMLElement,
  rules: ViewerRules<Mark>,
  sharper: SharperPages,
) {
  /** A new record for each page that comes into the view: the same number may be of another submittal. */
  let shown: { pp: number } | null = null;

  const blurred = () => needsSharper(V.scale(), sharper.pixelRatio());
  const V = viewer(view, rules, () => {
    if (shown && blurred()) void sharpen(sharper.fetch(shown.pp));
  });

  async function sharpen(asked: Promise<PageAnswer> | undefined) {
    const wanted = shown;
    const page = await asked;
    if (page?.ok && wanted === shown && blurred()) V.sharpen(V.key, page.url);
  }

  return {
    V,
    /** Shows a page with these marks and flies to them; with `keep` nothing moves. */
    show(pp: number, { url, w, h }: PagePicture, marks: readonly Mark[], keep = false) {
      if (shown?.pp !== pp) shown = { pp };
      V.show(`p${pp}`, url, w, h, marks, keep);
      void sharpen(sharper.peek(pp));
    },
    clear() {
      shown = null;
      V.clear();
    },
  };
}
