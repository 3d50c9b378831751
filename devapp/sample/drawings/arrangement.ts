/*
 * Draws a panel to scale as one or more views in a row. One scale is chosen to suit all of them,
 * and each view then gets its own left end on a shared floor line. Panel heights count up from the
 * floor while the page's y runs down, so a height is always subtracted from `floor` after scaling.
 * The closed and open views choose their parts, stack them by depth and add sizes; the side view
 * works from the steel boxes directly.
 */
import type { Panel } from '../description.ts';
import { type Part, partsOf } from '../parts.ts';
import { drawLook } from './device-fronts.ts';
import { across, upright } from './dimension.ts';
import { LINE, type Pen, type Rect, widthOf } from './pen.ts';

/** Layout drawings: a panel from the front, closed and open, and from the side. */

const SCALES = [5, 7.5, 10, 15, 20, 25];
/** Room for the dimension lines beside and below a view. */
const EDGE = 24;
/**
 * Page millimetres between two views. The outer height dimension stands 16 to the right of a front
 * view and has to fit in here.
 */
const GAP = 45;

export type ViewKind = 'front' | 'open' | 'side';

const VIEWS: Record<ViewKind, { title: string; draw(pen: Pen, view: View, panel: Panel): void }> = {
  front: { title: 'Front view', draw: drawClosed },
  open: { title: 'Doors open', draw: drawOpen },
  side: { title: 'Right side', draw: drawSide },
};

/** Turns panel millimetres into the page's: the panel stands on `floor`, its left end at `left`. */
interface View {
  left: number;
  floor: number;
  scale: number;
}

/** Views of a panel beside each other, all at one scale. */
export function drawViews(pen: Pen, panel: Panel, kinds: readonly ViewKind[], [x, y, w, h]: Rect): void {
  // The highest top of all steel boxes, so that whatever stands above the body is allowed for too.
  const height = Math.max(...panel.steel.map(({ box }) => box.y + box.h));
  const widths = kinds.map((kind) => (kind === 'side' ? panel.body.d : panel.body.w));
  // The sum starts at minus one gap because each view adds one. Widths of 800 and 400 at 1:10 give
  // 80 + 45 + 40 = 165.
  const wide = (scale: number) => widths.reduce((sum, width) => sum + width / scale + GAP, -GAP);
  // The scales rise, so the first that fits gives the largest drawing. If none fits, 25 is used
  // all the same.
  const scale = SCALES.find((s) => wide(s) + EDGE <= w && height / s + EDGE + 8 <= h) ?? SCALES.at(-1)!;
  const floor = y + h - EDGE;
  let left = x + (w - wide(scale)) / 2;
  kinds.forEach((kind, i) => {
    VIEWS[kind].draw(pen, { left, floor, scale }, panel);
    pen.text(left, y + 3, VIEWS[kind].title, { size: 3.6, bold: true });
    // Has to advance by the same amounts that `wide` adds up, or the row is no longer centred.
    left += widths[i]! / scale + GAP;
  });
  pen.text(x + w, y + h, `Scale 1:${scale}, all sizes in mm`, { size: 2.8, align: 'end' });
}

const doorsOf = (panel: Panel) => panel.surfaces.filter((s) => s.type === 'door');

function drawClosed(pen: Pen, view: View, panel: Panel): void {
  const { left, floor, scale } = view;
  const doors = doorsOf(panel);
  const onDoor = (part: Part) => doors.some((door) => door.id === part.on);
  // What is mounted inside stays out: only doors, steel and parts fixed to a door are kept.
  drawParts(
    pen,
    view,
    partsOf(panel).filter((p) => p.kind === 'door' || p.source.is === 'steel' || onDoor(p)),
  );
  for (const door of doors) {
    // The lock plate is 24 wide and stands 12 from the edge opposite the hinge. On a door 600
    // wide, hinged left at x = 0, it runs from 564 to 588.
    const lock = door.hinge === 'left' ? door.x + door.w - 36 : door.x + 12;
    // Half of the plate's height of 140 above the middle of the door, which centres it.
    const top = door.y + door.h / 2 + 70;
    pen.rect(left + lock / scale, floor - top / scale, 24 / scale, 140 / scale, {
      width: LINE.thin,
      fill: '#fff',
    });
  }
  drawSizes(pen, panel, view);
}

/** Plates, ducts, rails, copper and devices with their tags. */
function drawOpen(pen: Pen, view: View, panel: Panel): void {
  const { left, floor, scale } = view;
  const { body, sections } = panel;
  const doors = doorsOf(panel);
  // Of the steel, only looks containing "post" or "plinth" stay, as other sheets would cover the
  // inside.
  const frame = (part: Part) => part.source.is !== 'steel' || /post|plinth/.test(part.source.steel.look);
  const inside = partsOf(panel).filter(
    (p) => p.kind !== 'door' && !doors.some((d) => d.id === p.on) && frame(p),
  );
  const top = floor - (body.y + body.h) / scale;
  // The outline comes before the parts, which are then drawn over it.
  pen.rect(left, top, body.w / scale, body.h / scale, { width: LINE.normal });
  drawParts(pen, view, inside);
  for (const { x, w, title } of sections) {
    pen.text(left + (x + w / 2) / scale, top - 2, title, { size: 3.2, align: 'middle' });
  }
  drawSizes(pen, panel, view);
}

function drawSide(pen: Pen, { left, floor, scale }: View, panel: Panel): void {
  const { body, steel } = panel;
  // Depth is mirrored: z = 0 lies at the right end and the front faces left. With a body 400 deep,
  // a box at z = 300 and 100 deep starts at the left end.
  const rect = (z: number, y: number, d: number, h: number, width: number) =>
    pen.rect(left + (body.d - z - d) / scale, floor - (y + h) / scale, d / scale, h / scale, {
      width,
      fill: '#fff',
    });
  for (const { look, box } of steel) {
    // These come before the body, whose white fill hides the stretches that overlap it.
    if (/plinth|canopy|eye/.test(look)) rect(box.z, box.y, box.d, box.h, LINE.thin);
  }
  rect(0, body.y, body.d, body.h, LINE.normal);
  // The first door stands for all of them, so the panel needs at least one.
  const door = doorsOf(panel)[0]!;
  // `z` is the door's outer face, hence the thickness is taken off to get the back.
  rect(door.z - door.t, door.y, door.t, door.h, LINE.thin);
  across(pen, left, left + body.d / scale, floor, 8, String(body.d));
}

/**
 * A part's y is its lower edge, but the page wants the upper one. At 1:10 on a floor of 200, y =
 * 500 and h = 300 give a top of 120.
 */
const boxOn = ({ left, floor, scale }: View, { box }: Part): Rect => [
  left + box.x / scale,
  floor - (box.y + box.h) / scale,
  box.w / scale,
  box.h / scale,
];

/** Draws parts from the back to the front, so that nearer ones cover what is behind them. */
function drawParts(pen: Pen, view: View, parts: readonly Part[]): void {
  const front = ({ box }: Part) => box.z + box.d;
  // Sorts a copy, leaving the caller's list alone; parts with equal fronts keep their order.
  for (const part of [...parts].sort((a, b) => front(a) - front(b))) {
    const box = boxOn(view, part);
    const { source } = part;
    if (source.is === 'device') {
      drawLook(pen, box, source.device);
      drawTag(pen, box, source.device.label ?? part.tag, source.device.front !== undefined);
    } else if (source.is === 'duct') {
      pen.rect(...box, { width: LINE.thin, fill: '#f1f1f1' });
      drawTag(pen, box, source.duct.tag, false);
    } else if (source.is === 'bar') pen.rect(...box, { width: LINE.hair, fill: '#e9c9a6' });
    else if (source.is === 'rail') pen.rect(...box, { width: LINE.hair, fill: '#ddd' });
    else pen.rect(...box, { width: part.kind === 'door' ? LINE.normal : LINE.thin, fill: '#fff' });
  }
}

/** Writes a tag into a box, upwards when it is too narrow, or below a device on a door. */
function drawTag(pen: Pen, [x, y, w, h]: Rect, tag: string, below: boolean): void {
  if (!tag) return;
  const size = 2;
  const long = widthOf(tag, size, true);
  const middle = x + w / 2;
  const style = { size, bold: true, align: 'middle' } as const;
  if (below) {
    pen.text(middle, y + h + size, tag, style);
    return;
  }
  // Leaves 0.2 free on either side before the tag is turned.
  const turn = long > w - 0.4 ? 90 : 0;
  const [bw, bh] = turn ? [size, long + 0.6] : [long + 0.6, size];
  // A white patch without an outline keeps lines of the device from running through the tag.
  pen.rect(middle - bw / 2, y + h / 2 - bh / 2, bw, bh, { width: 0, fill: '#fff' });
  // Text stands on its baseline, so it is moved by about half the height of a capital. When
  // turned, that shift goes sideways.
  pen.text(turn ? middle + 0.72 : middle, turn ? y + h / 2 : y + h / 2 + 0.72, tag, { ...style, turn });
}

/** Widths below the panel, heights at its right end. */
function drawSizes(pen: Pen, panel: Panel, { left, floor, scale }: View): void {
  const { body, sections } = panel;
  const right = left + body.w / scale;
  // With several sections their widths take the near row and the total moves out to 15; a single
  // section would only repeat the total.
  if (sections.length > 1) {
    for (const { x, w } of sections)
      across(pen, left + x / scale, left + (x + w) / scale, floor, 8, String(w));
  }
  across(pen, left, right, floor, sections.length > 1 ? 15 : 8, String(body.w));
  const levels = [0, body.y, body.y + body.h];
  const canopy = panel.steel.find((s) => s.look === 'canopy');
  if (canopy) levels.push(canopy.box.y + canopy.box.h);
  levels.slice(1).forEach((to, i) => {
    const from = levels[i]!;
    // Equal levels, such as a body standing on the floor, get no dimension. The higher level goes
    // first because its y on the page is smaller, as `upright` expects.
    if (to > from) upright(pen, floor - to / scale, floor - from / scale, right, 8, String(to - from));
  });
  upright(pen, floor - levels.at(-1)! / scale, floor, right, 16, String(levels.at(-1)));
}
