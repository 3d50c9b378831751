// The SMDB2 profile, for sub-main boards in wall boxes: which of its three layouts draws a panel. Its "varo3d" and
// "drovik" are two arrangements of the current engine; the new engine, in `v3d/`, draws these boards by itself.
import type { LayoutResult } from '../../base/layout.ts';
import type { EnclosureInfo, PanelModel } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { str } from '../../base/values.ts';
import { anyOf, word } from '../../model/text-patterns.ts';
import type { ProfileDefinition } from '../../rules/registry.ts';
import { constantsOf } from '../parts.ts';
import { SMDB_DEFAULTS, type SmdbConstants } from './constants.ts';
import { layoutSMDBdrovik } from './drovik.ts';
import { type DrovikReason, NOTES } from './notes.ts';
import { layoutSMDBtwin, type TwinBox } from './twin.ts';
import { layoutSMDBvaro3d } from './varo3d.ts';

export const SMDB_PROFILE: ProfileDefinition = {
  order: 20,
  when: ({ type }) => type === 'SMDB' || type === 'MPANEL',
  layout: layoutSMDB2,
  defaults: SMDB_DEFAULTS,
};

export interface ModeChoice {
  mode: 'varo3d' | 'drovik';
  /** The drawing's own choice decided. */
  forced: boolean;
  /** The reason for the Drovik mode. */
  why: DrovikReason | 'setting' | '';
}

export function smdbMode(model: PanelModel, rules: Rules): ModeChoice {
  const chosen = model.layout_mode;
  if (chosen === 'varo3d' || chosen === 'drovik') return { mode: chosen, forced: true, why: '' };
  const why =
    constantsOf<SmdbConstants>(rules, 'SMDB2').mode === 'drovik' ? 'setting' : reasonForDrovik(model);
  return { mode: why ? 'drovik' : 'varo3d', forced: false, why };
}

function reasonForDrovik({ incomer, kwh, parts }: PanelModel): DrovikReason | '' {
  if (!incomer) return 'no_incomer';
  if (kwh) return 'kwh';
  if (parts.some(({ role, device }) => role === 'feeder' && ['mcb', 'rccb', 'rcbo'].includes(device)))
    return 'din';
  const big = parts.filter(
    ({ role, current }) => (role === 'incomer' || role === 'feeder') && current >= 250,
  );
  return big.length >= 2 ? 'big' : '';
}

const WALL_RE = anyOf(word('WALL'));
const STEEL_BASE_RE = anyOf('STEEL BASE', 'BASE FOR WALL');

function isWallBox({ w, h, kind, name, text }: EnclosureInfo): boolean {
  return w > 0 && h > 0 && h < 1800 && (kind === 'wall' || WALL_RE.test(`${str(name)} ${text}`));
}

/** The box of a panel that is built as two equal wall boxes with a kWh provision; null for any other. */
export function smdbTwin({ kwh, enclosures, misc }: PanelModel, smdb?: SmdbConstants | null): TwinBox | null {
  if (!smdb || smdb.twin === false || !kwh) return null;
  if (enclosures.reduce((count, { qty }) => count + Math.max(1, qty ?? 1), 0) !== 2) return null;
  const { w, h, d } = enclosures[0];
  if (!enclosures.every((box) => isWallBox(box) && box.w === w && box.h === h)) return null;
  const hasBase = misc.some(({ line }) => STEEL_BASE_RE.test(str(line.function)));
  return { w, h, d, base: hasBase ? smdb.twin_base_h : 0 };
}

function layoutSMDB2(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const twin = smdbTwin(model, constantsOf<SmdbConstants>(rules, 'SMDB2'));
  if (twin) return { ...layoutSMDBtwin(model, rules, lib, twin), mode_forced: false };
  const { mode, forced, why } = smdbMode(model, rules);
  const result = (mode === 'varo3d' ? layoutSMDBvaro3d : layoutSMDBdrovik)(model, rules, lib);
  if (why && why !== 'setting') result.notes.push(NOTES.drovikLayout(why));
  if (model.type === 'MPANEL') result.notes.push(NOTES.mpanelLater());
  return { ...result, mode_forced: forced };
}
