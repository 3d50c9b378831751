// The front of a Form 2 line-up: a door for each cubicle, and over the doors a mimic of the power's way in black lines.
import type { Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Primitive, Rect, Size } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';
import { type DoorItems, doorItems } from '../door/items.ts';
import type { F4Constants } from '../form4/constants.ts';
import { cableMarkSize, f4AcbIncomer, f4AcbMeter } from '../form4/incomer-lines.ts';
import { f4BusItems, mimicBus, SHORTEST_LINE, uprightBar } from '../form4/mimic.ts';
import { f4DoorSym, f4Sym, frPl } from '../form4/symbols.ts';
import { boxPl } from '../frame.ts';
import {
  type Board,
  type Drawn,
  firstIncomer,
  isIncomer,
  middleOf,
  outline,
  sectionDim,
  sectionDoor,
} from './board.ts';
import type { MdbSection } from './sections.ts';

/** The front so far, with what it is drawn from. */
interface Front extends Drawn {
  board: Board;
  F4: F4Constants;
}

/** The plates above the mimic keep this far from the board's sides. */
const SIDE = 30;

export function lineupFront(board: Board, F4: F4Constants): Drawn {
  const front: Front = { board, F4, items: [outline(board, 'fr:encl', 'ENCL_FRONT')], extra: [] };
  const { items, extra } = front;
  const metered = firstIncomer(board)?.section ?? board.sections[0];
  for (const section of board.sections) {
    const { leaves, items: door } = sectionDoor(board, section);
    items.push(...door);
    extra.push(mimicBus(section, F4));
    if (section.acb) addAcb(front, section);
    else addCableEnds(front, section, leaves);
    if (section === metered) {
      const mounted = section.acb ? itemsOnAcbLine(front, section) : itemsOn(board, board.model, leaves);
      items.push(...mounted.items);
      board.notes.push(...mounted.notes);
      board.notDrawn.push(...mounted.notDrawn);
    }
    extra.push(...sectionDim(section));
  }
  const lines = f4BusItems(extra, board.lib);
  return { items: [...items, ...lines], extra };
}

/** The height between the busbar zone and the bottom zone. */
function functionalZone({ board, F4 }: Front) {
  return { y: F4.top_zone, h: board.H - F4.bottom_zone - F4.top_zone };
}

function fasciaBox(front: Front, section: MdbSection): Rect {
  const zone = functionalZone(front);
  const [w, h] = [Math.min(210, section.w - 60), Math.min(330, zone.h - 40)];
  return { x: middleOf(section) - w / 2, y: zone.y + (zone.h - h) / 2, w, h };
}

function hasOwnMeter(board: Board, acb: PanelPart): boolean {
  return f4AcbMeter(acb, board.model, acb === firstIncomer(board)?.part);
}

function addAcb(front: Front, section: MdbSection): void {
  const { board, F4, items, extra } = front;
  const { model, rules, lib } = board;
  const [acb] = section.parts;
  const { x, y, w, h } = fasciaBox(front, section);
  items.push(frPl(acb, f4DoorSym(rules, lib, 'f4_acb'), x, y, w, h, { movable: false, sec: section.i }));
  const [out, meter] = [!isIncomer(acb), hasOwnMeter(board, acb)];
  f4AcbIncomer(section, functionalZone(front), acb, h, F4, lib, items, extra, model.entry, out, meter);
}

/** An arrow out for each leaf, and an incomer's cable, each on a line from the busbar. */
function addCableEnds(front: Front, section: MdbSection, leaves: readonly Rect[]): void {
  const { board, F4 } = front;
  const { i, x, w, parts } = section;
  const incomer = parts.find(isIncomer);
  const feedsOut = !parts.every(isIncomer);
  const addMark = (
    pid: string,
    sym: string,
    group: string,
    cx: number,
    size: Size,
    fields: Partial<Placement>,
  ) => {
    const y = board.topEntry ? 20 : board.H - F4.bottom_zone - 10 - size.h;
    const [top, bottom] = board.topEntry ? [y + size.h, F4.bus.y] : [F4.bus.y, y];
    front.extra.push(...uprightBar(group, cx, top, bottom, F4));
    const box = { x: cx - size.w / 2, y, ...size };
    const mark = { layer: 'annot', movable: false, sec: i, ...fields } as const;
    front.items.push(boxPl(pid, f4Sym(board.lib, sym), box, mark));
  };

  const centres = incomer ? [x + 0.7 * w] : leaves.length > 1 ? leaves.map(middleOf) : [middleOf(section)];
  for (const [k, cx] of feedsOut ? centres.entries() : []) {
    const name = `sec${i + 1}${k ? '_2' : ''}`;
    const size = { w: F4.cable.tri_h, h: F4.cable.tri_h };
    const fields = { role: 'arrow', rot: board.topEntry ? 270 : 90 };
    addMark(`fr:arrow:${name}`, 'F4_POWER_ARROW', `fr:pline:${name}`, cx, size, fields);
  }
  if (!incomer) return;
  const cx = feedsOut ? x + 0.3 * w : middleOf(section);
  const fields = { role: 'cable', rot: board.topEntry ? 180 : 0 };
  addMark(
    `fr:cable:${incomer.key}`,
    'F4_CABLE_RYB',
    `fr:incline:${incomer.key}`,
    cx,
    cableMarkSize(F4),
    fields,
  );
}

function itemsOn({ rules, lib, P }: Board, model: PanelModel, leaves: readonly Rect[]): DoorItems {
  return doorItems(model, rules, lib, { D: P.door, leaves });
}

/** The door items of an ACB's cubicle stand on a strip along its line, which is broken behind them. */
function itemsOnAcbLine(front: Front, section: MdbSection): DoorItems {
  const { board, F4 } = front;
  const [acb] = section.parts;
  const cx = middleOf(section);
  const fascia = fasciaBox(front, section);
  const halfLine = F4.power_line.w / 2;
  const w = section.w / 2 - halfLine - 36;
  const [top, bottom] = board.topEntry
    ? [fascia.y + fascia.h + 20, board.H - F4.bottom_zone - 20]
    : [F4.bus.y + halfLine + 15, fascia.y - 20];
  // The M on the line stands for the digital meter and its lamps.
  const { metering } = board.model;
  const withoutMeter = { ...metering, digital: false, lamps: false, any: metering.analog };
  const model =
    isIncomer(acb) && hasOwnMeter(board, acb) ? { ...board.model, metering: withoutMeter } : board.model;
  const mounted = itemsOn(board, model, [{ x: cx - w / 2, y: top, w, h: bottom - top }]);

  const isPlate = ({ pid }: Placement) => pid === 'fr:logo' || pid === 'fr:name';
  liftPlates(mounted.items.filter(isPlate), board.W, F4.bus.y - halfLine);
  const onLine = mounted.items.filter((item) => !isPlate(item) && item.x < cx && cx < item.x + item.w);
  breakLine(front, cx, spansOf(onLine, board.P.mimic_gap !== 'items'));
  return mounted;
}

/** Moves the logo and the name plate into the board's top corners, above the mimic. */
function liftPlates(plates: Placement[], W: number, mimicTop: number): void {
  const rowH = Math.max(...plates.map(({ h }) => h));
  const top = Math.max(8, (mimicTop - rowH) / 2);
  for (const plate of plates) {
    plate.x = plate.pid === 'fr:logo' ? SIDE : r2(W - SIDE - plate.w);
    plate.y = r2(top + (rowH - plate.h) / 2);
  }
}

interface Span {
  top: number;
  bottom: number;
}

/** The heights that the items cover, from the top down; `asOne` takes in the gaps between them. */
function spansOf(items: Placement[], asOne: boolean): Span[] {
  const spans: Span[] = [];
  for (const { y, h } of items.sort((a, b) => a.y - b.y)) {
    const last = spans.at(-1);
    if (last && (asOne || y <= last.bottom)) last.bottom = Math.max(last.bottom, y + h);
    else spans.push({ top: y, bottom: y + h });
  }
  return spans;
}

/** Cuts the spans out of each upright line on `cx` that passes them all. */
function breakLine({ extra, F4 }: Front, cx: number, spans: readonly Span[]): void {
  if (!spans.length) return;
  const last = spans[spans.length - 1];
  const pieces = extra.flatMap((line): Primitive[] => {
    if (line.t !== 'rect') return [line];
    const onAxis = line.w <= F4.power_line.w + 1 && line.h > line.w && Math.abs(middleOf(line) - cx) <= 1;
    if (!onAxis || line.y >= spans[0].top || line.y + line.h <= last.bottom) return [line];
    const piece = (top: number, bottom: number, suffix: string) =>
      bottom - top > SHORTEST_LINE ? [{ ...line, y: r2(top), h: r2(bottom - top), g: line.g + suffix }] : [];
    return [
      ...spans.flatMap(({ top }, k) =>
        k ? piece(spans[k - 1].bottom, top, `:${k}`) : piece(line.y, top, ''),
      ),
      ...piece(last.bottom, line.y + line.h, ':b'),
    ];
  });
  extra.splice(0, extra.length, ...pieces);
}
