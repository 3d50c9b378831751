// Frames as the editor uses them: anchors, turning about the centre, and the resize handles.
import { describe, expect, test } from 'vitest';
import {
  anchorOf,
  anchorPoint,
  frameCorners,
  placeTransform,
  plCorners,
  resizeFrame,
  setRot,
} from './frames.ts';

describe('resizing by a handle', () => {
  const square = { cx: 5, cy: 5, w: 10, h: 10, a: 0, q: 1 };

  // The pointer [20, 15] lies (15, 10) from the centre, so the corner case gives 15 + 5 = 20 by 10
  // + 5 = 15, and the centre moves by half the growth. With the ratio kept, the larger scale wins,
  // 2 over 1.5. Dragging 'w' past the right edge stops at `min`, and that edge stays at x = 10. An
  // inherited property name such as 'constructor' must not pass for a handle.
  test.each([
    ['a corner', 'se', [20, 15], {}, [10, 7.5, 20, 15]],
    ['about the centre', 'se', [20, 15], { centre: true }, [5, 5, 30, 20]],
    ['a corner, keeping the ratio', 'se', [20, 15], { ratio: true }, [10, 10, 20, 20]],
    ['a side', 'n', [99, -5], {}, [5, 2.5, 10, 15]],
    ['a side inwards, keeping the ratio', 'e', [5, 99], { ratio: true }, [2.5, 5, 5, 5]],
    ['across the opposite side', 'w', [30, 5], { min: 2 }, [9, 5, 2, 10]],
    ['no handle', 'constructor', [20, 15], {}, [5, 5, 10, 10]],
  ] as const)('%s', (_, handle, point, options, [cx, cy, w, h]) => {
    expect(resizeFrame(square, handle, point, options)).toEqual({ cx, cy, w, h, a: 0, q: 1 });
  });

  test('of a turned frame, the opposite corner stays and the dragged one is at the pointer', () => {
    const frame = { cx: 50, cy: 50, w: 40, h: 20, a: 30 };
    const corners = frameCorners(resizeFrame(frame, 'se', [90, 100]));
    // One decimal is enough here, because `resizeFrame` rounds the centre and size to hundredths.
    expect(corners[0]).toEqual(frameCorners(frame)[0].map((value) => expect.closeTo(value, 1)));
    expect(corners[2]).toEqual([expect.closeTo(90, 1), expect.closeTo(100, 1)]);
  });
});

// −50° becomes 310°, three quarter turns plus 40°, so width and height swap; 30° has no quarter
// turn and leaves the box alone.
test.each([
  [90, { rot: 90, w: 20, h: 40, x: 10, y: -10 }],
  [30, { rot: 30, w: 40, h: 20, x: 0, y: 0 }],
  [-50, { rot: 310, w: 20, h: 40, x: 10, y: -10 }],
])('turning to %d° keeps the centre', (angle, geometry) => {
  expect(setRot({ x: 0, y: 0, w: 40, h: 20 }, angle)).toEqual(geometry);
});

test('at 50° the corners and anchors lie on what is drawn', () => {
  const pl = setRot({ x: 100, y: 100, w: 40, h: 20 }, 50);
  const drawn = placeTransform(pl, { w: 40, h: 20, stretch: 'scale' });
  // After one quarter turn the symbol's top-left is the box's top-right.
  expect(plCorners(pl)[1]).toEqual(drawn(0, 0).map((value) => expect.closeTo(value, 6)));
  // A quarter along the symbol's top edge is a quarter down the box's right side.
  expect(anchorOf(pl, drawn(10, 0))).toEqual({ ax: 1, ay: 0.25 });
  expect(anchorPoint(pl, 1, 0.25)).toEqual(drawn(10, 0).map((value) => expect.closeTo(value, 6)));
});

test('anchors of a box without width, and of one whose numbers are texts', () => {
  // Zero width would divide by zero, so `ax` falls back to the middle.
  expect(anchorOf({ x: 0, y: 0, w: 0, h: 10 }, [7, 15])).toEqual({ ax: 0.5, ay: 1.5 });
  expect(anchorPoint(JSON.parse('{"x":"10","y":"20 mm","w":"40","h":null}'))).toEqual([30, 20]);
});
