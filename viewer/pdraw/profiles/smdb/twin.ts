// An SMDB built as two equal wall boxes side by side: the incomer and the utility's sealed meter in the left one, the
// feeders in the right one.
import type { LayoutResult, LayoutView, Placement } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Primitive, Rect } from '../../base/primitive.ts';
import type { Dimensions } from '../../base/record.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { dimPrims } from '../../layout/dimensions.ts';
import { byCurrent } from '../../layout/placement.ts';
import { deviceBox } from '../../model/sizes.ts';
import { flatBars } from '../bars/n-pe.ts';
import { busLine, phBusW, phIref, phLinks, phPhases, phPoles } from '../bars/phase-links.ts';
import { handlePl, hingePls, LEAF_INSET, leafPl } from '../door/furniture.ts';
import { doorItems } from '../door/items.ts';
import { boxPl, enclosurePl, inset, platePl } from '../frame.ts';
import { NOTES } from './notes.ts';
import { type Board, boardOf, breakerPl, currentTransformers, outgoingParts } from './pieces.ts';
import { atRisers, inRows, type TwinFeeders } from './twin-feeders.ts';

/** One of the two boxes, and the height of the steel base under both: 0 without one. */
export interface TwinBox extends Dimensions {
  base: number;
}

/**
 * Both boxes share one coordinate system, with its origin at the top left corner of the left box
 * and y growing downwards.
 */
interface TwinBoard extends Board {
  left: Rect;
  right: Rect;
  /** The feeders are turned at risers, not upright in rows. */
  hasRisers: boolean;
}

/**
 * Places the inside first, then the doors, and merges what the two could not draw. Both views are
 * as wide as two boxes, and the base adds to their height but not to that of the boxes.
 */
export function layoutSMDBtwin(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  twin: TwinBox,
): LayoutResult {
  const { w, h, d, base } = twin;
  const inputs = boardOf(model, rules, lib);
  const [left, right] = [0, w].map((x) => ({ x, y: 0, w, h }));
  // Only an explicit false selects the upright rows; a rule that is not set means risers.
  const board = { ...inputs, left, right, hasRisers: inputs.smdb.twin_riser !== false };
  const inside = insideOf(board);
  const doors = doorsOf(board);
  // The note on the twin build comes first, before those of the doors. The size is that of the
  // whole board, while twin.box keeps the size of a single box.
  return {
    views: {
      inside: twinView('inside', twin, inside.items),
      front: twinView('front', twin, [...bareFronts(board), ...doors.flatMap(({ items }) => items)]),
    },
    notDrawn: [inside, ...doors].flatMap(({ notDrawn }) => notDrawn),
    notes: [
      NOTES.twin(base),
      ...(model.entry === 'top' ? [NOTES.twinTop()] : []),
      ...doors.flatMap(({ notes }) => notes),
    ],
    size: { w: 2 * w, h: h + base, d },
    mode: 'twin',
    palette: 'mono',
    twin: { box: { w, h, d }, base, rows: inside.rows },
  };
}

/**
 * The order of the steps matters: the incomer sets the width of the busbar, the busbar sets where
 * the feeders may begin, and the copper can be drawn only when the feeders have their places.
 */
function insideOf(board: TwinBoard) {
  const { model, lib, smdb, left, right } = board;
  const [leftPlate, plate] = [left, right].map((box) => inset(box, smdb.plate_inset));
  const incomer = incomerOf(board, leftPlate);
  const outgoing = outgoingParts(model).sort(byCurrent);
  // Without an incomer there is no breaker to take the width from, so the general width is used,
  // up to 40 mm.
  const busW = incomer ? phBusW(smdb, incomer, model.incomer) : Math.min(40, phBusW(smdb));
  // A board without feeders goes through inRows even when risers are asked for.
  const arrange = board.hasRisers && outgoing.length ? atRisers : inRows;
  // Half the bar and the length of a link below the bar's centre line: 150 + 28 / 2 + 100 = 264.
  const top = smdb.twin_bus_y + busW / 2 + smdb.twin_link;
  const reference = phIref(model.incomer, outgoing);
  // The feeders must end 120 mm above the lower edge of the plate. With a plate from 25 to 775
  // that is y 655, which keeps them clear of the neutral and earth bars at 704 and 744.
  const feeders = arrange(
    { ...board, plate, top, bottom: plate.y + plate.h - 120, busW, reference },
    outgoing,
  );

  const span = { x: right.x + smdb.bar_side, w: right.w - 2 * smdb.bar_side, h: smdb.bar_h };
  // Later items lie over earlier ones. The copper therefore comes before the devices, and the CTs
  // come after the incomer's links, which they would otherwise be hidden by.
  const items = [
    enclosurePl('in:encl', 'ENCL_INSIDE', left),
    enclosurePl('in:encl2', 'ENCL_INSIDE', right),
    platePl('in:plate', leftPlate),
    platePl('in:plate2', plate),
    ...(lib.get('F4_BUS_LINE') ? copperOf(board, incomer, feeders, busW) : []),
    ...(incomer ? [incomer] : []),
    ...meterCompartment(board, leftPlate, incomer),
    ...feeders.devices,
    ...meteringCts(board, incomer),
    ...flatBars(span, right.h - smdb.n_bar_y - span.h, right.h - (smdb.pe_bar_y - 20) - span.h),
  ];
  return { items, notDrawn: feeders.notDrawn, rows: feeders.rows };
}

function incomerOf(board: TwinBoard, plate: Rect): Placement | null {
  const { model, rules, smdb } = board;
  if (!model.incomer) return null;
  const { w, h } = deviceBox(model.incomer, rules);
  // At risers the incomer stands in the middle of its plate: 25 + (550 - 105) / 2 = 247.5. For
  // rows it moves towards the right box: 25 + 550 - 60 - 105 = 410.
  const x = plate.x + (board.hasRisers ? (plate.w - w) / 2 : plate.w - smdb.twin_edge - w);
  return breakerPl(board, model.incomer, { x, y: plate.y + plate.h - smdb.twin_entry - h, w, h });
}

/** The compartment of the kWh meter, left of the incomer, where there is room for one. */
function meterCompartment(
  { model, lib, smdb, hasRisers }: TwinBoard,
  plate: Rect,
  incomer: Placement | null,
): Placement[] {
  // Without an incomer the room reaches to 40 mm before the right edge of the plate.
  const [from, to] = [plate.x + 20, (incomer?.x ?? plate.x + plate.w) - 40];
  const w = Math.min(400, to - from);
  const h = Math.min(400, plate.h - smdb.twin_bus_y - 200);
  // Under 120 mm either way the compartment is left out without a note or an entry in notDrawn.
  if (w < 120 || h < 120) return [];
  // Centred in the room, which shows only when the width is capped. From 45 to 535 there are 490
  // mm, so a box of 400 starts at (45 + 535 - 400) / 2 = 90.
  const box = { x: (from + to - w) / 2, y: smdb.twin_bus_y + 100, w, h };
  const attrs = { TAG: 'kWh', NAME: hasRisers ? 'SEALED' : 'METER' };
  const sym = lib.get('GENERIC_BOX') ? 'GENERIC_BOX' : 'SPACE';
  return [boxPl('in:kwh', sym, box, { role: 'kwh', line_id: model.kwh_line ?? 0, attrs })];
}

/** The main busbar across both boxes, the incomer's links up to it, and those of the feeders. */
function copperOf(
  { model, smdb }: TwinBoard,
  incomer: Placement | null,
  feeders: TwinFeeders,
  busW: number,
): Placement[] {
  const reached = incomer ? [incomer, ...feeders.fed] : feeders.fed;
  // Math.min and Math.max over an empty list give infinities, so a board with nothing to connect
  // has to leave here.
  if (!reached.length) return [];
  // The bar ends flush with the outermost parts it feeds. An incomer at 247.5 and a last riser
  // ending at 946 give a bar of 698.5.
  const from = Math.min(...reached.map(({ x }) => x));
  const to = Math.max(...reached.map(({ x, w }) => x + w));
  const busY = smdb.twin_bus_y;
  const bus = busLine('in:bus', { x: from, y: busY - busW / 2, w: to - from, h: busW }, 'R', 'bus');
  const part = model.incomer;
  const feeding =
    part && incomer
      ? phLinks(
          `in:link:${part.key}`,
          part,
          incomer,
          phPhases(part, { k: 0 }),
          busW,
          busY,
          incomer.y,
          'up',
          0,
        )
      : [];
  return [bus, ...feeding, ...feeders.links];
}

function meteringCts({ model }: TwinBoard, incomer: Placement | null): Placement[] {
  if (!incomer || !model.incomer || !model.metering.ct) return [];
  const pitch = incomer.w / phPoles(model.incomer);
  // At most nine tenths of the pole pitch, so that neighbouring CTs never touch: a pitch of 35
  // gives 31.5.
  const side = Math.min(40, 0.9 * pitch);
  // The lower edge of the CTs is 30 mm above the incomer, where its links pass.
  const y = incomer.y - 30 - side;
  return currentTransformers((i) => ({ x: incomer.x + (i + 0.5) * pitch - side / 2, y, w: side, h: side }));
}

function bareFronts({ left, right }: TwinBoard): Placement[] {
  return [
    enclosurePl('fr:encl', 'ENCL_FRONT', left),
    enclosurePl('fr:encl2', 'ENCL_FRONT', right),
    leafPl('fr:door1', inset(left, LEAF_INSET)),
    leafPl('fr:door2', inset(right, LEAF_INSET)),
    handlePl('fr:handle', left, 1),
    handlePl('fr:handle2', right, 1),
    ...hingePls('fr:hinge', left),
    ...hingePls('fr:hinge2_', right),
  ];
}

/** The left door has the logo and the kWh window, the right one the name plate and all the rest. */
function doorsOf({ model, rules, lib, smdb, left, right }: TwinBoard) {
  const leaves = [left, right].map((box) => inset(box, LEAF_INSET));
  // As the leaves of one door, both boxes share one set of door items. Otherwise doorItems runs
  // once for each box and sees a single leaf.
  if (smdb.twin_meter_right === false) return [doorItems(model, rules, lib, { D: smdb.door, leaves })];
  const door = (shown: PanelModel, leaf: Rect, dropped: string) => {
    const mounted = doorItems(shown, rules, lib, { D: smdb.door, leaves: [leaf] });
    return { ...mounted, items: mounted.items.filter(({ pid }) => pid !== dropped) };
  };
  // Switches off all metering for the left door, whose copy of the model also has an empty door
  // list. The kWh window stays, as kwh is not touched. The spreads leave the caller's model as it
  // is.
  const metering = { any: false, digital: false, analog: false, lamps: false, ct: false, texts: [] };
  const leftDoor = door({ ...model, metering, door: [] }, leaves[0], 'fr:name');
  const rightDoor = door({ ...model, kwh: false }, leaves[1], 'fr:logo');
  // Both doors may bring a plate with the same pid. The right one is renamed, whether it was drawn
  // or refused, so that a lookup by pid finds one part.
  for (const item of [...rightDoor.items, ...rightDoor.notDrawn])
    if (item.pid === 'fr:danger') item.pid = 'fr:danger2';
  return [leftDoor, rightDoor];
}

/** Either view: both have the same base, dimensions and bounds. */
function twinView(name: string, { w, h, base }: TwinBox, items: Placement[]): LayoutView {
  const [width, height] = [2 * w, h + base];
  const across = (x0: number, x1: number, y: number, set?: 'zones') =>
    dimPrims(x0, y, x1, y, Math.round(x1 - x0), true, null, set);
  const down = (y0: number, y1: number, x: number, set?: 'zones') =>
    dimPrims(x, y0, x, y1, Math.round(y1 - y0), false, null, set);
  const steelBase: Primitive = {
    t: 'rect',
    x: 0,
    y: h,
    w: width,
    h: base,
    lw: 'normal',
    c: '#000',
    f: '#111111',
    pc: 1,
    g: 'base',
  };
  // Without a base the total height equals that of the boxes, so the two extra dimensions are
  // dropped. With one, the total stands further out, at -95, clear of the two parts at -45.
  const extra = [
    ...(base ? [steelBase] : []),
    ...across(0, width, height + 45),
    ...down(0, h, -45),
    ...across(0, w, -35, 'zones'),
    ...across(w, width, -35, 'zones'),
    ...(base ? [...down(h, height, -45, 'zones'), ...down(0, height, -95)] : []),
  ];
  // The margins are uneven because they follow the dimension lines: the left side has two columns
  // of them, the right side none.
  return {
    name,
    w: width,
    h: height,
    bounds: { x0: -130, y0: -90, x1: width + 50, y1: height + 80 },
    items,
    extra,
  };
}
