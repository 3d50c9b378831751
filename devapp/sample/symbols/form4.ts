/** Form 4 line-ups: sections, compartment doors with their hinges on the left, and the mimic over them. */

import type { AttributeSlot } from '../../../viewer/pdraw/base/symbol.ts';
import { dial, louvres, throughPorts } from './fittings.ts';
import {
  BUTTON,
  COPPER,
  circle,
  type Drawing,
  EARTH,
  FACE,
  GLASS,
  HOUSING,
  INK,
  line,
  outline,
  PHASE_ROLES,
  polygon,
  RECESS,
  rating,
  rect,
  type Shape,
  type Style,
  slot,
  tag,
  text,
  times,
} from './shapes.ts';

/** Takes the colour of enclosures, also where the placement is a device's. */
const STEEL: Style = { role: 'section' };

/** Not filled: the hinges are drawn before the doors of compartments. */
const leaf = (h: number) => rect(0, 0, 600, h, { ...outline(), ...STEEL });
const latch = (y: number) => rect(576, y - 7, 12, 14, { f: RECESS, ...STEEL }, 2);

/**
 * A door 200 high. The handle and the mimic line take its middle, the mimic's upright bar 34 to 60 from
 * either side; so the texts stand above and below the middle.
 */
function compartmentDoor(
  key: string,
  name: Drawing['name'],
  shapes: Shape[],
  slots: AttributeSlot[] = [],
): Drawing {
  return {
    key,
    name,
    size: [600, 200],
    shapes: [leaf(200), ...shapes],
    slots: [tag(165, 44, 34), slot('RATING', 165, 72, 20), slot('LOAD', 300, 186, 20), ...slots],
  };
}

const caption = (v: string) => text(v, 440, 44, 20);

export const form4Sections: Drawing[] = [
  {
    key: 'F4_SECTION_INSIDE',
    name: ['Form 4 section, doors off', 'قسم Form 4 بدون الأبواب'],
    size: [600, 2000],
    shapes: [rect(0, 0, 600, 2000, { lw: 'thick', f: FACE })],
  },
  // The next two are laid over a section and its busbar, so they have no ground of their own.
  {
    key: 'F4_CC_INSIDE',
    name: ['Cable compartment, door off', 'حجيرة كابلات بدون الباب'],
    size: [600, 2000],
    shapes: [
      line(0, 300, 600, 300, STEEL),
      // The ladder to which the cables are tied.
      ...times(5, (i) => rect(130, 450 + 280 * i, 340, 24, { f: HOUSING })),
      ...[106, 470].map((x) => rect(x, 360, 24, 1330, { f: RECESS })),
      // At the heights at which the bars run on under air breakers.
      rect(90, 1790, 450, 16, { f: COPPER }),
      text('N', 78, 1806, 26, { anchor: 'end', b: 1 }),
      rect(90, 1826, 450, 28, EARTH),
      text('PE', 78, 1849, 26, { anchor: 'end', b: 1 }),
    ],
  },
  {
    key: 'SECTION_FS_INSIDE',
    name: ['Full-height section, door off', 'قسم كامل الارتفاع بدون الباب'],
    size: [600, 2000],
    shapes: [rect(30, 320, 540, 1560, STEEL)],
  },
  {
    key: 'F4_CC_FRONT',
    name: ['Door of a cable compartment', 'باب حجيرة كابلات'],
    size: [400, 2000],
    shapes: [
      rect(0, 0, 400, 2000, outline(FACE)),
      ...[400, 1000, 1600].map((y) => rect(0, y - 20, 7, 40, outline(RECESS), 2)),
      rect(356, 940, 20, 120, outline(RECESS), 7),
      rect(361, 948, 10, 80, INK, 4),
    ],
    slots: [slot('NAME', 214, 1000, 40, { rot: -90 })],
  },
  {
    key: 'SECTION_FS_FRONT',
    name: ['Door of a full-height section', 'باب قسم كامل الارتفاع'],
    size: [600, 1600],
    shapes: [
      leaf(1600),
      ...[260, 1300].flatMap((y) => [rect(170, y, 260, 160), ...louvres(190, y + 20, 220, 7, 20)]),
    ],
    slots: [tag(300, 90, 44), rating(600, 140, 26), slot('LOAD', 300, 185, 26)],
  },
  // The meters of the panel stand down the middle of this one.
  {
    key: 'F4_INCOMER_FRONT',
    name: ['Door of an incomer', 'باب قاطع رئيسي'],
    size: [600, 600],
    shapes: [leaf(600), text('INCOMER', 460, 52, 26)],
    slots: [tag(150, 52, 44), slot('RATING', 150, 88, 24)],
  },
  compartmentDoor('F4_FEEDER_FRONT', ['Door of a feeder', 'باب مخرج'], []),
  compartmentDoor(
    'F4_FEEDER_FRONT_NH',
    ['Door of a feeder without a handle', 'باب مخرج بدون مقبض'],
    [latch(35), latch(165)],
  ),
  compartmentDoor('F4_STARTER_FRONT', ['Door of a starter', 'باب بادئ تشغيل'], [caption('STARTER')]),
  compartmentDoor(
    'F4_VFD_FRONT',
    ['Door of a drive', 'باب محوّل تردد'],
    [caption('VFD'), rect(390, 124, 120, 36), ...louvres(400, 130, 100, 5, 6)],
  ),
  compartmentDoor(
    'F4_METER_FRONT',
    ['Door of a metering or capacitor compartment', 'باب حجيرة قياس أو مكثفات'],
    [latch(35), latch(165)],
    [slot('TYPE', 340, 44, 26, { b: 1 })],
  ),
  {
    key: 'F4_SPACE_FRONT',
    name: ['Door of an empty compartment', 'باب حجيرة فارغة'],
    size: [600, 200],
    shapes: [leaf(200), latch(35), latch(165), text('SPACE', 300, 110, 22)],
  },
];

export const form4Fronts: Drawing[] = [
  {
    key: 'ACB_FACIA',
    name: ['Front of an air circuit breaker', 'واجهة قاطع هوائي'],
    size: [210, 330],
    stretch: 'scale',
    shapes: [
      rect(0, 0, 210, 330, outline(RECESS), 6),
      rect(10, 10, 190, 262, { f: HOUSING }, 4),
      rect(18, 62, 50, 164, { f: FACE }, 3),
      rect(24, 72, 38, 32, { f: GLASS }),
      ...times(3, (i) => dial(43, 130 + 34 * i, 9)),
      rect(74, 62, 88, 164, { f: FACE }, 3),
      rect(82, 78, 32, 34, BUTTON.red, 4),
      rect(122, 78, 32, 34, BUTTON.green, 4),
      text('O', 98, 136, 17),
      text('I', 138, 136, 17),
      rect(82, 170, 32, 20, { f: RECESS }),
      rect(122, 170, 32, 20, { f: RECESS }),
      rect(168, 62, 24, 164, { f: RECESS }, 3),
      rect(173, 70, 14, 128, INK, 6),
      rect(26, 292, 44, 18, { f: FACE }),
      circle(105, 301, 12, { f: FACE }),
      rect(100, 296, 10, 10, INK),
      rect(140, 292, 44, 18, { f: FACE }),
    ],
    slots: [tag(105, 47, 30), rating(210, 257, 22)],
  },
  {
    key: 'F4_ROTARY_HANDLE',
    name: ['Rotary handle', 'مقبض دوّار'],
    size: [88, 80],
    shapes: [
      rect(0, 0, 88, 80, outline(HOUSING), 8),
      circle(48, 44, 26, { f: RECESS }),
      polygon([48, 16, 56, 26, 56, 75, 40, 75, 40, 26], INK),
      rect(46.5, 27, 3, 14, { f: FACE }),
      text('I', 48, 13, 12, { b: 1 }),
      text('O', 11, 48, 12, { b: 1 }),
    ],
  },
];

export const mimic: Drawing[] = [
  // One rectangle and nothing else: a line that carries a phase is painted over in that phase's colour.
  {
    key: 'F4_BUS_LINE',
    name: ['Busbar line', 'خط قضيب التوزيع'],
    size: [300, 26],
    stretch: 'scale',
    shapes: [rect(0, 0, 300, 26, INK)],
  },
  {
    key: 'F4_POWER_ARROW',
    name: ['Outgoing arrow', 'سهم الخروج'],
    size: [44, 44],
    shapes: [polygon([0, 0, 44, 22, 0, 44], INK)],
    ports: [
      { id: 'in', x: 0, y: 22 },
      { id: 'out', x: 44, y: 22 },
    ],
  },
  {
    key: 'F4_CABLE_RYB',
    name: ['Incoming cable', 'كابل الدخول'],
    size: [136, 115],
    shapes: [
      ...['R', 'Y', 'B'].flatMap((letter, i) => [
        circle(18 + 50 * i, 18, 18, { lw: 'thick', f: FACE, role: PHASE_ROLES[i]! }),
        text(letter, 18 + 50 * i, 21.5, 17, { b: 1 }),
      ]),
      polygon([68, 36, 101.5, 115, 34.5, 115], INK),
    ],
    ports: throughPorts(68, 115),
  },
  {
    key: 'F4_METER_M',
    name: ['Meter on a line', 'عدّاد على الخط'],
    size: [70, 70],
    shapes: [circle(35, 35, 35, { lw: 'thick', f: FACE }), text('M', 35, 49, 40, { b: 1 })],
    ports: throughPorts(35, 70),
  },
];
