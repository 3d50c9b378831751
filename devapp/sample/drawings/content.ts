/*
 * Writes a page's marks as PDF drawing operators, in their order, so that later marks cover
 * earlier ones. The coordinate system is set once, after which everything is in millimetres. Text
 * becomes one positioned string per run, and other marks become a path followed by a paint
 * operator. Colours, widths and dashes go through a shared state that leaves out repeats.
 */
import type { Letters } from './font/letters.ts';
import type { Run } from './font/typeset.ts';
import { LINE, type Mark, type Page, type Stroke, type XY } from './pen.ts';

/**
 * Rounding also keeps tiny values from turning into exponents like 1e-7, which PDF does not read.
 */
const n = (value: number) => String(Math.round(value * 1000) / 1000);

const rgb = (colour: string) => {
  const full = colour.length === 4 ? colour.replace(/[0-9a-f]/gi, '$&$&') : colour;
  return [1, 3, 5].map((i) => n(Number.parseInt(full.slice(i, i + 2), 16) / 255)).join(' ');
};

/** The drawing operators of a page; `unit` is the length of a millimetre in points. */
export function contentOf(page: Page, unit: number, letters: Letters): Uint8Array {
  const out: string[] = ['q'];
  // Comes before the scaling, so its shift is in points.
  if (page.rotate) out.push(`0 1 -1 0 ${n(page.h * unit)} 0 cm`);
  out.push(`${unit} 0 0 ${unit} 0 0 cm`, '1 J 1 j');
  const state = new State(out);
  const at = ([x, y]: XY) => `${n(x)} ${n(page.h - y)}`;
  for (const mark of page.marks) {
    if (mark.is === 'text') {
      state.fill(mark.colour ?? '#000');
      out.push('BT');
      for (const run of mark.line.runs) {
        // Run positions are thousandths of the text size: 1500 at size 2 is 3 mm.
        const along = (run.x * mark.size) / 1000;
        out.push(`/${{ plain: 'F1', bold: 'F2', arabic: 'F3' }[run.font]} ${n(mark.size)} Tf`);
        const start: XY = mark.turn ? [mark.x, mark.y - along] : [mark.x + along, mark.y];
        out.push(`${mark.turn ? '0 1 -1 0' : '1 0 0 1'} ${at(start)} Tm`, `${written(run, letters)} Tj`);
      }
      out.push('ET');
      continue;
    }
    // Has to run before the path is written, since PDF allows no colour or width changes between a
    // path and its painting.
    const paint = state.stroke(mark);
    if (paint) out.push(outline(mark, at), paint);
  }
  out.push('Q');
  // Latin-1 keeps one byte per character code; UTF-8 would split those from 0x80 up.
  return Uint8Array.from(Buffer.from(out.join('\n'), 'latin1'));
}

/**
 * Asking for a code also records the glyph as used, so pages must be written before the letters
 * are embedded.
 */
function written(run: Run, letters: Letters): string {
  if (run.font === 'arabic') {
    const codes = run.glyphs.map(({ glyph, text }) =>
      letters.code(glyph, text).toString(16).padStart(4, '0'),
    );
    return `<${codes.join('')}>`;
  }
  return `(${String.fromCharCode(...run.codes).replace(/[\\()]/g, '\\$&')})`;
}

/** Circles are drawn from cubic curves, one for each quarter or less. */
function outline(mark: Exclude<Mark, { is: 'text' }>, at: (p: XY) => string): string {
  if (mark.is === 'path') {
    const [first, ...rest] = mark.points;
    return [`${at(first!)} m`, ...rest.map((p) => `${at(p)} l`), mark.closed ? 'h' : ''].join(' ');
  }
  const [from, to] = mark.is === 'arc' ? [mark.from, mark.to] : [0, 360];
  // An arc of 100 degrees becomes two curves of 50, a circle four of 90.
  const parts = Math.ceil((to - from) / 90);
  const step = ((to - from) / parts / 180) * Math.PI;
  // Distance of the control points along the tangent, about 0.552 of the radius for a quarter.
  const pull = (4 / 3) * Math.tan(step / 4) * mark.r;
  const point = (a: number, along = 0): XY => [
    mark.x + mark.r * Math.cos(a) - along * Math.sin(a),
    mark.y + mark.r * Math.sin(a) + along * Math.cos(a),
  ];
  let angle = (from / 180) * Math.PI;
  const out = [`${at(point(angle))} m`];
  for (let i = 0; i < parts; i++) {
    out.push(`${at(point(angle, pull))} ${at(point(angle + step, -pull))} ${at(point(angle + step))} c`);
    angle += step;
  }
  return out.join(' ');
}

/** Colours, widths and dashes as they stand in the content, so that each is written only when it changes. */
class State {
  private now: Record<string, string> = {};
  constructor(private readonly out: string[]) {}

  /**
   * Comparing works only while nothing inside the page saves or restores the graphics state.
   */
  private set(key: string, operator: string): void {
    if (this.now[key] === operator) return;
    this.now[key] = operator;
    this.out.push(operator);
  }

  fill(colour: string): void {
    this.set('fill', `${rgb(colour)} rg`);
  }

  /** Prepares for a figure and gives the operator that paints it. */
  stroke({ width = LINE.normal, colour = '#000', dash, fill }: Stroke): string {
    if (fill) this.fill(fill);
    // A PDF width of 0 would still give a hairline, so no stroke is painted at all.
    if (!width) return fill ? 'f' : '';
    this.set('width', `${n(width)} w`);
    this.set('colour', `${rgb(colour)} RG`);
    this.set('dash', `[${dash?.join(' ') ?? ''}] 0 d`);
    return fill ? 'B' : 'S';
  }
}
