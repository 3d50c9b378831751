// A copper connection drawn as a plain line.
import type { LineWeight, Point, Primitive } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';

export function copperLine([x1, y1]: Point, [x2, y2]: Point, lw: LineWeight, g = 'in:links'): Primitive {
  return { t: 'line', x1: r2(x1), y1: r2(y1), x2: r2(x2), y2: r2(y2), lw, c: '#b26b1f', g };
}
