// The panels of the project's offer: its three built panels, and one more for every other layout, which exist only as
// priced lines.
import type { PanelFacts, PanelRecord, PricedLine } from '../../../viewer/pdraw/base/record.ts';
import { project } from '../project.ts';
import {
  breakerDefinition,
  busCoupler,
  cubicle,
  dbBox,
  feeder,
  feeding,
  form4Section,
  incomer,
  item,
  kwhProvision,
  materialOf,
  metering,
  panelRecord,
  starter,
  wallBox,
} from './lines.ts';
import { linesOfPanel } from './project-lines.ts';

/**
 * Whatever is not taken out by name in `samplePanels` travels on into the facts of the record's
 * panel. A new field here lands there too unless it is taken out alongside `shows`, `lines` and
 * `record`.
 */
interface OfferedPanel extends PanelFacts {
  /**
   * The key for `samplePanel`, so keep it unique: of two equal names only the earlier panel can be
   * found. It also stays among the facts of the record.
   */
  name: string;
  /** What it is there to show. */
  shows: string;
  /**
   * Their order counts, since the line ids come from the position. A `line_id` set here is
   * overwritten.
   */
  lines: PricedLine[];
  /**
   * Fields for the top level of the record, beside its panel and lines, such as the `spec` of
   * MCC-F4-DF.
   */
  record?: Omit<PanelRecord, 'panel' | 'lines'>;
}

/**
 * Derived from the project when the module loads, so a change to a panel there changes its priced
 * lines here.
 */
const builtPanels: OfferedPanel[] = project.panels.map((panel) => ({
  name: panel.name,
  type: panel.twin,
  shows: panel.title,
  lines: linesOfPanel(panel),
}));

/**
 * `feeding` sets the quantity to the number of loads, so these two lines stand for 2 + 3 = 5
 * breakers, the spare included. Several boards spread in the same line objects; change one and all
 * those boards change.
 */
const mccbFeeders = [
  feeder('MCCB', 100, 3, feeding('4C x 35 mm2', 'DB-GF', 'DB-FF')),
  feeder('MCCB', 63, 3, feeding('4C x 16 mm2', 'Lift', 'Fire pump jockey', 'Spare')),
];

const mainFeeders = [
  feeder('MCCB', 400, 3, feeding('2 x 4C x 120 mm2', 'Chiller 1', 'Chiller 2')),
  feeder('MCCB', 250, 3, feeding('4C x 120 mm2', 'SMDB-1', 'SMDB-2', 'SMDB-3')),
  feeder('MCCB', 100, 3, feeding('4C x 35 mm2', 'DB-1', 'DB-2', 'DB-3', 'Spare')),
];

/** One side of a bus coupler. The size of a Form 4 definition is that of its compartment. */
const form4Half = (section: number, acbSections: number) =>
  [
    form4Section('acb', { qty: acbSections }),
    form4Section('compartments'),
    form4Section('narrowCables'),
    incomer('ACB', 2500, 4, { ...feeding('', `Transformer ${section}`), width: 800, height: 1600 }),
    metering('digital', { parent: breakerDefinition('ACB', 2500, 4) }),
    feeder('MCCB', 400, 3, { ...feeding('2 x 4C x 120 mm2', `Chiller ${section}`), height: 400 }),
    feeder('MCCB', 250, 3, {
      ...feeding('4C x 120 mm2', `SMDB-${section}A`, `SMDB-${section}B`),
      height: 200,
    }),
    feeder('MCCB', 100, 3, { ...feeding('4C x 35 mm2', `DB-${section}`, 'Spare'), height: 150 }),
  ].map((line) => ({ ...line, section }));

/**
 * MCC-F4 and MCC-F4-DF both hold this very array and differ only in the `spec` of their records.
 * No line names a section, so `panelRecord` puts them all in section 1, unlike those of
 * `form4Half`. The star delta line gets definition 700000 + 10000 + 550 = 710550 and a current of
 * 110 A.
 */
const form4Mcc = [
  form4Section('compartments', { qty: 3 }),
  form4Section('cables', { qty: 2 }),
  incomer('MCCB', 630, 3, { height: 600 }),
  metering('digital'),
  starter('STAR DELTA', 55, 'MCCB', {
    ...feeding('2 x 3C x 25 mm2', 'Sea water pump 1', 'Sea water pump 2'),
    height: 600,
  }),
  starter('VFD', 30, 'MCCB', { ...feeding('3C x 25 mm2', 'Booster pump 1', 'Booster pump 2'), height: 400 }),
  starter('DOL', 11, 'MPCB', { ...feeding('3C x 6 mm2', 'Fan 1', 'Fan 2', 'Fan 3', 'Fan 4'), height: 200 }),
  feeder('MCCB', 160, 3, { ...feeding('4C x 70 mm2', 'Workshop', 'Spare'), height: 200 }),
];

/**
 * Fields passed to a builder are spread over its defaults, so a line can be reworded and keep its
 * definition: the water heater's MCB has an Arabic `function` but is still 300201. In the same way
 * the lighting contactor of LCP-1 is a DOL starter of 2 kW underneath, definition 700020.
 */
const wallBoards: OfferedPanel[] = [
  {
    name: 'DB-GF',
    type: 'DB',
    shows: 'Final distribution board on DIN rails, with an Arabic line',
    lines: [
      dbBox(600, 800, 150, { description: '72 MODULES IN 3 ROWS' }),
      incomer('ISOLATOR', 100, 4),
      feeder('MCB', 32, 3, feeding('4C x 6 mm2', 'Cooker', 'Air conditioner')),
      feeder('RCBO', 20, 2, feeding('3C x 4 mm2', 'Sockets hall', 'Sockets office', 'Sockets kitchen')),
      feeder('MCB', 20, 1, {
        ...feeding('3C x 4 mm2', 'Water heater'),
        function: 'MCB 1P 20A قاطع سخان المياه',
      }),
      feeder('MCB', 10, 1, { qty: 12 }),
    ],
  },
  {
    name: 'SMDB-1',
    type: 'SMDB',
    shows: 'Sub-main board with MCCBs',
    lines: [wallBox(800, 1200, 300), incomer('MCCB', 250), metering('digital'), ...mccbFeeders],
  },
  {
    name: 'SMDB-2',
    type: 'SMDB',
    shows: 'Sub-main board with several large breakers',
    lines: [
      wallBox(1000, 1400, 400),
      incomer('MCCB', 630),
      metering('analog'),
      feeder('MCCB', 250, 3, feeding('4C x 120 mm2', 'AHU-1', 'AHU-2')),
      ...mccbFeeders,
    ],
  },
  {
    name: 'SMDB-3',
    type: 'SMDB',
    shows: 'Sub-main board with MCBs, and no brand',
    manufacturer: '',
    lines: [
      wallBox(800, 1000, 250),
      incomer('MCCB', 160),
      metering('lamps'),
      feeder('MCCB', 63, 3, feeding('4C x 16 mm2', 'DB-Gate', 'DB-Store')),
      feeder('MCB', 32, 3, feeding('4C x 6 mm2', 'Hoist', 'Compressor')),
      feeder('MCB', 16, 1, { qty: 6 }),
    ],
  },
  {
    name: 'SMDB-4',
    type: 'SMDB',
    shows: 'Two wall boxes with a kWh provision',
    lines: [
      wallBox(800, 1200, 300, { qty: 2 }),
      incomer('MCCB', 250),
      kwhProvision(),
      metering('lamps'),
      item('STEEL BASE FOR WALL MOUNTED PANEL'),
      ...mccbFeeders,
    ],
  },
  {
    name: 'LCP-1',
    type: 'MCC',
    shows: 'Wall-mounted control panel of DIN devices',
    lines: [
      wallBox(800, 1000, 250),
      incomer('MCCB', 100),
      metering('lamps'),
      starter('DOL', 4, 'MPCB', feeding('4C x 2.5 mm2', 'Exhaust fan 1', 'Exhaust fan 2')),
      starter('DOL', 2, 'MCB', {
        ...feeding('3C x 4 mm2', 'Street lights', 'Facade lights'),
        function: 'LIGHTING CONTACTOR 3P 25A WITH MCB',
        description: 'LIGHTING CIRCUIT',
      }),
      feeder('MCB', 16, 1, feeding('3C x 2.5 mm2', 'Sockets', 'Gate', 'Camera')),
      item('PHASE FAILURE RELAY'),
    ],
  },
  {
    name: 'ATS-1',
    type: 'ATS',
    shows: 'Transfer switch, by the generic layout',
    lines: [
      wallBox(800, 1000, 300),
      incomer('MCCB', 250, 4, feeding('4C x 120 mm2', 'Mains', 'Generator')),
      feeder('MCCB', 160, 4, feeding('4C x 70 mm2', 'Essential loads')),
      metering('digital'),
      item('SELECTOR SWITCH HAND-OFF-AUTO'),
      item('INDICATION LAMP GREEN', { qty: 2 }),
      item('CUSTOMER LOGO'),
    ],
  },
];

/**
 * In MDB-F4 each half stamps its section, 1 or 2, on its lines; the coupler between them has none
 * and falls to section 1. The digital meters there name their parent by definition, 100000 + 2500
 * * 10 + 4 = 125004, so the rating and poles in that call must stay equal to the incomer's.
 */
const floorBoards: OfferedPanel[] = [
  {
    name: 'MDB-2',
    type: 'MDB',
    shows: 'Main board of one cubicle',
    lines: [
      cubicle(1000, 2000, 600),
      incomer('MCCB', 630),
      metering('digital'),
      feeder('MCCB', 250, 3, feeding('4C x 120 mm2', 'SMDB-1')),
      ...mccbFeeders,
    ],
  },
  {
    name: 'MDB-3',
    type: 'MDB',
    shows: 'Metered main board',
    lines: [
      cubicle(800, 1600, 600, { qty: 2 }),
      incomer('MCCB', 400, 3, materialOf('MCCB', 400)),
      kwhProvision(),
      metering('digital'),
      feeder('MCCB', 250, 3, feeding('4C x 120 mm2', 'SMDB-3')),
      feeder('MCCB', 200, 3, feeding('4C x 95 mm2', 'Chiller')),
      ...mccbFeeders,
      item('SURGE ARRESTER TYPE 2'),
    ],
  },
  {
    name: 'MDB-4',
    type: 'MDB',
    shows: 'Main board with two ACBs and a bus coupler',
    lines: [
      cubicle(800, 2000, 800, { qty: 5 }),
      incomer('ACB', 2000, 4, {
        ...feeding('', 'Transformer 1', 'Transformer 2'),
        ...materialOf('ACB', 2000, 4),
      }),
      busCoupler('ACB', 2000, 4, materialOf('ACB', 2000, 4)),
      metering('digital'),
      ...mainFeeders,
    ],
  },
  {
    name: 'MCC-3',
    type: 'MCC',
    shows: 'Motor control centre of one cubicle with nine starters',
    lines: [
      cubicle(1200, 2000, 600),
      incomer('MCCB', 400),
      metering('analog'),
      starter('STAR DELTA', 22, 'MCCB', {
        ...feeding('2 x 3C x 10 mm2', 'Chilled water pump 1', 'Chilled water pump 2'),
        size: { w: 200, h: 255, d: 120, source: 'dim', brand_slot: 5 },
      }),
      starter('DOL', 5.5, 'MPCB', {
        ...feeding('4C x 4 mm2', 'Fan 1', 'Fan 2', 'Fan 3', 'Fan 4', 'Fan 5', 'Fan 6'),
        size: { w: 54, h: 216, d: 100, source: 'dim', brand_slot: 5 },
      }),
      starter('SOFT', 15, 'MCCB', {
        ...feeding('4C x 10 mm2', 'Condenser pump'),
        size: { w: 140, h: 260, d: 190, source: 'dim', brand_slot: 5 },
      }),
      feeder('MCCB', 63, 3, feeding('4C x 16 mm2', 'Water treatment', 'Plant room DB')),
      feeder('MCB', 16, 1, feeding('3C x 2.5 mm2', 'Lights', 'Sockets')),
      item('EMERGENCY STOP'),
    ],
  },
  {
    name: 'MDB-F4',
    type: 'MDB',
    form: 'Form 4',
    shows: 'Form 4 line-up with a bus coupler',
    lines: [...form4Half(1, 2), busCoupler('ACB', 2500, 4, { width: 800, height: 1600 }), ...form4Half(2, 1)],
  },
  { name: 'MCC-F4', type: 'MCC', form: 'Form 4', shows: 'Form 4 motor control centre', lines: form4Mcc },
  {
    name: 'MCC-F4-DF',
    type: 'MCC',
    form: 'Form 4',
    shows: 'The same as a dead front',
    lines: form4Mcc,
    record: { spec: { dead_front: 'YES' } },
  },
];

/** A line-up of any number of parts, 25 to a cubicle, to measure with. */
export function largeBoardLines(parts: number): PricedLine[] {
  // Taken in turn, so tenants 1 and 6 both get 160 A. However long the board, its feeders share
  // five definitions.
  const ratings = [160, 100, 63, 40, 32];
  // The incomer counts as the first part, hence one feeder fewer: 500 parts give tenants 1 to 499.
  // The cubicles and the meter are not counted. Each feeder has one load and so a quantity of 1.
  const feeders = Array.from({ length: parts - 1 }, (_, i) =>
    feeder('MCCB', ratings[i % ratings.length], 3, feeding('4C x 16 mm2', `Tenant ${i + 1}`)),
  );
  // Cubicles are one line with a quantity, rounded up: 500 parts need 20, 501 need 21.
  return [
    cubicle(1000, 2000, 600, { qty: Math.ceil(parts / 25) }),
    incomer('MCCB', 1250),
    metering('digital'),
    ...feeders,
  ];
}

/**
 * The position in this list fixes a panel's id and, through it, the ids of its lines. Adding a
 * panel anywhere but at the end shifts those of every panel after it.
 */
const offered: OfferedPanel[] = [
  ...builtPanels,
  ...wallBoards,
  ...floorBoards,
  { name: 'MDB-500', type: 'MDB', shows: 'A board of 500 parts', lines: largeBoardLines(500) },
];

export interface SamplePanel {
  /** Its id in the pricing system. */
  id: number;
  name: string;
  /**
   * Kept out of the record, so only users of this list see it.
   */
  shows: string;
  record: PanelRecord;
}

/** The records are shared: copy one before changing it. */
export const samplePanels: SamplePanel[] = offered.map(({ shows, lines, record, ...facts }, i) => {
  // The first panel offered is 7101, the next 7102.
  const id = 7101 + i;
  // The facts come last so that a panel can replace a default, as SMDB-3 does with its
  // manufacturer. `panelRecord` then spreads this object over its own defaults, which is how "Form
  // 4" takes the place of "Form 2".
  const panel = {
    orvel_id: id,
    manufacturer: 'ABB',
    project_name: project.title,
    project_no: project.number,
    client: project.customer,
    revision: project.revision,
    ...facts,
  };
  // The first line of panel 7101 is 7101001. Ids stay unique across the offer up to 1000 lines a
  // panel; the 1001st would take the id of the next panel's first line. Each line is copied
  // because boards share line objects, which could not hold a different id for each board.
  const numbered = lines.map((line, n) => ({ ...line, line_id: id * 1000 + n + 1 }));
  // `panelRecord` numbers lines from 1 only where they have no id, so the ids given above survive.
  // It also fills in quantity 1, section 1 and parent 0 where a line is silent.
  return { id, name: facts.name, shows, record: panelRecord(panel, numbered, record) };
});

/**
 * The name must match exactly, case included. The result is the shared entry itself, not a copy.
 */
export function samplePanel(name: string): SamplePanel {
  const found = samplePanels.find((panel) => panel.name === name);
  // Throwing here lets callers use the result without checking for undefined, and a mistyped name
  // shows up at once.
  if (!found) throw new Error(`The offer has no panel ${name}`);
  return found;
}
