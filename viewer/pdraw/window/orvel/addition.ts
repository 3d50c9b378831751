// Adds an item to the panel in Orvel, at a point of the drawing. The item is chosen in the host's own wizard.
import { html } from '../../../kit/markup.ts';
import { unlessItThrows } from '../../base/host.ts';
import type { WizardItem, WizardOptions } from '../../base/orvel.ts';
import { inSentence } from '../../base/texts.ts';
import { int, str } from '../../base/values.ts';
import type { PressPoint } from '../../editor/contract.ts';
import { partOf } from '../../model/sizes.ts';
import { plOf } from '../parts.ts';
import { panelName, type ShellState } from '../state.ts';
import { orvelConfirmWin } from './confirm.ts';
import { passesGate } from './gate.ts';
import { orvelWrite, waitsForEarlier } from './write.ts';

/** With the part that lies under it. */
export type AddPoint = (Partial<PressPoint> & { pid?: string }) | null;

/** Empty for a panel of one section. */
export function orvelSections({ model, auto, T }: ShellState): WizardOptions['sections'] {
  // Sections are gathered from the top-level lines and from the boxes of the automatic layout, so
  // a box that holds no line yet can still be chosen. Lines in section 1 and two boxes give 1 and
  // 2.
  const priced = model.lines.filter(({ parent, section }) => !parent && section > 0);
  const numbers = new Set([
    ...priced.map(({ section }) => section),
    ...auto.sections.map((_box, i) => i + 1),
  ]);
  if (numbers.size < 2) return [];
  // The set keeps the order of insertion, lines first, so the numbers are sorted for the wizard's
  // list.
  return [...numbers].sort((a, b) => a - b).map((id) => ({ id, label: `${T('Section')} ${id}` }));
}

/**
 * The part under the press decides first, then the position of the press, and section 1 is the
 * fallback.
 */
export function orvelSectionAt(S: ShellState, at?: AddPoint): number {
  const ofPart = partOf(S.model, plOf(S, at?.pid))?.section;
  if (ofPart) return ofPart;
  const { sections } = S.auto;
  // A press without an x becomes NaN, which fails both comparisons below, so it ends in section 1.
  const { x: pressed = Number.NaN, view } = at ?? {};
  if ((view || S.tab) !== 'inside' || sections.length < 2) return 1;
  // On an edge that two boxes share, the first of them is taken.
  const place = sections.findIndex(({ x, w }) => pressed >= x && pressed <= x + w);
  // A box without a number of its own counts by its place: the second box gives 2.
  return place < 0 ? 1 : sections[place].section_no || place + 1;
}

function confirmItem(S: ShellState, item: WizardItem, pressedSection: number, at: PressPoint | null): void {
  const { T } = S;
  const function_id = int(item.def_id);
  const qty = Math.max(1, int(item.qty));
  // The section chosen in the wizard goes before the one that was pressed.
  const section_id = int(item.section) || pressedSection;
  const name = str(item.function_name || item.description || item.name) || `#${function_id}`;
  const panel = inSentence(S.host, panelName(S));
  const question =
    'Add %1 × %2 to section %3 of %4 in Orvel? The panel is auto-generated again and saved. No undo in the drawing.';
  orvelConfirmWin(S, {
    title: `${T('Add an item in Orvel here…').replace(/…$/, '')} — ${panel}`,
    body: html`<p>${T(question, qty, inSentence(S.host, name), section_id, panel)}</p>`,
    label: T('Add to Orvel'),
    danger: false,
    onConfirm(keep) {
      // Built on confirming, so the panel and drawing ids are those of that moment.
      const body = {
        orvel_id: S.orvelId(),
        function_id,
        qty,
        section_id,
        parent_id: int(item.parent_id),
        knx_new_mcb: int(item.knx_new_mcb),
        drawing_id: S.drawingId,
      };
      // Nothing leaves the drawing here, hence the empty `removed`; `at` is null when there was no
      // press.
      void orvelWrite(S, 'add', body, {
        removed: [],
        keep,
        at,
        summary: inSentence(S.host, `+${qty} × ${name}`),
      });
    },
  });
}

/** True when the wizard opened. */
export function orvelAdd(S: ShellState, at?: AddPoint): boolean {
  if (waitsForEarlier(S) || !passesGate(S)) return false;
  const { host, current } = S;
  const section = orvelSectionAt(S, at);
  // Compared with null, so a press at x = 0 still counts as a point.
  const point = at?.x == null ? null : { view: at.view || S.tab, x: at.x, y: at.y ?? Number.NaN };
  const options = {
    orvel_id: S.orvelId(),
    form: str(S.data.panel?.form),
    section,
    sections: orvelSections(S),
  };
  const choosing = unlessItThrows(() => host.orvelAddWizard?.(options));
  // A host without a wizard, or one whose wizard throws at once, gives no promise and ends here.
  if (typeof choosing?.then !== 'function') {
    host.toast(S.T('The add wizard could not be opened — reload the page.'), 'err');
    return false;
  }
  // The wizard may stay open for long, so the gate is passed again before the question. A
  // cancelled choice, or an item without a definition, ends silently.
  choosing.then(
    (item) => item && int(item.def_id) && current() && passesGate(S) && confirmItem(S, item, section, point),
    // A wizard that fails has told the user itself.
    () => {},
  );
  return true;
}
