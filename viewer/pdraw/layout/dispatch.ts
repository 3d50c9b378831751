// Lays a panel out, by the V3D-style engine or by its profile, and completes the answer the same way for both.
import type { Layout, LayoutResult, Placement } from '../base/layout.ts';
import type { PanelModel, PanelPart } from '../base/model.ts';
import type { Rules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { str } from '../base/values.ts';
import { PD } from '../namespace.ts';
import { symbolFor } from '../rules/library.ts';
import { profiles } from '../rules/registry.ts';
import { clashNote } from './clashes.ts';
import { assignSkeys, keyBase, nextKey, sizeUsed } from './keys.ts';
import { mkPl, note } from './placement.ts';
import { provisos } from './provisos.ts';

const noFamilyNote = () =>
  note(
    'v3d_current',
    'New 2D (Varo 3D style) does not cover this panel type yet — drawn with the current rules.',
    'الرسم الجديد (أسلوب Varo 3D) لا يشمل هذا النوع من اللوحات بعد — رُسمت بالقواعد الحالية.',
  );

/** The automatic layout of a panel. What a layout throws reaches the caller. */
export function layout(model: PanelModel, rules: Rules, lib: SymbolLibrary): Layout {
  // The answer is completed in place and returned as the same object, so a profile or engine
  // should hand out a fresh one for each call.
  const result = draw(model, rules, lib);
  // Empty and `auto` both leave the choice to the layout, and `mono` is used when it names none.
  // Any other value wins over the layout's own.
  const forced = str(rules.sheet.palette) || 'auto';
  const palette = forced === 'auto' ? result.palette || 'mono' : forced;
  for (const view of Object.values(result.views)) view.palette = palette;
  const { inside } = result.views;
  // An answer may come without an inside view, and then there is nothing to check for clashes.
  const clash = inside?.items && clashNote(inside, model);
  // The order is kept for the reader: the model's notes, the layout's own, the provisos, and the
  // clash warning last. The list is built before anything is assigned, so `provisos` still sees
  // `sections` as the layout returned it.
  const completed = Object.assign(result, {
    notes: [
      ...(model.notes ?? []),
      ...result.notes,
      ...provisos(model, result, rules),
      ...(clash ? [clash] : []),
    ],
    profile: model.profile,
    palette,
    sections: Array.isArray(result.sections) ? result.sections : [],
  });
  // Keys come first, because `ndPlacements` reads the highest number used for each base from them.
  assignSkeys(completed, model, rules);
  if (inside?.items && result.notDrawn && lib) ndPlacements(completed, model, rules, lib);
  return completed;
}

function draw(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  // An unknown profile is drawn as SMDB. This is settled before the engine is asked, so even a
  // panel that the engine covers needs a loaded profile.
  const byProfile = (profiles.get(model.profile) ?? profiles.get('SMDB'))?.layout;
  if (!byProfile) throw new Error(`paneldraw-profiles is not loaded (profile ${model.profile})`);
  const asksEngine = model.engine === 'new';
  const family = asksEngine && PD.v3d?.familyFor?.(model, rules);
  // The profile also draws when the engine names a family but returns no layout.
  const result = (family && PD.v3d?.layout(model, rules, lib, family)) || byProfile(model, rules, lib);
  result.notes = [...(asksEngine && !family ? [noFamilyNote()] : []), ...(result.notes ?? [])];
  return result;
}

/** Gives each undrawn part a placement that the user can put on the drawing, keyed after the drawn parts. */
function ndPlacements(result: LayoutResult, model: PanelModel, rules: Rules, lib: SymbolLibrary): void {
  // Keyed like the `pid` of an undrawn entry, `in:` and the part's key, so that entries can be
  // looked up directly.
  const undrawn = new Map(model.parts.map((part) => [`in:${part.key}`, part]));
  const counts = new Map<string, number>();
  for (const { pk, skey } of result.views.inside.items) {
    if (!pk) continue;
    undrawn.delete(`in:${pk}`);
    // The last number is split off: `in:feeder:1148:Q_1:2` gives the base `in:feeder:1148:Q_1` and
    // 2. A follower's key such as `…:2:label` does not match and is not counted.
    const [, base, count] = skey?.match(/^(.*):(\d+)$/) ?? [];
    if (base) counts.set(base, Math.max(counts.get(base) ?? 0, Number(count)));
  }
  for (const entry of result.notDrawn) {
    const part = undrawn.get(entry.pid);
    const pl = part && readyPlacement(part, model, rules, lib);
    if (!pl) continue;
    pl.skey = nextKey(counts, keyBase('inside', pl, part));
    // Not enumerable, so that `JSON.stringify` and object spread leave the placement out while
    // code can still read `entry.pl`.
    Object.defineProperty(entry, 'pl', { value: pl, writable: true, configurable: true, enumerable: false });
  }
}

/** Null when it cannot be made: the part then stays listed, and the rest of the panel is drawn. */
function readyPlacement(
  part: PanelPart,
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
): Placement | null {
  const size = sizeUsed(part, rules);
  const { role, line_id, def_id, designation, section } = part;
  try {
    // It has no place on the drawing yet, so it starts at 0, 0. `keyBase` and the editor need the
    // fields that follow.
    return mkPl(`in:${part.key}`, symbolFor(part, 'inside', rules, lib, model), 0, 0, size.w, size.h, {
      role,
      pk: part.key,
      line_id,
      def_id,
      designation,
      section,
      attrs: { TAG: part.tag, RATING: part.rating, NAME: part.text },
      size,
    });
  } catch {
    return null;
  }
}
