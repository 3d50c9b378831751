// The Form 4 profile: line-ups in which every breaker, starter and spare way has a compartment with a door of its own.
// `run.ts` arranges the sections; `inside.ts` and `front.ts` draw that arrangement.
import type { LayoutResult } from '../../base/layout.ts';
import type { F4Section } from '../../base/layout-details.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import type { ProfileDefinition } from '../../rules/registry.ts';
import { F4_DEFAULTS, f4Constants } from './constants.ts';
import { f4Front } from './front.ts';
import { f4Inside } from './inside.ts';
import { f4Run } from './run.ts';
import type { F4RunSection } from './sections.ts';

/** "FORM 4", "FORM4B", "FORM 2 / 4". */
const FORM_4 = /^FORM\s*(?:2\s*\/\s*)?4/;

export const F4_PROFILE: ProfileDefinition = {
  order: 10,
  // The pattern is anchored at the start alone and matches capitals, so "FORM 4B" passes and "Form
  // 4" does not. A distribution or final branch board is turned away whatever its form.
  when: ({ form, type }) => FORM_4.test(form) && type !== 'DB' && type !== 'FINALBRANCH',
  layout: layoutF4,
  defaults: F4_DEFAULTS,
};

/**
 * Arranges the line-up once and hands that same `run` to both drawings, so the inside and the
 * front agree on every position. Parts that the run could not house come before those that the
 * front could not draw.
 */
export function layoutF4(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
): LayoutResult & { sections: F4Section[] } {
  const P = f4Constants(rules);
  const run = f4Run(model, P);
  // `cov` is split off here so that it stays out of the inside view; it is passed on in `f4cov`
  // for a dead-front panel alone.
  const { cov, ...inside } = f4Inside(run, model, rules, lib, P);
  const front = f4Front(run, model, rules, lib, P);
  return {
    views: { inside, front: front.view },
    notDrawn: [...run.notDrawn, ...front.notDrawn],
    notes: [...run.notes, ...front.notes],
    size: { w: r2(run.W), h: P.body_h, d: P.depth },
    profile: 'F4',
    mode: 'drovik',
    palette: 'drovik',
    sections: run.sections.map(published),
    f4: { swaps: run.swaps, spares: run.spares.length },
    dead_front: Boolean(model.dead_front),
    f4cov: model.dead_front ? { parts: cov, aw: P.power_line.arrow, lw: P.power_line.w } : null,
  };
}

/**
 * Cuts a working section down to the fields of the layout result. `x` is a running sum of widths,
 * hence the rounding. A part that says nothing about `orvel` counts as true.
 */
function published({
  i,
  x,
  w,
  h,
  kind,
  section_no,
  side,
  def_id,
  line_id,
  est,
  comps,
}: F4RunSection): F4Section {
  return {
    ...{ i, x: r2(x), w, h, kind, section_no, side, def_id, line_id, est },
    comps: comps.map(({ y, h, part: { space, key, tag, role, orvel = true } }) => ({
      y,
      h,
      space,
      key,
      tag,
      role,
      orvel,
    })),
  };
}
