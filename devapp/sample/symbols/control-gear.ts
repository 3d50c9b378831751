/** The devices beside the breakers: contactors, relays, fuses, surge arresters, terminals and the like. */
import {
  barriers,
  clamp,
  dial,
  louvres,
  MODULAR_H,
  MODULE,
  modularHousing,
  poleCentres,
  polePorts,
  screw,
  throughPorts,
} from './fittings.ts';
import {
  BUTTON,
  COPPER,
  circle,
  type Drawing,
  FACE,
  HEALTHY,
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

/** The three-pole housing, 45 wide, of contactors and motor breakers; its face leaves 20 above and below. */
function motorHousing(h: number): Shape[] {
  // The order of drawing matters: the barriers at x 15 and 30 run the whole height, and the face
  // laid over them leaves them to be seen only in the strips above and below. The screws, 4.6 in
  // radius and 10 from each edge, take up 5.4 to 14.6 and so stay clear of the face.
  return [
    rect(0, 0, 45, h, outline(HOUSING), 1.5),
    ...barriers(3, 45, h),
    ...poleCentres(3, 45).flatMap((x) => [...screw(x, 10, 4.6), ...screw(x, h - 10, 4.6)]),
    rect(0, 20, 45, h - 40, outline(FACE)),
  ];
}

/**
 * The height 80 stands in the size, the housing and the ports, and all three must agree. The ports
 * fall at x 7.5, 22.5 and 37.5, straight over and under the housing's screws.
 */
const contactor: Drawing = {
  key: 'CONTACTOR',
  name: ['Contactor', 'كونتاكتور'],
  size: [45, 80],
  shapes: [
    ...motorHousing(80),
    rect(12, 38, 21, 11, { f: RECESS }, 1),
    rect(18, 40.5, 9, 6, INK),
    ...screw(6, 43.5, 2.8),
    ...screw(39, 43.5, 2.8),
  ],
  ports: polePorts(poleCentres(3, 45), 80),
  slots: [tag(22.5, 31, 11), rating(45, 55.5, 7.5)],
};

/**
 * The handle is centred on the well at (28, 48), upright, and a little shorter than the well is
 * wide. Both lines of text must keep within the face, which runs from y 20 to 70 at this height.
 */
const motorBreaker: Drawing = {
  key: 'MPCB',
  name: ['Motor protection breaker', 'قاطع حماية محرك'],
  size: [45, 90],
  shapes: [
    ...motorHousing(90),
    circle(28, 48, 11, { f: RECESS }),
    rect(25, 37.5, 6, 21, INK, 2),
    ...dial(8.5, 51, 4.5),
  ],
  ports: polePorts(poleCentres(3, 45), 90),
  slots: [tag(22.5, 30.5, 11), rating(45, 66, 7.5)],
};

/**
 * The poles are written out because an equal share of 44 would put them 14.67 apart. At 7, 22 and
 * 37 they keep the contactor's pitch of 15, so the two line up when their middles do. Pins, screws
 * and ports repeat these numbers and must move together; the upper ports lie at the tips of the
 * pins, above the housing.
 */
const overload: Drawing = {
  key: 'OVERLOAD',
  name: ['Overload relay', 'مرحّل حمل زائد'],
  size: [44, 45],
  shapes: [
    ...[7, 22, 37].map((x) => rect(x - 1.5, 0, 3, 5, { f: COPPER })),
    rect(0, 5, 44, 40, outline(HOUSING)),
    rect(0, 5, 44, 26, outline(FACE)),
    ...dial(9, 23, 5.5),
    rect(21, 19, 8, 8, RESET, 1),
    circle(36.5, 23, 4, BUTTON.red),
    ...[7, 22, 37].flatMap((x) => screw(x, 38, 4.2)),
  ],
  ports: polePorts([7, 22, 37], 45),
  slots: [tag(22, 15, 9)],
};

/**
 * The line comes last so that it runs through the pale cartridge, y 48 to 60, and sticks out 3 at
 * both ends.
 */
const fuseHolder: Drawing = {
  key: 'FUSE_HOLDER',
  name: ['Fuse holder', 'حامل مصهر'],
  size: [MODULE, MODULAR_H],
  shapes: [
    ...modularHousing(1, 'clamp'),
    rect(2.5, 39, 13, 26, { f: RECESS }, 1),
    rect(2.5, 39, 13, 4, INK, 1),
    rect(6.5, 48, 5, 12, { f: FACE }),
    line(9, 45, 9, 63),
  ],
  ports: polePorts([MODULE / 2], MODULAR_H),
  slots: [tag(MODULE / 2, 31, 6)],
};

/** A flash of lightning `h` high, around its middle. */
export function flash(cx: number, cy: number, h: number): Shape {
  // Pairs of x and y around the middle, as shares of the height. The y values go from -0.5 to 0.5,
  // so the flash is exactly `h` high, and 0.44 of that wide.
  const unit = [0.1, -0.5, -0.22, 0.08, -0.02, 0.08, -0.1, 0.5, 0.22, -0.12, 0.02, -0.12];
  // Even places are x and odd ones y, so a value must never be added or dropped alone. With cx 9,
  // cy 55.5 and h 15, the first pair becomes 10.5, 48.
  return polygon(
    unit.map((v, i) => (i % 2 ? cy : cx) + v * h),
    INK,
  );
}

/** A plug-in cartridge for each module, with the window that is green while it works. */
function surgeArrester(key: string, name: Drawing['name'], modules: number): Drawing {
  // Each module is a pole with its own pair of ports: four modules are 72 wide, with centres at 9,
  // 27, 45 and 63.
  const w = modules * MODULE;
  const xs = poleCentres(modules, w);
  // Within a cartridge, y 39 to 65, the window ends at 45.5 and the flash starts at 48, so they do
  // not touch. Neighbouring cartridges stay 4 apart.
  return {
    key,
    name,
    size: [w, MODULAR_H],
    shapes: [
      ...modularHousing(modules, 'clamp'),
      ...xs.flatMap((x) => [
        rect(x - 7, 39, 14, 26, { f: RECESS }, 1),
        rect(x - 4.5, 41, 9, 4.5, HEALTHY),
        flash(x, 55.5, 15),
      ]),
    ],
    ports: polePorts(xs, MODULAR_H),
    slots: [tag(w / 2, 31, modules === 1 ? 6 : 10)],
  };
}

/** A relay two modules wide; `face` draws what lies under its tag. */
function relay(key: string, name: Drawing['name'], face: Shape[]): Drawing {
  // The face is drawn in the device's own coordinates, 36 wide. It has to fit between the tag at
  // 32.5 and the lower edge of the white face at 67.5, since nothing here moves or clips it.
  const w = 2 * MODULE;
  return {
    key,
    name,
    size: [w, MODULAR_H],
    shapes: [...modularHousing(2, 'clamp'), ...face],
    ports: polePorts(poleCentres(2, w), MODULAR_H),
    slots: [tag(w / 2, 32.5, 9)],
  };
}

/**
 * The coil's box is drawn after its line and covers the middle of it, which leaves a lead of 5.5
 * above and below.
 */
const controlRelay = relay(
  'DIN_RELAY',
  ['Relay or timer', 'مرحّل أو مؤقّت'],
  [
    rect(4, 41, 28, 23, { f: RECESS }, 1),
    // The sign of a coil.
    line(13, 43, 13, 62),
    rect(7, 48.5, 12, 8, { f: FACE }),
    rect(23, 44, 6, 5, LENS.G),
    rect(23, 53, 6, 8, INK),
  ],
);

/**
 * The three lamps start at 5, 14.5 and 24 and end at 31, so the margin is 5 on both sides.
 */
const phaseFailureRelay = relay(
  'PHASE_FAIL_RELAY',
  ['Phase failure relay', 'مرحّل فقدان الطور'],
  [
    ...[LENS.R, LENS.Y, LENS.B].map((lens, i) => rect(5 + 9.5 * i, 41, 7, 5, lens)),
    ...dial(10, 57, 5.5),
    text('3~', 26, 60, 9, { b: 1 }),
  ],
);

/**
 * Both ports lie on the lower edge, under the two screws; `throughPorts` would put one of them at
 * the top.
 */
const thermostat: Drawing = {
  key: 'THERMOSTAT',
  name: ['Thermostat', 'منظّم حرارة'],
  size: [60, 60],
  shapes: [
    rect(0, 0, 60, 60, outline(HOUSING), 3),
    rect(4, 4, 52, 42, { f: FACE }, 2),
    circle(23, 31, 12, { f: RECESS }),
    rect(20.5, 20, 5, 22, INK, 2),
    text('°C', 46, 35, 10),
    ...screw(20, 53, 4),
    ...screw(40, 53, 4),
  ],
  ports: [
    { id: 'in', x: 20, y: 60 },
    { id: 'out', x: 40, y: 60 },
  ],
  slots: [tag(30, 15, 10)],
};

/**
 * The zigzag steps 6 to the right from x 9 to 51, low on even points and high on odd ones. The
 * louvres and screws below it mirror each other about x 30, and the ports follow the screws.
 */
const heater: Drawing = {
  key: 'HEATER',
  name: ['Anti-condensation heater', 'سخّان مانع للتكاثف'],
  size: [60, 60],
  shapes: [
    rect(0, 0, 60, 60, outline(HOUSING), 2),
    rect(4, 17, 52, 29, { f: FACE }),
    polyline(
      times(8, (i) => [9 + 6 * i, i % 2 ? 22 : 41]),
      { lw: 'thick' },
    ),
    ...louvres(4, 50, 9, 3, 3),
    ...louvres(47, 50, 9, 3, 3),
    ...screw(23, 53, 4),
    ...screw(37, 53, 4),
  ],
  ports: [
    { id: 'in', x: 23, y: 60 },
    { id: 'out', x: 37, y: 60 },
  ],
  slots: [tag(30, 13, 10)],
};

/**
 * The body starts at y 12, with a narrower neck above it that holds the screws. The ports are on
 * the top edge of the neck and are named `s1` and `s2`, not by line and load side.
 */
const currentTransformer: Drawing = {
  key: 'CT',
  name: ['Current transformer', 'محوّل تيار'],
  size: [40, 40],
  shapes: [
    polygon([0, 40, 0, 12, 6, 12, 6, 0, 34, 0, 34, 12, 40, 12, 40, 40], outline(HOUSING)),
    ...screw(13, 6, 3.4),
    ...screw(27, 6, 3.4),
    rect(8, 15, 24, 12, { f: FACE }, 2),
    rect(11, 18.5, 18, 5, { f: COPPER }),
  ],
  ports: [
    { id: 's1', x: 13, y: 0 },
    { id: 's2', x: 27, y: 0 },
  ],
  slots: [tag(20, 36.5, 8)],
};

/**
 * Only 6.2 wide, so its number is turned to read along the device, centred on the white face at y
 * 24.
 */
const terminal: Drawing = {
  key: 'TERMINAL_4MM',
  name: ['Terminal, 4 mm²', 'طرف توصيل، 4 مم²'],
  size: [6.2, 48],
  shapes: [
    rect(0, 0, 6.2, 48, { f: HOUSING }),
    circle(3.1, 9, 2.1, { f: COPPER }),
    circle(3.1, 39, 2.1, { f: COPPER }),
    rect(0, 17, 6.2, 14, { f: FACE }),
  ],
  ports: throughPorts(3.1, 48),
  slots: [slot('NO', 4.8, 24, 4.8, { rot: -90 })],
};

/**
 * The size, the clamps at y 11 and 154 and the ports are those of the three-pole moulded-case
 * breaker, 3 × 35 wide. Change them there and here together, or a breaker put in this place would
 * no longer meet the same points.
 */
const space: Drawing = {
  key: 'SPACE',
  name: ['Space for a later breaker', 'مكان لقاطع مستقبلي'],
  size: [105, 165],
  shapes: [
    rect(0, 0, 105, 165, { ...outline(FACE), dash: 1 }),
    ...poleCentres(3, 105).flatMap((x) => [clamp(x, 11, 12), clamp(x, 154, 12)]),
  ],
  ports: polePorts(poleCentres(3, 105), 165),
  slots: [tag(52.5, 86, 17)],
};

/**
 * The three texts stand under each other at y 29, 40 and 48, each smaller than the one before.
 */
const genericBox: Drawing = {
  key: 'GENERIC_BOX',
  name: ['Other device', 'جهاز آخر'],
  size: [60, 60],
  shapes: [rect(0, 0, 60, 60, outline(HOUSING), 1), rect(3, 3, 54, 54, { f: FACE })],
  ports: throughPorts(30, 60),
  // The name may be a priced line's whole text.
  slots: [tag(30, 29, 11), rating(60, 40, 6), slot('NAME', 30, 48, 2.6)],
};

/**
 * The surge arresters get their whole key here, whereas the breakers' keys are built from the
 * number of poles.
 */
export const controlGear: Drawing[] = [
  motorBreaker,
  contactor,
  overload,
  fuseHolder,
  surgeArrester('SPD', ['Surge arrester', 'مانع اندفاع الجهد'], 1),
  surgeArrester('SPD_COMBO', ['Surge arrester, 4 poles', 'مانع اندفاع الجهد، 4 أقطاب'], 4),
  controlRelay,
  phaseFailureRelay,
  thermostat,
  heater,
  currentTransformer,
  terminal,
  space,
  genericBox,
];
