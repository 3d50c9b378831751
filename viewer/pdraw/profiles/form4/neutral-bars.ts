// The N and PE bars that run under the ACB sections of a line-up with an ACB feeder.
import type { Primitive } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';
import { type F4Constants, zoneBottom } from './constants.ts';
import type { F4RunResult } from './run.ts';

/** Heights are those in a body of this height, and scale with it. */
const BODY_H = 2000;
const N_BAR = { name: 'N', y: 1790, h: 16, textY: 1806, style: { c: '#8a5a1e', f: '#d08a3a' } };
const PE_BAR = { name: 'PE', y: 1826, h: 28, textY: 1849, style: { c: '#188038', f: '#00b000', pr: 'pe' } };
const SIDE_MARGIN = 60;

/** Whether the bars are drawn. */
export function f4AcbNePe({ sections }: F4RunResult, P: F4Constants): boolean {
  return (
    P.ne_pe !== 'cc' &&
    sections.some(({ kind, parts }) => kind === 'acb' && parts.some(({ acb, fn }) => acb && fn === 'Feeder'))
  );
}

/** The top of the N bar; 0 when there is none. */
export function neutralBarY(run: F4RunResult, P: F4Constants): number {
  return f4AcbNePe(run, P) ? (N_BAR.y * P.body_h) / BODY_H : 0;
}

/** Where the bar of a breaker's N pole ends. */
export function f4NY(P: F4Constants, neY: number): number {
  return neY > 0 ? neY : zoneBottom(P);
}

/** A pair of bars under each stretch of ACB sections that touch. */
export function f4AcbNePeBars({ sections }: F4RunResult, height: number): Primitive[] {
  const stretches: { left: number; right: number }[] = [];
  for (const [index, { kind, x, w }] of sections.entries()) {
    if (kind !== 'acb') continue;
    const last = sections[index - 1]?.kind === 'acb' ? stretches.at(-1) : undefined;
    if (last && Math.abs(last.right - x) <= 0.5) last.right = x + w;
    else stretches.push({ left: x, right: x + w });
  }

  const scaled = (length: number) => r2((length * height) / BODY_H);
  return stretches.flatMap(({ left, right }, index) => {
    const x = r2(left + SIDE_MARGIN);
    const w = r2(right - left - 2 * SIDE_MARGIN);
    if (w <= 2) return [];
    const common = { lw: 'thin', g: `in:nepe${index + 1}` } as const;
    return [N_BAR, PE_BAR].flatMap(({ name, y, h, textY, style }): Primitive[] => [
      { t: 'rect', x, y: scaled(y), w, h: scaled(h), ...style, ...common },
      {
        t: 'text',
        x: r2(x - 10),
        y: scaled(textY),
        s: 26,
        v: name,
        anchor: 'end',
        b: 1,
        c: '#000',
        ...common,
      },
    ]);
  });
}
