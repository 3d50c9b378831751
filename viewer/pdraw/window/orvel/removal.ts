// Removes drawn parts from the panel in Orvel: which lines and units they are, the question, and the request.
import { html, nothing } from '../../../kit/markup.ts';
import type { Placement } from '../../base/layout.ts';
import type { ModelLine, PartAccessory } from '../../base/model.ts';
import { inSentence, type Translate } from '../../base/texts.ts';
import { str } from '../../base/values.ts';
import { partOf } from '../../model/sizes.ts';
import { partRef } from '../../moves/rekey.ts';
import { type Item, lineOf, plLine, plOf } from '../parts.ts';
import { panelName, type ShellState } from '../state.ts';
import { orvelConfirmWin } from './confirm.ts';
import { NO_ITEM, orvelGate, passesGate } from './gate.ts';
import { orvelWrite, waitsForEarlier } from './write.ts';

/** The selected units of one line. */
export interface LineGroup {
  line: ModelLine;
  options: PartAccessory[];
  /** Unit numbers, and the tag of each. */
  units: number[];
  /**
   * `tags[i]` belongs to `units[i]`: the two are pushed together.
   */
  tags: string[];
}

/** Of placements that passed the gate. A unit that is drawn several times counts once. */
export function groupByLine(S: Pick<ShellState, 'model'>, placements: Placement[]): LineGroup[] {
  // A Map keeps the order of insertion, so the question and the request list the lines in the
  // order in which their first parts were selected.
  const groups = new Map<number, LineGroup>();
  for (const pl of placements) {
    const [lineId, part, { unit }] = [plLine(pl), partOf(S.model, pl), partRef(pl)];
    const group = groups.get(lineId) ?? {
      line: lineOf(S, lineId)!,
      options: part?.acc ?? [],
      units: [],
      tags: [],
    };
    groups.set(lineId, group);
    if (group.units.includes(unit)) continue;
    group.units.push(unit);
    group.tags.push(str(pl.attrs?.TAG || part?.tag || pl.skey));
  }
  return [...groups.values()];
}

/**
 * Capped by the quantity, so that a request cannot ask for more units than the line has.
 */
const unitCount = ({ line, units }: LineGroup) => Math.min(units.length, line.qty);

/** What the request and the re-keying are told of a group. With `all` its whole line goes. */
export function removalOf(S: Pick<ShellState, 'host' | 'T'>, group: LineGroup, all: boolean) {
  // In `item.units` and in `removed`, 0 stands for the whole line. With a quantity of 3 and unit 2
  // selected, `item.units` is 1, `removed` names unit 2 and the text is "−Q4". With `all`, both
  // hold 0 and the text is "−Q4 (3)". Selecting all three units gives the whole line too, without
  // `all`.
  const { line_id, def_id, section, parent, qty } = group.line;
  const whole = all || unitCount(group) >= qty;
  const what = `−${group.tags.join(', ')}${whole && qty > 1 ? ` (${qty})` : ''}`;
  return {
    item: { line_id, def_id, section, parent, units: whole ? 0 : unitCount(group) },
    removed: (whole ? [0] : group.units).map((unit) => ({ line_id, unit })),
    summary: `${inSentence(S.host, what)} (${S.T('line %1', line_id)})`,
  };
}

/**
 * Both the name of the radio buttons and the key under which `send` finds the answer, so the two
 * must agree. The line id keeps the choices of several lines apart.
 */
const choiceName = ({ line }: LineGroup) => `line-${line.line_id}`;

function choicesHtml(T: Translate, group: LineGroup) {
  const [count, { qty }, name] = [unitCount(group), group.line, choiceName(group)];
  // One selected unit of three reads "Remove 1 of 3 (qty → 2)"; two of three read "Remove 2 of 3".
  const some = count === 1 ? T('Remove 1 of %1 (qty → %2)', qty, qty - 1) : T('Remove %1 of %2', count, qty);
  return html`<label class="tick"><input type="radio" name=${name} value="units" checked>${some}</label>
    <label class="tick"><input type="radio" name=${name} value="all">${T('Remove the whole line (%1 + its options)', qty)}</label>`;
}

/**
 * A line with a quantity of 1 gets no choice, since one unit is the whole line. `send` then finds
 * no answer for it, and `removalOf` still arrives at the whole line by the count.
 */
function groupHtml(S: ShellState, group: LineGroup) {
  const { T } = S;
  const { line, options, tags } = group;
  const optionTexts = inSentence(S.host, options.map(({ text }) => text).join(T(', ')));
  return html`<section>
    <p><b><bdi dir="ltr">${tags.join(', ')}</bdi></b> · <bdi>${line.fn || line.name}</bdi> · <span class="pair">${T('Qty %1', line.qty)}</span></p>
    ${options.length ? html`<p class="sub">${T('+ its %1 options: %2', options.length, optionTexts)}</p>` : nothing}
    ${line.qty > 1 ? choicesHtml(T, group) : nothing}
  </section>`;
}

function questionHtml(S: ShellState, groups: LineGroup[], skipped: number) {
  const { T } = S;
  return html`${groups.map((group) => groupHtml(S, group))}
    ${skipped ? html`<p class="sub">${T('%1 parts are not Orvel items and are skipped.', skipped)}</p>` : nothing}
    <p>${T('Orvel is changed now: the panel is auto-generated again and saved (Manual mode: saved as it is).')}</p>
    <p><b>${T('There is no undo in the drawing — to bring an item back, add it again.')}</b></p>
    <p>${T('The drawing picture in Orvel is dropped by the save — publish again afterwards.')}</p>`;
}

function send(S: ShellState, groups: LineGroup[], keep: boolean, choices: Record<string, string>): void {
  // The request and the re-keying are built from the same removals, so that the units whose moves
  // are given up are the ones that Orvel is asked to remove.
  const removals = groups.map((group) => removalOf(S, group, choices[choiceName(group)] === 'all'));
  const body = { orvel_id: S.orvelId(), items: removals.map(({ item }) => item), drawing_id: S.drawingId };
  void orvelWrite(S, 'remove', body, {
    removed: removals.flatMap(({ removed }) => removed),
    keep,
    summary: removals.map(({ summary }) => summary).join(' / '),
  });
}

/** True when the user is asked; otherwise a toast has said why nothing can be removed. */
export function orvelRemove(S: ShellState, items: Item | Item[]): boolean {
  if (waitsForEarlier(S) || !passesGate(S)) return false;
  // An item without a placement drops out here and is not counted as skipped.
  const placements = [items].flat().flatMap((item) => plOf(S, item) ?? []);
  const verdicts = placements.map((pl) => orvelGate(S, pl));
  // `verdicts` runs parallel to `placements`, which is why the filter goes by index.
  const removable = placements.filter((_pl, i) => verdicts[i].ok);
  if (!removable.length) {
    // The first refusal speaks for the whole selection. When nothing was placed there is no
    // verdict, and NO_ITEM is shown.
    S.host.toast(verdicts[0]?.reason ?? S.T(NO_ITEM), 'err');
    return false;
  }
  const groups = groupByLine(S, removable);
  orvelConfirmWin(S, {
    title: S.T('Delete from Orvel — %1', inSentence(S.host, panelName(S))),
    body: questionHtml(S, groups, placements.length - removable.length),
    label: S.T('Delete from Orvel'),
    danger: true,
    // The groups are those from when the question was opened. Re-laying the panel with other lines
    // closes the window, as these unit numbers might then name other parts.
    onConfirm: (keep, choices) => send(S, groups, keep, choices),
  });
  return true;
}
