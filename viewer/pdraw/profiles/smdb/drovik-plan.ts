// The plan of an SMDB in the Drovik mode. Heights are entry heights: from the edge where the cables enter to the nearer
// edge of an item, so that one plan serves bottom and top entry.
import type { PanelPart } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import { sortFeeders } from '../../layout/placement.ts';
import { frameOf } from '../../model/sizes.ts';
import { lookup } from '../parts.ts';
import { type Board, mainBreaker, outgoingParts, turnedSize } from './pieces.ts';

/** A box by its left edge and its entry height. */
export interface EntryBox extends Size {
  x: number;
  e: number;
}

export interface DrovikPlan {
  /** The incomer's place, also when there is none. */
  main: EntryBox;
  /** The turned feeders and SPACEs, in pairs along the bars. */
  field: (EntryBox & { part: PanelPart; side: 'L' | 'R' })[];
  /** Those for which the box is too low. */
  refused: PanelPart[];
  /** The entry height at which the last pair ends. */
  fieldEnd: number;
  /** The big breakers, turned beside the incomer. */
  beside: (EntryBox & { part: PanelPart })[];
  /** How far all of this moves away from the cable entry. */
  lift: number;
}

export function planDrovik(board: Board, box: Size): DrovikPlan {
  const { model, smdb } = board;
  const { w, h, current } = mainBreaker(board);
  const main = { x: (box.w - w) / 2, e: lookup(smdb.dist, current), w, h };
  const gap = model.metering.any ? smdb.meter_gap : smdb.no_meter_gap;
  const outgoing = sortFeeders(outgoingParts(model));
  const small = outgoing.filter((part) => part.current <= smdb.big_a);
  const big = outgoing.filter((part) => part.current > smdb.big_a);

  // The room leaves `field_base` out, so a full field reaches beyond the box. Stored edits are offsets from these places.
  const room = box.h - (main.e + h + gap);
  const start = (model.incomer ? main.e : 0) + smdb.field_base + h + gap;
  const { field, refused, height } = fillField(board, withSpaces(small, smdb.odd_frames), main, start, room);
  const lift = Math.max(0, room - height - smdb.top_margin);
  return { main, field, refused, fieldEnd: start + height, beside: besideIncomer(board, big, main), lift };
}

/** The parts with a SPACE after the last MCCB of each of `frames` whose number is odd. */
function withSpaces(parts: PanelPart[], frames: number[]): PanelPart[] {
  const lastOfOdd = new Set<PanelPart>();
  for (const frame of frames) {
    const mccbs = parts.filter(({ device, current }) => device === 'mccb' && frameOf(current) === frame);
    if (mccbs.length % 2) lastOfOdd.add(mccbs[mccbs.length - 1]);
  }
  return parts.flatMap((part) => (lastOfOdd.has(part) ? [part, spaceAfter(part)] : part));
}

function spaceAfter(mccb: PanelPart): PanelPart {
  const frame = frameOf(mccb.current);
  const unpriced = { line_id: 0, def_id: 0, rating: '', load: '', kw: 0, acad_internal: '' };
  const named = { key: `space:${frame}`, tag: 'SPACE', text: 'SPACE' };
  return { ...mccb, ...unpriced, ...named, role: 'space', device: 'space', current: frame };
}

/** Left, right, left … from `start` on. A refused part leaves its side to the next. */
function fillField({ rules, smdb }: Board, parts: PanelPart[], main: EntryBox, start: number, room: number) {
  const field: DrovikPlan['field'] = [];
  const refused: PanelPart[] = [];
  let height = 0;
  let waiting: Size | null = null;
  for (const part of parts) {
    const size = turnedSize(part, rules);
    const need = Math.max(0, size.h - (waiting?.h ?? 0));
    if (height + need > room) {
      refused.push(part);
    } else if (waiting) {
      field.push({ part, ...size, x: main.x + main.w + smdb.col_gap, e: start + height, side: 'R' });
      height += Math.max(waiting.h, size.h);
      waiting = null;
    } else {
      field.push({ part, ...size, x: main.x - smdb.col_gap - size.w, e: start + height, side: 'L' });
      waiting = size;
    }
  }
  return { field, refused, height: height + (waiting?.h ?? 0) };
}

/** Left, right, left …, each further out than the one before on its side. */
function besideIncomer({ rules, smdb }: Board, parts: PanelPart[], main: EntryBox): DrovikPlan['beside'] {
  let [left, right] = [main.x, main.x + main.w];
  return parts.map((part, i) => {
    const size = turnedSize(part, rules);
    if (i % 2) right += smdb.col_gap + size.w;
    else left -= smdb.col_gap + size.w;
    return { part, ...size, x: i % 2 ? right - size.w : left, e: main.e };
  });
}
