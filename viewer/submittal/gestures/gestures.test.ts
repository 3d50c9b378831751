/*
 * Runs plain facts and numbers, with no page or pointer involved, through `kindOf` and through a
 * pinch from its start to the transform that shows it.
 */
import { expect, test } from 'vitest';
import { kindOf } from './classify.ts';
import { pinched, pinchOf, transformOf } from './pinch-geometry.ts';

/**
 * Marking with no tool in hand, on an empty spot of a page already read; a row below gives just
 * what differs from this.
 */
const press = { editing: true, tool: 'none', on: 'none', onHandle: false, pageRead: true } as const;

test.each([
  ['reading', { editing: false, tool: 'box', on: 'selected' }, 'pan'],
  ['select and move', {}, 'pan'],
  ['the selected mark', { on: 'selected' }, 'drag'],
  ['the selected mark with a comment', { tool: 'pin', on: 'selected' }, 'drag'],
  ['the selected mark with the eraser', { tool: 'eraser', on: 'selected' }, 'erase'],
  ['box', { tool: 'box' }, 'draw'],
  ['box over the selected mark', { tool: 'box', on: 'selected' }, 'draw'],
  ['box on a handle', { tool: 'box', on: 'selected', onHandle: true }, 'drag'],
  ['freehand', { tool: 'ink' }, 'draw'],
  ['freehand over the last stroke', { tool: 'ink', on: 'selected' }, 'draw'],
  ['comment', { tool: 'pin' }, 'place'],
  ['comment on another mark', { tool: 'pin', on: 'other' }, 'pan'],
  ['text', { tool: 'text' }, 'place'],
  ['renumber', { tool: 'renum' }, 'pan'],
  ['a page not read yet', { tool: 'box', on: 'selected', pageRead: false }, 'pan'],
] as const)('a press, %s: %o begins a %s', (_name, facts, kind) => {
  expect(kindOf({ ...press, ...facts })).toBe(kind);
});

test('a pinch keeps the place under the fingers and stops at the zoom limits', () => {
  // The fingers are 100 px apart with their middle at 150, 100, so `d0` is 100.
  const start = pinchOf({ x: 100, y: 100 }, { x: 200, y: 100 }, { x: 0, y: 1000 });
  const wide = pinched(start, { x: 100, y: 300 }, { x: 300, y: 300 }, 1);
  // The place 150, 1100 of the content lay under the middle and lies there again, seen twice as large.
  expect(wide.s).toBe(2);
  // x is 200 + 0 − 2 · 150 = −100, and y is 300 + 1000 − 2 · 1100 = −900.
  expect(transformOf(wide)).toBe('translate(-100.00px, -900.00px) scale(2.0000)');
  // At zoom 4 a threefold spread is cut to 2.5, which makes a zoom of 10.
  expect(pinched(start, { x: 0, y: 0 }, { x: 300, y: 0 }, 4).s).toBe(2.5);
  expect(pinched(start, { x: 0, y: 0 }, { x: 20, y: 0 }, 1).s).toBe(0.5);
  // Fingers on one spot count as 10 px apart, so that no later spread is divided by zero.
  expect(pinchOf({ x: 5, y: 5 }, { x: 5, y: 5 }, { x: 0, y: 0 }).d0).toBe(10);
});
