/*
 * Checks the covers view on a layout with one breaker, from the cover's plate, screws and toggle
 * to the power line and its arrow. Each case varies the breaker's record or its rotation and
 * compares exact coordinates; `extra` holds the cover's seven primitives first, then the line,
 * which is why the cases slice it.
 */
import { describe, expect, it } from 'vitest';
import { plainLayout } from '../../../devapp/testing/views.ts';
import type { CoveredBreaker } from '../base/layout.ts';
import { mkPl } from '../layout/placement.ts';
import { library } from '../rules/library.ts';
import { f4CovView } from './covers.ts';
import { viewPrims } from './view.ts';

/** A breaker of 100 × 150 at 200, 300 in a section 600 wide. */
function deadFront(breaker: Partial<CoveredBreaker> = {}, rot = 0) {
  // `breaker` is spread last, so it can override even the pid, while the item below keeps 'in:q'.
  const parts = [{ pid: 'in:q', key: 'q', sx: 0, sw: 600, busRight: false, arrow: false, ...breaker }];
  const items = [mkPl('in:q', 'MCCB_3P', 200, 300, 100, 150, { rot })];
  return plainLayout({ items, palette: 'mono' }, { dead_front: true, f4cov: { parts, aw: 44, lw: 26 } });
}

describe('the covers view', () => {
  it('puts a screwed cover with the toggle over a breaker, in its own colours', () => {
    const layout = deadFront();
    // The plate reaches 8 beyond the breaker on each side (200 - 8 = 192, 100 + 16 = 116), and the
    // screws sit 6 inside its corners.
    expect(viewPrims(f4CovView(layout)!, library([], ''))).toMatchObject([
      { x: 192, y: 292, w: 116, h: 166, rx: 3, f: '#d9dce0', g: 'inc:q', top: 1 },
      { cx: 198, cy: 298 },
      { cx: 302, cy: 298 },
      { cx: 198, cy: 452 },
      { cx: 302, cy: 452 },
      { x: 240, y: 343.5, w: 20, h: 63 },
      { x: 243, y: 348.54, w: 14, h: 28.35, f: '#3c4043' },
    ]);
    // Drawing the covers must leave the layout it was given unchanged.
    expect(layout).toEqual(deadFront());
  });

  it('turns the toggle with the breaker', () => {
    // The toggle keeps its centre at 250, 375, but its long side now lies across: 42 × 30.
    expect(f4CovView(deadFront({}, -90))?.extra.slice(5)).toMatchObject([
      { x: 229, y: 360, w: 42, h: 30 },
      { x: 232.36, y: 364.5, w: 18.9, h: 21 },
    ]);
  });

  // With the busbar on the left, the arrow ends 10 short of the section's edge: 600 - 10 - 44 =
  // 546, and the line fills 308 to 546. At a width of 364 the arrow starts at 310, only 2 from the
  // cover, and no line is drawn.
  it.each([
    [{ busRight: false }, [{ x: 308, y: 362, w: 238, h: 26, g: 'inc:pline:q' }], { x: 546, y: 353, mx: 0 }],
    [{ busRight: true }, [{ x: 54, w: 138 }], { x: 10, mx: 1 }],
    [{ sw: 364 }, [], { x: 310 }],
  ])('leads the power line away from the busbar: %j', (breaker, line, arrow) => {
    const view = f4CovView(deadFront({ ...breaker, arrow: true }))!;
    expect(view.extra.slice(7)).toMatchObject(line);
    expect(view.items[1]).toMatchObject({ pid: 'inc:arrow:q', w: 44, ...arrow });
  });

  it('exists only for a dead front, and has no cover for a breaker that was removed', () => {
    expect(f4CovView({ ...deadFront(), dead_front: false })).toBeNull();
    expect(f4CovView({ ...deadFront(), f4cov: null })).toBeNull();
    // A part whose pid matches no item still gives a view, only an empty one.
    expect(f4CovView(deadFront({ pid: 'in:gone' }))?.extra).toEqual([]);
  });
});
