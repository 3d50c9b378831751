/**
 * Symbols of the single line diagram after IEC 60617, in paper millimetres. The conductor runs down the
 * middle from edge to edge; contacts are open and fall to the left.
 */
import { throughPorts } from './fittings.ts';
import {
  arc,
  circle,
  type Drawing,
  ellipse,
  FACE,
  INK,
  line,
  outline,
  polygon,
  polyline,
  rect,
  type Shape,
  slot,
  text,
  times,
} from './shapes.ts';

/**
 * Half of this is 7.25, which survives the rounding to hundredths, so conductors still end exactly
 * at w / 2 after the records are made. The fixed x values in `tripLink` are worked out for this
 * width and have to move with it.
 */
const W = 14.5;
const H = 22;
const X = W / 2;
/**
 * A stroke without fill, so what lies beneath shows through. A shape that has to hide the
 * conductor takes `outline(FACE)` instead and comes after it in the list.
 */
const PLAIN = outline();

/**
 * Symbols 12 wide, the supply and the current transformer, pass 6 for `x`, because the default is
 * the middle of the usual width only.
 */
const conductor = (from: number, to: number, x = X) => line(x, from, x, to, PLAIN);

/** The moving contact, hinged 7 below the fixed one at `y`. */
const blade = (y: number) => line(X, y + 7, X - 3.6, y + 0.3, { lw: 'thick' });

/**
 * `d` is half the side of the square, not half the stroke. The lamp passes 3 × √½, about 2.12,
 * which puts the four ends on its circle of radius 3.
 */
function cross(x: number, y: number, d: number): Shape[] {
  return [line(x - d, y - d, x + d, y + d, PLAIN), line(x - d, y + d, x + d, y - d, PLAIN)];
}

/**
 * Leaves the gap from `y` to `y` + 7 to the blade, so the caller's conductor stops at `y` and
 * starts again 7 lower: 7.5 and 14.5 in the miniature breaker.
 */
const breakerContact = (y: number) => [blade(y), ...cross(X, y, 1.1)];

/** Half of a plug and socket, its tip at `y`; `back` is where its arms end. */
const chevron = (y: number, back: number) => polyline([X - 1.6, y + back, X, y, X + 1.6, y + back], PLAIN);

/** The mechanical link from a release, whose left edge is at x, y, to the blade of a contact at `contact`. */
function tripLink(x: number, y: number, contact: number): Shape {
  // Runs left to x 1.85, clear of the blade's tip at 3.65, then up and back to the blade. Four
  // below the fixed contact the blade is at about 5.64, so 5.55 all but touches it; a new slope in
  // `blade` needs a new value here.
  return polyline([x, y, 1.85, y, 1.85, contact + 4, 5.55, contact + 4], { dash: 1 });
}

function overcurrentRelease(y: number): Shape[] {
  // The left edge is at X − 2.4 = 4.85, the x that callers give to the dashed link. The white fill
  // interrupts the conductor behind the letters.
  return [rect(X - 2.4, y - 2.1, 4.8, 4.2, outline(FACE)), text('I>', X, y + 1, 2.8)];
}

/**
 * Unfilled, so that the conductor is seen passing through it. Its left edge is at X − 2.8 = 4.45,
 * where the trip link starts.
 */
const summationCore = (y: number) => ellipse(X, y, 2.8, 1.3, PLAIN);

function inLine(key: string, name: Drawing['name'], shapes: Shape[], [w, h] = [W, H]): Drawing {
  // The middle and height given to `throughPorts` come from the size, so a symbol with a size of
  // its own must draw its conductor at half that width and down to that height.
  return { key: `SLD_${key}`, name, size: [w, h], shapes, ports: throughPorts(w / 2, h) };
}

/**
 * Supply, meter and lamp are written out because each has a single port, and so they carry the
 * SLD_ prefix themselves. The supply's wave is 17 points, 0.325 apart, from x 3.4 to 8.6: one full
 * sine period, rising first because y runs downwards.
 */
export const singleLine: Drawing[] = [
  {
    key: 'SLD_SUPPLY',
    name: ['Incoming supply', 'مصدر التغذية'],
    size: [12, 12],
    shapes: [
      circle(6, 4.2, 4.2, outline(FACE)),
      polyline(
        times(17, (i) => [3.4 + 0.325 * i, 4.2 - 1.2 * Math.sin((i * Math.PI) / 8)]),
        PLAIN,
      ),
      conductor(8.4, 12, 6),
    ],
    ports: [{ id: 'out', x: 6, y: 12 }],
  },
  inLine(
    'ACB',
    ['Air circuit breaker, withdrawable', 'قاطع هوائي قابل للسحب'],
    [
      conductor(0, 1.6),
      chevron(1.6, 1.6),
      chevron(3, 1.6),
      conductor(3, 8),
      ...breakerContact(8),
      conductor(15, 19),
      chevron(19, -1.6),
      chevron(20.4, -1.6),
      conductor(20.4, H),
    ],
  ),
  inLine(
    'MCCB',
    ['Moulded-case breaker', 'قاطع مقولب'],
    [
      conductor(0, 5),
      ...breakerContact(5),
      conductor(12, H),
      ...overcurrentRelease(16.6),
      tripLink(4.85, 16.6, 5),
    ],
  ),
  inLine(
    'MCB',
    ['Miniature breaker', 'قاطع مصغّر'],
    [conductor(0, 7.5), ...breakerContact(7.5), conductor(14.5, H)],
  ),
  inLine(
    'RCBO',
    ['Residual-current breaker with overcurrent trip', 'قاطع تسرّب أرضي وزيادة تيار'],
    [
      conductor(0, 3),
      ...breakerContact(3),
      conductor(10, H),
      ...overcurrentRelease(13.6),
      summationCore(18.6),
      line(4.85, 13.6, 1.85, 13.6, { dash: 1 }),
      tripLink(4.45, 18.6, 3),
    ],
  ),
  inLine(
    'RCCB',
    ['Residual-current breaker', 'قاطع تسرّب أرضي'],
    [conductor(0, 5), ...breakerContact(5), conductor(12, H), summationCore(16.6), tripLink(4.45, 16.6, 5)],
  ),
  inLine(
    'ISOLATOR',
    ['Switch-disconnector', 'مفتاح عزل'],
    [
      conductor(0, 7.5),
      line(X - 1.4, 7.5, X + 1.4, 7.5, PLAIN),
      circle(X, 8.4, 0.9, PLAIN),
      blade(7.5),
      conductor(14.5, H),
    ],
  ),
  inLine('FUSE', ['Fuse', 'مصهر'], [rect(X - 1.6, 6.5, 3.2, 9, outline(FACE)), conductor(0, H)]),
  inLine(
    'SPD',
    ['Surge arrester', 'مانع اندفاع الجهد'],
    [
      rect(X - 2.2, 6.5, 4.4, 9, outline(FACE)),
      conductor(0, 10),
      polygon([X - 1.1, 10, X + 1.1, 10, X, 13.2], INK),
      conductor(15.5, H),
    ],
  ),
  inLine(
    'CONTACTOR',
    ['Contactor', 'كونتاكتور'],
    [conductor(0, 8.2), arc(X, 7.1, 1.1, 90, 270, PLAIN), blade(7.5), conductor(14.5, H)],
  ),
  inLine(
    'OVERLOAD',
    ['Thermal overload', 'مرحّل حراري'],
    [
      rect(X - 4, 5, 8, 7, outline(FACE)),
      polyline([X, 0, X, 7, X + 2.2, 7, X + 2.2, 10, X, 10, X, 17.1], PLAIN),
    ],
    [W, 17.1],
  ),
  inLine(
    'SPARE',
    ['Space for a later breaker', 'مكان لقاطع مستقبلي'],
    [conductor(0, 6.5), rect(X - 3, 6.5, 6, 9, { dash: 1 }), conductor(15.5, H)],
  ),
  inLine(
    'CT',
    ['Current transformer', 'محوّل تيار'],
    [circle(6, 5, 2.4, PLAIN), conductor(0, 10, 6)],
    [12, 10],
  ),
  {
    key: 'SLD_METER',
    name: ['Meter', 'عدّاد'],
    size: [9, 9],
    shapes: [circle(4.5, 4.5, 4.5, outline(FACE))],
    ports: [{ id: 'in', x: 0, y: 4.5 }],
    slots: [slot('TYPE', 4.5, 5.6, 3, { b: 1 })],
  },
  {
    key: 'SLD_LAMP',
    name: ['Lamp', 'مصباح بيان'],
    size: [7, 7],
    shapes: [circle(3.5, 3.5, 3, outline(FACE)), ...cross(3.5, 3.5, 3 * Math.SQRT1_2)],
    ports: [{ id: 'in', x: 0.5, y: 3.5 }],
  },
];
