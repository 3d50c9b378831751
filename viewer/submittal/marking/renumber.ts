// The Renumber tool: from a tap to the printed number under it and its device.

import { html, nothing } from '../../kit/markup.ts';
import { RN_COLOR } from '../../marks/colours.ts';
import { r2, rectToVp } from '../../marks/geometry.ts';
import { type PageWord, rnNearTag, rnPickItem, wordsOfPage } from '../../marks/printed-words.ts';
import type { RenumberChange } from '../../marks/record.ts';
import { RN_LONGEST, rnChange, rnText, rnWhy } from '../../marks/renumber.ts';
import { hint } from '../base/messages.ts';
import { sheet } from '../base/sheet.ts';
import { ic, t } from '../base/texts.ts';
import type { Pan } from '../gestures/state.ts';
import { getPdfPage } from '../pages/pdf-pages.ts';
import { ptOf } from '../pages/view.ts';
import { S, type ViewerPage } from '../state.ts';
import { commit } from './changes.ts';
import { keepInSight, releaseSight } from './keep-in-sight.ts';
import { isRead, newMark, type ReadPage } from './marks.ts';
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
    .then(({ items }) => wordsOfPage(items.filter((item) => 'str' in item)));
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

// Asks for the new number of a printed one.

type Kind = 'terminal' | 'contact';

const KINDS: [kind: Kind, name: string, tip: string][] = [
  ['terminal', 'Terminal no.', 'A terminal number (L1, PE, X1:5 …)'],
  ['contact', 'Contact no.', 'A contact number (13, 14, A1 …)'],
];

/** Opens the sheet for a word of a page and the device tag beside it ('' for none). */
function rnAsk(page: ReadPage, word: PageWord, tag: string): void {
  const rect = [word.x0, word.y0, word.x1, word.y1].map(r2) as [number, number, number, number];
  let kind: Kind = 'terminal';
  let from = word.s.slice(0, RN_LONGEST);
  let to = '';
  const focus = (name: string) =>
    document.querySelector<HTMLInputElement>(`.renumber [name="${name}"]`)?.focus();

  function choose(chosen: Kind) {
    kind = chosen;
    sheet.paint();
    focus('to');
  }

  function add() {
    if (rnWhy(from, to)) return focus(from.trim() ? 'to' : 'from');
    sheet.close();
    const rn: RenumberChange = rnChange(kind, from, to, tag);
    commit(
      newMark(page, 'pin', [0, 0, 0, 0], { kind: 'renumber', color: RN_COLOR, text: rnText(rn), rn, rect }),
    );
  }

  const field = (name: string, label: string, value: string, type: (text: string) => void) =>
    html`<input name=${name} maxlength=${RN_LONGEST} aria-label=${label} placeholder=${name === 'to' ? label : nothing}
      autocomplete="off" autocapitalize="characters" spellcheck="false" enterkeyhint="done" .value=${value}
      @input=${({ target }: InputEvent) => {
        type((target as HTMLInputElement).value);
        sheet.paint();
      }}
      @keydown=${(event: KeyboardEvent) => event.key === 'Enter' && add()}>`;

  const rnForm = () =>
    html`<div class="segments" role="group" aria-label=${t('What is renumbered')}>${KINDS.map(
      ([one, name, about]) =>
        html`<button aria-pressed=${one === kind} title=${t(about)} @click=${() => choose(one)}>${t(name)}</button>`,
    )}</div>
        <div class="field renumber ltr">
          ${field('from', t('Current number'), from, (text) => {
            from = text;
          })}<span aria-hidden="true">→</span>${field('to', t('New number'), to, (text) => {
            to = text;
          })}
        </div>`;

  sheet.open({
    kind: 'rn',
    work: true,
    focus: '[name="to"]',
    onOpen: (element) => keepInSight(element, page, () => rectToVp(page.vp, rect)),
    onClose: releaseSight,
    view() {
      const why = rnWhy(from, to);
      const tip = t(
        why || 'Add this renumber to the team markings (everyone sees it; the as-built takes it)',
      );
      return {
        title: t('Renumber'),
        lead: tag ? html`<span class="tag">${tag}</span>` : nothing,
        body: rnForm(),
        foot: html`<button class="key" title=${t('Close without a change')} @click=${() => sheet.close()}>${t('Cancel')}</button>
          <button class="key main grow" title=${tip} ?disabled=${why !== ''} @click=${add}>${ic('check', 20)}<span class="word">${t('Add')}</span></button>`,
      };
    },
  });
}
