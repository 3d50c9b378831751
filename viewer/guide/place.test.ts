import { describe, expect, test } from 'vitest';
import { bubbleWidth, placeBubble, spotAround } from './place.ts';

describe('the spot', () => {
  test.each([
    ['a wide button is boxed', [100, 50, 200, 40], [92, 42, 216, 56, 14]],
    ['a nearly square one is circled about its centre', [100, 50, 30, 28], [92, 41, 46, 46, 23]],
    ['1.6 is no longer nearly square', [0, 0, 80, 50], [-8, -8, 96, 66, 14]],
    ['a hairline is boxed', [10, 10, 40, 0.4], [2, 2, 56, 16, 14]],
  ])('%s', (_, [left, top, width, height], expected) => {
    const spot = spotAround({ left: left!, top: top!, width: width!, height: height! });
    expect([spot.left, spot.top, spot.width, spot.height, spot.radius]).toEqual(expected);
  });
});

describe('the bubble', () => {
  const bubble = { width: 300, height: 180 };
  const at = (top: number, height: number, keyboard = 0) =>
    placeBubble(
      bubble,
      { left: 100, top, width: 60, height, radius: 14 },
      { width: 390, height: 800, keyboard },
    ).top;

  test.each([
    ['under the spot', at(100, 60), 174],
    ['over it, at the bottom of the window', at(700, 60), 506],
    ['over it, when the keyboard takes the room below', at(400, 60, 300), 206],
    ['over a tall spot, at the lowest place, when more room is below', at(50, 600), 608],
    ['at the top, when more room is above', at(150, 600), 12],
    ['never above the margin, however little is left', at(20, 60, 650), 12],
  ])('goes %s', (_, top, expected) => expect(top).toBe(expected));

  test('stays beside neither edge and shrinks on a narrow phone', () => {
    const sight = { width: 390, height: 800, keyboard: 0 };
    const spot = (left: number) => ({ left, top: 100, width: 40, height: 40, radius: 20 });
    expect(placeBubble(bubble, spot(0), sight).left).toBe(12);
    expect(placeBubble(bubble, spot(350), sight).left).toBe(78);
    expect(placeBubble(bubble, spot(175), sight).left).toBe(45);
    expect([bubbleWidth(1180), bubbleWidth(360)]).toEqual([380, 336]);
  });
});
