/*
 * Checks which parts count as mounted on a door and how many of them are reported. Each case
 * builds parts with made-up boxes, runs the search once and compares the number it returns with
 * the flags or groups it left on the parts. The cabinet and the typed door are shared by several
 * cases, which works because a run clears the door flags before it sets new ones.
 */
import { Group, Mesh } from 'three';
import { expect, test } from 'vitest';
import { markDoorDevices } from './doors.ts';
import { groupOf } from './parts.ts';
import type { ModelPart } from './record.ts';
import type { Extent, Vec3 } from './vectors.ts';

/** A part with its box in millimetres: lower corner, then width, height and depth. */
function part(
  kind: string,
  corner: Vec3,
  size: Vec3,
  more: Partial<ModelPart> = {},
): ModelPart & { box: Extent } {
  // The limits of the search are in metres, so a lamp from 546 to 612 becomes 0.546 to 0.612.
  const box = {
    min: corner.map((v) => v / 1000) as unknown as Vec3,
    max: corner.map((v, i) => (v + size[i]) / 1000) as unknown as Vec3,
  };
  const group = groupOf(kind);
  const rest = {
    id: '',
    node: new Group(),
    kind,
    group,
    tag: '',
    dt: '',
    desc: '',
    type: '',
    pns: [],
    c: null,
  };
  // The overrides come last so that a case can take the mesh away or add a tag.
  return { ...rest, meshes: [new Mesh()], onDoor: false, box, ...more };
}

const mark = (parts: (ModelPart & { box: Extent })[]) =>
  markDoorDevices(parts, (one) => (one as ModelPart & { box: Extent }).box);

const cabinet = part('enclosure', [0, 0, 0], [800, 2000, 578]);
const door = part('door', [3, 3, 578], [794, 1994, 22]);

// The door's inner face is at 578 mm. With 4 mm of tolerance a device must reach 574, so the
// breaker that ends at 573 misses it. It may begin no further back than 578 - 45 = 533: the lamp
// at 546 passes, the breaker at 400 does not.
test.each([
  ['a lamp through the door', part('device', [100, 1500, 546], [30, 30, 66]), true],
  ['a breaker that just misses the door', part('device', [100, 1500, 300], [30, 30, 273]), false],
  ['a breaker that reaches far behind the door', part('device', [100, 1500, 400], [30, 30, 180]), false],
  ['a device without a shape', part('device', [100, 1500, 546], [30, 30, 66], { meshes: [] }), false],
  [
    'a name plate of the enclosure',
    part('enclosure', [9, 9, 600], [70, 30, 1], { dt: '+A-P1', pns: ['X'] }),
    true,
  ],
  ['a larger one', part('enclosure', [9, 9, 600], [90, 30, 1], { dt: '+A-P1', pns: ['X'] }), false],
  ['a nameless piece of the enclosure', part('enclosure', [9, 9, 600], [70, 30, 1]), false],
])('%s', (_, device, expected) => {
  expect(mark([cabinet, door, device])).toBe(expected ? 1 : 0);
  expect(device.onDoor).toBe(expected);
});

test('doors at the back and at the side are seen from inside too', () => {
  const back = part('door', [3, 3, -22], [794, 1994, 22]);
  // This door is thinnest along x, so depth is measured there: the second device begins at 780,
  // within the 45 mm behind 800.
  const side = part('door', [800, 3, 3], [22, 1994, 560]);
  const devices = [
    part('device', [100, 900, -40], [30, 30, 70]),
    part('device', [780, 900, 200], [60, 30, 30]),
  ];
  expect(mark([cabinet, back, side, ...devices])).toBe(2);
});

// Without a typed door, assemblies are judged by their boxes: at most 120 mm thick, and beginning
// in front of the panel's middle, here about 290 mm.
test.each([
  ['a door', [0, 0, 570], 20, 1],
  ['too thick', [0, 0, 440], 150, 0],
  ['at the back', [0, 0, 0], 20, 0],
] as [string, Vec3, number, number][])('an untyped assembly with lamps: %s', (_, corner, thick, found) => {
  const assembly = part('other', corner, [600, 800, thick], { meshes: [] });
  const sheet = part('other', corner, [600, 800, 2]);
  const light = part('other', corner, [30, 30, thick], { tag: '-H1' });
  // Membership is found by climbing the node parents, so without this link the lamp would not
  // belong to the assembly.
  assembly.node.add(sheet.node, light.node);
  expect(mark([cabinet, assembly, sheet, light])).toBe(found);
  expect([assembly, sheet, light].map(({ group }) => group)).toEqual(
    found ? ['door', 'door', 'other'] : Array(3).fill('other'),
  );
});
