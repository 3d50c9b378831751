// The two older drawings of a main distribution board, which stored rules may ask for: the incomer stands on a
// horizontal line, the PHL line, and the feeders hang from it quarter-turned.
import type { PanelPart } from '../../base/model.ts';
import { byCurrent } from '../../layout/placement.ts';
import { deviceBox } from '../../model/sizes.ts';
import { copperLine } from '../bars/copper-line.ts';
import { boxPl } from '../frame.ts';
import { nd } from '../parts.ts';
import { type Board, type Drawn, incomerFirst, isIncomer, middleOf, place } from './board.ts';
import { MDB_NOTES } from './notes.ts';
import { firstEmpty, type MdbSection } from './sections.ts';

/** Counted for each breaker beside its width. */
const ALLOWANCE = 5;

function phlY({ P, topEntry }: Board, { h }: MdbSection): number {
  const line = topEntry ? 0.75 * h - P.top_phl : 0.25 * h - P.bottom_phl;
  return Math.max(P.min_top, Math.min(h - 100, line));
}

/** One cubicle: the incomer in the middle, the feeders left and right of it in turn. */
export function placeDrovikSingle(board: Board): void {
  const { model, P, topEntry } = board;
  const [section] = board.sections;
  const line = phlY(board, section);
  let used = 0;
  let [left, right] = [section.w / 2, section.w / 2];
  let toLeft = true;
  for (const part of incomerFirst(model)) {
    const box = deviceBox(part, board.rules);
    const upright = part === model.incomer;
    const [w, h] = upright ? [box.w, box.h] : [box.h, box.w];
    if (used + w + ALLOWANCE > section.w - 100) {
      board.notDrawn.push(nd(part, 'width'));
      continue;
    }
    used += w + ALLOWANCE;
    if (upright) {
      [left, right] = [left - w / 2, right + w / 2];
      place(board, part, section, { x: left, y: topEntry ? line : line - h, w, h });
      continue;
    }
    const y = topEntry ? section.h - P.top_feeder_y - h : line;
    place(board, part, section, { x: toLeft ? left - w : right, y, w, h }, 270);
    if (toLeft) left -= w;
    else right += w;
    toLeft = !toLeft;
  }
}

/** Several cubicles: each ACB in one of its own, then the MCCBs and the rest from left to right. */
export function placeDrovikLineup(board: Board): void {
  const rank = ({ device }: PanelPart) => (device === 'acb' ? 0 : device === 'mccb' ? 1 : 2);
  for (const part of [...board.model.parts].sort((a, b) => rank(a) - rank(b) || byCurrent(a, b))) {
    if (part.device === 'acb') placeAcb(board, part);
    else placeOnLine(board, part);
  }
}

function placeAcb(board: Board, part: PanelPart): void {
  const { w, h } = deviceBox(part, board.rules);
  const exact = firstEmpty(board.sections, (section) => Math.abs(section.w - w) <= 1);
  const section = exact ?? firstEmpty(board.sections, (section) => section.w >= w);
  if (!section) {
    board.notDrawn.push(nd(part, 'width'));
    return;
  }
  if (!exact) board.notes.push(MDB_NOTES.acbSectionWidth(part.tag, section.w));
  section.acb = true;
  place(board, part, section, { x: (section.w - w) / 2, y: section.h - board.P.acb_y - h, w, h });
}

function placeOnLine(board: Board, part: PanelPart): void {
  const offset = board.P.parts_offset;
  const box = deviceBox(part, board.rules);
  const [w, h] = isIncomer(part) ? [box.w, box.h] : [box.h, box.w];
  const section = board.sections.find(({ acb, pw, w: width }) => !acb && offset + pw + w <= width - offset);
  if (!section) {
    board.notDrawn.push(nd(part, 'width'));
    return;
  }
  const hung = { x: offset + section.pw, y: phlY(board, section), w, h };
  if (!isIncomer(part)) place(board, part, section, hung, 270);
  else if (board.topEntry) place(board, part, section, hung, 180);
  else place(board, part, section, { ...hung, y: hung.y - h });
  section.pw += w + ALLOWANCE;
}

/** A bar at the end away from the cables, with a line to each breaker. A board on a wall has none. */
export function drovikBusbar({ P, W, H, onFloor, topEntry, placed }: Board): Drawn {
  if (!onFloor) return { items: [], extra: [] };
  const box = { x: 50, y: topEntry ? H - P.busbar_zone : P.busbar_y, w: W - 100, h: P.busbar_h };
  const attrs = { NAME: 'L1 L2 L3 N' };
  const edge = topEntry ? box.y : box.y + box.h;
  return {
    items: [boxPl('in:hbar', 'BUSBAR_H', box, { layer: 'infra', movable: false, role: 'busbar', attrs })],
    extra: placed.flatMap(({ pl }) => {
      const lugs = topEntry ? pl.y + pl.h : pl.y;
      return Math.abs(lugs - edge) > 1 ? copperLine([middleOf(pl), lugs], [middleOf(pl), edge], 'thick') : [];
    }),
  };
}
