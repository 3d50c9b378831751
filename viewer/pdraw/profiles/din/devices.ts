// The placements of what sits on a DIN plate's rails, and of its incomer.
import type { Placement, PlacementSize } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rect, Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { head, int, r2 } from '../../base/values.ts';
import { sizeUsed } from '../../layout/keys.ts';
import { symbolFor, symbolOrBox } from '../../rules/library.ts';
import { boxPl } from '../frame.ts';
import { partPl } from '../parts.ts';
import {
  type ControlItem,
  type DinItem,
  isStarterBreaker,
  loosePid,
  type PartItem,
  type PowerContactorItem,
} from './items.ts';
import { isSpace } from './terminals.ts';

export interface LayoutInputs {
  model: PanelModel;
  rules: Rules;
  lib: SymbolLibrary;
}

/**
 * controlPl looks a name up here by the item's kind, so a new kind of control item needs an entry
 * too.
 */
const CONTROL_NAMES = {
  timer: '24 h timer',
  photocell: 'photocell relay',
  relay: 'relay',
  control_mcb: 'control MCB',
};

/**
 * A current of zero gives an empty string, not "0A"; feederPl relies on that to fall back on the
 * part's own rating with `||`.
 */
const amperes = (current: number) => (current ? `${r2(current)}A` : '');

/**
 * The spread comes first, so that the box and the source given here replace those from sizeUsed
 * while its other fields stay.
 */
function catalogueSize(part: PanelPart, { w, h }: Size, rules: Rules): PlacementSize {
  return { ...sizeUsed(part, rules), w: r2(w), h: r2(h), source: 'catalogue' };
}

/** A part with the symbol that the rules choose; `src` tells where the size of its box comes from. */
export function devicePl({ model, rules, lib }: LayoutInputs, part: PanelPart, box: Rect, src?: string) {
  const sym = symbolFor(part, 'inside', rules, lib, model);
  // Only a box marked `catalogue` brings its own size record; with any other source the field is
  // left out and partPl gets no size from here.
  const fields = src === 'catalogue' ? { size: catalogueSize(part, box, rules) } : {};
  return partPl(part, sym, box.x, box.y, box.w, box.h, fields);
}

function feederPl(inputs: LayoutInputs, { p, kind, src }: PartItem, box: Rect): Placement {
  const pl = devicePl(inputs, p, box, src);
  // One module has no room for the whole rating.
  if (kind !== 'plate')
    return { ...pl, din: kind, attrs: { ...pl.attrs, RATING: amperes(p.current) || p.rating } };
  // A space keeps the symbol already chosen when the library has no SPACE symbol, and its tag then
  // stays unchanged as well.
  if (!isSpace(p) || !inputs.lib.get('SPACE')) return pl;
  return { ...pl, sym: 'SPACE', attrs: { ...pl.attrs, TAG: `${p.tag} SPACE` } };
}

function breakerPl(inputs: LayoutInputs, { p, kind }: PartItem, box: Rect): Placement {
  const { model, rules, lib } = inputs;
  const name = kind === 'smpcb' ? 'MPCB' : 'MCB';
  // The starter is posed as an MCB feeder just for the choice of symbol, with its own drawing
  // reference and definition cleared. The placement itself is still built from the unchanged part,
  // so pid and load remain the starter's.
  const asFeeder: PanelPart = { ...p, role: 'feeder', device: 'mcb', acad_internal: '', def_id: 0 };
  const sym = name === 'MPCB' && lib.get(name) ? name : symbolFor(asFeeder, 'inside', rules, lib, model);
  const pl = devicePl(inputs, p, box, 'catalogue');
  const RATING = amperes(p.current);
  return { ...pl, sym, din: kind, attrs: { ...pl.attrs, RATING, NAME: `${name} ${RATING}` } };
}

/** A starter's contactor and, for a motor, the overload relay under it. */
function contactorPls(
  { rules, lib }: LayoutInputs,
  { p, tag, ol }: PartItem,
  { x, y, w, h }: Rect,
): Placement[] {
  // The item's height includes the overload, so it is taken off again here: 119 with an overload
  // of 45 leaves a contactor of 74, and the overload starts 74 below the item's top.
  const own = { w, h: h - (ol?.h ?? 0) };
  // The breaker and the contactor of a starter come from one part, so the pid needs the ending
  // `:k`, and `:ol` for the overload, to stay distinct.
  const contactor = partPl(p, symbolOrBox(lib, 'CONTACTOR'), x, y, own.w, own.h, {
    pid: `in:${p.key}:k`,
    din: 'contactor',
    attrs: { TAG: tag, RATING: '', NAME: ol ? 'contactor' : 'AX09', LOAD: p.load },
    size: catalogueSize(p, own, rules),
  });
  if (!ol) return [contactor];
  // The overload takes its number from the contactor by dropping the first letter: K1 gives OL1.
  // This needs contactor tags with a prefix of one letter.
  const overload = partPl(p, symbolOrBox(lib, 'OVERLOAD'), x, y + own.h, ol.w, ol.h, {
    pid: `in:${p.key}:ol`,
    din: 'overload',
    attrs: { TAG: `OL${tag.slice(1)}`, RATING: '', NAME: 'overload relay', LOAD: p.load },
    size: { ...ol, d: 0, source: 'catalogue', base: null },
  });
  return [contactor, overload];
}

function powerContactorPl(lib: SymbolLibrary, item: PowerContactorItem, box: Rect): Placement {
  return boxPl(loosePid(item), symbolOrBox(lib, 'CONTACTOR'), box, {
    role: 'contactor',
    line_id: int(item.pc.line.line_id),
    attrs: { TAG: item.tag, RATING: amperes(item.amps), NAME: head(item.text, 40) },
  });
}

function controlPl(lib: SymbolLibrary, item: ControlItem, box: Rect): Placement {
  const { kind, tag, rating, group } = item.c;
  return boxPl(loosePid(item), symbolOrBox(lib, kind === 'control_mcb' ? 'MCB_1P' : 'DIN_RELAY'), box, {
    role: 'control',
    din: kind,
    attrs: { TAG: tag, RATING: rating, NAME: CONTROL_NAMES[kind] + (group ? ' (lighting control)' : '') },
  });
}

/**
 * The kinds are told apart by the property that only one of them has, `pc` or `c`; what is left is
 * a PartItem. A starter comes here twice, as a breaker and as a contactor. The result is a list
 * because a motor's contactor yields two placements.
 */
export function itemPls(inputs: LayoutInputs, item: DinItem, box: Rect): Placement[] {
  if ('pc' in item) return [powerContactorPl(inputs.lib, item, box)];
  if ('c' in item) return [controlPl(inputs.lib, item, box)];
  if (item.kind === 'contactor') return contactorPls(inputs, item, box);
  return [isStarterBreaker(item) ? breakerPl(inputs, item, box) : feederPl(inputs, item, box)];
}
