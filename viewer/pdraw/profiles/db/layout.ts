// The DB profile: a final distribution board with its devices on DIN rails, seen through a window in the door.
import type { LayoutNote, LayoutResult, Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Primitive } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2, str } from '../../base/values.ts';
import { mkPl, note } from '../../layout/placement.ts';
import { symbolFor } from '../../rules/library.ts';
import type { ProfileDefinition } from '../../rules/registry.ts';
import { flatBars } from '../bars/n-pe.ts';
import { leafPl } from '../door/furniture.ts';
import { doorItems } from '../door/items.ts';
import { boxPl, enclosurePl, inset, overallDims, platePl, viewOf } from '../frame.ts';
import { constantsOf, partPl } from '../parts.ts';
import { DB_DEFAULTS, type DbConstants } from './constants.ts';
import { type BoardDevice, type BoardPlan, planBoard } from './plan.ts';

export const DB_PROFILE: ProfileDefinition = {
  order: 10,
  when: ({ type }) => type === 'DB' || type === 'FINALBRANCH',
  layout: layoutDB,
  defaults: DB_DEFAULTS,
};

interface Board {
  model: PanelModel;
  rules: Rules;
  lib: SymbolLibrary;
  db: DbConstants;
  plan: BoardPlan;
}

/**
 * The order of the steps matters: the plan fixes every row and column first, the devices are
 * placed from it once, and both views are then built from those same placements. The front
 * therefore cannot show a device elsewhere than the inside does.
 */
function layoutDB(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const db = constantsOf<DbConstants>(rules, 'DB');
  const plan = planBoard(model, rules, db);
  const board = { model, rules, lib, db, plan };
  const devices = [...topRowDevices(board), ...railDevices(board)];
  const spares = db.show_spares ? spareOutlines(board) : [];
  const front = frontOf(board, devices);
  return {
    views: {
      inside: viewOf('inside', plan, insideItems(board, devices), [...spares, ...overallDims(plan)]),
      front: viewOf('front', plan, front.items, overallDims(plan)),
    },
    notDrawn: front.notDrawn,
    notes: [...tightNotes(plan.neededH, model.enclosure?.h || plan.h), ...front.notes],
    size: { w: plan.w, h: plan.h, d: model.enclosure?.d || 0 },
    db: { per_row: plan.perRow, rows: plan.rows.length, modules: plan.modules },
  };
}

/**
 * `height` is the enclosure's own height where it is known, not the drawn one. A 400 mm enclosure
 * drawn at 520 is thus still reported as 400.
 */
function tightNotes(needed: number, height: number): LayoutNote[] {
  // The same 1 mm of tolerance as in `planBoard`; if the two differed, a board could be drawn
  // taller than its enclosure without a note.
  if (needed <= height + 1) return [];
  return [
    note(
      'tight',
      `The devices need ${Math.round(needed)} mm of height; the enclosure is ${height} mm.`,
      `تحتاج القواطع إلى ارتفاع ${Math.round(needed)} مم؛ وارتفاع الخزانة ${height} مم.`,
    ),
  ];
}

function devicePl(
  { model, rules, lib }: Board,
  { part, w, h }: BoardDevice,
  x: number,
  centreY: number,
  rating: string,
) {
  const attrs = { TAG: part.tag, RATING: rating, NAME: part.text };
  // Callers give the centre line, so devices of unequal height line up on their middles: at centre
  // 165, a height of 90 starts at 120.
  return partPl(part, symbolFor(part, 'inside', rules, lib, model), x, centreY - h / 2, w, h, { attrs });
}

function topRowDevices(board: Board): Placement[] {
  const { model, db, plan } = board;
  let next = plan.left;
  return plan.topRow.map((device) => {
    const isIncomer = device.part === model.incomer;
    // The incomer is centred on the board, at (600 - 105) / 2 = 247.5 for example, while the
    // others run from the left edge with 20 mm between them.
    const x = isIncomer ? (plan.w - device.w) / 2 : next;
    if (!isIncomer) next += device.w + 20;
    return devicePl(board, device, x, db.top + plan.topRowH / 2, device.part.rating);
  });
}

/** As much of the rating as a modular device has room for. */
function shortRating({ current, rating }: PanelPart, modules: number): string {
  // Takes out the breaking capacity: "32A 10kA C" becomes "32A C". A device of one module shows
  // its current alone, or nothing when the current is 0.
  if (modules > 1) return rating.replace(/ [\d.]+kA/, '');
  return current ? `${Math.round(current)}A` : '';
}

function railDevices(board: Board): Placement[] {
  const { model, db, plan } = board;
  // The incomer's poles decide; the enclosure's phases count only when there is no incomer.
  const isThreePhase = model.incomer ? model.incomer.poles >= 3 : model.enclosure?.phases === 3;
  // Kept outside the row loop, so that the turn of L1, L2, L3 carries on from one row to the next.
  let singlePoles = 0;
  return plan.rows.flatMap((row) =>
    row.devices.map((device) => {
      const { part, column, modules } = device;
      const pl = devicePl(board, device, plan.left + column * db.module, row.y, shortRating(part, modules));
      // Multi-pole devices and the incomer get no phase and do not use up a turn.
      if (isThreePhase && part.poles === 1 && part.role !== 'incomer')
        pl.attrs.PHASE = `L${(singlePoles++ % 3) + 1}`;
      return pl;
    }),
  );
}

/**
 * Needs PHASE to be set already, so `railDevices` must have run: tag Q4 with phase L1 reads "Q4
 * L1". `follow` ties the strip to its device.
 */
function labelStrip({ pid, pk, x, y, w, h, attrs }: Placement): Placement {
  return mkPl(`in:lbl:${pk}`, 'LABEL_STRIP', x, y + h + 4, w, 10, {
    layer: 'annot',
    movable: false,
    role: 'label',
    follow: pid,
    attrs: { TAG: attrs.PHASE ? `${attrs.TAG} ${attrs.PHASE}` : attrs.TAG },
  });
}

function insideItems({ model, db, plan }: Board, devices: Placement[]): Placement[] {
  const { w, h, left, rows } = plan;
  const box = { x: 0, y: 0, w, h };
  const railW = plan.perRow * db.module + 20;
  const rails = rows.map(({ y }, i) =>
    mkPl(`in:rail${i + 1}`, 'DIN_RAIL', left - 10, y - 35 / 2, railW, 35, { layer: 'infra', role: 'rail' }),
  );
  // A row without devices keeps its rail but gets no comb, and the combs keep the number of their
  // row.
  const combs = rows.flatMap(({ y, used, devices: onRow }, i) =>
    onRow.length
      ? mkPl(`in:comb${i + 1}`, 'COMB_BUSBAR', left, y - 54, used * db.module, 6, {
          layer: 'infra',
          role: 'comb',
        })
      : [],
  );
  // With bottom entry the bars are measured up from the lower edge: at a height of 800 they start
  // at 700 and 740.
  const [nTop, peTop] = model.entry === 'top' ? [30, 60] : [h - db.bottom + 30, h - db.bottom + 70];
  return [
    enclosurePl('in:encl', 'ENCL_INSIDE', box),
    platePl('in:plate', inset(box, 25)),
    ...rails.reverse(),
    ...devices,
    ...devices.map(labelStrip),
    ...combs,
    ...flatBars({ x: db.side, w: w - 2 * db.side, h: 16 }, nTop, peTop),
  ];
}

/** A dashed outline on each free module that the board offers. */
function spareOutlines({ db, plan }: Board): Primitive[] {
  const style = { rx: 1.5, lw: 'thin', c: '#9aa0a6', dash: 1, g: 'in:spare' } as const;
  return plan.rows.flatMap(({ y, used }, row) => {
    // What the board offers fills the rows from the top, so the last one may be offered in part.
    // With 36 modules at 18 in a row and 10 taken, the rows get 8 and 18 outlines. In a row beyond
    // the capacity the count falls to zero or below, and `Array.from` then gives an empty list.
    const offered = Math.min(plan.perRow, plan.capacity - row * plan.perRow);
    return Array.from({ length: Math.ceil(offered - used) }, (_, i): Primitive => {
      const x = plan.left + (used + i) * db.module + 1;
      return { t: 'rect', x: r2(x), y: r2(y - 44), w: db.module - 2, h: 88, ...style };
    });
  });
}

/** A device as it shows through the window. */
function ghostOf(device: Placement): Placement {
  const pid = device.pid.replace(/^in:/, 'fr:');
  // Position and size are kept, as both views share their coordinates. The attributes are copied,
  // so that a change to the ghost's leaves the device's alone.
  return { ...device, pid, attrs: { ...device.attrs }, layer: 'ghost', movable: false, follow: device.pid };
}

function frontOf({ model, rules, lib, db, plan }: Board, devices: Placement[]) {
  const { w, h } = plan;
  const box = { x: 0, y: 0, w, h };
  const leaf = inset(box, db.frame);
  // The margin above shrinks from 30 to 10 with a top row, whose height already includes padding.
  const windowTop = db.top - (plan.topRow.length ? 10 : 30);
  const windowBottom = db.top + plan.topRowH + plan.rows.length * db.row_pitch + 10;
  const pane = {
    x: plan.left - 25,
    y: windowTop,
    w: plan.perRow * db.module + 50,
    h: windowBottom - windowTop,
  };
  const nameW = Math.max(0, Math.min(220, w - 80));
  // The nameplate stands 52 above the window top but never less than 8 inside the door: a window
  // at 60 would give 8, so 28 is used.
  const name = { x: (w - nameW) / 2, y: Math.max(windowTop - 52, db.frame + 8), w: nameW, h: 36 };
  const hasDoorItems = model.metering.any || model.kwh || model.door.length > 0;
  const mounted = doorItems(model, rules, lib, {
    D: db.door,
    leaves: hasDoorItems ? [leaf] : [],
    plates: false,
    startY: windowBottom + db.door.row_gap,
  });
  const items = [
    enclosurePl('fr:encl', model.enclosure?.mount === 'flush' ? 'DB_FRAME' : 'ENCL_FRONT', box),
    leafPl('fr:door1', leaf),
    boxPl('fr:window', 'DB_WINDOW', pane, { layer: 'encl', movable: false, role: 'window' }),
    ...devices.map(ghostOf),
    mkPl('fr:lock', 'LOCK', w - db.frame - 14 - 20, h / 2 - 10, 20, 20, { role: 'lock' }),
    boxPl('fr:name', 'NAMEPLATE', name, { role: 'nameplate', attrs: { NAME: str(model.panel.name) } }),
    mkPl('fr:logo', 'LOGO_VARO', w - db.frame - 20 - 90, h - db.frame - 20 - 30, 90, 30, { role: 'logo' }),
    ...mounted.items,
  ];
  // Passes on the notes and undrawn parts from `doorItems`, with its items replaced by the full
  // list, which already contains them.
  return { ...mounted, items };
}
