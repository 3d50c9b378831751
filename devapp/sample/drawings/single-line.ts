import type { Device, Panel } from '../description.ts';
import { LINE, type Pen, type Rect, type XY } from './pen.ts';
import { BREAKER, drawBreaker, drawFuse } from './symbols.ts';

const WIRE = { width: LINE.wire };
const BAR = 128;
/** Distance between two feeders. */
const STEP = 34;

/** The single line diagram: the supply above the busbar, every feeder below it. */
export function drawSingleLine(pen: Pen, panel: Panel, [left, top, width]: Rect): void {
  const device = (tag: string) => panel.devices.find((d) => d.tag === tag);
  const { supply } = panel;
  const count = panel.feeders.length + 2;
  const first = left + (width - (count - 1) * STEP) / 2;
  const columns = Array.from({ length: count }, (_, i) => first + i * STEP);
  const x = columns[4]!;
  const main = device('-Q1')!;

  pen.line(
    [
      [x, top + 8],
      [x, BAR - 34],
    ],
    WIRE,
  );
  pen.text(x, top + 2, supply.from, { size: 3.6, bold: true, align: 'middle' });
  pen.text(x, top + 6.5, supply.volts, { size: 3, align: 'middle' });
  drawBreaker(pen, x, BAR - 34);
  pen.line(
    [
      [x, BAR - 34 + BREAKER],
      [x, BAR],
    ],
    WIRE,
  );
  label(pen, [x + 4, BAR - 25], main, `${main.amps} A, ${main.poles}P`, `${supply.icw} kA`);

  const transformer = device('-T1')!;
  drawRing(pen, [x, top + 20], '-T1, -T2, -T3', `3 × ${transformer.amps}/5 A`);
  drawInstrument(pen, [x, top + 20], '-P1', 'V A kWh');
  drawRing(pen, [x, top + 38], '-B1', 'sum of all poles');
  drawInstrument(pen, [x, top + 38], '-A1', 'I >');

  pen.line(
    [
      [columns[0]! - 12, BAR],
      [columns.at(-1)! + 14, BAR],
    ],
    { width: 1.1 },
  );
  const bars = panel.bars.find((b) => b.tag === '-WB1')!;
  pen.text(
    columns.at(-1)! + 14,
    BAR - 2.4,
    `-WB1   4 × ${bars.width} × ${bars.thick}   ${supply.amps} A   Icw ${supply.icw} kA 1 s`,
    { size: 3, align: 'end' },
  );

  columns.forEach((at, i) => {
    const feeder = panel.feeders[i];
    pen.dot(at, BAR, 0.9);
    pen.line(
      [
        [at, BAR],
        [at, BAR + 10],
      ],
      WIRE,
    );
    const tag = feeder?.tag ?? (i === panel.feeders.length ? '-F4' : '-F2');
    const type = device(tag)!;
    if (type.look === 'fuse') drawFuse(pen, at, BAR + 10);
    else drawBreaker(pen, at, BAR + 10);
    pen.line(
      [
        [at, BAR + 10 + BREAKER],
        [at, BAR + 100],
      ],
      WIRE,
    );
    label(pen, [at + 3, BAR + 20], type, `${type.amps} A`, `${type.poles}P`);
    if (feeder) pen.text(at - 1.5, BAR + 94, feeder.cable, { size: 2.8, turn: 90 });
    arrow(pen, [at, BAR + 100]);
    const [name, load] = feeder
      ? [feeder.to, feeder.load]
      : i === panel.feeders.length
        ? ['Control', '24 V DC']
        : ['Surge arrester', '-F3'];
    pen.text(at, BAR + 108, name, { size: 3, bold: true, align: 'middle' });
    pen.text(at, BAR + 112.5, load, { size: 2.8, align: 'middle' });
  });
}

function label(pen: Pen, [x, y]: XY, { tag }: Device, ...notes: string[]): void {
  pen.text(x, y, tag, { size: 3.6, bold: true });
  notes.forEach((note, i) => {
    pen.text(x, y + 4 + i * 3.6, note, { size: 2.8 });
  });
}

/** A current transformer around the line. */
function drawRing(pen: Pen, [x, y]: XY, tag: string, note: string): void {
  pen.circle(x, y, 2.6, WIRE);
  pen.text(x + 5, y - 0.4, tag, { size: 3.2, bold: true });
  pen.text(x + 5, y + 3.2, note, { size: 2.6 });
}

/** What a current transformer feeds, left of it. */
function drawInstrument(pen: Pen, [x, y]: XY, tag: string, note: string): void {
  pen.line(
    [
      [x - 2.6, y],
      [x - 18, y],
    ],
    { width: LINE.thin, dash: [1.6, 1] },
  );
  pen.rect(x - 36, y - 5, 18, 10, WIRE);
  pen.text(x - 27, y + 1, note, { size: 2.8, align: 'middle' });
  pen.text(x - 38, y + 1.2, tag, { size: 3.2, bold: true, align: 'end' });
}

const arrow = (pen: Pen, [x, y]: XY) =>
  pen.shape(
    [
      [x, y],
      [x - 1.1, y - 3.2],
      [x + 1.1, y - 3.2],
    ],
    { width: 0, fill: '#000' },
  );
