// The inside of a single cubicle: breakers upright in rows under the main busbar, each linked up to it.
import type { Placement } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import type { Rect, Size } from '../../base/primitive.ts';
import { deviceBox } from '../../model/sizes.ts';
import { copperLine } from '../bars/copper-line.ts';
import { phBusW, phIref, phLinks, phLinkW, phOn, phPhases } from '../bars/phase-links.ts';
import { boxPl } from '../frame.ts';
import { nd } from '../parts.ts';
import {
  type Board,
  type Drawn,
  firstIncomer,
  incomerFirst,
  isIncomer,
  middleOf,
  type PlacedBreaker,
  place,
} from './board.ts';

/**
 * Fills the board's first section with rows of breakers, then draws the copper that joins them.
 * `placeRows` groups the breakers by width, refuses rows that reach too low and places the rest.
 * `rowsBusbar` must follow it, since it takes the links, the bar's reach and the cable's position
 * from the placed breakers. It draws coloured phase links where `phOn` allows them, else plain
 * symbols, with copper lines standing in where the library lacks a symbol.
 */
interface Row {
  breakers: (Size & { part: PanelPart })[];
  /** Without gaps. */
  width: number;
}

/** The main bar keeps this far from the side walls, unless a link lies nearer to them. */
const BAR_SIDE = 50;

/** A big breaker has bars on its cable side too. */
function rstBig({ P }: Board, part: PanelPart): boolean {
  // `placeRows` reserves height by this test and both bar styles draw by it, so they must keep
  // sharing it, or cable-side bars would run into the next row.
  return part.poles >= 3 && (isIncomer(part) || part.current >= P.rst_from_a);
}

export function placeRows(board: Board): void {
  const { P, H } = board;
  const [section] = board.sections;
  const usable = section.w - 2 * P.row_edge;
  const lowest = H - 80 - P.bar_h - 30;
  let top = P.busbar_y + P.bus3_h + P.link_len;
  for (const row of planRows(board, usable)) {
    const breakers = fromCentre(row.breakers);
    // One big breaker lengthens the whole row, even if it is not the tallest, so that the row
    // below clears its cable-side bars.
    const cableLinks = breakers.some(({ part }) => rstBig(board, part)) ? P.cable_link : 0;
    const height = Math.max(...breakers.map(({ h }) => h)) + cableLinks;
    // The row is refused as a whole. `top` stays where it is, so a later row that is less tall can
    // still take this height.
    if (top + height > lowest) {
      board.notDrawn.push(...breakers.map(({ part }) => nd(part, 'height')));
      continue;
    }
    const gaps = breakers.length - 1;
    // The gap shrinks to what the row has left: breakers of 440 in a usable 500 with two gaps get
    // at most 30 each. A single breaker has no gaps to divide by, and the 0 covers a row that is
    // over by the tolerance of `planRows`.
    const gap = gaps ? Math.max(0, Math.min(P.row_gap, (usable - row.width) / gaps)) : 0;
    let x = (section.w - row.width - gaps * gap) / 2;
    for (const { part, w, h } of breakers) {
      place(board, part, section, { x, y: top, w, h });
      x += w + gap;
    }
    top += height + P.row_vgap;
  }
}

/** Each breaker joins the first row that has room for it. */
function planRows(board: Board, usable: number): Row[] {
  const rows: Row[] = [];
  // Gaps are not counted here, since `placeRows` can close them. With 500 usable, widths of 300,
  // 250 and 200 give the rows 300 + 200 and 250.
  for (const part of incomerFirst(board.model)) {
    const { w, h } = deviceBox(part, board.rules);
    // Without this check, a breaker too wide for an empty row would open one of its own and stick
    // out of it.
    if (w > usable) {
      board.notDrawn.push(nd(part, 'width'));
      continue;
    }
    let row = rows.find(({ width }) => width + w <= usable + 0.01);
    if (!row) rows.push((row = { breakers: [], width: 0 }));
    row.breakers.push({ part, w, h });
    row.width += w;
  }
  return rows;
}

/** 1 2 3 4 5 becomes 4 2 1 3 5. */
function fromCentre<T>(list: T[]): T[] {
  // The first of the list, an incomer where the row has one, lands in the middle; with an even
  // number it stands just right of it: 4 2 1 3.
  return [...list.filter((_, i) => i % 2 === 1).reverse(), ...list.filter((_, i) => i % 2 === 0)];
}

/** The main bar, the links of the placed breakers and the incoming cable. */
export function rowsBusbar(board: Board): Drawn {
  const drawn = phOn(board.P, board.lib) ? phaseBars(board) : plainBars(board);
  const { P } = board;
  const incomer = firstIncomer(board);
  // The cable comes in above the incomer, or at the board's middle if no incomer was placed. It
  // starts at a negative y, above the board's top edge.
  const cx = incomer ? middleOf(incomer.pl) : board.W / 2;
  if (board.lib.get('F4_BUS_LINE')) {
    const box = { x: cx - P.line_w, y: -P.cable_in, w: 2 * P.line_w, h: P.cable_in + P.busbar_y };
    const attrs = { NAME: 'INCOMING' };
    drawn.items.push(
      boxPl('in:incable', 'F4_BUS_LINE', box, { layer: 'infra', role: 'busline', link: 'incoming', attrs }),
    );
  } else drawn.extra.push(copperLine([cx, -P.cable_in], [cx, P.busbar_y], 'thick', 'in:incable'));
  return drawn;
}

/**
 * Without an incomer the board counts as having no neutral pole.
 */
const hasNeutralPole = ({ model }: Board) => (model.incomer?.poles ?? 0) >= 4;

function mainBar(board: Board, sym: string, box: Rect, fields: Partial<Placement>): Placement {
  const attrs = { NAME: hasNeutralPole(board) ? 'L1 L2 L3 N' : 'L1 L2 L3' };
  return boxPl('in:hbar', sym, box, { layer: 'infra', role: 'busbar', attrs, ...fields });
}

function phaseBars(board: Board): Drawn {
  const { P, model } = board;
  const incomer = firstIncomer(board);
  const barW = phBusW(P, incomer?.pl, incomer?.part);
  const reference = phIref(model.incomer, model.parts);
  // The phases are dealt out in the order of placing, before the sort below; sorting first could
  // give the breakers other phases.
  const counter = { k: 0 };
  const byBreaker = board.placed.map(({ part, pl, section }) => {
    const phases = phPhases(part, counter);
    const w = phLinkW(P, barW, reference, part, pl, isIncomer(part));
    const between = (name: string, y0: number, y1: number, link: string) =>
      phLinks(`in:${name}:${part.key}`, part, pl, phases, w, y0, y1, link, section.i);
    const bottom = pl.y + pl.h;
    const cableSide = rstBig(board, part) ? between('cablelink', bottom, bottom + P.cable_link, 'cable') : [];
    return { top: pl.y, links: [...between('link', P.busbar_y + barW, pl.y, 'up'), ...cableSide] };
  });
  // The lowest row first: its links pass behind those of the rows above.
  const links = byBreaker.sort((a, b) => b.top - a.top).flatMap(({ links }) => links);
  // The bar reaches 6 beyond the outermost link. A link at x 40 moves the left end from 50 to 34,
  // while one at 80 leaves it at 50.
  const left = links.reduce((edge, { x }) => Math.min(edge, x - 6), BAR_SIDE);
  const right = links.reduce((edge, { x, w }) => Math.max(edge, x + w + 6), board.W - BAR_SIDE);
  const bar = mainBar(
    board,
    'F4_BUS_LINE',
    { x: left, y: P.busbar_y, w: right - left, h: barW },
    { ph: 'R' },
  );
  return { items: [bar, ...links], extra: [] };
}

function plainBars(board: Board): Drawn {
  const { P, lib } = board;
  const box = { x: BAR_SIDE, y: P.busbar_y, w: board.W - 2 * BAR_SIDE, h: P.bus3_h };
  const riser = hasNeutralPole(board) ? 'BUSBAR_RISER_4P' : 'BUSBAR_RISER_3P';
  // The riser symbol is an upright one, hence the quarter turn; `BUSBAR_H` needs none.
  const bar = lib.get(riser) ? mainBar(board, riser, box, { rot: 90 }) : mainBar(board, 'BUSBAR_H', box, {});
  const drawn: Drawn = { items: [bar], extra: [] };
  for (const breaker of board.placed) addPlainLinks(drawn, board, breaker, box.y + box.h);
  return drawn;
}

function addPlainLinks(
  drawn: Drawn,
  board: Board,
  { part, pl, section }: PlacedBreaker,
  barBottom: number,
): void {
  const { P, lib } = board;
  const add = (name: string, sym: string, box: Rect, link: string) => {
    const fields = {
      layer: 'infra',
      role: 'busline',
      link,
      sec: section.i,
      attrs: { TAG: part.tag },
    } as const;
    drawn.items.push(boxPl(`in:${name}:${part.key}`, sym, box, fields));
  };
  const up = { x: pl.x, y: barBottom, w: pl.w, h: pl.y - barBottom };
  const bars = part.poles >= 4 ? 'MCCB_LINK_4P' : 'MCCB_LINK_3P';
  const cx = middleOf(pl);
  if (rstBig(board, part) && lib.get(bars)) {
    // A breaker within 1 mm of the bar gets no link up, but a big one still gets its cable-side
    // bars.
    if (up.h > 1) add('link', bars, up, 'up');
    add('cablelink', bars, { ...up, y: pl.y + pl.h, h: P.cable_link }, 'cable');
  } else if (up.h > 1) {
    if (lib.get('F4_BUS_LINE'))
      add('link', 'F4_BUS_LINE', { ...up, x: cx - P.line_w / 2, w: P.line_w }, 'up');
    else drawn.extra.push(copperLine([cx, barBottom], [cx, pl.y], 'thick'));
  }
}
