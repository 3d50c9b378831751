/**
 * Motor starters, each one symbol with its breaker on top, and drives. A priced starter's box may have any
 * proportions, so the built-up ones are made of rectangles only.
 */

import type { Port } from '../../../viewer/pdraw/base/symbol.ts';
import { dial, poleCentres, screw } from './fittings.ts';
import {
  BUTTON,
  COPPER,
  circle,
  type Drawing,
  FACE,
  GLASS,
  HOUSING,
  INK,
  LENS,
  line,
  outline,
  polygon,
  polyline,
  RECESS,
  RESET,
  rating,
  rect,
  type Shape,
  slot,
  tag,
  text,
  times,
} from './shapes.ts';

/** Every piece of a built-up starter is this wide, and they stand this far apart. */
const PIECE = 54;
const GAP = 4;
const BREAKER_H = 96;
const CONTACTOR_H = 64;
const OVERLOAD_H = 42;
/** The wires between the breaker and the contactors. */
const WIRES_H = 14;

const POLES = poleCentres(3, PIECE);

/** A piece whose top left corner is at x, y. Its face leaves three terminals below and, `top` high, above. */
function piece(x: number, y: number, h: number, top = 12): Shape[] {
  return [
    rect(x, y, PIECE, h, { f: COPPER }),
    rect(x + PIECE / 3, y, PIECE / 3, h),
    rect(x, y + top, PIECE, h - top - 12, { f: FACE }),
    rect(x, y, PIECE, h, outline()),
  ];
}

/** What the hand moves on each kind of breaker, between the tag and the power. */
const HANDLES = {
  mccb: [rect(18, 40, 18, 22, { f: RECESS }, 1), rect(20, 42, 14, 9, INK, 1), rect(42, 52, 6, 6, BUTTON.red)],
  mcb: [...POLES.map((x) => rect(x - 5, 43, 10, 17, { f: RECESS }, 1)), rect(3, 45, 48, 6, INK, 1)],
  mpcb: [rect(20, 40, 22, 22, { f: RECESS }, 8), rect(28, 41, 6, 20, INK, 2), rect(6, 47, 8, 8, {}, 4)],
};

/** `sign` stands beside the armature: what this contactor switches. */
function contactor(x: number, y: number, sign?: Shape): Shape[] {
  const left = x + (sign ? 26 : 15);
  return [
    ...piece(x, y, CONTACTOR_H),
    rect(left, y + 25, 24, 14, { f: RECESS }, 1),
    rect(left + 7, y + 28, 10, 8, INK),
    ...(sign ? [sign] : []),
  ];
}

function overload(x: number, y: number): Shape[] {
  return [
    ...piece(x, y, OVERLOAD_H, 0),
    rect(x + 6, y + 8, 12, 12, {}, 6),
    rect(x + 25, y + 9.5, 9, 9, RESET, 1),
    rect(x + 40, y + 10, 8, 8, BUTTON.red, 4),
  ];
}

const CONTACTORS_Y = BREAKER_H + WIRES_H;
const OVERLOADS_Y = CONTACTORS_Y + CONTACTOR_H;
const STARTER_H = OVERLOADS_Y + OVERLOAD_H;
const columnX = (column: number) => column * (PIECE + GAP);

/** One column: a contactor with its sign, and whether an overload relay hangs under it. */
interface Column {
  sign?: (cx: number, cy: number) => Shape;
  overload: boolean;
}

function builtUp(
  key: string,
  name: Drawing['name'],
  breaker: keyof typeof HANDLES,
  columns: Column[],
): Drawing {
  const w = columnX(columns.length) - GAP;
  const branch = (x: number, pole: number) => {
    const y = BREAKER_H + 11 - 4 * pole;
    return polyline([x, y, columnX(1) + x, y, columnX(1) + x, CONTACTORS_Y]);
  };
  const ports: Port[] = POLES.flatMap((x, i) => [
    { id: `l${i + 1}`, x, y: 0 },
    { id: `t${i + 1}`, x, y: STARTER_H },
  ]);
  return {
    key,
    name,
    size: [w, STARTER_H],
    shapes: [
      // Several columns stand on a plate of their own, which shows what belongs together.
      ...(columns.length > 1 ? [rect(0, 0, w, STARTER_H, { f: FACE }), ...POLES.map(branch)] : []),
      ...POLES.map((x) => line(x, BREAKER_H, x, CONTACTORS_Y)),
      ...piece(0, 0, BREAKER_H),
      ...HANDLES[breaker],
      ...columns.flatMap((column, i) => [
        ...contactor(columnX(i), CONTACTORS_Y, column.sign?.(columnX(i) + 13, CONTACTORS_Y + 32)),
        ...(column.overload ? overload(columnX(i), OVERLOADS_Y) : []),
      ]),
    ],
    ports,
    // Beside the breaker there is room for larger letters than on it.
    slots:
      columns.length > 1
        ? [tag((PIECE + w) / 2, 38, 20), slot('KW', (PIECE + w) / 2, 68, 15)]
        : [tag(PIECE / 2, 27.5, 13), slot('KW', PIECE / 2, 75, 11)],
  };
}

const star = (x: number, y: number) =>
  polyline([x - 7, y - 7, x, y, x + 7, y - 7, x, y, x, y + 8], { lw: 'normal' });
const delta = (x: number, y: number) => polygon([x, y - 7, x + 8, y + 7, x - 8, y + 7], { lw: 'normal' });
const numeral = (v: string) => (x: number, y: number) => text(v, x, y + 4, 14, { b: 1 });

const DIRECT: Column[] = [{ overload: true }];

/** The heat sink with its four fixing holes, the body, and six power terminals along the bottom. */
function electronic(key: string, name: Drawing['name'], face: Shape[]): Drawing {
  const xs = times(6, (i) => 20 + 20 * i);
  return {
    key,
    name,
    size: [140, 260],
    shapes: [
      rect(10, 0, 120, 260, { f: RECESS }, 3),
      ...[6, 254].flatMap((y) => [26, 114].map((x) => circle(x, y, 3, { f: FACE }))),
      rect(0, 12, 140, 236, outline(HOUSING), 5),
      ...times(9, (i) => line(22 + 12 * i, 18, 22 + 12 * i, 32)),
      ...face,
      line(0, 206, 140, 206),
      rect(10, 216, 120, 22, { f: RECESS }),
      ...xs.flatMap((x) => screw(x, 227, 6)),
    ],
    ports: xs.map((x, i) => ({ id: i < 3 ? `l${i + 1}` : `t${i - 2}`, x, y: 260 })),
    slots: [tag(70, 53, 19), rating(140, 191, 15)],
  };
}

export const starters: Drawing[] = [
  builtUp('DOL_STARTER', ['Direct-on-line starter', 'بادئ تشغيل مباشر'], 'mccb', DIRECT),
  builtUp(
    'DOL_STARTER_MCB',
    ['Direct-on-line starter with miniature breaker', 'بادئ تشغيل مباشر بقاطع مصغّر'],
    'mcb',
    DIRECT,
  ),
  builtUp(
    'DOL_STARTER_MPCB',
    ['Direct-on-line starter with motor protection breaker', 'بادئ تشغيل مباشر بقاطع حماية محرك'],
    'mpcb',
    DIRECT,
  ),
  builtUp('YD_STARTER', ['Star-delta starter', 'بادئ تشغيل نجمة – دلتا'], 'mccb', [
    { overload: true },
    { sign: delta, overload: false },
    { sign: star, overload: false },
  ]),
  builtUp('TWO_SPEED_STARTER', ['Two-speed starter', 'بادئ تشغيل بسرعتين'], 'mccb', [
    { sign: numeral('I'), overload: true },
    { sign: numeral('II'), overload: true },
  ]),
  electronic(
    'SOFT_STARTER',
    ['Soft starter', 'بادئ تشغيل ناعم'],
    [
      rect(16, 70, 108, 102, { f: FACE }, 5),
      // The voltage ramp.
      polygon([26, 116, 26, 106, 58, 82, 90, 82, 114, 116], INK),
      ...[36, 70, 104].flatMap((x) => dial(x, 136, 10)),
      ...[LENS.G, LENS.A, LENS.R].map((lens, i) => rect(29 + 34 * i, 156, 14, 7, lens)),
    ],
  ),
  electronic(
    'VFD_DRIVE',
    ['Variable-frequency drive', 'محوّل تردد'],
    [
      rect(30, 70, 80, 102, { f: FACE }, 5),
      rect(38, 78, 64, 32, { f: GLASS }),
      text('0.0 Hz', 70, 98, 15),
      circle(70, 130, 12, { f: HOUSING }),
      circle(70, 130, 4.5, INK),
      rect(38, 150, 22, 14, BUTTON.red, 3),
      rect(80, 150, 22, 14, BUTTON.green, 3),
    ],
  ),
];
