// The feeders in the right box of a twin board, with their phase links: turned on both sides of three risers, or
// upright in rows under the main busbar.
import type { NotDrawnEntry, Placement } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import type { Rect, Size } from '../../base/primitive.ts';
import { deviceBox } from '../../model/sizes.ts';
import { busLine, PH3, type PhaseCounter, phLinks, phLinkW, phPhases } from '../bars/phase-links.ts';
import { nd } from '../parts.ts';
import { type Board, breakerPl, FACING, turnedSize } from './pieces.ts';

export interface FeederBox extends Board {
  /** The right box's plate. */
  plate: Rect;
  /** Feeders stand between these heights. */
  top: number;
  bottom: number;
  busW: number;
  /** The current whose links are as wide as the busbar. */
  reference: number;
}

export interface TwinFeeders {
  devices: Placement[];
  /** Risers and links, in drawing order. */
  links: Placement[];
  /** What the main busbar has to reach. */
  fed: { x: number; w: number }[];
  notDrawn: NotDrawnEntry[];
  rows: number;
}

/** Each feeder goes to the column that is shorter so far, the left one on a tie. */
export function atRisers(box: FeederBox, feeders: PanelPart[]): TwinFeeders {
  const { rules, smdb, plate, busW } = box;
  const groupW = 3 * busW + 2 * smdb.phase_gap;
  const group = { x: plate.x + (plate.w - groupW) / 2, w: groupW };
  const riserX = (index: number) => group.x + index * (busW + smdb.phase_gap);
  const next = { L: box.top, R: box.top };
  const counter = { k: 0 };
  const [devices, links, notDrawn]: [Placement[], Placement[], NotDrawnEntry[]] = [[], [], []];
  for (const part of feeders) {
    const { w, h } = turnedSize(part, rules);
    const side = next.L <= next.R ? 'L' : 'R';
    const x = side === 'L' ? group.x - smdb.twin_col_gap - w : group.x + group.w + smdb.twin_col_gap;
    if (x < plate.x + 5 || x + w > plate.x + plate.w - 5) notDrawn.push(nd(part, 'width'));
    else if (next[side] + h > box.bottom) notDrawn.push(nd(part, 'height'));
    else {
      const pl = breakerPl(box, part, { x, y: next[side], w, h }, FACING[side]);
      devices.push(pl);
      links.push(...sideLinks(box, part, pl, counter, riserX));
      next[side] += h + smdb.twin_vgap;
    }
  }
  const end = links.reduce((lowest, { y, h }) => Math.max(lowest, y + h), box.top) + 10;
  const risers = PH3.map((ph, i) => {
    const run = { x: riserX(i), y: smdb.twin_bus_y, w: busW, h: end - smdb.twin_bus_y };
    return busLine(`in:riser:${ph.toLowerCase()}`, run, ph, 'riser');
  });
  return { devices, links: [...risers, ...links], fed: [group], notDrawn, rows: 0 };
}

/** From each pole of a turned feeder across to the far side of its phase's riser. */
function sideLinks(
  { smdb, busW, reference }: FeederBox,
  part: PanelPart,
  pl: Placement,
  counter: PhaseCounter,
  riserX: (index: number) => number,
): Placement[] {
  const phases = phPhases(part, counter);
  const h = phLinkW(smdb, busW, reference, part, { w: pl.h });
  return phases.flatMap((ph, pole) => {
    if (!ph) return [];
    const riser = riserX(PH3.indexOf(ph));
    const [from, to] = pl.side === 'L' ? [pl.x + pl.w, riser + busW] : [riser, pl.x];
    const run = { x: from, y: pl.y + ((pole + 0.5) * pl.h) / phases.length - h / 2, w: to - from, h };
    return busLine(`in:link:${part.key}:${ph.toLowerCase()}`, run, ph, 'side', { attrs: { TAG: part.tag } });
  });
}

interface Row extends Size {
  /** `w` is the sum of their widths, `h` the tallest. */
  feeders: (Size & { part: PanelPart })[];
}

/** A row is full when its feeders, 5 mm apart, would be wider than `span`. */
function fillRows(feeders: Row['feeders'], span: number): Row[] {
  const rows: Row[] = [];
  for (const feeder of feeders) {
    const row = rows.at(-1);
    if (row && row.w + feeder.w + 5 * row.feeders.length <= span) {
      row.feeders.push(feeder);
      row.w += feeder.w;
      row.h = Math.max(row.h, feeder.h);
    } else rows.push({ feeders: [feeder], w: feeder.w, h: feeder.h });
  }
  return rows;
}

/** Centred rows. One that is too high is left out whole, and the next tries its place. */
export function inRows(box: FeederBox, feeders: PanelPart[]): TwinFeeders {
  const { rules, smdb, plate, busW, reference } = box;
  const span = plate.w - 40;
  const sized = feeders.map((part) => ({ part, ...deviceBox(part, rules) }));
  const notDrawn = sized.filter(({ w }) => w > span).map(({ part }) => nd(part, 'width'));
  const rows = fillRows(
    sized.filter(({ w }) => w <= span),
    span,
  );
  const counter = { k: 0 };
  const [devices, links]: Placement[][] = [[], []];
  let y = box.top;
  for (const [index, row] of rows.entries()) {
    if (y + row.h > box.bottom) {
      notDrawn.push(...row.feeders.map(({ part }) => nd(part, 'height')));
      continue;
    }
    const gaps = row.feeders.length - 1;
    const gap = gaps ? Math.min(smdb.twin_gap, (span - row.w) / gaps) : 0;
    let x = plate.x + (plate.w - row.w - gaps * gap) / 2;
    for (const { part, w, h } of row.feeders) {
      const pl = breakerPl(box, part, { x, y, w, h }, { row: index + 1 });
      const linkW = phLinkW(smdb, busW, reference, part, pl);
      devices.push(pl);
      // The long links of lower rows pass behind those of the rows above.
      links.unshift(
        ...phLinks(
          `in:link:${part.key}`,
          part,
          pl,
          phPhases(part, counter),
          linkW,
          smdb.twin_bus_y,
          y,
          'up',
          0,
        ),
      );
      x += w + gap;
    }
    y += row.h + smdb.row_vgap;
  }
  return { devices, links, fed: devices, notDrawn, rows: rows.length };
}
