// Builders of priced lines, worded as the pricing system words them, and of the record of a panel made of them.

import type { PanelFacts, PanelRecord, PricedLine } from '../../../viewer/pdraw/base/record.ts';
import { KWH_DEF } from '../../../viewer/pdraw/model/metering-patterns.ts';

export type Breaker = 'ACB' | 'MCCB' | 'MCB' | 'RCBO' | 'RCCB' | 'ISOLATOR';

const FAMILIES: Record<Breaker, { description: string; ka: number; firstDefinition: number }> = {
  ACB: { description: 'AIR CIRCUIT BREAKER, WITHDRAWABLE', ka: 50, firstDefinition: 100_000 },
  MCCB: { description: 'MOULDED CASE CIRCUIT BREAKER', ka: 25, firstDefinition: 200_000 },
  MCB: { description: 'MINIATURE CIRCUIT BREAKER C-CURVE', ka: 10, firstDefinition: 300_000 },
  RCBO: {
    description: 'RESIDUAL CURRENT BREAKER WITH OVERCURRENT PROTECTION 30mA',
    ka: 6,
    firstDefinition: 400_000,
  },
  RCCB: { description: 'RESIDUAL CURRENT CIRCUIT BREAKER 30mA', ka: 0, firstDefinition: 500_000 },
  ISOLATOR: { description: 'SWITCH DISCONNECTOR', ka: 0, firstDefinition: 600_000 },
};

/** Equal breakers share a definition: an MCCB of 100 A and 3 poles is 201003. */
export const breakerDefinition = (kind: Breaker, amperes: number, poles: number) =>
  FAMILIES[kind].firstDefinition + amperes * 10 + poles;

/** The item code of a breaker in a material list; `prefix` is its brand's. */
export const itemCode = (prefix: string, kind: Breaker, amperes: number, poles: number) =>
  `${prefix}-${kind}-${amperes}-${poles}P`;

/** The material list of an ABB breaker's line. */
export const materialOf = (kind: Breaker, amperes: number, poles = 3): PricedLine => ({
  mto: {
    rows: [{ code: itemCode('ABB', kind, amperes, poles), desc: `${kind} ${poles}P ${amperes}A`, qty: 1 }],
  },
});

function breakerLine(name: string) {
  return (kind: Breaker, amperes: number, poles = 3, fields: PricedLine = {}): PricedLine => {
    const { description, ka } = FAMILIES[kind];
    return {
      name,
      def_id: breakerDefinition(kind, amperes, poles),
      function: `${kind} ${poles}P ${amperes}A${ka ? ` ${ka}KA` : ''}`,
      description,
      dcurrent: amperes,
      dpoles: poles,
      dscurrentcap: ka,
      ...fields,
    };
  };
}

export const incomer = breakerLine('INCOMER');
export const feeder = breakerLine('FEEDERS');
export const busCoupler = breakerLine('BUS COUPLER');

export const STARTER_KINDS = ['DOL', 'STAR DELTA', 'SOFT', 'VFD', '2 SPEED'] as const;
export type StarterKind = (typeof STARTER_KINDS)[number];

/** A motor starter with its breaker, at about 2 A for each kW. */
export function starter(
  kind: StarterKind,
  kw: number,
  breaker = 'MPCB',
  fields: PricedLine = {},
): PricedLine {
  return {
    name: 'STARTERS',
    def_id: 700_000 + STARTER_KINDS.indexOf(kind) * 10_000 + Math.round(kw * 10),
    function: `${kind} STARTER ${kw}KW WITH ${breaker}`,
    description: 'MOTOR STARTER 400V',
    dcurrent: Math.ceil(kw * 2),
    dpoles: 3,
    dstarterkw: kw,
    ...fields,
  };
}

function enclosureLine(wording: string, firstDefinition: number) {
  return (w: number, h: number, d: number, fields: PricedLine = {}): PricedLine => ({
    name: 'ENCLOSURES',
    enclosure: 1,
    def_id: firstDefinition + Math.round(w / 10) * 1000 + Math.round(h / 10),
    function: `${wording} ${w}X${h}X${d} IP54`,
    width: w,
    height: h,
    depth: d,
    ...fields,
  });
}

export const wallBox = enclosureLine('WALL MOUNTED ENCLOSURE', 1_000_000);
export const cubicle = enclosureLine('FREE STANDING CUBICLE', 2_000_000);
export const dbBox = enclosureLine('SURFACE DB ENCLOSURE', 3_000_000);

const METERING = {
  digital: { def_id: 8001, function: 'DIGITAL MULTIFUNCTION METER WITH 3 X CT' },
  analog: { def_id: 8002, function: 'ANALOG SET: 3 AMMETERS, VOLTMETER WITH SELECTOR, 3 X CT' },
  ammeter: { def_id: 8003, function: '1 PHASE ANALOG CURRENT METER WITH CT' },
  lamps: { def_id: 8004, function: 'PHASE INDICATION LAMPS R/Y/B' },
};

export const METERING_KINDS = Object.keys(METERING) as (keyof typeof METERING)[];

export function metering(kind: keyof typeof METERING, fields: PricedLine = {}): PricedLine {
  return { name: 'METERING', ...METERING[kind], ...fields };
}

/** Any other item: a push button, a heater, a surge arrester. With `parent` it is an accessory. */
export function item(text: string, fields: PricedLine = {}): PricedLine {
  const def_id =
    9000 + ([...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) & 0xffff, 0) % 1000);
  return { name: 'MISCELLANEOUS', def_id, function: text, ...fields };
}

/** The window for the utility's meter. */
export const kwhProvision = (fields: PricedLine = {}) =>
  item('KWHR METER PROVISION', { def_id: KWH_DEF, ...fields });

/** The record of a panel. Lines without an id are numbered from 1, in their order. */
export function panelRecord(
  panel: PanelFacts | string,
  lines: PricedLine[],
  fields: Omit<PanelRecord, 'panel' | 'lines'> = {},
): PanelRecord {
  return {
    ok: true,
    panel: {
      form: 'Form 2',
      cable_entry: 'Bottom',
      ...(typeof panel === 'string' ? { type: panel } : panel),
    },
    lines: lines.map((line, i) => ({ line_id: i + 1, qty: 1, section: 1, parent: 0, ...line })),
    ...fields,
  };
}

/** The sections of a Form 4 line-up, which the drawing knows by their definitions. */
const FORM4_SECTIONS = {
  compartments: { def_id: 115, function: 'COMPARTMENT SECTION', width: 600 },
  cables: { def_id: 1150, function: 'CABLE COMPARTMENT', width: 600 },
  narrowCables: { def_id: 116, function: 'CABLE COMPARTMENT', width: 400 },
  acb: { def_id: 1149, function: 'ACB SECTION', width: 800 },
  whole: { def_id: 1295, function: 'FULL HEIGHT SECTION', width: 600 },
};

export const FORM4_SECTION_KINDS = Object.keys(FORM4_SECTIONS) as (keyof typeof FORM4_SECTIONS)[];

export function form4Section(kind: keyof typeof FORM4_SECTIONS, fields: PricedLine = {}): PricedLine {
  const section = FORM4_SECTIONS[kind];
  return cubicle(section.width, 2000, 600, {
    ...section,
    function: `FREE STANDING ${section.function} ${section.width}X2000X600 IP54`,
    ...fields,
  });
}

/** A line of several units, each with the load and the cable that it feeds. */
export function feeding(cable: string, ...loads: string[]): PricedLine {
  return { qty: loads.length, loads: loads.map((load_name) => ({ load_name, cable_name: cable })) };
}
