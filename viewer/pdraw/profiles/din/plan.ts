// The plan of a DIN plate: its rails from the top down, and under them the open zone of the incomer, the terminals and
// the N and PE bars. It tells the height that all this needs, whether or not the box has it.
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rect } from '../../base/primitive.ts';
import type { Dimensions, TransformedBox } from '../../base/record.ts';
import type { Rules } from '../../base/rules.ts';
import { num, r2 } from '../../base/values.ts';
import { type DeviceBox, deviceBox } from '../../model/sizes.ts';
import { enclosureBox } from '../frame.ts';
import { dinOnly, isDinDevice } from './content.ts';
import type { DinConstants } from './defaults.ts';
import {
  type Circuits,
  circuitsOf,
  controlList,
  type DinItem,
  deviceSequence,
  plateFeeders,
} from './items.ts';
import type { DinMergeResult } from './merge.ts';
import { type DinRail, fillRows, measure, packTighter, type Row, TOLERANCE } from './rails.ts';
import { dinBox, termW } from './sizes.ts';
import { feederTerminals, starterTerminals } from './terminals.ts';

export interface TerminalRails {
  /** The span of the rails and of the bars under them. */
  x: number;
  w: number;
  /** The widths of the terminals on each rail, and what they fill with both end clamps. */
  rails: { widths: number[]; filled: number }[];
  wanted: number;
  /** How many of them have a rail. */
  numbered: number;
}

/** All that changes when rows are joined. */
interface Heights {
  rails: DinRail[];
  /** The bottom of the last duct. */
  devBottom: number;
  /** The top of the incomer and of the first terminals. */
  zoneTop: number;
  nTop: number;
  peTop: number;
  needed: number;
}

export interface DinPlan extends Heights {
  box: Rect & Dimensions;
  /** What a rail has room for between its end clamps. */
  span: number;
  incomer: { part: PanelPart; box: DeviceBox } | null;
  terminals: TerminalRails;
  merge: DinMergeResult;
  tooWide: DinItem[];
  packed: boolean;
}

function terminalWidths(model: PanelModel, { feeders, starters }: Circuits, P: DinConstants): number[] {
  return [
    ...feeders.flatMap((feeder) => feederTerminals(model, feeder, P)),
    ...starters.flatMap((starter) => starterTerminals(model, starter, P)),
  ].map((mm2) => termW(P.sizes, mm2));
}

/** Fills rails in order. A terminal too wide for an empty rail ends the filling. */
function fillTerminalRails(widths: number[], x: number, w: number, P: DinConstants): TerminalRails {
  const clamps = 2 * P.end_clamp;
  const rails: TerminalRails['rails'] = [];
  let numbered = 0;
  for (const width of w > clamps ? widths : []) {
    const last = rails.at(-1);
    if (last && last.filled + width <= w + TOLERANCE) {
      last.widths.push(width);
      last.filled += width;
    } else if (clamps + width <= w + TOLERANCE) rails.push({ widths: [width], filled: clamps + width });
    else break;
    numbered++;
  }
  return { x, w, rails, wanted: widths.length, numbered };
}

function heightsOf(
  rows: Row[],
  incomer: DeviceBox | undefined,
  terminalRails: number,
  P: DinConstants,
): Heights {
  const rails = measure(rows, P);
  const devBottom = r2((rails.at(-1)?.bottom ?? 0) + P.duct_w);
  const zoneTop = devBottom + P.gap;
  const nTop = zoneTop + (terminalRails ? (terminalRails - 1) * P.term_row + P.term_h + P.bar_gap : 0);
  const peTop = nTop + P.bar_pitch;
  const needed = r2(Math.max(incomer ? zoneTop + incomer.h + P.inc_below : 0, peTop + P.bar_h + P.bar_below));
  return { rails, devBottom, zoneTop, nTop, peTop, needed };
}

export function planDin(model: PanelModel, rules: Rules, P: DinConstants): DinPlan {
  const box = enclosureBox(model, P);
  const span = r2(box.w - 2 * P.duct_w - 2 * P.end_clamp);
  const circuits = circuitsOf(model, P);
  const lists = {
    plate: plateFeeders(circuits, rules),
    dev: deviceSequence(circuits, rules, P.sizes),
    ctl: controlList(model, circuits, !dinOnly(model), P.sizes),
  };
  const { rows, tooWide } = fillRows(lists, span, P);

  const part = model.incomer;
  const incomer = part && {
    part,
    box: isDinDevice(part) ? dinBox(part, rules, P.sizes) : deviceBox(part, rules),
  };
  const left = incomer ? P.inc_x + incomer.box.w + P.inc_gap : P.edge;
  const terminals = fillTerminalRails(terminalWidths(model, circuits, P), left, r2(box.w - P.edge - left), P);

  const heights = (some: Row[]) => heightsOf(some, incomer?.box, terminals.rails.length, P);
  const lowEnough = (some: Row[]) => heights(some).needed <= box.h + TOLERANCE;
  const tighter = P.pack === false || lowEnough(rows) ? null : packTighter(rows, lowEnough, span, P);
  const packed = Boolean(tighter?.packings);
  return {
    ...heights(tighter?.rows ?? rows),
    box,
    span,
    incomer,
    terminals,
    merge: circuits.merge,
    tooWide,
    packed,
  };
}

/** Of the boxes that the transformation offers, the narrowest and lowest that would do, nearest in depth. */
export function suggestedBox({ enclosure }: PanelModel, { box, needed }: DinPlan): TransformedBox | null {
  const offDepth = ({ d }: TransformedBox) => Math.abs(num(d) - box.d);
  const fitting = (enclosure?.trf_boxes ?? [])
    .filter(({ w, h }) => w >= box.w - TOLERANCE && h >= needed - TOLERANCE)
    .sort((a, b) => a.w - b.w || a.h - b.h || offDepth(a) - offDepth(b));
  return fitting[0] ?? null;
}
