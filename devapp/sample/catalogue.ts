/*
 * Makes catalogue records from a few ratings. Each maker function hands product a size in
 * millimetres and two strings of terminal names; product places the terminals through pins and
 * spread, then lays the function's own values over its defaults. The terminal names matter beyond
 * the drawing, since a wire's ends are written as tag:terminal. Nothing is cached, so each call
 * builds a new record with its own list of pins.
 */
import type { PartType, Pin } from './description.ts';

/** Invented makers and their products, with the sizes such products really have. */

const spread = (names: string, w: number, y: number): Pin[] => {
  // Splitting an empty string gives one empty name; the filter drops it, so a product without
  // terminals on an edge gets no pins there.
  const list = names.split(' ').filter(Boolean);
  // Each name gets an equal share of the width and stands in its middle: three names on 45 mm lie
  // at 7.5, 22.5 and 37.5.
  return list.map((name, i) => ({ name, x: ((i + 0.5) * w) / list.length, y }));
};

/** Terminals in a row along the top edge and a row along the bottom edge. */
const pins = (w: number, h: number, top: string, bottom: string): Pin[] => [
  ...spread(top, w, h - 6),
  ...spread(bottom, w, 6),
];

/**
 * The values in more come last and win over the defaults, 1 pole and 0 A. The pins are worked out
 * from size before that, so a width or height given in more would not move them.
 */
const product = (
  look: PartType['look'],
  maker: string,
  partNumber: string,
  desc: string,
  size: readonly [w: number, h: number, d: number],
  top: string,
  bottom: string,
  more: Partial<PartType> = {},
): PartType => {
  const [w, h, d] = size;
  return {
    look,
    maker,
    partNumber,
    desc,
    poles: 1,
    amps: 0,
    w,
    h,
    d,
    pins: pins(w, h, top, bottom),
    ...more,
  };
};

const HALVORN = 'Halvorn Switchgear';
const TESSMAR = 'Tessmar Controls';
const PELMONT = 'Pelmont Instruments';
const QUILLON = 'Quillon Connect';

export const airBreaker = (amps: number): PartType =>
  product(
    'acb',
    HALVORN,
    `HA4-${amps}N`,
    `Air circuit breaker, 4 poles, ${amps} A, 50 kA`,
    [400, 440, 330],
    'L1 L2 L3 N A1 C1 D1 U1 13 23 31 43',
    'T1 T2 T3 TN A2 C2 D2 U2 14 24 32 44',
    { poles: 4, amps },
  );

/**
 * Needs a row for each frame that caseBreaker accepts: the lookup there asserts that one exists,
 * and product would throw when unpacking a missing size.
 */
const MCCB_SIZES: Record<number, readonly [number, number, number]> = {
  100: [90, 130, 80],
  160: [90, 130, 80],
  250: [105, 165, 100],
  400: [140, 255, 110],
  630: [140, 255, 110],
};

/** A moulded case breaker with an auxiliary contact (11, 12, 14) and a trip contact (95, 96, 98). */
export const caseBreaker = (frame: 100 | 160 | 250 | 400 | 630, amps: number): PartType =>
  product(
    'mccb',
    HALVORN,
    `HM3-${frame}-${amps}`,
    `Moulded case circuit breaker, 3 poles, ${amps} A, 50 kA`,
    MCCB_SIZES[frame]!,
    '1 3 5 11 95',
    '2 4 6 12 14 96 98',
    { poles: 3, amps },
  );

/**
 * Each pole is 18 mm wide and has one terminal above and one below. Two poles give a width of 36,
 * with 1 and 3 on top at 9 and 27, and 2 and 4 below them.
 */
export const miniBreaker = (poles: 1 | 2 | 3, curve: string, amps: number): PartType =>
  product(
    'mcb',
    HALVORN,
    `HD${poles}-${curve}${amps}`,
    `Miniature circuit breaker, ${poles} pole${poles > 1 ? 's' : ''}, ${curve}${amps}, 10 kA`,
    [18 * poles, 90, 70],
    '1 3 5'.split(' ').slice(0, poles).join(' '),
    '2 4 6'.split(' ').slice(0, poles).join(' '),
    { poles, amps },
  );

/**
 * The range is only printed in the description; the part number and the rated current come from
 * amps.
 */
export const motorBreaker = (range: string, amps: number): PartType =>
  product(
    'motorbreaker',
    HALVORN,
    `HP3-${amps}`,
    `Motor circuit breaker, ${range} A`,
    [45, 98, 85],
    '1 3 5 13 21',
    '2 4 6 14 22',
    {
      poles: 3,
      amps,
    },
  );

/**
 * Up to 20 A the body is 45 mm wide, above that 55. The power in kW is text for the description
 * and is not checked against amps.
 */
export const contactor = (amps: number, kw: string): PartType =>
  product(
    'contactor',
    TESSMAR,
    `TK${amps}-22-D24`,
    `Contactor, 3 poles, ${amps} A, ${kw} kW, coil 24 V DC`,
    [amps > 20 ? 55 : 45, 85, 95],
    '1 3 5 A1 13 21 33 43',
    '2 4 6 A2 14 22 34 44',
    { poles: 3, amps },
  );

/**
 * The rows are spaced separately, 5 names above and 9 below, so a contact's terminals are not in
 * line: 11 lies at 8.1, 12 at 4.5 and 14 at 7.5.
 */
export const relay = (): PartType =>
  product(
    'relay',
    TESSMAR,
    'TR4-D24',
    'Plug-in relay, 4 changeover contacts, 24 V DC',
    [27, 82, 76],
    'A1 11 21 31 41',
    'A2 12 14 22 24 32 34 42 44',
    { amps: 6 },
  );

export const phaseRelay = (): PartType =>
  product(
    'relay',
    TESSMAR,
    'TP3-400',
    'Phase monitoring relay, 3 × 400 V',
    [22.5, 90, 104],
    'L1 L2 L3',
    '11 12 14',
    { amps: 5 },
  );

export const earthFaultRelay = (): PartType =>
  product(
    'module',
    PELMONT,
    'PE-RCM30',
    'Earth fault relay, 0.03 to 30 A, with display',
    [72, 90, 65],
    'A1 A2 k l',
    '11 12 14 21 24',
    { amps: 5 },
  );

/**
 * The bore changes only the part number and the description; the outer size is the same for each
 * bore.
 */
export const ringSensor = (bore: number): PartType =>
  product(
    'ring',
    PELMONT,
    `PE-CT${bore}`,
    `Summation current transformer, bore ${bore} mm`,
    [420, 150, 46],
    'k',
    'l',
  );

export const ioModule = (kind: 'head' | 'in' | 'out'): PartType => {
  // The cast is needed because the rows would otherwise be typed as string arrays of unknown
  // length, whose items could not be relied on as four strings.
  const [pn, desc, top, bottom] = {
    head: ['TX-HEAD', 'Remote I/O head, Ethernet', 'L+ M', 'P1 P2'],
    in: ['TX-DI8', 'Digital input module, 8 × 24 V DC', 'I0 I1 I2 I3 I4 I5 I6 I7', 'M1 M2'],
    out: ['TX-DO8', 'Digital output module, 8 × 24 V DC, 0.5 A', 'L+ M', 'Q0 Q1 Q2 Q3 Q4 Q5 Q6 Q7'],
  }[kind] as [string, string, string, string];
  return product('module', TESSMAR, pn, desc, [kind === 'head' ? 54 : 25, 100, 72], top, bottom);
};

/**
 * Up to 5 A the unit is 40 mm wide, above that 62.
 */
export const powerSupply = (amps: number): PartType =>
  product(
    'psu',
    PELMONT,
    `PS24-${amps}`,
    `Power supply 230 V AC / 24 V DC, ${amps} A`,
    [amps > 5 ? 62 : 40, 124, 117],
    'L N PE',
    '+ -',
    { amps },
  );

/**
 * Works like miniBreaker, but the name lists end at four poles: a higher number would widen the
 * body without adding terminals.
 */
export const fuseSwitch = (poles: number, amps: number): PartType =>
  product(
    'fuse',
    HALVORN,
    `HF${poles}-${amps}`,
    `Fuse switch, ${poles} poles, ${amps} A`,
    [18 * poles, 95, 66],
    '1 3 5 7'.split(' ').slice(0, poles).join(' '),
    '2 4 6 8'.split(' ').slice(0, poles).join(' '),
    { poles, amps },
  );

export const surgeArrester = (): PartType =>
  product(
    'spd',
    QUILLON,
    'QS-T12-4P',
    'Surge arrester, type 1 + 2, 4 poles, 25 kA',
    [72, 98, 68],
    'L1 L2 L3 N 11',
    'PE 12 14',
    { poles: 4 },
  );

/**
 * The rated current is that of the primary side. Only the secondary terminals are pins, both on
 * the top edge, at 21.5 and 64.5.
 */
export const currentTransformer = (primary: number): PartType =>
  product(
    'ct',
    PELMONT,
    `PC-${primary}/5`,
    `Current transformer ${primary}/5 A, class 0.5, 10 VA`,
    [86, 110, 50],
    'S1 S2',
    '',
    { amps: primary },
  );

/** A row of terminals on a rail, with a marker carrier and an end clamp at each end. */
/** `names`: what the terminals are called, or how many are numbered from 1. */
export const terminalStrip = (names: string | number, size: 2.5 | 4 | 10 = 2.5): PartType => {
  const pitch = { 2.5: 5.2, 4: 6.2, 10: 10.2 }[size];
  // A number n gives the names 1 to n. A string must have single spaces between names, as empty
  // names are not dropped here.
  const list =
    typeof names === 'string' ? names.split(' ') : Array.from({ length: names }, (_, i) => `${i + 1}`);
  // The empty rows given to product are replaced by one row at half height. Of the extra 16 mm, 8
  // lie at each end: three terminals of 2.5 mm² make a strip of 31.6 with pins at 10.6, 15.8 and
  // 21.
  return {
    ...product(
      'terminals',
      QUILLON,
      `QT-${size}`,
      `Feed-through terminal ${size} mm²`,
      [list.length * pitch + 16, 55, 47],
      '',
      '',
    ),
    pins: list.map((name, i) => ({ name, x: 8 + (i + 0.5) * pitch, y: 27 })),
  };
};

export const busbarHolder = (poles: number): PartType =>
  product('holder', QUILLON, `QB-HOLDER-${poles}P`, `Busbar holder, ${poles} poles`, [24, 265, 180], '', '', {
    poles,
  });

export const socket = (): PartType =>
  product('socket', QUILLON, 'QX-230', 'Socket 230 V, 16 A, for DIN rail', [45, 90, 64], 'L N PE', '', {
    amps: 16,
  });

export const heater = (watts: number): PartType =>
  product(
    'heater',
    QUILLON,
    `QH-${watts}`,
    `Enclosure heater ${watts} W, 230 V`,
    [60, 140, 45],
    'L N PE',
    '',
  );

/**
 * The heating type has a contact that opens as it gets warm, the cooling type one that closes; the
 * terminals are named alike.
 */
export const thermostat = (use: 'heating' | 'cooling'): PartType =>
  product(
    'thermostat',
    QUILLON,
    use === 'heating' ? 'QC-NC' : 'QC-NO',
    `Thermostat 0 to 60 °C, for ${use}`,
    [33, 60, 43],
    '1',
    '2',
    { amps: 10 },
  );

export const enclosureLight = (): PartType =>
  product('light', QUILLON, 'QL-LED8', 'Enclosure light, LED, 8 W, with switch', [345, 34, 40], 'L N', 'PE');

/**
 * The 22.5 mm hole shared by the lamps, buttons and selectors. As const keeps the shape as the
 * literal 'circle', which the type of hole asks for.
 */
const ROUND = { shape: 'circle', w: 22.5, h: 22.5 } as const;

/**
 * The part number takes the colour's first letter and the first two characters of the voltage:
 * green at 24 V gives TL22-G24.
 */
export const lamp = (colour: PartType['colour'], volts = '24 V'): PartType =>
  product(
    'lamp',
    TESSMAR,
    `TL22-${colour?.[0]?.toUpperCase()}${volts.slice(0, 2)}`,
    `Pilot lamp ${colour}, ${volts}`,
    [29, 29, 48],
    'X1',
    'X2',
    { front: 12, hole: ROUND, colour },
  );

/**
 * The contact decides the terminal names, 13 and 14 for NO or 21 and 22 for NC, so wires to the
 * button must name the matching pair.
 */
export const pushButton = (colour: PartType['colour'], contact: 'NO' | 'NC'): PartType =>
  product(
    'button',
    TESSMAR,
    `TB22-${colour?.[0]?.toUpperCase()}-${contact}`,
    `Push button ${colour}, 1 ${contact}`,
    [29, 29, 52],
    contact === 'NO' ? '13' : '21',
    contact === 'NO' ? '14' : '22',
    { front: 14, hole: ROUND, colour, amps: 6 },
  );

export const emergencyStop = (): PartType =>
  product(
    'estop',
    TESSMAR,
    'TE22-2NC',
    'Emergency stop, turn to release, 2 NC',
    [40, 40, 52],
    '11 21',
    '12 22',
    { front: 32, hole: ROUND, colour: 'red', amps: 6 },
  );

export const selector = (positions: string): PartType =>
  product('selector', TESSMAR, 'TS22-3', `Selector switch, ${positions}`, [29, 29, 52], '13 23', '14 24', {
    front: 22,
    hole: ROUND,
    colour: 'black',
    amps: 6,
  });

export const rotaryHandle = (): PartType =>
  product('handle', HALVORN, 'HR-65', 'Rotary handle on the door, lockable', [65, 65, 12], '', '', {
    front: 46,
    hole: { shape: 'circle', w: 40, h: 40 },
    colour: 'black',
  });

/**
 * The face is 96 mm and the hole 92, which leaves a rim of 2 mm on each side to cover the cut
 * edge.
 */
export const meter = (): PartType =>
  product(
    'meter',
    PELMONT,
    'PM-96',
    'Multifunction meter 96 × 96, class 0.5, Modbus',
    [96, 96, 58],
    'U1 U2 U3 UN L N',
    'S1.1 S2.1 S1.2 S2.2 S1.3 S2.3',
    { front: 9, hole: { shape: 'square', w: 92, h: 92 } },
  );

export const filterFan = (): PartType =>
  product('fan', QUILLON, 'QV-105', 'Filter fan 105 m³/h, 230 V, IP54', [204, 204, 60], 'L N', 'PE', {
    front: 16,
    hole: { shape: 'square', w: 177, h: 177 },
  });

/**
 * Has the face and hole of filterFan, so both fit the same cut-out, but no terminals.
 */
export const exhaustFilter = (): PartType =>
  product('fan', QUILLON, 'QV-F204', 'Exhaust filter 204 × 204, IP54', [204, 204, 22], '', '', {
    front: 10,
    hole: { shape: 'square', w: 177, h: 177 },
  });
