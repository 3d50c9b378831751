// A Form 2 line-up drawn like the Form 4 sheets: a piece of the busbar across each cubicle, each ACB alone in one, and
// the other breakers upright in rows.
import type { LayoutNote, LayoutResult, NotDrawnEntry, Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Primitive } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { byCurrent } from '../../layout/placement.ts';
import { deviceBox } from '../../model/sizes.ts';
import { symbolFor } from '../../rules/library.ts';
import { copperLine } from '../bars/copper-line.ts';
import { phBusW, phIref, phLinks, phLinkW, phOn, phPhases } from '../bars/phase-links.ts';
import { type F4Constants, f4Constants } from '../form4/constants.ts';
import { f4DevBox, f4Sym, ratingLabel } from '../form4/symbols.ts';
import { boxPl } from '../frame.ts';
import { nd } from '../parts.ts';
import {
  type Board,
  type Drawn,
  firstIncomer,
  freshBoard,
  isIncomer,
  middleOf,
  neutralAndEarth,
  outline,
  type PlacedBreaker,
  place,
  resultOf,
  sectionOutline,
} from './board.ts';
import type { MdbConstants } from './defaults.ts';
import { lineupFront } from './lineup-front.ts';
import { firstEmpty, type MdbSection } from './sections.ts';

/**
 * Lays out the inside and the front of one board, with every step working on the same `Board`.
 * ACBs claim their sections first, then the other breakers are planned by width into rows of the
 * sections left over, and `placeRows` places them or refuses them for height. Busbar pieces, links
 * and the front come last because they are drawn from the placed breakers and the `acb` flags.
 * Whatever finds no place ends in `notDrawn` with its reason.
 */
const MAX_ROWS = 4;
/** Between the breakers of a row, and between rows. */
const BREAKER_GAP = 30;
/**
 * A link to a lower row crosses 12 above its breaker, so it runs inside this gap, 58 below the
 * tallest breaker of the row above.
 */
const ROW_GAP = 70;
/** Kept free around the rows, on every side. */
const MARGIN = 20;
/** An ACB that is wider than this goes into a section of at least this width, and is drawn smaller. */
const ACB_SECTION_W = 600;

/** Extends and answers `notes` and `notDrawn`. */
export function mdb2Lineup(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  P: MdbConstants,
  sections: MdbSection[],
  notes: LayoutNote[],
  notDrawn: NotDrawnEntry[],
): LayoutResult {
  const board = freshBoard({ model, rules, lib, P, sections, notes, notDrawn });
  const F4 = f4Constants(rules);
  // Sorts a copy, so the model keeps its own order. Incomers come first and so get the first
  // choice of sections and places; `byCurrent` decides within each group.
  const breakers = [...model.parts].sort(
    (a, b) => Number(isIncomer(b)) - Number(isIncomer(a)) || byCurrent(a, b),
  );
  // Has to run before `planRows`, which leaves out the sections that an ACB has taken.
  for (const part of breakers) if (part.device === 'acb') placeAcb(board, F4, part);
  const others = breakers.filter((part) => part.device !== 'acb');
  planRows(board, others);
  const lower = placeRows(board, F4);
  return resultOf(board, inside(board, F4, lower), lineupFront(board, F4));
}

function placeAcb(board: Board, F4: F4Constants, part: PanelPart): void {
  const { model, rules, lib, sections } = board;
  const { w: width } = deviceBox(part, rules);
  // A section of the ACB's own width, within 1 mm, is preferred. Otherwise the leftmost empty one
  // that is wide enough serves: an ACB 800 wide accepts 600, one 500 wide needs 500.
  const section =
    firstEmpty(sections, ({ w }) => Math.abs(w - width) <= 1) ??
    firstEmpty(sections, ({ w }) => w >= Math.min(width, ACB_SECTION_W));
  const zoneH = board.H - F4.bottom_zone - F4.top_zone;
  // Keeps 40 free at each side and 20 above and below. Without a section the width becomes -80, so
  // the refusal below gives 'width' as its reason.
  const room = { w: (section?.w ?? 0) - 80, h: zoneH - 40 };
  if (!section || room.w <= 0 || room.h <= 0) {
    board.notDrawn.push(nd(part, room.w > 0 ? 'height' : 'width'));
    return;
  }
  const box = f4DevBox(part, symbolFor(part, 'inside', rules, lib, model), rules, lib);
  // One factor for both sides keeps the proportions, and the 1 stops a small ACB from being
  // enlarged. A box 800 wide in a 600 section has room for 520, so its scale is at most 0.65.
  const scale = Math.min(1, room.w / box.w, room.h / box.h);
  const [w, h] = [box.w * scale, box.h * scale];
  section.acb = true;
  place(board, part, section, { x: (section.w - w) / 2, y: F4.top_zone + (zoneH - h) / 2, w, h });
}

/** Each breaker takes the first place: the top rows of all sections from the left, then the next rows. */
function planRows(board: Board, breakers: readonly PanelPart[]): void {
  const sections = board.sections.filter(({ acb }) => !acb);
  // Clears the ACB sections too, so that `placeRows` finds an empty list there; the assertion on
  // `rows` further down relies on this as well.
  for (const section of board.sections) section.rows = [];
  // Flattened row by row, so `find` tries the first row of every section before any second row. A
  // section 800 wide offers 760 in each row.
  const places = Array.from({ length: MAX_ROWS }, (_, row) =>
    sections.map((section) => ({ section, row, free: section.w - 2 * MARGIN })),
  ).flat();
  for (const part of breakers) {
    const { w } = deviceBox(part, board.rules);
    const found = places.find(({ free }) => w <= free + 1e-9);
    if (!found) {
      board.notDrawn.push(nd(part, 'width'));
      continue;
    }
    // The gap is charged after the breaker, so the last one in a row needs none. From 760, a
    // breaker of 140 leaves 590; one of exactly 590 still fits and leaves -30, which closes the
    // row.
    found.free -= w + BREAKER_GAP;
    (found.section.rows![found.row] ??= []).push(part);
  }
}

/** The rows line up across the sections. Answers the breakers that stand below the first row. */
function placeRows(board: Board, F4: F4Constants): Set<PlacedBreaker> {
  const boxOf = (part: PanelPart) => deviceBox(part, board.rules);
  // Each top depends on the tallest breaker of the row above in any section, refused ones
  // included, which keeps the rows level across the board. With a tallest of 300, the next row
  // starts 370 lower.
  const tops = [F4.top_zone + MARGIN];
  for (let row = 0; row < MAX_ROWS - 1; row++) {
    const inRow = board.sections.flatMap(({ rows }) => rows?.[row] ?? []);
    tops.push(tops[row] + inRow.reduce((tallest, part) => Math.max(tallest, boxOf(part).h), 0) + ROW_GAP);
  }

  const lower = new Set<PlacedBreaker>();
  const lowest = board.H - F4.bottom_zone - MARGIN;
  for (const section of board.sections)
    section.rows?.forEach((parts, row) => {
      const y = tops[row];
      // Starting at minus one gap makes n breakers count n - 1 gaps. Two of 140 take 310, so in a
      // section 800 wide the first stands at 245.
      let x =
        (section.w - parts.reduce((width, part) => width + boxOf(part).w + BREAKER_GAP, -BREAKER_GAP)) / 2;
      for (const part of parts) {
        const { w, h } = boxOf(part);
        // Only this breaker is refused. `x` still moves on below, so its neighbours keep the
        // places planned for them.
        if (y + h > lowest) board.notDrawn.push(nd(part, 'height'));
        else {
          const breaker = place(board, part, section, { x, y, w, h });
          if (row > 0) lower.add(breaker);
        }
        x += w + BREAKER_GAP;
      }
    });
  return lower;
}

function inside(board: Board, F4: F4Constants, lower: ReadonlySet<PlacedBreaker>): Drawn {
  const { lib, P, sections, placed } = board;
  const coloured = phOn(P, lib);
  const incomer = firstIncomer(board);
  const barW = coloured ? phBusW(P, incomer?.pl, incomer?.part) : F4.bus.h;
  // Only ACBs and first-row breakers have a clear way up to the bar. Coloured links to a lower row
  // would run through the breakers above it, so those breakers get plain lines in either mode.
  const underBar = placed.filter((breaker) => !lower.has(breaker));
  const outlineSym = f4Sym(lib, 'F4_SECTION_INSIDE', 'ENCL_INSIDE');
  const withPlainLinks = coloured ? [...lower] : placed;
  return {
    items: [
      outline(board, 'in:encl', 'ENCL_INSIDE'),
      ...sections
        .map((section) => ({ ...sectionOutline(board, section, outlineSym), sec: section.i }))
        .reverse(),
      ...placed.flatMap((breaker) =>
        breaker.section.acb ? [breaker.pl, acbLabel(breaker, F4, lib)] : breaker.pl,
      ),
      ...sections.map((section) => busPiece(section, F4, barW, coloured)),
      ...neutralAndEarth(board, 20, board.topEntry),
      ...(coloured ? phaseLinks(board, underBar, F4.bus.y + barW / 2, barW) : []),
    ],
    extra: withPlainLinks.flatMap((breaker) =>
      plainLink(breaker.pl, F4.bus.y + F4.bus.h / 2, lower.has(breaker)),
    ),
  };
}

/**
 * Stands in the section's top left corner, not on the ACB, and takes at most a third of the
 * section's width.
 */
function acbLabel(
  { part, section }: PlacedBreaker,
  { label, top_zone }: F4Constants,
  lib: SymbolLibrary,
): Placement {
  const w = Math.min(label.w, section.w / 3);
  const box = { x: section.x + label.inset, y: top_zone + label.inset, w, h: label.h };
  return ratingLabel(part, lib, box, section.i, Math.round(part.current));
}

/**
 * `bus.y` is the bar's centre line, so a thicker bar grows both up and down; links therefore start
 * half its height below. The inset at both ends keeps the pieces of neighbouring sections apart.
 */
function busPiece({ i, x, w }: MdbSection, { bus }: F4Constants, h: number, coloured: boolean): Placement {
  const box = { x: x + bus.inset, y: bus.y - h / 2, w: w - 2 * bus.inset, h };
  const fields = { layer: 'infra', role: 'busbar', sec: i, attrs: { NAME: 'L1 L2 L3 N' } } as const;
  return coloured
    ? boxPl(`in:bus${i + 1}`, 'F4_BUS_LINE', box, { ...fields, ph: 'R' })
    : boxPl(`in:bus${i + 1}`, 'BUSBAR_H', box, fields);
}

function phaseLinks(
  { P, model }: Board,
  breakers: PlacedBreaker[],
  barBottom: number,
  barW: number,
): Placement[] {
  const reference = phIref(
    model.incomer,
    breakers.map(({ part }) => part),
  );
  // One counter serves all breakers, so what `phPhases` keeps in it carries over from one breaker
  // to the next, in the order of the list.
  const counter = { k: 0 };
  return breakers.flatMap(({ part, pl, section }) => {
    const w = phLinkW(P, barW, reference, part, pl, isIncomer(part));
    return phLinks(
      `in:link:${part.key}`,
      part,
      pl,
      phPhases(part, counter),
      w,
      barBottom,
      pl.y,
      'up',
      section.i,
    );
  });
}

/** Straight down into the breaker; to a lower row, down the gap at its left and across. */
function plainLink(pl: Placement, barBottom: number, isLower: boolean): Primitive[] {
  const cx = middleOf(pl);
  if (!isLower) return [copperLine([cx, barBottom], [cx, pl.y], 'heavy')];
  // Half a breaker gap to the left is the middle between two neighbours. For a breaker at x 200, y
  // 500 and 140 wide, the line comes down at 185, turns at 488 and crosses to 270.
  const [gapX, turnY] = [pl.x - BREAKER_GAP / 2, pl.y - 12];
  return [
    copperLine([gapX, barBottom], [gapX, turnY], 'heavy'),
    copperLine([gapX, turnY], [cx, turnY], 'heavy'),
    copperLine([cx, turnY], [cx, pl.y], 'heavy'),
  ];
}
