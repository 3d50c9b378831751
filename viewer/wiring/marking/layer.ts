// The team marks on the current wire's own page, and the chip that tells of a change marked for that wire.

import { numberOf, textOf } from '../../kit/json-values.ts';
import { html, nothing } from '../../kit/markup.ts';
import { rnWireParts } from '../../marks/renumber.ts';
import type { WireRow } from '../../wires/record.ts';
import { createMarking, type MarkedPage } from '../../workshop/marking/layer.ts';
import { SUBMITTAL_MARKUP } from '../../workshop/marking/wording.ts';
import { setUnsent } from '../base/app.ts';
import { $, sheet, toast } from '../base/page.ts';
import { errOf, t } from '../base/texts.ts';
import { tapListClose } from '../drawing/pick.ts';
import { V } from '../drawing/view.ts';
import { emit } from '../events.ts';
import { pgAt } from '../list/order.ts';
import { cur } from '../list/rows.ts';
import { C, F } from '../state.ts';
import { mkRenumAsk } from './renumber-sheet.ts';
import { mkWordAt } from './words.ts';

/**
 * Null without a picture, and also while another page than the wire's own is shown, so that no
 * mark is placed there.
 */
const page = (): MarkedPage | null => (F.pg && !F.alt ? { pp: pgAt(), picture: F.pg } : null);

export const marking = createMarking({
  V,
  t,
  toast,
  errOf,
  sheet,
  wording: SUBMITTAL_MARKUP,
  bar: $('mkbar'),
  stamp: $('mkr'),
  // Getters, because `init` in main.ts fills C only after this module has run; plain values would
  // keep what C held before that.
  get offered() {
    return !!C.markup;
  },
  get eid() {
    return numberOf(C.eid);
  },
  get me() {
    return textOf(C.me);
  },
  page,
  refusal: () => (F.alt ? "Go back to the wire's own page to mark it up." : ''),
  renumber: {
    wordAt: (point) => F.pg && mkWordAt(F.pg, point, V.scale()),
    ask(word) {
      // The page and the wire are noted when the sheet opens, since both may change before the
      // user adds the mark.
      const [asked, wire] = [page(), cur()?.k];
      if (!asked) return;
      mkRenumAsk(asked, word, (rect, mark) => {
        // The mark is dropped unless the same picture and the same wire are still current.
        if (page()?.picture === asked.picture && cur()?.k === wire) marking.mkNew(asked, 'pin', rect, mark);
      });
    },
  },
  onChange() {
    if (marking.on) tapListClose();
    emit('statusChanged');
  },
  onUnsent: (any) => setUnsent('marks', any),
});

/** The page in the viewer has come, gone or changed. */
export function followPage(): void {
  // Marking must end before the paint when the viewer has left the wire's own page, where `page`
  // gives null.
  if (F.alt && marking.on) marking.mkOn(false);
  marking.mkPaint();
}

/**
 * Looks for renumber marks on the wire's page whose old number is exactly this row's number. The
 * last one in the list wins: after 12 → 14 and then 12 → 15, the chip tells of 15.
 */
export function wireChg(row: WireRow) {
  const change = marking
    .mkAll()
    .filter(
      ({ kind, page, rn }) =>
        kind === 'renumber' && page === row.pp && rn?.what === 'wire' && rn.from === row.n,
    )
    .at(-1)?.rn;
  if (!change) return nothing;
  const tip = t('A change of this wire is marked in the team markings (the as-built takes it)');
  return html`<button class="chip wait change" data-tip title=${tip}>
    🏷 <bdi class="cut" dir="ltr">${rnWireParts(change).join(' · ')}</bdi>
  </button>`;
}
