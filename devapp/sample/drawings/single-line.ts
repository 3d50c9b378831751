/*
 * Draws the page from top to bottom: the supply with its breaker and instruments, the busbar, then
 * a column for each feeder ending in an arrow. The number of feeders fixes where the columns
 * stand, and the supply line shares the fifth column. The breakers and everything below them are
 * measured from `BAR`, a fixed height, but the supply's text, rings and instruments from the top
 * of the frame, so moving one without the other closes or opens the gap between them.
 */
import type { Device, Look, Panel } from '../description.ts';
import { LINE, type Pen, type Rect, type XY } from './pen.ts';
import { BREAKER, drawBreaker, drawFuse } from './symbols.ts';

const WIRE = { width: LINE.wire };
/** Height of the busbar on the page, and the distance between two feeders below it. */
const BAR = 128;
const STEP = 34;

/** The single line diagram: the supply above the busbar, every feeder below it. */
export function drawSingleLine(pen: Pen, panel: Panel, [left, top, width]: Rect): void {
  const { supply, feeders, devices, bars } = panel;
  // Centres the columns: 8 feeders span 7 × 34 = 238, so in a width of 277 the first stands 19.5
  // from the left.
  const first = left + (width - (feeders.length - 1) * STEP) / 2;
  const right = first + (feeders.length - 1) * STEP + 14;
  const byLook = (look: Look) => devices.filter((d) => d.look === look);

  const x = first + 4 * STEP;
  const [main] = byLook('acb');
  pen.text(x, top + 2, supply.from, { size: 3.6, bold: true, align: 'middle' });
  pen.text(x, top + 6.5, supply.volts, { size: 3, align: 'middle' });
  pen.line(
    [
      [x, top + 8],
      [x, BAR - 34],
    ],
    WIRE,
  );
  drawBreaker(pen, x, BAR - 34);
  pen.line(
    [
      [x, BAR - 34 + BREAKER],
      [x, BAR],
    ],
    WIRE,
  );
  // Without an "acb" device the breaker is still drawn, but bare of tag and ratings.
  if (main) label(pen, [x + 4, BAR - 25], main, `${main.amps} A, ${main.poles}P`, `${supply.icw} kA`);
  drawRing(pen, [x, top + 24], byLook('ct'), `${byLook('ct').length} × ${byLook('ct')[0]?.amps}/5 A`);
  drawInstrument(pen, [x, top + 24], byLook('meter')[0], 'V A kWh');
  drawRing(pen, [x, top + 46], byLook('ring'), 'sum of all poles');
  drawInstrument(pen, [x, top + 46], byLook('module')[0], 'I >');

  pen.line(
    [
      [first - 12, BAR],
      [right, BAR],
    ],
    { width: 1.1 },
  );
  const bar = bars[0]!;
  const rating = `${bar.tag}   4 × ${bar.width} × ${bar.thick}   ${supply.amps} A   Icw ${supply.icw} kA 1 s`;
  pen.text(right, BAR - 2.4, rating, { size: 3, align: 'end' });

  feeders.forEach((feeder, i) => {
    // Looks and ratings come from the device with the feeder's tag; a feeder without one would
    // throw at `device.look`.
    const device = devices.find((d) => d.tag === feeder.tag)!;
    const at = first + i * STEP;
    const end = BAR + 100;
    pen.dot(at, BAR, 0.9);
    pen.line(
      [
        [at, BAR],
        [at, BAR + 10],
      ],
      WIRE,
    );
    (device.look === 'fuse' ? drawFuse : drawBreaker)(pen, at, BAR + 10);
    pen.line(
      [
        [at, BAR + 10 + BREAKER],
        [at, end],
      ],
      WIRE,
    );
    label(pen, [at + 3, BAR + 20], device, `${device.amps} A`, `${device.poles}P`);
    pen.text(at - 1.5, end - 6, feeder.cable, { size: 2.8, turn: 90 });
    // The arrowhead's tip is the end of the wire, its base 3.2 higher.
    pen.shape(
      [
        [at, end],
        [at - 1.1, end - 3.2],
        [at + 1.1, end - 3.2],
      ],
      { width: 0, fill: '#000' },
    );
    pen.text(at, end + 8, feeder.to, { size: 3, bold: true, align: 'middle' });
    pen.text(at, end + 12.5, feeder.load, { size: 2.8, align: 'middle' });
  });
}

function label(pen: Pen, [x, y]: XY, { tag }: Device, ...notes: string[]): void {
  pen.text(x, y, tag, { size: 3.6, bold: true });
  notes.forEach((note, i) => {
    pen.text(x, y + 4 + i * 3.6, note, { size: 2.8 });
  });
}

/** Current transformers around the line. */
function drawRing(pen: Pen, [x, y]: XY, devices: readonly Device[], note: string): void {
  pen.circle(x, y, 2.6, WIRE);
  pen.text(x + 5, y - 0.4, devices.map((d) => d.tag).join(', '), { size: 3.2, bold: true });
  pen.text(x + 5, y + 3.2, note, { size: 2.6 });
}

/** What a current transformer feeds, left of it. */
function drawInstrument(pen: Pen, [x, y]: XY, device: Device | undefined, note: string): void {
  // Starts at the edge of the ring, whose radius is 2.6, and ends at the box. With no device the
  // box and its note still appear, without a tag.
  pen.line(
    [
      [x - 2.6, y],
      [x - 18, y],
    ],
    { width: LINE.thin, dash: [1.6, 1] },
  );
  pen.rect(x - 36, y - 5, 18, 10, WIRE);
  pen.text(x - 27, y + 1, note, { size: 2.8, align: 'middle' });
  pen.text(x - 38, y + 1.2, device?.tag ?? '', { size: 3.2, bold: true, align: 'end' });
}
