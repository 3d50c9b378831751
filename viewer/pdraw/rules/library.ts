// The symbol library of one drawing, and the choice of a part's symbol from it.
import { sha1ish } from '../base/hashes.ts';
import type { PanelModel, PanelPart } from '../base/model.ts';
import type { MapCondition, Rules } from '../base/rules.ts';
import type { StoredSymbol, SymbolGeometry, SymbolLibrary, SymbolRecord } from '../base/symbol.ts';
import { clamp, int, isObj, num, own, str, up, yes } from '../base/values.ts';

function geometryOf(stored: StoredSymbol['geom']): SymbolGeometry | null {
  try {
    const geom = typeof stored === 'string' ? JSON.parse(stored) : stored;
    return Array.isArray(geom?.prims) ? geom : null;
  } catch {
    return null;
  }
}

/** The names, the kind and the size of a stored symbol, with their defaults. */
export function describeSymbol(stored: StoredSymbol) {
  return {
    name: str(stored.name),
    name_ar: str(stored.name_ar),
    kind: str(stored.kind) || 'device',
    w: num(stored.w) || num(stored.w_mm, 10),
    h: num(stored.h) || num(stored.h_mm, 10),
    stretch: stored.stretch === 'fixed' ? 'fixed' : 'scale',
  } as const;
}

/** A stored symbol as drawings use it; null when it has no geometry. */
export function readSymbol(stored: StoredSymbol): SymbolRecord | null {
  const geom = geometryOf(stored.geom);
  if (!geom) return null;
  return {
    key: up(stored.key),
    brand: str(stored.brand).toLowerCase(),
    ...describeSymbol(stored),
    geom,
    ver: int(stored.ver) || int(stored.sym_ver, 1),
    id: int(stored.id),
  };
}

/** The library for a brand: its own form of a symbol where there is one, else the neutral form. */
export function library(
  symbols?: readonly StoredSymbol[] | null,
  preferredBrand?: string | null,
): SymbolLibrary {
  const brand = str(preferredBrand).toLowerCase();
  const listed: StoredSymbol[] = Array.isArray(symbols) ? symbols : [];
  const all = listed.flatMap((stored) => (stored && !yes(stored.deleted) && readSymbol(stored)) || []);
  // Keys are in capitals, so none is the name of an inherited member.
  const by: Record<string, SymbolRecord> = {};
  for (const symbol of all)
    if (symbol.brand ? symbol.brand === brand : !by[symbol.key]) by[symbol.key] = symbol;
  const rev = sha1ish(JSON.stringify(all.map((symbol) => [symbol.key, symbol.brand, symbol.ver])));
  return { by, all, brand, get: (key) => by[up(key)] ?? null, rev };
}

/** The key with its poles token filled: {P34} stands for "3P" or "4P", whichever serves, and so on. */
export function polesToken(key: string, poles?: number): string {
  const count = clamp(int(poles, 3), 1, 4);
  return str(key)
    .replace('{P34}', count === 4 ? '4P' : '3P')
    .replace('{P24}', count >= 3 ? '4P' : '2P')
    .replace('{P234}', `${Math.max(2, count)}P`)
    .replace('{P14}', `${count}P`)
    .replace('{P}', `${count}P`);
}

/** What the choice of a symbol reads of a part. */
export type SymbolSubject = Pick<PanelPart, 'role' | 'device' | 'poles' | 'current'> &
  Partial<Pick<PanelPart, 'def_id' | 'sframe' | 'acad_front' | 'acad_internal'>>;

function ruleMatches(when: MapCondition | undefined, part: SymbolSubject, model?: PanelModel): boolean {
  if (!when) return true;
  return (
    (!when.role || when.role === part.role) &&
    (!when.device || when.device === part.device) &&
    (!when.poles_min || part.poles >= when.poles_min) &&
    (!when.poles_max || part.poles <= when.poles_max) &&
    (!when.a_min || part.current >= when.a_min) &&
    (!when.a_max || part.current <= when.a_max) &&
    (!when.frame || when.frame === part.sframe) &&
    (!when.panel || !model || up(when.panel) === model.profile || up(when.panel) === model.type)
  );
}

type SymbolView = 'inside' | 'front' | 'sld';

/** The keys that the rules offer for a part, best first: by definition, by old block name, by the map. */
function* candidates(part: SymbolSubject, view: SymbolView, rules: Rules, model?: PanelModel) {
  const byDefinition = own(rules.defs, str(part.def_id));
  if (isObj(byDefinition)) yield byDefinition[view];
  const block = up({ inside: part.acad_internal, front: part.acad_front, sld: '' }[view])
    .replace(/\.DWG$/, '')
    .trim();
  if (block.length > 1) yield own(rules.acad, block);
  for (const row of rules.map)
    if ((!row.view || row.view === view) && ruleMatches(row.when, part, model))
      yield polesToken(row.sym, part.poles);
}

/** The key of a part's symbol in a view. A key that the library lacks is passed over. */
export function symbolFor(
  part: SymbolSubject,
  view: SymbolView,
  rules: Rules,
  lib: SymbolLibrary,
  model?: PanelModel,
): string {
  for (const key of candidates(part, view, rules, model)) if (key && lib.get(key)) return up(key);
  return 'GENERIC_BOX';
}

/** The key when the library has it, else that of the plain box. */
export const symbolOrBox = (lib: SymbolLibrary, key: string) => (lib.get(key) ? key : 'GENERIC_BOX');
