/** What a door carries: meters, lamps, buttons, switches, plates and its own furniture. */
import { flash } from './control-gear.ts';
import {
  arc,
  BUTTON,
  circle,
  type Drawing,
  FACE,
  GLASS,
  HOUSING,
  INK,
  LENS,
  line,
  outline,
  polar,
  polygon,
  RECESS,
  rect,
  type Shape,
  type Style,
  slot,
  text,
  times,
} from './shapes.ts';

/**
 * Labels are anchored at their start and figures at their end, so each stays 5 inside the glass
 * however wide its text runs. The rows are 17 apart.
 */
const digitalMeter: Drawing = {
  key: 'METER_DIGITAL',
  name: ['Digital meter', 'عدّاد رقمي'],
  size: [96, 96],
  shapes: [
    rect(0, 0, 96, 96, outline(HOUSING), 4),
    rect(9, 9, 78, 58, { f: GLASS }, 1.5),
    ...times(3, (i) => [
      text(`L${i + 1}`, 14, 25 + 17 * i, 8, { anchor: 'start' }),
      text('000.0', 82, 26 + 17 * i, 15, { anchor: 'end' }),
    ]),
    ...times(4, (i) => rect(9 + 20.7 * i, 76, 16, 11, { f: FACE }, 2)),
  ],
};

/** A square moving-iron meter: a quarter-circle scale around a pivot in the lower right corner. */
function pointerMeter(x: number, y: number, side: number, unit: 'A' | 'V'): Shape[] {
  // The pivot and all other measures are shares of the side, so the same drawing serves 70, 72 and
  // 96. At 72 the pivot lies 57.6 from the left and the top.
  const [px, py] = [x + 0.8 * side, y + 0.8 * side];
  // Gives an x and y pair, which is spread into the arguments of `line`; the radius is a share of
  // the side too.
  const at = (r: number, degrees: number) => polar(px, py, r * side, degrees);
  // The scale runs from 180 degrees, pointing left, to 270, pointing up, with a tick every 22.5
  // outside the arc. The needle stops just short of the arc, about a third of the way for A and
  // two thirds for V, and the hub drawn after it hides its foot.
  return [
    rect(x, y, side, side, outline(HOUSING), 0.04 * side),
    rect(x + 0.07 * side, y + 0.07 * side, 0.86 * side, 0.86 * side, { f: FACE }),
    arc(px, py, 0.56 * side, 180, 270),
    ...times(5, (i) => line(...at(0.56, 180 + 22.5 * i), ...at(0.63, 180 + 22.5 * i))),
    line(px, py, ...at(0.54, unit === 'A' ? 212 : 240), { lw: 'normal' }),
    circle(px, py, 0.06 * side, INK),
    text(unit, x + 0.21 * side, y + 0.31 * side, 0.24 * side, { b: 1 }),
  ];
}

/**
 * The side is both the size of the symbol and the scale of its shapes, so another size of meter
 * needs only another call.
 */
function meter(key: string, name: Drawing['name'], side: number, unit: 'A' | 'V'): Drawing {
  return { key, name, size: [side, side], shapes: pointerMeter(0, 0, side, unit) };
}

/**
 * The right-hand label's offset of 39.1 in `rotarySwitch` is this width less 7.5, the mirror of
 * the left one. It does not follow by itself when the width changes.
 */
const SWITCH = 46.6;

/** A rotary switch on its plate, the knob upright, with three positions marked over it. */
function rotarySwitch(x: number, y: number, [left, middle, right]: [string, string, string]): Shape[] {
  // The labels, the well and the knob all take this middle line, so the knob points at the middle
  // label.
  const cx = x + SWITCH / 2;
  // The knob's tip rises 1.5 above the well towards the label, and the pale mark must come after
  // the knob to be seen on it.
  return [
    rect(x, y, SWITCH, SWITCH, outline(FACE), 3),
    text(left, x + 7.5, y + 14, 8),
    text(middle, cx, y + 9.5, 8),
    text(right, x + 39.1, y + 14, 8),
    circle(cx, y + 28, 14, { f: RECESS }),
    polygon([cx, y + 12.5, cx + 4, y + 18, cx + 4, y + 42, cx - 4, y + 42, cx - 4, y + 18], INK),
    rect(cx - 1.1, y + 18, 2.2, 9, { f: FACE }),
  ];
}

/**
 * Positions are given from left to right. The drawing does not turn, so the middle one is always
 * the one shown: `O` for hand, off and auto.
 */
function selector(key: string, name: Drawing['name'], positions: [string, string, string]): Drawing {
  return { key, name, size: [SWITCH, SWITCH], shapes: rotarySwitch(0, 0, positions) };
}

/**
 * The type is spelled out because a plain list would be `string[]`, which does not fit three fixed
 * positions.
 */
const PHASES: [string, string, string] = ['L1', 'L2', 'L3'];

/**
 * Three meters of 72 with gaps of 12 make up the width of 240. The voltmeter and the switch are
 * centred under the two gaps, at x 78 and 162, and share the middle height 119.
 */
const analogueSet: Drawing = {
  key: 'METER_GROUP_ANALOG',
  name: ['Three ammeters and a voltmeter with its selector', 'ثلاثة مقاييس تيار ومقياس جهد مع مفتاح اختيار'],
  size: [240, 155],
  shapes: [
    ...times(3, (i) => pointerMeter(84 * i, 0, 72, 'A')),
    ...pointerMeter(42, 83, 72, 'V'),
    ...rotarySwitch(162 - SWITCH / 2, 119 - SWITCH / 2, PHASES),
  ],
};

/** A lamp shows its colour's letter, because a black-and-white sheet takes the colour away. */
function lens(cx: number, r: number, colour: keyof typeof LENS): Shape[] {
  // The radius is also the height of the centre, so a lens touches the top edge. The circles go
  // from large to small, each covering the one before; the radius must stay above 9.5, or the
  // white disc would hide the colour.
  return [
    circle(cx, r, r, outline(RECESS)),
    circle(cx, r, r - 3.5, LENS[colour]),
    circle(cx, r, 6, { f: FACE }),
    text(colour, cx, r + 3, 8.5, { b: 1 }),
  ];
}

/**
 * The size is twice the radius passed to `lens`. The letter picks the colour and ends the key, so
 * a new lamp needs its entry in `LENS` first.
 */
function lamp(colour: keyof typeof LENS, english: string, arabic: string): Drawing {
  return {
    key: `LAMP_${colour}`,
    name: [`Lamp, ${english}`, `مصباح بيان ${arabic}`],
    size: [30, 30],
    shapes: lens(15, 15, colour),
  };
}

/**
 * Centres at 14.5, 47 and 79.5 leave 3.5 between lamps and end exactly at 94. Without `as const`
 * the letters would be plain strings and `lens` would not take them.
 */
const phaseLamps: Drawing = {
  key: 'LAMP_GROUP_3',
  name: ['Phase lamps', 'مصابيح بيان الأطوار'],
  size: [94, 29],
  shapes: (['R', 'Y', 'B'] as const).flatMap((colour, i) => lens(14.5 + 32.5 * i, 14.5, colour)),
};

/** The square collar tells a button from a lamp. */
function button(key: string, name: Drawing['name'], cap: Style, sign?: 'I' | 'O'): Drawing {
  // The white disc under the sign keeps the letter readable on any cap; without a sign both are
  // left out and the cap stays plain.
  return {
    key,
    name,
    size: [30, 30],
    shapes: [
      rect(0, 0, 30, 30, outline(RECESS), 5),
      circle(15, 15, 12, cap),
      ...(sign ? [circle(15, 15, 6, { f: FACE }), text(sign, 15, 18, 8.5, { b: 1 })] : []),
    ],
  };
}

/**
 * Each arrow is an arc of 75 degrees with its tip 14 past the end. The one ending at 90 starts at
 * 15 and points to 104, and the next starts at 135, which keeps the three apart.
 */
const emergencyStop: Drawing = {
  key: 'EMERGENCY_STOP',
  name: ['Emergency stop', 'زر إيقاف الطوارئ'],
  size: [60, 60],
  shapes: [
    circle(30, 30, 30, LENS.Y),
    circle(30, 30, 30, outline()),
    circle(30, 30, 20, BUTTON.red),
    circle(30, 30, 20, outline()),
    // Turn to release.
    ...[-30, 90, 210].flatMap((end) => [
      arc(30, 30, 12.5, end - 75, end, outline()),
      polygon(
        [...polar(30, 30, 15.5, end - 6), ...polar(30, 30, 12.5, end + 14), ...polar(30, 30, 9.5, end - 10)],
        INK,
      ),
    ]),
  ],
};

/**
 * Corners as x, y pairs, used for both the fill and the edge so that they cannot drift apart.
 */
const WARNING_TRIANGLE = [34, 5, 61, 50, 7, 50];

/**
 * The flash spans y 19 to 47, inside the triangle, whose base at 50 leaves room for the word.
 */
const dangerPlate: Drawing = {
  key: 'DANGER_PLATE',
  name: ['Danger plate', 'لافتة تحذير'],
  size: [68, 68],
  shapes: [
    rect(0, 0, 68, 68, outline(FACE), 3),
    polygon(WARNING_TRIANGLE, LENS.Y),
    polygon(WARNING_TRIANGLE, outline()),
    flash(34, 33, 28),
    text('DANGER', 34, 63, 12, { b: 1 }),
  ],
};

/**
 * The two slanting strokes are parallel and keep to the upper left corner, clear of the text in
 * the middle.
 */
const kwhWindow: Drawing = {
  key: 'KWH_WINDOW',
  name: ['Window for the energy meter', 'نافذة عدّاد الطاقة'],
  size: [200, 150],
  stretch: 'scale',
  shapes: [
    rect(0, 0, 200, 150, outline(RECESS), 8),
    rect(10, 10, 180, 130, { f: GLASS }, 4),
    line(22, 48, 48, 22),
    line(22, 64, 64, 22),
    text('kWh', 100, 87, 34, { b: 1 }),
  ],
};

/**
 * The plate has no words of its own: they come from the `NAME` attribute through the slot.
 */
const namePlate: Drawing = {
  key: 'NAMEPLATE',
  name: ['Name plate', 'لافتة الاسم'],
  size: [114, 32],
  stretch: 'scale',
  shapes: [rect(0, 0, 114, 32, outline(FACE), 2)],
  slots: [slot('NAME', 57, 20.3, 12, { b: 1 })],
};

/**
 * The flash is centred on its square badge at (19, 18) and is 19 high, which leaves 2.5 above and
 * below it.
 */
const makerLogo: Drawing = {
  key: 'LOGO_VARO',
  name: ['Maker’s logo', 'شعار المصنّع'],
  size: [110, 36],
  shapes: [
    rect(0, 0, 110, 36, outline(FACE), 3),
    rect(7, 6, 24, 24, outline(), 4),
    flash(19, 18, 19),
    text('VARO', 69, 26, 22, { b: 1 }),
  ],
};

/**
 * Both lines are fixed text, not slots, so no attribute changes them.
 */
const customerLogo: Drawing = {
  key: 'CUSTOMER_LOGO',
  name: ['Customer’s logo', 'شعار العميل'],
  size: [80, 35],
  shapes: [rect(0, 0, 80, 35, outline(FACE), 3), text('CUSTOMER', 40, 15.5, 11), text('LOGO', 40, 28, 11)],
};

/**
 * The grip ends at y 88 and the lock's circle begins at 96; all the parts share the middle line x
 * 12.
 */
const handle: Drawing = {
  key: 'HANDLE',
  name: ['Door handle', 'مقبض الباب'],
  size: [24, 120],
  shapes: [
    rect(0, 0, 24, 120, outline(RECESS), 8),
    rect(6, 8, 12, 80, INK, 5),
    circle(12, 103, 7, { f: FACE }),
    line(12, 99, 12, 107, outline()),
  ],
};

/**
 * The two lines part the hinge into knuckles of 13, 14 and 13.
 */
const hinge: Drawing = {
  key: 'HINGE',
  name: ['Hinge', 'مفصلة'],
  size: [8, 40],
  stretch: 'scale',
  shapes: [rect(0, 0, 8, 40, outline(RECESS), 2), line(0, 13, 8, 13), line(0, 27, 8, 27)],
};

/**
 * The keyhole is centred on (10, 10), like both circles.
 */
const lock: Drawing = {
  key: 'LOCK',
  name: ['Lock', 'قفل'],
  size: [20, 20],
  shapes: [
    circle(10, 10, 10, outline(RECESS)),
    circle(10, 10, 6.5, { f: FACE }),
    rect(8.7, 5.5, 2.6, 9, INK),
  ],
};

/**
 * `METER_AMMETER_1` and `AMMETER` differ only in key, name and side, 70 against 72.
 */
export const doorItems: Drawing[] = [
  digitalMeter,
  analogueSet,
  meter('METER_AMMETER_1', ['Single ammeter', 'مقياس تيار مفرد'], 70, 'A'),
  meter('AMMETER', ['Ammeter, 72 mm', 'مقياس تيار، 72 مم'], 72, 'A'),
  meter('VOLTMETER', ['Voltmeter, 72 mm', 'مقياس جهد، 72 مم'], 72, 'V'),
  meter('AMMETER_96', ['Ammeter, 96 mm', 'مقياس تيار، 96 مم'], 96, 'A'),
  meter('VOLTMETER_96', ['Voltmeter, 96 mm', 'مقياس جهد، 96 مم'], 96, 'V'),
  selector('SELECTOR', ['Meter selector', 'مفتاح اختيار القياس'], PHASES),
  selector(
    'SELECTOR_HOA',
    ['Selector, hand – off – auto', 'مفتاح اختيار: يدوي – إيقاف – آلي'],
    ['H', 'O', 'A'],
  ),
  selector('SELECTOR_3POS', ['Selector, three positions', 'مفتاح اختيار بثلاثة أوضاع'], ['1', '0', '2']),
  phaseLamps,
  lamp('R', 'red', 'أحمر'),
  lamp('Y', 'yellow', 'أصفر'),
  lamp('B', 'blue', 'أزرق'),
  lamp('G', 'green', 'أخضر'),
  lamp('A', 'amber', 'كهرماني'),
  button('PUSHBUTTON', ['Push button', 'زر ضاغط'], INK),
  button('PB_GREEN', ['Start button, green', 'زر تشغيل أخضر'], BUTTON.green, 'I'),
  button('PB_RED', ['Stop button, red', 'زر إيقاف أحمر'], BUTTON.red, 'O'),
  emergencyStop,
  kwhWindow,
  dangerPlate,
  namePlate,
  makerLogo,
  customerLogo,
  handle,
  hinge,
  lock,
];
