// The DIN profile: a panel of rail-mounted devices as its mounting plate with ducts, rails and terminals.
import type { LayoutNote, LayoutResult, NotDrawnEntry } from '../../base/layout.ts';
import type { DinDetails } from '../../base/layout-details.ts';
import type { PanelModel } from '../../base/model.ts';
import type { TransformedBox } from '../../base/record.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2, up } from '../../base/values.ts';
import { accepts, type ProfileDefinition, profiles } from '../../rules/registry.ts';
import { mccFront } from '../door/mcc-front.ts';
import { layoutMCC2 } from '../mcc/layout.ts';
import { constantsOf, nd } from '../parts.ts';
import { dinOnly, dinWallOnly, takesDin } from './content.ts';
import { DIN_DEFAULTS, type DinConstants } from './defaults.ts';
import type { LayoutInputs } from './devices.ts';
import { dinInside } from './inside.ts';
import { itemNotDrawn } from './items.ts';
import { DIN_NOTES } from './notes.ts';
import { type DinPlan, planDin, suggestedBox } from './plan.ts';
import { TOLERANCE } from './rails.ts';

/** The layout of the profile that would have the panel without this one. */
function handOver({ model, rules, lib }: LayoutInputs, switchedOff: boolean): LayoutResult {
  // Leaving out the entry named DIN keeps the hand-over from calling layoutDIN again. Of the other
  // entries, the first in list order that accepts the model wins; without one, layoutMCC2 draws
  // the panel.
  const next = profiles.list().find((entry) => entry.name !== 'DIN' && accepts(entry, model));
  const result = (next?.layout ?? layoutMCC2)(model, rules, lib);
  // Only a panel that DIN is switched off for gets this note; one whose content does not suit DIN
  // is handed over without a word.
  if (switchedOff) result.notes.push(DIN_NOTES.off(next?.name ?? 'MCC2'));
  return result;
}

function planNotes({ terminals, merge, packed }: DinPlan): LayoutNote[] {
  const notes = [];
  // With 20 terminals wanted and 14 placed on rails, the note counts 6.
  if (terminals.wanted > terminals.numbered)
    notes.push(DIN_NOTES.terms(terminals.wanted - terminals.numbered));
  if (merge.list.length) notes.push(DIN_NOTES.merged(merge.list));
  if (packed) notes.push(DIN_NOTES.packed());
  if (merge.unknown > 0) notes.push(DIN_NOTES.mergeUnknown(merge.unknown));
  return notes;
}

/** A starter that lost both its breaker and its contactor is listed once: twice, it could be put on the drawing twice. */
function listedOnce(entries: NotDrawnEntry[]): NotDrawnEntry[] {
  const seen = new Set<string>();
  // `add` returns the set, which is truthy, so one expression both keeps an entry and records its
  // pid. The first entry for a pid wins, so the caller's order decides which reason is shown.
  return entries.filter(({ pid }) => !seen.has(pid) && seen.add(pid));
}

/**
 * The plan as plain numbers. `margin` turns negative when the box is too low: a height of 800 with
 * 850.5 needed gives -50.5. `sum` covers the first terminal rail only, both end clamps included.
 */
function details(plan: DinPlan, suggested: TransformedBox | null): DinDetails {
  const { terminals } = plan;
  return {
    rails: plan.rails.map(({ kind, y0, cy, bottom, used, items, combs }) => ({
      kind,
      y0,
      cy,
      bottom,
      used,
      n: items.length,
      first: items[0]?.tag ?? '',
      last: items.at(-1)?.tag ?? '',
      combs: combs.map(({ x, w, n }) => ({ x, w, n })),
    })),
    span: plan.span,
    dev_bottom: plan.devBottom,
    need_h: plan.needed,
    margin: r2(plan.box.h - plan.needed),
    merged: plan.merge.list.map(({ tag }) => tag),
    terminals: {
      n: terminals.wanted,
      drawn: terminals.numbered,
      sum: r2(terminals.rails[0]?.filled ?? 0),
      rails: terminals.rails.length,
      rail_w: terminals.w,
    },
    incomer: plan.incomer?.box ?? null,
    suggested,
  };
}

export function layoutDIN(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const inputs = { model, rules, lib };
  // The spread is shallow: a member given by the rules replaces the default member whole.
  const P: DinConstants = { ...DIN_DEFAULTS, ...constantsOf<Partial<DinConstants>>(rules, 'DIN') };
  // Only an explicit `false` disables the profile, but a panel type missing from `types` counts as
  // switched off too.
  const switchedOff = P.enabled === false || !P.types.map(up).includes(model.type);
  if (switchedOff || !(dinOnly(model) || dinWallOnly(model, P))) return handOver(inputs, switchedOff);

  // The plan comes first because both views are drawn from it: the front takes the same width and
  // height as the plate.
  const plan = planDin(model, rules, P);
  const { w, h, d } = plan.box;
  const inside = dinInside(inputs, plan, P);
  const front = mccFront(model, rules, lib, w, h, P, 0);

  // `needed` is the height after any packing. Entries in `inside.cut` make the box too low even if
  // that height fits.
  const tooLow = plan.needed > h + TOLERANCE || inside.cut.length > 0;
  const suggested = tooLow ? suggestedBox(model, plan) : null;
  const furtherIncomers = model.parts.filter(
    ({ role, key }) => role === 'incomer' && key !== model.incomer?.key,
  );
  // Width entries come first, so an item that is also cut is reported as too wide. The front's
  // entries are appended later, outside this check for repeats.
  const notDrawn = listedOnce([
    ...plan.tooWide.map((item) => itemNotDrawn(item, 'width')),
    ...inside.cut,
    ...furtherIncomers.map((part) => nd(part, 'section')),
  ]);

  return {
    views: { inside: inside.view, front: front.view },
    notDrawn: [...notDrawn, ...front.notDrawn],
    notes: [
      ...planNotes(plan),
      ...(tooLow ? [DIN_NOTES.needs(plan.needed, h, suggested)] : []),
      ...front.notes,
    ],
    size: { w, h, d },
    mode: 'din',
    palette: 'drovik',
    din: details(plan, suggested),
  };
}

/**
 * Being chosen through `when` does not guarantee a DIN drawing, as layoutDIN can still hand the
 * panel over.
 */
export const DIN_PROFILE: ProfileDefinition = {
  order: 35,
  when: takesDin,
  layout: layoutDIN,
  defaults: DIN_DEFAULTS,
};
