/** Boxes, doors, plates and plinths. They are stretched far and unevenly, so they hold only their edges. */
import { type Drawing, FACE, GLASS, HOUSING, line, outline, RECESS, rect } from './shapes.ts';

/**
 * Where two rectangles are nested, the outer one comes first and the inner one covers all but its
 * rim. The inner size is the outer less twice the margin: 800 − 2 × 12 = 776 inside the enclosure,
 * 500 − 2 × 9 = 482 in the frame, so a new size means changing both. None of these has ports or
 * slots. In the plinth the lines carry the role as well as the rectangle, because each shape is
 * given its own style.
 */
export const enclosures: Drawing[] = [
  {
    key: 'ENCL_INSIDE',
    name: ['Enclosure, door off', 'خزانة بدون الباب'],
    size: [800, 1200],
    shapes: [rect(0, 0, 800, 1200, { lw: 'thick', f: RECESS }), rect(12, 12, 776, 1176, { f: FACE })],
  },
  {
    key: 'ENCL_FRONT',
    name: ['Enclosure, from the front', 'خزانة من الأمام'],
    size: [800, 1200],
    shapes: [rect(0, 0, 800, 1200, { lw: 'thick', f: HOUSING })],
  },
  {
    key: 'DB_FRAME',
    name: ['Frame of a flush board', 'إطار لوحة غاطسة'],
    size: [500, 600],
    shapes: [rect(0, 0, 500, 600, { lw: 'thick', f: RECESS }, 6), rect(9, 9, 482, 582, { f: HOUSING }, 3)],
  },
  {
    key: 'DB_WINDOW',
    name: ['Window of a distribution board', 'نافذة لوحة توزيع'],
    size: [380, 340],
    shapes: [rect(0, 0, 380, 340, outline(RECESS), 8), rect(5, 5, 370, 330, { f: GLASS }, 5)],
  },
  {
    key: 'DOOR',
    name: ['Door', 'باب'],
    size: [600, 800],
    shapes: [rect(0, 0, 600, 800, outline(FACE))],
  },
  {
    key: 'MOUNT_PLATE',
    name: ['Mounting plate', 'لوح التركيب'],
    size: [550, 750],
    shapes: [rect(0, 0, 550, 750, outline())],
  },
  {
    key: 'PLINTH',
    name: ['Plinth', 'قاعدة'],
    size: [800, 100],
    shapes: [
      rect(0, 0, 800, 100, { ...outline(RECESS), role: 'plinth' }),
      ...[14, 86].map((y) => line(0, y, 800, y, { role: 'plinth' })),
    ],
  },
];
