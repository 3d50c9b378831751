// An SMDB as the company's 3D design product builds it: risers from a holder at the top of the plate down to the
// incomer, with the feeders in two facing columns. The drawing says whether the plate is large enough.
import type { LayoutNote, LayoutResult, Placement } from '../../base/layout.ts';
import type { Varo3dDetails } from '../../base/layout-details.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Primitive } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { dimPrims } from '../../layout/dimensions.ts';
import { mkPl, viewBounds } from '../../layout/placement.ts';
import { copperLine } from '../bars/copper-line.ts';
import { flatBars } from '../bars/n-pe.ts';
import { phPoles } from '../bars/phase-links.ts';
import { wallFront } from '../door/wall-front.ts';
import { boxPl, enclosureBox, enclosurePl, overallDims, platePl, viewOf } from '../frame.ts';
import { nd } from '../parts.ts';
import { NOTES } from './notes.ts';
import {
  BAR_CLEAR,
  type Board,
  boardOf,
  breakerPl,
  busbars,
  currentTransformers,
  FACING,
  mainBreaker,
  nePeBeside,
} from './pieces.ts';
import { planVaro3d, TOLERANCE, type Varo3dPlan } from './varo3d-plan.ts';

interface PlannedBoard extends Board {
  plan: Varo3dPlan;
  /** From one pole of the incomer to the next. */
  pitch: number;
}

const FIXED = { layer: 'infra', movable: false } as const;

export function layoutSMDBvaro3d(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const inputs = boardOf(model, rules, lib);
  const box = enclosureBox(model, inputs.smdb);
  const plan = planVaro3d(inputs, box);
  const { plate, main, details } = plan;
  const pitch = main.w / phPoles(model.incomer ?? {});
  const board = { ...inputs, plan, pitch };

  const frame = [enclosurePl('in:encl', 'ENCL_INSIDE', box), platePl('in:plate', plate), ...ducts(board)];
  for (const pl of frame) pl.mirrorKeep = true;
  const columns = feederColumns(board);
  const items = [...frame, ...risers(board), ...columns, ...meteringCts(board)];
  if (model.incomer) items.push(breakerPl(board, model.incomer, main));
  const barsStand = addNeutralAndEarth(board, items);
  if (model.incomer && model.metering.any) items.push(...meteringFuses(board, barsStand));

  const feeders = columns.filter(({ role }) => role !== 'space');
  const links = feeders.map((feeder) => feederLink(board, feeder));
  const extra = [
    ...links,
    ...overallDims(box),
    ...zoneDims(plan, box.w + 30),
    ...shortfallDim(plan, box.w + 70),
  ];
  if (model.entry === 'top') mirrorY(items, extra, plate.y + plate.h / 2);

  const inside = { ...viewOf('inside', box, items, extra), bounds: viewBounds(box.w + 60, box.h) };
  const front = wallFront(model, rules, lib, box.w, box.h, board.smdb);
  return {
    views: { inside, front: front.view },
    notDrawn: [...plan.refused.map((part) => nd(part, 'height')), ...front.notDrawn],
    notes: [...plateNotes(details), ...front.notes],
    size: { w: box.w, h: box.h, d: box.d },
    mode: 'varo3d',
    palette: 'mono',
    varo3d: details,
  };
}

function plateNotes({ face, need_w, need_h }: Varo3dDetails): LayoutNote[] {
  return [
    ...(need_w > face.w + TOLERANCE ? [NOTES.tooNarrow(need_w, face.w)] : []),
    ...(need_h > face.h + TOLERANCE ? [NOTES.tooLow(need_h, face.h)] : []),
  ];
}

function ducts({ plan: { plate }, smdb }: PlannedBoard): Placement[] {
  const w = smdb.varo3d.duct_w;
  return [plate.x, plate.x + plate.w - w].map((x, i) =>
    boxPl(`in:duct${i + 1}`, 'DUCT', { ...plate, x, w }, { ...FIXED, role: 'duct' }),
  );
}

/** The risers, as one symbol where the library has it, and their holder. */
function risers(board: PlannedBoard): Placement[] {
  const { lib, smdb, plan, pitch } = board;
  const { main, holderTop } = plan;
  const count = mainBreaker(board).bars;
  const set = `BUSBAR_RISER_${count}P`;
  const run = { x: main.x, y: holderTop, w: main.w, h: main.y - holderTop };
  const w = smdb.varo3d.riser_w;
  const bars = lib.get(set)
    ? [boxPl('in:risers', set, run, { ...FIXED, role: 'busbar' })]
    : busbars(count, (i) => ({ ...run, x: main.x + (i + 0.5) * pitch - w / 2, w }));
  const holder = { x: main.x - 10, y: holderTop, w: main.w + 20, h: plan.details.stack.riser };
  return [...bars, boxPl('in:holder', 'BUSBAR_H', holder, { ...FIXED, role: 'riser_holder' })];
}

/** Row by row, left before right. Each column moves down by what it holds, whatever the other does. */
function feederColumns(board: PlannedBoard): Placement[] {
  const { main, rows, columnsTop } = board.plan;
  const gap = board.smdb.varo3d.riser_to_breaker;
  let [leftY, rightY] = [columnsTop, columnsTop];
  return rows.flatMap(([left, right]) => {
    const leftBox = { ...left, x: main.x - gap - left.w, y: leftY };
    const rightBox = { ...(right ?? left), x: main.x + main.w + gap, y: rightY };
    leftY += leftBox.h;
    rightY += rightBox.h;
    const space = { ...FACING.R, role: 'space', attrs: { TAG: 'SPACE' } };
    return [
      breakerPl(board, left.part, leftBox, FACING.L),
      right
        ? breakerPl(board, right.part, rightBox, FACING.R)
        : boxPl(`in:space:${left.part.key}`, 'SPACE', rightBox, space),
    ];
  });
}

/** From a feeder's inner edge to the riser of the incomer's outer pole on that side. */
function feederLink({ plan: { main }, pitch }: PlannedBoard, { x, y, w, h, side }: Placement): Primitive {
  const [from, to] = side === 'L' ? [x + w, main.x + pitch / 2] : [x, main.x + main.w - pitch / 2];
  return copperLine([from, y + h / 2], [to, y + h / 2], 'thick');
}

/** On the incomer's first three poles, the middle one a lane lower. */
function meteringCts({ model, smdb, plan, pitch }: PlannedBoard): Placement[] {
  if (!plan.hasCts || !model.incomer) return [];
  const [w, h] = [Math.min(smdb.varo3d.ct_w, 0.95 * pitch), smdb.varo3d.ct_h];
  return currentTransformers((i) => ({
    x: plan.main.x + (i + 0.5) * pitch - w / 2,
    y: plan.bandTop + (i % 2) * h,
    w,
    h,
  }));
}

/** Answers whether the bars stand beside the incomer; else they lie flat under it. */
function addNeutralAndEarth(
  { model, smdb, plan: { plate, main } }: PlannedBoard,
  items: Placement[],
): boolean {
  const { duct_w, bar_side, n_bar_y, pe_bar_y } = smdb.varo3d;
  const bottom = plate.y + plate.h;
  const [xMin, xMax] = [plate.x + duct_w + 5, plate.x + plate.w - duct_w - 5];
  const mayStand = model.incomer && smdb.ne_beside !== false;
  if (mayStand && nePeBeside(items, main, bottom - 30, xMin, xMax, smdb.bar_h)) return true;
  const span = { x: plate.x + bar_side, w: plate.w - 2 * bar_side, h: smdb.bar_h };
  items.push(...flatBars(span, bottom - n_bar_y - span.h, bottom - (pe_bar_y - 20) - span.h));
  return false;
}

/** Three fuse holders on a short rail right of the incomer, where there is room for it. */
function meteringFuses({ smdb, plan: { plate, main } }: PlannedBoard, barsStand: boolean): Placement[] {
  const x = main.x + main.w + 20 + (barsStand ? smdb.bar_h + BAR_CLEAR : 0);
  const length = Math.min(110, plate.x + plate.w - smdb.varo3d.duct_w - 10 - x);
  if (length < 60) return [];
  const middle = main.y + main.h / 2;
  return [
    mkPl('in:mrail', 'DIN_RAIL', x, middle - 35 / 2, length, 35, { ...FIXED, role: 'rail' }),
    ...[1, 2, 3].map((n, i) =>
      mkPl(`in:mfuse${n}`, 'FUSE_HOLDER', x + 5 + 18 * i, middle - 45, 18, 90, {
        role: 'fuse',
        attrs: { TAG: `F${n}` },
      }),
    ),
  ];
}

/** The height of each zone of the stack. */
function zoneDims({ plate, holderTop, columnsTop, bandTop, main }: Varo3dPlan, x: number): Primitive[] {
  const edges = [plate.y, holderTop, columnsTop, bandTop, main.y, main.y + main.h, plate.y + plate.h].map(r2);
  return edges.slice(1).flatMap((end, i) => {
    const length = r2(end - edges[i]);
    return length > 0.5 ? dimPrims(x, edges[i], x, end, Math.round(length), false, null, 'zones') : [];
  });
}

/** A red dimension over a plate that is too low. */
function shortfallDim({ plate, details }: Varo3dPlan, x: number): Primitive[] {
  if (details.need_h <= plate.h) return [];
  const text = `needs ${Math.round(details.need_h)} mm, plate ${Math.round(plate.h)} mm`;
  const dimension = dimPrims(x, plate.y, x, plate.y + plate.h, text, false, null, 'zones');
  return dimension.map((prim) => ({ ...prim, c: '#d00000' }));
}

/** Turns a drawing for bottom entry into one for top entry, in place. Dimensions stay where they are. */
function mirrorY(items: Placement[], extra: Primitive[], centreY: number): void {
  const mirrored = (y: number, h = 0) => r2(2 * centreY - y - h);
  for (const pl of items) if (!pl.mirrorKeep) pl.y = mirrored(pl.y, pl.h);
  for (const prim of extra) {
    if (prim.ds) continue;
    if (prim.t === 'line') [prim.y1, prim.y2] = [mirrored(prim.y1), mirrored(prim.y2)];
    else if (prim.t === 'rect') prim.y = mirrored(prim.y, prim.h);
    else if (prim.t === 'text') prim.y = mirrored(prim.y);
  }
}
