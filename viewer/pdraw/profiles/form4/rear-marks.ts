// The marks on an incomer whose bars go to the rear: three short bars, each ending in a circled cross.
import type { PanelPart } from '../../base/model.ts';
import type { Primitive, Rect } from '../../base/primitive.ts';
import { clamp, r2 } from '../../base/values.ts';
import { PHASE_COLOURS } from '../../rules/palettes.ts';
import { PH3 } from '../bars/phase-links.ts';
import type { CableEntry } from './order.ts';

const BAR_LENGTH = 70;

/** The marks stand on the side away from the cable entry, and keep their colours on every palette. */
export function f4IncRear(part: PanelPart, pl: Rect, entry: CableEntry): Primitive[] {
  const pitch = pl.w / Math.max(3, part.poles);
  const w = r2(clamp(0.45 * pitch, 4, 14));
  const radius = r2(0.9 * w + 3);
  const barY = r2(entry === 'top' ? pl.y + pl.h : pl.y - BAR_LENGTH);
  const markY = entry === 'top' ? r2(barY + BAR_LENGTH) : barY;

  const poles = PH3.flatMap((ph, index): Primitive[] => {
    const cx = pl.x + (index + 0.5) * pitch;
    const [f, c] = PHASE_COLOURS[ph];
    return [
      { t: 'rect', x: r2(cx - w / 2), y: barY, w, h: BAR_LENGTH, lw: 'thin', c, f },
      ...circledCross(cx, markY, radius),
    ];
  });
  const caption: Primitive = {
    t: 'text',
    x: r2(pl.x + 1.5 * pitch),
    y: r2(entry === 'top' ? markY + radius + 20 : markY - radius - 8),
    s: 16,
    v: 'TO BUSBAR (REAR)',
    anchor: 'middle',
    b: 1,
    lw: 'thin',
    c: '#000',
  };
  return [...poles, caption].map((prim) => ({ ...prim, pc: 1, g: `in:rear:${part.key}` }));
}

/** The sign for a line that goes into the page. */
function circledCross(cx: number, cy: number, radius: number): Primitive[] {
  const ink = { lw: 'normal', c: '#000' } as const;
  const arm = 0.7 * radius;
  const [x1, x2, top, bottom] = [cx - arm, cx + arm, cy - arm, cy + arm].map(r2);
  return [
    { t: 'ellipse', cx: r2(cx), cy, rx: radius, ry: radius, f: '#ffffff', ...ink },
    { t: 'line', x1, y1: top, x2, y2: bottom, ...ink },
    { t: 'line', x1, y1: bottom, x2, y2: top, ...ink },
  ];
}
