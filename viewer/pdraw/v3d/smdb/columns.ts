// SMDB pattern B: the incomer at the bottom centre, three risers above it, and a column of quarter-turned breakers on
// either side of them.
import type { Phase, Placement } from '../../base/layout.ts';
import type { Primitive } from '../../base/primitive.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { isObj, num, r2 } from '../../base/values.ts';
import { PH3 } from '../../profiles/bars/phase-links.ts';
import { band, C, P } from '../data/tables.ts';
import { largestOf, spanOf, sumOf } from '../pieces/lists.ts';
import { duct, infra, type LayoutInputs, terminalBar } from '../pieces/placements.ts';
import type { Needs, Plate, PlateContent } from '../pieces/plate.ts';
import type { SizedDevice } from '../sizes/smdb-devices.ts';
import { across, type Board, HOLDER_H } from './board.ts';
import { currentTransformers, devicePl, linkBar, linkedPoles, phaseBar } from './makers.ts';

/** The columns hang this far under the plate's top. */
const SMDB_B_TOP = 70.2;

/** From the lowest breaker to the incomer when CTs sit between them. */
const SMDB_CT_BAND = 146;

/** An N or PE bar's length for each circuit, and at each end, unless the data file says otherwise. */
const NE_HOLES_PER = 20;
const NE_FOOT = 50;

const SIDE_DUCT_W = 60;

/** Risers and stubs reach this far into the incomer's lugs. */
const LUG_DEPTH = 25;

export interface ColumnsPlan extends Needs {
  /** Left and right, each from the top down. */
  cols: SizedDevice[][];
  /** Length of the longer column. */
  length: number;
  /** Between the columns. */
  gapW: number;
  /** The columns' top below the plate's. */
  drop: number;
  /** Between the columns' bottom and the incomer. */
  ctBand: number;
}

/** In pairs, the smallest on top. One that is left over goes to the shorter column. */
function dealColumns(devices: readonly SizedDevice[]): SizedDevice[][] {
  const rising = [...devices].sort((a, b) => a.w - b.w || a.p.current - b.p.current);
  const odd = rising.length % 2 ? rising.pop() : undefined;
  const [left, right] = [0, 1].map((side) => rising.filter((_, i) => i % 2 === side));
  if (odd) (sumOf(left, spanOf) <= sumOf(right, spanOf) ? left : right).push(odd);
  return [left, right];
}

export function planB({ I0, plateDevices, hasCT, bz }: Board, drop = SMDB_B_TOP): ColumnsPlan {
  const cols = dealColumns(plateDevices);
  const length = largestOf(cols, (column) => sumOf(column, spanOf));
  const gapW = spanOf(I0) + 2 * P('smdb', 'busbar.riserToBreaker', 20);
  const ctBand = hasCT ? SMDB_CT_BAND : 20;
  const sideGap = band(C('smdb').sideGap, plateDevices.length, 60);
  const needW = sumOf(cols, (column) => largestOf(column, across)) + gapW + 2 * sideGap;
  return { cols, length, gapW, drop, ctBand, needW, needH: drop + length + ctBand + I0.h + bz };
}

/** Where the plan's columns and incomer come to stand on a plate. */
interface Stack {
  colTop: number;
  colBot: number;
  incX: number;
  incY: number;
  /** Centre lines of the R, Y and B risers, over the incomer's first three poles. */
  risers: number[];
}

const hasFourPoles = ({ I0 }: Board) => (I0.p?.poles ?? 0) >= 4;

function stackOn(plate: Plate, board: Board, plan: ColumnsPlan): Stack {
  const { I0, bz } = board;
  const colTop = plate.top + plan.drop;
  const colBot = colTop + plan.length;
  const incX = plate.cx - I0.w / 2;
  const incY = Math.min(plate.bottom - bz - I0.h, colBot + plan.ctBand);
  const pitch = I0.w / (hasFourPoles(board) ? 4 : 3);
  return { colTop, colBot, incX, incY, risers: [0.5, 1.5, 2.5].map((poles) => incX + pitch * poles) };
}

/** Without an incomer there are no risers: a line from each breaker's inner edge points to where they would be. */
function looseLink(innerEdge: number, y: number, towards: number): Primitive {
  return {
    t: 'line',
    x1: r2(innerEdge),
    y1: r2(y),
    x2: r2(towards),
    y2: r2(y),
    lw: 'thick',
    c: '#b26b1f',
    g: 'in:links',
  };
}

/** The columns' breakers, each followed by the links from its poles across to their risers. */
function placeBreakers(
  board: Board,
  plan: ColumnsPlan,
  stack: Stack,
  cx: number,
  inputs: LayoutInputs,
): PlateContent {
  const { I0, rw } = board;
  const content: PlateContent = { items: [], extra: [] };
  const cycle = { k: 0 };
  const riserOf = (ph: Phase) => stack.risers[(PH3 as readonly Phase[]).indexOf(ph)];
  plan.cols.forEach((column, index) => {
    const isLeft = index === 0;
    let next = stack.colTop;
    for (const device of column) {
      const y = next + device.sL;
      next += spanOf(device);
      const inner = cx + (isLeft ? -1 : 1) * (plan.gapW / 2 + device.sB);
      const turn = isLeft ? ({ rot: 270, side: 'L' } as const) : ({ rot: 90, side: 'R' } as const);
      content.items.push(devicePl(device, isLeft ? inner - device.h : inner, y, inputs, turn));
      if (!I0.p) {
        content.extra.push(looseLink(inner, y + device.w / 2, stack.incX + (I0.w * (isLeft ? 1 : 5)) / 6));
        continue;
      }
      for (const { ph, from, thickness } of linkedPoles(device, board, cycle)) {
        const [x0, x1] = isLeft ? [inner, riserOf(ph) + rw / 2] : [riserOf(ph) - rw / 2, inner];
        const box = { x: x0, y: y + from, w: x1 - x0, h: thickness };
        if (box.w > 1) content.items.push(linkBar(device.p, ph, box, 'side', inputs.lib));
      }
    }
  });
  return content;
}

/** A holder centred on an upright bar. */
function holder(pid: string, cx: number, y: number, barW: number): Placement {
  const w = Math.max(barW, HOLDER_H);
  return infra(pid, 'CHANNEL', cx - w / 2, y, w, HOLDER_H, 'holder');
}

/** The risers end in holders above the columns, unless DIN rails take that room. */
function placeRisers({ rw, railDevices }: Board, stack: Stack, lib: SymbolLibrary): Placement[] {
  const held = !railDevices.length;
  const y = stack.colTop - (held ? P('smdb', 'busbar.topClear', 20) + HOLDER_H : 0);
  // On a plate that is far too low the incomer stands above the columns' top.
  const h = Math.max(0, stack.incY + LUG_DEPTH - y);
  const bars = stack.risers.map((cx, i) => {
    const box = { x: cx - rw / 2, y, w: rw, h };
    return phaseBar(`in:bar${i + 1}`, box, PH3[i], lib, { link: 'riser', attrs: { NAME: `L${i + 1}` } });
  });
  return [...bars, ...(held ? stack.risers.map((cx, i) => holder(`in:holder${i + 1}`, cx, y, rw)) : [])];
}

function placeStubs(
  { I0, rw, stubReach, stubHolderGap }: Board,
  { risers, incY }: Stack,
  lib: SymbolLibrary,
): Placement[] {
  const bottom = incY + I0.h;
  const stubs = risers.map((cx, i) => {
    const box = { x: cx - rw / 2, y: bottom - LUG_DEPTH, w: rw, h: LUG_DEPTH + stubReach };
    return phaseBar(`in:stub${i + 1}`, box, PH3[i], lib, { link: 'stub' });
  });
  const [x0, x1] = [risers[0] - rw / 2 - 5, risers[2] + rw / 2 + 5];
  return [
    ...stubs,
    infra('in:stubholder', 'CHANNEL', x0, bottom + stubHolderGap, x1 - x0, HOLDER_H, 'holder'),
  ];
}

function placeSideDucts({ colTop }: Stack, plate: Plate, boxH: number): Placement[] {
  const y = Math.min(colTop, plate.bottom - 100);
  const h = Math.min(plate.bottom, boxH - 50) - y;
  return [
    duct('in:duct_l', plate.left, y, SIDE_DUCT_W, h),
    duct('in:duct_r', plate.right - SIDE_DUCT_W, y, SIDE_DUCT_W, h),
  ];
}

/** The length of bar that gives every circuit a hole. */
function lengthForCircuits({ plateDevices, railDevices }: Board): number {
  const { neLen } = C('smdb');
  const { pitch, foot } = isObj(neLen) ? neLen : { pitch: 0, foot: 0 };
  return (
    (plateDevices.length + railDevices.length) * (num(pitch) || NE_HOLES_PER) + 2 * (num(foot) || NE_FOOT)
  );
}

/** PE and N stand upright, each midway between the incomer and a side duct. */
function placeBars(board: Board, { colBot, incX }: Stack, plate: Plate, boxH: number): Placement[] {
  const { I0, rw } = board;
  const length = Math.min(Math.max(60, plate.bottom - colBot - 20), lengthForCircuits(board));
  const y = Math.min(plate.bottom - length / 2 - 10, (colBot + boxH) / 2) - length / 2;
  const left = (plate.left + SIDE_DUCT_W + incX) / 2;
  const right = (incX + I0.w + plate.right - SIDE_DUCT_W) / 2;
  const [neutral, earth] = hasFourPoles(board) ? [left, right] : [right, left];
  return [
    terminalBar('PE', earth - rw / 2, y, rw, length, { rot: 90 }),
    terminalBar('N', neutral - rw / 2, y, rw, length, { rot: 90 }),
    holder('in:nholder1', neutral, y, rw),
    holder('in:nholder2', neutral, y + length - HOLDER_H, rw),
  ];
}

export function placeColumns(
  board: Board,
  plan: ColumnsPlan,
  plate: Plate,
  boxH: number,
  inputs: LayoutInputs,
): PlateContent {
  const { p: incomer, w, h } = board.I0;
  const stack = stackOn(plate, board, plan);
  const breakers = placeBreakers(board, plan, stack, plate.cx, inputs);
  const items = [
    ...(incomer ? [devicePl({ p: incomer, w, h }, stack.incX, stack.incY, inputs)] : []),
    ...breakers.items,
    ...(incomer ? placeRisers(board, stack, inputs.lib) : []),
    ...(board.stubs ? placeStubs(board, stack, inputs.lib) : []),
    ...(incomer && board.hasCT ? currentTransformers({ x: stack.incX, w }, board, stack.colBot + 5, 30) : []),
    ...placeSideDucts(stack, plate, boxH),
    ...placeBars(board, stack, plate, boxH),
  ];
  return { items, extra: breakers.extra };
}
