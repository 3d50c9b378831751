// An SMDB by the rules of the company's old drawing program: the incomer near the cable entry, bars rising from it,
// and the feeders turned in pairs on both sides of them.
import type { LayoutResult, Placement } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Primitive, Rect, Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { copperLine } from '../bars/copper-line.ts';
import { flatBars } from '../bars/n-pe.ts';
import { wallFront } from '../door/wall-front.ts';
import { boxPl, enclosureBox, enclosurePl, inset, overallDims, platePl, viewOf } from '../frame.ts';
import { nd } from '../parts.ts';
import { type DrovikPlan, type EntryBox, planDrovik } from './drovik-plan.ts';
import { NOTES } from './notes.ts';
import {
  type Board,
  boardOf,
  breakerPl,
  busbars,
  currentTransformers,
  FACING,
  mainBreaker,
  nePeBeside,
} from './pieces.ts';

/**
 * The helpers below need the box to turn entry heights into view heights, and the plan for its
 * lift.
 */
interface PlannedBoard extends Board {
  box: Size;
  plan: DrovikPlan;
}

/**
 * Plans in entry heights first, then turns each planned box into a placement in the view. The
 * order of `items` is the drawing order, and the copper is worked out from the placed feeders, so
 * these come before it.
 */
export function layoutSMDBdrovik(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const inputs = boardOf(model, rules, lib);
  const box = enclosureBox(model, inputs.smdb);
  const plan = planDrovik(inputs, box);
  const board = { ...inputs, box, plan };

  const field = plan.field.map((one) => breakerPl(board, one.part, lifted(board, one), FACING[one.side]));
  const copper = copperOf(board, field);
  const items = [
    enclosurePl('in:encl', 'ENCL_INSIDE', box),
    platePl('in:plate', inset(box, board.smdb.plate_inset)),
    ...incomerOf(board),
    ...field,
    ...plan.beside.map((one) => breakerPl(board, one.part, lifted(board, one), { rot: 90 })),
    ...copper.items,
    ...meteringCts(board),
  ];
  // Runs after the devices are in `items`, because it looks among them for any that stand in the
  // way, and before `viewOf` takes the list.
  addNeutralAndEarth(board, items);

  // These breakers are drawn even when they leave the box; they get a note and no `notDrawn`
  // entry. Touching an edge is allowed.
  const tooWide = plan.beside.filter(({ x, w }) => x < 0 || x + w > box.w);
  const front = wallFront(model, rules, lib, box.w, box.h, board.smdb);
  return {
    views: {
      inside: viewOf('inside', box, items, [...copper.extra, ...overallDims(box)]),
      front: front.view,
    },
    notDrawn: [...plan.refused.map((part) => nd(part, 'height')), ...front.notDrawn],
    notes: [...tooWide.map(({ part }) => NOTES.tooWide(part.tag)), ...front.notes],
    size: { w: box.w, h: box.h, d: box.d },
    mode: 'drovik',
    palette: 'mono',
  };
}

/** The top, in the view, of something `h` high at an entry height. */
function viewY({ model, box }: PlannedBoard, entryHeight: number, h = 0): number {
  // View heights grow downwards. With bottom entry the top of an item is its far edge, so its own
  // height comes off too: 1000 - 425 - 165 = 410. With top entry the near edge is the top.
  return model.entry === 'top' ? entryHeight : box.h - entryHeight - h;
}

/** A box of the plan in the view. */
function lifted(board: PlannedBoard, { x, e, w, h }: EntryBox): Rect {
  // The lift is added here for every planned box, which keeps incomer, feeders, bars and CTs in
  // step. Code that calls `viewY` directly must add it itself or mean to stay at the entry.
  return { x, y: viewY(board, e + board.plan.lift, h), w, h };
}

function incomerOf(board: PlannedBoard): Placement[] {
  const { incomer } = board.model;
  if (!incomer) return [];
  const attrs = { TAG: incomer.tag, RATING: incomer.rating, NAME: incomer.text };
  return [breakerPl(board, incomer, lifted(board, board.plan.main), { attrs })];
}

/** The bars under their shroud, their names, and the links to the feeders and the incomer. */
function copperOf(board: PlannedBoard, field: Placement[]): { items: Placement[]; extra: Primitive[] } {
  const { model, smdb, box, plan } = board;
  const { main } = plan;
  const incomerEnd = main.e + main.h;
  const start = incomerEnd + (model.metering.ct ? 50 : 10);
  // Refused feeders count as well, so the bars do not vanish just because the box is too low. Bars
  // that would have no length are left out.
  if (!(field.length || plan.refused.length) || plan.fieldEnd <= start) return { items: [], extra: [] };

  const groupW = Math.max(30, 0.7 * main.w);
  const group = lifted(board, { x: (box.w - groupW) / 2, e: start, w: groupW, h: plan.fieldEnd - start });
  const count = mainBreaker(board).bars;
  // `count` is 3 or 4, so the divisor is never zero. For an incomer 105 wide the group is 73.5,
  // and bars 10 wide stand (73.5 - 10) / 2 = 31.75 apart.
  const step = (groupW - smdb.busbar_w) / (count - 1);
  const bars = busbars(count, (i) => ({ ...group, x: group.x + i * step, w: smdb.busbar_w }));
  // The shroud fills the space between the feeder columns less 4 mm on either side: 105 + 2 * 20 -
  // 8 = 137.
  const shroudW = main.w + 2 * smdb.col_gap - 8;
  const shroud = { x: (box.w - shroudW) / 2, y: group.y - 10, w: shroudW, h: group.h + 20 };

  // The names stand at the end of the bars away from the incomer, which is the lower end with top
  // entry.
  const namesY = model.entry === 'top' ? group.y + group.h + 14 : group.y - 4;
  const extra = [
    ...bars.map((bar, i) => barName(bar.attrs.NAME, group.x + i * step + smdb.busbar_w / 2, namesY)),
    ...field.map((feeder) => feederLink(feeder, group)),
  ];
  // Both are points, not boxes, so `viewY` gets no height, and the lift is added by hand to match
  // `lifted`.
  const [from, to] = [incomerEnd, start].map((e) => viewY(board, e + plan.lift));
  if (model.incomer) extra.push(copperLine([box.w / 2, from], [box.w / 2, to], 'heavy'));
  const shroudPl = boxPl('in:shroud', 'BUSBAR_SHROUD', shroud, {
    layer: 'infra',
    movable: false,
    role: 'shroud',
  });
  return { items: [shroudPl, ...bars], extra };
}

/** Between a feeder's inner edge and the outer edge of the nearest bar. */
function feederLink({ x, y, w, h, side }: Placement, bars: Rect): Primitive {
  // Both cases run from left to right: a left feeder's link goes from 62.5 + 165 = 227.5 to the
  // first bar at 263.25.
  const [from, to] = side === 'L' ? [x + w, bars.x] : [bars.x + bars.w, x];
  return copperLine([from, y + h / 2], [to, y + h / 2], 'thick');
}

function barName(v: string, x: number, y: number): Primitive {
  return {
    t: 'text',
    x: r2(x),
    y: r2(y),
    s: 9,
    v,
    anchor: 'middle',
    b: 1,
    lw: 'thin',
    c: '#8a5a1e',
    g: 'in:bars',
  };
}

function meteringCts(board: PlannedBoard): Placement[] {
  const { model, smdb, box, plan } = board;
  if (!model.incomer || !model.metering.ct) return [];
  const e = plan.main.e + plan.main.h + smdb.ct_gap / (model.entry === 'top' ? 2 : 1);
  // Three CTs 40 wide, 50 apart, span 140, so starting 70 left of the middle centres them.
  return currentTransformers((i) => lifted(board, { x: box.w / 2 - 70 + 50 * i, e, w: 40, h: 40 }));
}

/** Beside the incomer where they have room, else flat along the cable entry. */
function addNeutralAndEarth(board: PlannedBoard, items: Placement[]): void {
  const { model, box, plan } = board;
  const { ne_beside, plate_inset, bar_h, bar_side, n_bar_y, pe_bar_y } = board.smdb;
  // `end` leaves the lift out: the upright bars reach down to the cable entry however far the
  // incomer has moved from it.
  const [end, side] = [viewY(board, plate_inset + 30), plate_inset + 10];
  // Only an explicit `false` rules the upright bars out; a missing setting allows them.
  const mayStand = model.incomer && ne_beside !== false;
  // On true the bars are already in `items`. On false nothing was added, so the flat pair below
  // cannot double them.
  if (mayStand && nePeBeside(items, lifted(board, plan.main), end, side, box.w - side, bar_h)) return;
  const span = { x: bar_side, w: box.w - 2 * bar_side, h: bar_h };
  items.push(...flatBars(span, viewY(board, n_bar_y, bar_h), viewY(board, pe_bar_y - bar_h - 6, bar_h)));
}
