// The Renumber tool: from a tap to the printed number under it and its device.
import { type PageWord, rnNearTag, rnPickItem, type TextRun, wordsOfRun } from '../../marks/words.ts';
import type { Pan } from '../gestures/state.ts';
import { getPdfPage } from '../pages/reading.ts';
import { ptOf } from '../pages/view.ts';
import { hint } from '../shell/feedback.ts';
import { sheet } from '../shell/sheet.ts';
import { t } from '../shell/texts.ts';
import { S, type ViewerPage } from '../state.ts';
import { isRead } from './marks.ts';
import { rnAsk } from './sheets/renumber.ts';
import { GM } from './state.ts';

/** How far beside a number a tap may land, and how far from it its device's tag may stand, in PDF points. */
const BESIDE = 6;
const TAG_WITHIN = 90;
/** After a tap the phone sends a click, which must not press what the sheet brings. */
const CLICK_MS = 350;

const read = new WeakMap<ViewerPage, Promise<PageWord[]>>();

/** The words printed on a page, read once. When that fails there are none, and the next question reads again. */
function rnItems(page: ViewerPage): Promise<PageWord[]> {
  const known = read.get(page);
  if (known) return known;
  const words = getPdfPage(page)
    .then((pdf) => pdf.getTextContent())
    .then(({ items }) => (items as TextRun[]).flatMap(wordsOfRun));
  read.set(page, words);
  return words.catch(() => {
    read.delete(page);
    return [];
  });
}

/** Finds the number that a tap means and asks for its new one. */
export async function rnPick({ page }: Pan, event: PointerEvent): Promise<void> {
  if (!GM.on) return hint(t('Renumber is for the team markings only.'));
  const at = page && ptOf(page, event);
  if (!at || !isRead(page)) return;
  const [x, y] = page.vp.convertToPdfPoint(at.x, at.y);
  const words = await rnItems(page);
  const word = rnPickItem(words, { x, y }, BESIDE);
  if (!word) return hint(t('No number there — tap right on the terminal or contact number.'));
  const tag = rnNearTag(words, (word.x0 + word.x1) / 2, (word.y0 + word.y1) / 2, TAG_WITHIN);
  setTimeout(() => {
    // The words of a heavy page take their time: the user may be at something else by now.
    if (S.markup && S.tool === 'renum' && !sheet.now && !S.busy) rnAsk(page, word, tag);
  }, CLICK_MS);
}
