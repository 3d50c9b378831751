// Makes the lines, boxes and texts that are drawn straight on paper: black, and of one group.
import type { LinePrimitive, Rect, RectPrimitive, TextPrimitive } from '../base/primitive.ts';

/** Everything is thin unless its `style` says otherwise. */
export function penOf(g: string) {
  const ink = { lw: 'thin', c: '#000', g } as const;
  return {
    ink,
    line(x1: number, y1: number, x2: number, y2: number, style?: Partial<LinePrimitive>): LinePrimitive {
      return { t: 'line', x1, y1, x2, y2, ...ink, ...style };
    },
    rect({ x, y, w, h }: Rect, style?: Partial<RectPrimitive>): RectPrimitive {
      return { t: 'rect', x, y, w, h, rx: 0, ...ink, ...style };
    },
    text(x: number, y: number, s: number, v: string, style?: Partial<TextPrimitive>): TextPrimitive {
      return { t: 'text', x, y, s, v, anchor: 'start', b: 0, rot: 0, ...ink, ...style };
    },
  };
}
