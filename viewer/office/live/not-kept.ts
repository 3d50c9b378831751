// The Not kept sheet: this person's changes that the live document did not take, to be copied back by hand.
import type { NotKeptEntry } from '../../codoc/records.ts';
import { copyByField } from '../../kit/clipboard.ts';
import { html, type TemplateResult } from '../../kit/markup.ts';
import { isolated } from '../../kit/texts.ts';
import { sign, tip } from '../base/buttons.ts';
import { bridgeDirty } from '../base/document.ts';
import { toast } from '../base/page.ts';
import { closeSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { S } from '../state.ts';
import { coTime } from './person.ts';
import { coPaint } from './strip.ts';

/** Puts the text on the clipboard and says whether that worked. */
export async function copyText(text: string): Promise<void> {
  // The clipboard API is tried when copying by a field fails. Where the browser has no
  // navigator.clipboard the result is undefined, and a rejected write becomes false, so both end
  // in the error message instead of an exception.
  const copied =
    copyByField(text) ||
    (await navigator.clipboard?.writeText(text).then(
      () => true,
      () => false,
    ));
  if (copied) toast(t('Copied.'), 'ok');
  else toast(t('The text could not be copied.'), 'err');
}

/**
 * An entry that was held but names nobody reads "refused" too. The time is divided by 1000 and
 * rounded: 2500 becomes 3.
 */
function entryRow({ text, why, who, at }: NotKeptEntry): TemplateResult {
  const reason = why === 'held' && who ? t('held by %n', { n: isolated(who) }) : t('refused');
  return html`<div class="entry kept">
    <p class="what"><small><bdi dir="ltr">${coTime(Math.round(at / 1000))}</bdi> · ${reason}</small><span dir="auto">${text}</span></p>
    <button class="key slim" title=${t('Copy this text')} @click=${() => copyText(text)}>${sign('⧉')}${t('Copy')}</button>
  </div>`;
}

export function coNotKept(): void {
  const { co } = S;
  if (!co) return;
  // A copy, because the sheet shows and clears exactly these entries. One that arrives later
  // appears when the sheet is opened again.
  const entries = [...co.S.notKept];
  // Opening the sheet counts as reading it. The flag falls before the bridge and the screen are
  // refreshed; coLost does the same with true.
  co.unread = false;
  bridgeDirty();
  paint();

  // Entries are matched as objects, so two with equal text stay distinct.
  function clear() {
    // What came while the sheet stood open has not been read yet.
    co!.S.notKept = co!.S.notKept.filter((entry) => !entries.includes(entry));
    closeSheet(true);
    coPaint();
  }

  const why = entries.length > 0 ? '' : 'The list is empty.';
  openSheet(
    () => html`${sheetHead(t('Not kept'))}
      <div class="form"><p class="note">${t('These changes of yours could not be kept — someone else was writing in the same place. Copy them back where they belong.')}</p></div>
      <div class="sb2 lined">${entries.map(entryRow)}</div>
      <div class="dacts"><button class="key" ?disabled=${why !== ''} title=${tip('Empty this list', why)} @click=${clear}>${sign('🗑')}${t('Clear the list')}</button></div>`,
    'full',
  );
}
