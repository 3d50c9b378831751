// The pictures of the marked pages that go with a rejection or a request for changes.
import type { PagePicture, PagePictureMeta, PictureSlot } from '../actions.ts';
import { markedPages } from '../marking/marks.ts';
import { markMeta } from '../output/request-text.ts';
import { snapAll } from '../output/snapshots.ts';
import { S } from '../state.ts';

interface Pictures {
  files: PagePicture[];
  meta: PagePictureMeta[];
  slots: Record<PictureSlot, Uint8Array>;
}

/** Pictures of all marked pages as a request carries them. Fails when one of them cannot be made. */
export async function pictures(archiver: number): Promise<Pictures> {
  const pages = markedPages();
  const shots = await snapAll(pages);
  if (shots.length < pages.length) throw new Error(`${pages.length - shots.length} pages without a picture`);
  const slot = (i: number): PictureSlot => `file${i}`;
  return {
    files: shots.map(({ name, page }, i) => ({ slot: slot(i), name, page })),
    meta: shots.map(({ name, page }) => ({
      name,
      page_count: 1,
      markups: S.marks.filter((mark) => mark.page === page).map(markMeta),
      drawn_on_archiver_id: archiver,
    })),
    slots: Object.fromEntries(shots.map(({ file }, i) => [slot(i), file])),
  };
}
