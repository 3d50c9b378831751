// Believable panels by chance, for checks that must hold for every layout. The same seed gives the same panel.
import type { PanelRecord, PricedLine } from '../../../viewer/pdraw/base/record.ts';
import {
  type Breaker,
  busCoupler,
  cubicle,
  dbBox,
  FORM4_SECTION_KINDS,
  feeder,
  form4Section,
  incomer,
  item,
  kwhProvision,
  METERING_KINDS,
  metering,
  panelRecord,
  STARTER_KINDS,
  starter,
  wallBox,
} from './lines.ts';

/**
 * Every choice draws from this one state, so a panel depends on the number and order of the draws.
 * A draw added in the middle changes everything chosen after it for the same seed.
 */
export class Dice {
  #state: number;

  constructor(seed: number) {
    this.#state = seed;
  }

  /** From 0 up to 1. */
  next(): number {
    // `| 0` keeps the state a 32-bit integer. The step is odd, so the state passes through all
    // 2^32 values before it repeats.
    this.#state = (this.#state + 0x9e3779b9) | 0;
    // `Math.imul` keeps the low 32 bits exactly, where a plain product could lose them to
    // rounding. The mixing works on a copy and does not flow back into the state.
    let mixed = Math.imul(this.#state ^ (this.#state >>> 16), 0x85ebca6b);
    mixed = Math.imul(mixed ^ (mixed >>> 13), 0xc2b2ae35);
    // `>>> 0` makes the number unsigned. Without it half of the results would be negative.
    return ((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32;
  }

  chance(share: number): boolean {
    return this.next() < share;
  }

  /** Both bounds included. */
  between(low: number, high: number): number {
    // For 1 to 3, a draw of 0.5 gives 1 + floor(1.5) = 2. The `+ 1` is what lets `high` come up.
    return low + Math.floor(this.next() * (high - low + 1));
  }

  pick<Choice>(choices: readonly Choice[]): Choice {
    // An entry that is listed twice is twice as likely, which is how the lists below set their
    // weights. An empty list gives undefined.
    return choices[this.between(0, choices.length - 1)];
  }

  /** Between `low` and `high` of what `make` makes. */
  several<Made>(low: number, high: number, make: () => Made): Made[] {
    // The length is drawn first, then `make` runs once for each element. Equal bounds fix the
    // length but still use up a draw.
    return Array.from({ length: this.between(low, high) }, make);
  }
}

/**
 * Repeats are weights: SMDB stands 4 times among 19 entries, so it comes up in about 4 of 19
 * panels.
 */
const TYPES = 'DB DB SMDB SMDB SMDB SMDB MPANEL MDB MDB MDB MDB MCC MCC MCC MCC ATS APFC PLC FUTURE'.split(
  ' ',
);
const FORMS = ['Form 2', 'Form 2', 'Form 2', 'Form 2', 'Form 2b', 'Form 4', 'Form 4b', ''];

const RATINGS: Record<Breaker, number[]> = {
  ACB: [800, 1250, 1600, 2500, 4000],
  MCCB: [32, 63, 63, 100, 100, 125, 160, 250, 400, 630],
  MCB: [6, 10, 16, 20, 32, 63],
  RCBO: [16, 20, 32],
  RCCB: [40, 63],
  ISOLATOR: [63, 100, 160],
};

const ITEMS = [
  'PUSH BUTTON GREEN',
  'PUSH BUTTON RED',
  'EMERGENCY STOP',
  'SELECTOR SWITCH H-O-A',
  'INDICATION LAMP AMBER',
  'PHASE FAILURE RELAY',
  'THERMOSTAT',
  'SURGE PROTECTION DEVICE 4P',
  'POWER CONTACTOR 3P 40A',
  'CUSTOMER LOGO',
];

const STARTER_ROWS = [
  'MPCB 9-14A',
  'CONTACTOR 3P 18A',
  'OVERLOAD RELAY',
  'PUSH BUTTON GREEN',
  'PILOT LAMP RED',
];

/** The kinds of breakers that a panel's type has, the usual ones more than once. */
function breakerKinds(dice: Dice, type: string): { incoming: Breaker[]; outgoing: Breaker[] } {
  const modular: Breaker[] = ['MCB', 'MCB', 'MCB', 'RCBO', 'RCCB'];
  if (type === 'DB') return { incoming: ['ISOLATOR', 'MCB', 'RCCB', 'MCCB'], outgoing: modular };
  if (type === 'MDB')
    return { incoming: ['ACB', 'MCCB'], outgoing: [...Array(9).fill('MCCB'), 'ACB', 'MCB'] };
  // Drawn only for types that have not returned above, so a DB or an MDB uses one draw fewer here.
  const outgoing = dice.pick<Breaker[]>([['MCCB'], ['MCCB'], modular, ['MCCB', 'MCB', 'ISOLATOR']]);
  return { incoming: ['MCCB', 'MCCB', 'MCCB', 'MCCB', 'ISOLATOR'], outgoing };
}

/** Quantity, designation, loads and the server's size, each on some lines only. */
function details(dice: Dice, sized: boolean): PricedLine {
  // The quantity is drawn before the loads because it is both bounds of their number: a line of 3
  // gets 3 loads.
  const qty = dice.pick([1, 1, 1, 2, 2, 3, 6]);
  // Spreading `false` adds nothing, so a detail that is not drawn has no key at all instead of an
  // undefined value.
  return {
    qty,
    ...(dice.chance(0.15) && { designation: `F ${dice.between(1, 4)}` }),
    ...(dice.chance(0.5) && {
      loads: dice.several(qty, qty, () => ({
        load_name: `Load ${dice.between(1, 99)}`,
        cable_name: dice.pick(['4C x 16 mm2', '2 x 4C x 185 mm2', '3x2.5', '']),
      })),
    }),
    ...(sized && {
      size: { w: dice.pick([76.2, 90, 105, 140]), h: dice.pick([130, 157.5, 205]), d: 70, source: 'dim' },
    }),
  };
}

function breakers(dice: Dice, type: string): PricedLine[] {
  const { incoming, outgoing } = breakerKinds(dice, type);
  // Drawn once for the panel: either all its MCCB lines from `line` carry a size or none do. Other
  // kinds and the starters stay without one.
  const withSizes = dice.chance(0.3);
  // `make` may be the incomer, feeder or bus coupler maker, as they take the same arguments.
  // `fields` is spread last, so a quantity given by the caller replaces the drawn one.
  const line = (make: typeof feeder, kind: Breaker, fields: PricedLine = {}) => {
    const poles = dice.pick(kind === 'MCB' ? [1, 1, 2, 3, 4] : kind === 'RCBO' ? [1, 2, 4] : [3, 3, 3, 4]);
    return make(kind, dice.pick(RATINGS[kind]), poles, {
      ...details(dice, withSizes && kind === 'MCCB'),
      ...fields,
    });
  };
  const incomers = dice.pick([0, 1, 1, 1, 1, 1, 1, 2]);
  // The upper bound for the feeder lines, and for the starter lines too, though those stop at 5.
  const most = dice.pick([2, 4, 4, 10]);
  const motors = () =>
    starter(
      dice.pick([...STARTER_KINDS, 'DOL', 'DOL']),
      dice.pick([1.5, 4, 7.5, 22, 75]),
      dice.pick(['MPCB', 'MCB', 'MCCB']),
      {
        ...details(dice, false),
        ...(dice.chance(0.4) && {
          mto: { rows: STARTER_ROWS.map((desc, i) => ({ code: `C${i}`, desc, qty: 1 })) },
        }),
        ...(dice.chance(0.15) && { function: 'LIGHTING CONTACTOR 25A WITH MCB', description: '' }),
      },
    );
  // The elements are evaluated from top to bottom, so their order is also the order of the draws.
  // An MCC may have no feeders but gets at least one starter, and every other type gets at least
  // one feeder: the list is never empty.
  return [
    ...dice.several(incomers, incomers, () =>
      line(incomer, dice.pick(incoming), { qty: dice.chance(0.05) ? 2 : 1 }),
    ),
    ...(incomers === 2 && dice.chance(0.6) ? [line(busCoupler, dice.pick(incoming), { qty: 1 })] : []),
    ...dice.several(type === 'MCC' ? 0 : 1, most, () => line(feeder, dice.pick(outgoing))),
    ...(type === 'MCC' || dice.chance(0.1) ? dice.several(1, Math.min(5, most), motors) : []),
    ...(type === 'APFC' ? [{ name: 'APFC', def_id: 8100, function: 'CAPACITOR STEP 50KVAR', qty: 4 }] : []),
  ];
}

/** A roomy box, a tight one, or none. */
function enclosures(dice: Dice, type: string, form: string): PricedLine[] {
  // The order of the cases matters: a DB gets its box whatever its form, and a Form 4 panel gets
  // sections whatever its type. The prefix covers "Form 4b" as well.
  if (dice.chance(0.12)) return [];
  if (type === 'DB') return [dbBox(dice.pick([400, 500, 600, 800]), dice.pick([400, 520, 800, 1200]), 150)];
  if (form.startsWith('Form 4'))
    return dice.several(2, 5, () =>
      form4Section(dice.pick([...FORM4_SECTION_KINDS, 'compartments']), { qty: dice.between(1, 3) }),
    );
  // What is left stands in cubicles in 90% of MDBs, 40% of MCCs and 10% of the others. The rest
  // fall through to the wall box.
  if (dice.chance(type === 'MDB' ? 0.9 : type === 'MCC' ? 0.4 : 0.1))
    return dice.several(1, 2, () =>
      cubicle(dice.pick([600, 800, 1000, 1200]), 2000, 600, { qty: dice.pick([1, 1, 2, 3]) }),
    );
  const [w, h] = dice.pick([
    [400, 500],
    [600, 800],
    [800, 1000],
    [800, 1200],
    [1000, 1400],
    [1200, 1600],
  ]);
  return [wallBox(w, h, 300, { qty: dice.chance(0.2) ? 2 : 1 })];
}

export function randomPanel(seed: number): PanelRecord {
  const dice = new Dice(seed);
  // The type is drawn before the form, and both before any line, because the enclosures and
  // breakers depend on them.
  const [type, form] = [dice.pick(TYPES), dice.pick(FORMS)];
  const lines = [
    ...enclosures(dice, type, form),
    ...breakers(dice, type),
    ...dice.several(0, 1, () => metering(dice.pick(METERING_KINDS))),
    ...(dice.chance(0.25) ? [kwhProvision()] : []),
    ...dice.several(0, 3, () => item(dice.pick(ITEMS), { qty: dice.pick([1, 1, 2, 9]) })),
  ];
  // One panel in ten has its lines spread over sections 1 and 2. The shunt trip is added
  // afterwards and so carries no section.
  if (dice.chance(0.1)) for (const line of lines) line.section = dice.between(1, 2);
  // The parent is picked before the push, so the accessory cannot become its own parent.
  // `breakers` gives at least one line, so there is one to pick.
  if (dice.chance(0.3)) lines.push(item('SHUNT TRIP 230V', { parent: dice.pick(lines).def_id }));
  const panel = {
    type,
    form,
    name: `Seed ${seed}`,
    orvel_id: seed,
    cable_entry: dice.pick(['Bottom', 'Top']),
  };
  // The manufacturer is drawn before the variant. Half of the records have no `variant` key.
  return panelRecord({ ...panel, manufacturer: dice.pick(['ABB', 'Schneider', '']) }, lines, {
    ...(dice.chance(0.5) && { variant: { key: '9|0', material: 9 } }),
  });
}
