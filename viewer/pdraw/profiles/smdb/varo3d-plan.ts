// The plan of an SMDB in the Varo 3D mode: a stack on the measured plate. From the top: riser holder, two columns of
// feeders, the band of the CTs, the incomer. It is always planned for bottom entry.
import type { Varo3dDetails } from '../../base/layout-details.ts';
import type { PanelPart } from '../../base/model.ts';
import type { Rect, Size } from '../../base/primitive.ts';
import type { Dimensions } from '../../base/record.ts';
import { r2 } from '../../base/values.ts';
import { plateFace } from '../../model/sizes.ts';
import { lookup } from '../parts.ts';
import { type Board, mainBreaker, outgoingParts, turnedSize } from './pieces.ts';

/** A feeder with its size as it is drawn, on its side. */
export interface TurnedFeeder extends Size {
  part: PanelPart;
}

export type FeederRow = [left: TurnedFeeder, right?: TurnedFeeder];

export interface Varo3dPlan {
  plate: Rect;
  /** The rows that fit, and the parts of those that do not. */
  rows: FeederRow[];
  refused: PanelPart[];
  hasCts: boolean;
  /** Where the zones of the stack begin. */
  holderTop: number;
  columnsTop: number;
  bandTop: number;
  /** The incomer's place, also when there is none. */
  main: Rect;
  details: Varo3dDetails;
}

export const TOLERANCE = 0.01;

export function planVaro3d(board: Board, box: Dimensions): Varo3dPlan {
  const { model, rules } = board;
  const { varo3d } = board.smdb;
  const face = plateFace(box.w, box.h, box.d, rules);
  const plate = { x: r2((box.w - face.w) / 2), y: r2((box.h - face.h) / 2), w: face.w, h: face.h };
  const { w, h, current } = mainBreaker(board);
  const riser = lookup(varo3d.riser, current);
  const hasCts = model.metering.ct || model.metering.digital || model.metering.analog;
  const band = hasCts ? varo3d.ct_band : varo3d.no_ct_band;

  const feeders = outgoingParts(model).map((part) => ({ part, ...turnedSize(part, rules) }));
  const rows = pairedRows(feeders);
  const heights = columnHeights(rows);
  const withoutColumns = 2 * varo3d.top_clear + riser + band + h + varo3d.bottom_floor;
  const needOf = (rowCount: number) => withoutColumns + Math.max(...heights[rowCount]);
  let kept = rows.length;
  while (kept > 0 && needOf(kept) > face.h + TOLERANCE) kept--;
  const longest = feeders.reduce((most, feeder) => Math.max(most, feeder.w), 0);

  const [left, right] = heights[kept];
  const column = Math.max(left, right);
  const holderTop = plate.y + varo3d.top_clear;
  const columnsTop = holderTop + riser + varo3d.top_clear;
  const bandTop = columnsTop + column;
  const main = { x: plate.x + (plate.w - w) / 2, y: bandTop + band, w, h };
  return {
    plate,
    rows: rows.slice(0, kept),
    refused: rows
      .slice(kept)
      .flat()
      .flatMap((feeder) => feeder?.part ?? []),
    hasCts,
    holderTop,
    columnsTop,
    bandTop,
    main,
    details: {
      face,
      need_h: r2(needOf(rows.length)),
      need_w: r2(2 * longest + w + 2 * varo3d.riser_to_breaker + 2 * varo3d.side_duct),
      incomer_a: current,
      stack: {
        top_clear: varo3d.top_clear,
        riser,
        top_clear2: varo3d.top_clear,
        column: r2(column),
        col_a: r2(left),
        col_b: r2(right),
        ct_band: band,
        incomer_h: h,
        bottom: r2(plate.y + plate.h - main.y - h),
      },
    },
  };
}

/** Tags compare as texts: Q10 comes before Q2. */
const byTag = (a: PanelPart, b: PanelPart) => Number(a.tag > b.tag) - Number(a.tag < b.tag);

/** Narrow feeders first. Only feeders of the same number of poles share a row. */
function pairedRows(feeders: TurnedFeeder[]): FeederRow[] {
  const sorted = [...feeders].sort(
    (a, b) =>
      a.part.poles - b.part.poles || a.h - b.h || b.part.current - a.part.current || byTag(a.part, b.part),
  );
  const rows: FeederRow[] = [];
  for (const feeder of sorted) {
    const last = rows.at(-1);
    if (last && !last[1] && last[0].part.poles === feeder.part.poles) last[1] = feeder;
    else rows.push([feeder]);
  }
  return rows;
}

/** By the number of rows taken, from 0: how high the two columns are. A lone feeder faces a SPACE of its own size. */
function columnHeights(rows: FeederRow[]): [left: number, right: number][] {
  const heights: [number, number][] = [[0, 0]];
  for (const [i, [left, right = left]] of rows.entries())
    heights.push([heights[i][0] + left.h, heights[i][1] + right.h]);
  return heights;
}
