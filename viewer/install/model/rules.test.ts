import { expect, test } from 'vitest';
import type { Extent } from '../../scene/vectors.ts';
import { type Emphasis, eyeOnSurface, isFaint, lookOf } from './rules.ts';

const emphasis: Emphasis = {
  solo: true,
  doors: false,
  cur: new Set(['K1']),
  same: new Set(['plate', 'K2', 'K3']),
  done: new Set(['K2', 'H1']),
};

test.each<[what: string, ch: string[], faded: string, withShowAll: string]>([
  ['the current item', ['K1', 'plate'], 'orange 1 0', 'orange 1 0'],
  ['a part mounted on the current item', ['aux', 'K1', 'plate'], 'own 0.25 4', 'own 1 0'],
  ['an installed neighbour', ['K2'], 'green 0.7 3', 'green 1 0'],
  ['a piece of an item installed elsewhere', ['lens', 'H1'], 'green 0.22 3', 'green 1 0'],
  ['an open neighbour', ['K3'], 'own 0.25 4', 'own 1 0'],
  ['a part elsewhere', ['roof'], 'own 0.06 4 faint', 'own 1 0'],
  ['a mesh of no part', [], 'own 0.06 4 faint', 'own 1 0'],
])('the look of %s', (_, ch, ...expected) => {
  const told = [true, false].map((solo) => {
    const look = lookOf({ ch, door: false }, { ...emphasis, solo })!;
    return `${look.colour} ${look.a} ${look.order}${isFaint(look) ? ' faint' : ''}`;
  });
  expect(told).toEqual(expected);
});

test('hidden doors take all on them along but the current item', () => {
  const shown = (id: string, doors: boolean) =>
    !!lookOf({ ch: [id, 'door'], door: true }, { ...emphasis, doors });
  expect([shown('H1', false), shown('K1', false), shown('H1', true)]).toEqual([false, true, true]);
});

/** 4 m wide, 2 m high and 1 m deep, around (2, 1, 0.5). */
const BOX: Extent = { min: [0, 0, 0], max: [4, 2, 1] };

test.each<[type: string, inside: boolean, fromTarget: number[]]>([
  ['plate', true, [0, 0, 4.98]],
  ['door', false, [0, 0, 4.98]],
  ['door', true, [0, 0, -4.98]],
  ['back', false, [0, 0, -4.98]],
  ['side_l', false, [-4.24, 0, 0]],
  ['side_r', false, [4.24, 0, 0]],
  ['roof', false, [0, 5.48, 0.005]],
  ['gland', false, [0, 5.48, 0.005]],
])('the camera for a %s (inside: %s)', (type, inside, fromTarget) => {
  const { position, target } = eyeOnSurface(BOX, type, inside, { tan: 0.5, aspect: 1 });
  expect(target).toEqual([2, 1, 0.5]);
  expect(position.map((value, axis) => value - target[axis])).toEqual(
    fromTarget.map((value) => expect.closeTo(value)),
  );
});
