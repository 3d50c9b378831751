// A main distribution board while it is laid out, and what all its drawings have in common: outlines, N and PE bars,
// doors, plinth, dimensions and the answer.
import type { LayoutNote, LayoutResult, LayoutView, NotDrawnEntry, Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Primitive, Rect } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { dimPrims } from '../../layout/dimensions.ts';
import { byCurrent } from '../../layout/placement.ts';
import { symbolFor } from '../../rules/library.ts';
import { flatBars } from '../bars/n-pe.ts';
import { doorLeaves, handlePl, hingePls, leafPl } from '../door/furniture.ts';
import { boxPl, enclosurePl, viewOnPlinth } from '../frame.ts';
import { partPl } from '../parts.ts';
import type { MdbConstants } from './defaults.ts';
import type { MdbSection } from './sections.ts';

export interface PlacedBreaker {
  part: PanelPart;
  pl: Placement;
  section: MdbSection;
}

export interface Board {
  model: PanelModel;
  rules: Rules;
  lib: SymbolLibrary;
  P: MdbConstants;
  sections: MdbSection[];
  /** All sections side by side, and the tallest. */
  W: number;
  H: number;
  onFloor: boolean;
  /** Its height; 0 on a wall. */
  plinth: number;
  topEntry: boolean;
  /** In the order of placing. */
  placed: PlacedBreaker[];
  notes: LayoutNote[];
  notDrawn: NotDrawnEntry[];
}

/** A share of a view. */
export interface Drawn {
  items: Placement[];
  extra: Primitive[];
}

export function freshBoard(
  given: Pick<Board, 'model' | 'rules' | 'lib' | 'P' | 'sections' | 'notes' | 'notDrawn'>,
): Board {
  const { model, P, sections } = given;
  const last = sections[sections.length - 1];
  const H = sections.reduce((tallest, { h }) => Math.max(tallest, h), 0);
  const onFloor = H >= P.floor_from_h || sections.length > 1;
  const plinth = onFloor ? P.plinth : 0;
  return { ...given, W: last.x + last.w, H, onFloor, plinth, topEntry: model.entry === 'top', placed: [] };
}

/** The model's incomer, then the other breakers by falling current. */
export function incomerFirst({ incomer, parts }: PanelModel): PanelPart[] {
  const others = parts.filter((part) => part !== incomer).sort(byCurrent);
  return incomer ? [incomer, ...others] : others;
}

export const isIncomer = (part: PanelPart) => part.role === 'incomer';

export const firstIncomer = ({ placed }: Board) => placed.find(({ part }) => isIncomer(part));

export const middleOf = ({ x, w }: { x: number; w: number }) => x + w / 2;

/** Puts a breaker into a section. The box's `x` counts from the section's left edge. */
export function place(board: Board, part: PanelPart, section: MdbSection, box: Rect, rot = 0): PlacedBreaker {
  const sym = symbolFor(part, 'inside', board.rules, board.lib, board.model);
  const pl = partPl(part, sym, section.x + box.x, box.y, box.w, box.h, { sec: section.i, rot });
  const breaker = { part, pl, section };
  section.parts.push(part);
  board.placed.push(breaker);
  return breaker;
}

/** Sections of different heights stand on one floor. */
export function sectionBox({ H }: Board, { x, w, h }: MdbSection): Rect {
  return { x, y: H - h, w, h };
}

export function outline({ W, H }: Board, pid: string, sym: string): Placement {
  return enclosurePl(pid, sym, { x: 0, y: 0, w: W, h: H });
}

export function sectionOutline(board: Board, section: MdbSection, sym: string): Placement {
  const fields = { layer: 'encl', movable: false, role: 'section' } as const;
  return boxPl(`in:sec${section.i + 1}`, sym, sectionBox(board, section), fields);
}

/** The N and PE bars across the board, `side` in from each wall. */
export function neutralAndEarth({ W, H, P }: Board, side: number, atTop: boolean): Placement[] {
  const span = { x: side, w: W - 2 * side, h: P.bar_h };
  return atTop ? flatBars(span, 30, 60) : flatBars(span, H - 80 - P.bar_h, H - 40 - P.bar_h);
}

/** A section's leaves, and their placements with its handle and hinges. */
export function sectionDoor(board: Board, section: MdbSection): { leaves: Rect[]; items: Placement[] } {
  const box = sectionBox(board, section);
  const n = section.i + 1;
  const leaves = doorLeaves(box.w, box.h, board.P.door, board.P).map((leaf) => ({
    ...leaf,
    x: box.x + leaf.x,
    y: box.y + leaf.y,
  }));
  const items = [
    ...leaves.map((leaf, k) => leafPl(`fr:door${n}_${k + 1}`, leaf)),
    handlePl(`fr:handle${n}`, box, leaves.length),
    ...hingePls(`fr:hinge${n}_`, box),
  ];
  return { leaves, items };
}

export function sectionDim({ x, w }: MdbSection): Primitive[] {
  return dimPrims(x, -57, x + w, -57, `${Math.round(w)}mm`, true, null, 'sections');
}

/** Stands both views on the plinth, and adds the dimensions that they lack. */
export function resultOf(board: Board, inside: Drawn, front: Drawn): LayoutResult {
  const { W, H, plinth, sections } = board;
  const view = (name: 'inside' | 'front', { items, extra }: Drawn): LayoutView => ({
    ...viewOnPlinth(name, { w: W, h: H }, plinth, items, extra),
    bounds: { x0: -80, y0: -100, x1: W + 50, y1: H + plinth + 80 },
  });
  const views = { inside: view('inside', inside), front: view('front', front) };
  if (sections.length > 1) views.inside.extra.push(...sections.flatMap(sectionDim));
  return {
    views,
    notDrawn: board.notDrawn,
    notes: board.notes,
    size: { w: W, h: H, d: sections[0].d || 0 },
    mode: 'drovik',
    palette: board.onFloor ? 'drovik' : 'mono',
    sections: sections.map(({ x, w, h, acb, parts }) => ({
      x,
      w,
      h,
      acb,
      parts: parts.map(({ tag }) => tag),
    })),
  };
}
