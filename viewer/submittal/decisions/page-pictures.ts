// The pictures of the marked pages that go with a rejection or a request for changes.
import type { BridgeResult, ByteValue } from '../../bridge/contract.ts';
import type { PagePicture, PagePictureMeta, PictureSlot } from '../actions.ts';
import { t } from '../base/texts.ts';
import { markedPages } from '../marking/marks.ts';
import { markMeta } from '../output/request-text.ts';
import { snapOne, snapshotName } from '../output/snapshots.ts';
import { S } from '../state.ts';
import { begin } from './decision-sheet.ts';

interface Pictures {
  files: PagePicture[];
  meta: PagePictureMeta[];
  slots: Record<PictureSlot, ByteValue>;
}

/**
 * Calls the app with pictures of all marked pages. Each is made when its turn to be sent comes: a phone has no room for
 * those of forty scans. When one cannot be made this fails, and the app has not been called.
 */
export async function sendPictures(
  archiver: number,
  send: (pictures: Pictures) => Promise<BridgeResult<object>>,
): Promise<BridgeResult<object>> {
  const pages = markedPages();
  /** The page whose picture is being made, or could not be made; 0 for none. */
  let making = 0;
  let isOver = false;

  const picture = (n: number): ByteValue => ({
    async arrayBuffer() {
      making = n;
      const shot = await snapOne(n);
      // Who has been told that it failed must not find it sent after all.
      if (!shot || isOver) throw new Error(`No picture of page ${n}`);
      making = 0;
      if (n === pages.at(-1)) begin(t('Sending…'));
      return shot.file.buffer as ArrayBuffer;
    },
  });

  const files = pages.map((page, i) => ({ slot: `file${i}` as const, name: snapshotName(page), page }));
  const meta = files.map(({ name, page }) => ({
    name,
    page_count: 1 as const,
    markups: S.marks.filter((mark) => mark.page === page).map(markMeta),
    drawn_on_archiver_id: archiver,
  }));
  const slots = Object.fromEntries(files.map(({ slot, page }) => [slot, picture(page)]));

  begin(t(pages.length ? 'Preparing the pages…' : 'Sending…'));
  const answer = await send({ files, meta, slots });
  isOver = true;
  if (making) throw new Error(`No picture of page ${making}`);
  return answer;
}
