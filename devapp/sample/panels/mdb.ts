/*
 * Builds the description of one distribution board as plain data, computed once when the module
 * loads. The feeder table is the source for the breakers' places, and from those follow the copper
 * that reaches them and the handles on the door in front. Heights of bars and breaker rows are in
 * panel coordinates, while devices, rails and ducts are placed relative to their plate or door, so
 * the plate's origin is added or subtracted between the two. The constants build on each other
 * from top to bottom, and the exported panel gathers them with the wiring sheets.
 */
import * as cat from '../catalogue.ts';
import type { Bar, Device, Panel, Point } from '../description.ts';
import { at, bar, duct, enclosure, onRail, plate, rail } from '../enclosure.ts';
import { mdbSheets } from './mdb-wiring.ts';

/** The main distribution board: incoming breaker, outgoing feeders and control, one cabinet each. */

const shell = enclosure({
  h: 2000,
  d: 600,
  plinth: 100,
  canopy: 0,
  sections: [
    { w: 800, title: 'Incoming', hinge: 'left' },
    { w: 800, title: 'Feeders', hinge: 'left' },
    { w: 800, title: 'Control', hinge: 'right' },
  ],
});
/**
 * Index 0 belongs to 'plate1', so the feeders on 'plate2' take their origin from `plates[1]`.
 */
const plates = shell.sections.map((section, i) => plate(i + 1, section, 160, 1900));

/**
 * N has to stay last: the feeder copper takes the first three entries as the phases, and positions
 * are computed from the index.
 */
const PHASES = ['L1', 'L2', 'L3', 'N'] as const;
/** Height of the main bars, which lie flat one above the other. */
const MAIN_Y = { L1: 2030, L2: 1965, L3: 1900, N: 1835 };

/**
 * The order sets the place: three to a row from the left, rows from the top. A tenth entry would
 * need a fourth height in `FEEDER_ROWS`, or its position becomes NaN.
 */
const FEEDERS = [
  ['-Q2', 'Pump drive P1', cat.caseBreaker(400, 400), '200 kW', '2 × 3 × 120 mm²'],
  ['-Q3', 'Pump drive P2', cat.caseBreaker(400, 400), '200 kW', '2 × 3 × 120 mm²'],
  ['-Q4', 'Capacitor bank', cat.caseBreaker(400, 320), '150 kvar', '3 × 150 mm²'],
  ['-Q5', 'Control building', cat.caseBreaker(250, 200), '95 kW', '4 × 95 mm²'],
  ['-Q6', 'Ventilation', cat.caseBreaker(250, 160), '75 kW', '4 × 70 mm²'],
  ['-Q7', 'Gantry crane', cat.caseBreaker(250, 125), '45 kW', '4 × 50 mm²'],
  ['-Q8', 'MCC-1', cat.caseBreaker(160, 80), '22 kW', '4 × 25 mm²'],
  ['-Q9', 'MCC-2', cat.caseBreaker(160, 80), '22 kW', '4 × 25 mm²'],
  ['-Q10', 'Jetty lighting', cat.caseBreaker(160, 63), '18 kW', '4 × 16 mm²'],
] as const;

/** Height of the breakers' upper edge, row by row; three breakers in each. */
const FEEDER_ROWS = [1600, 1110, 680];
/** The backs of smaller breakers stand on spacers, so that all handles end at the same depth. */
const FEEDER_DEPTH = 110;

const feeders: Device[] = FEEDERS.map(([tag, use, type], i) => {
  // For -Q6, i is 4: row 1 with its upper edge at 1110, column 1 at 250 + 155 = 405. Subtracting
  // the plate's origin turns the panel height into one on the plate.
  const top = FEEDER_ROWS[Math.floor(i / 3)]! - plates[1]!.y;
  // `at` takes the centre of a device, hence half the height below the upper edge. No breaker may
  // be deeper than `FEEDER_DEPTH`, or its spacer turns negative.
  return at('plate2', 250 + (i % 3) * 155, top - type.h / 2, tag, type, use, FEEDER_DEPTH - type.d);
});

/**
 * Points are in panel coordinates and run along the middle of the copper. The size gives width,
 * then thickness, and the letter names the axis across which the width lies.
 */
function copper(): Bar[] {
  // The main bars come first in the list, because a wire that ends on -WB1 is routed to the first
  // bar with that tag and phase.
  const bars: Bar[] = PHASES.map((phase) =>
    bar('-WB1', phase, `main-${phase}`, [80, 10], 'z', [
      [60, MAIN_Y[phase], 200],
      [1560, MAIN_Y[phase], 200],
    ]),
  );
  // Four poles 90 apart around x = 400: 265, 355, 445 and 535. The current transformers keep the
  // same pitch, so a change here concerns them too.
  const poles = PHASES.map((phase, i) => [phase, 400 + (i - 1.5) * 90] as const);
  for (const [phase, x] of poles) {
    // Both bars are 10 thick, so 10 above the main bar's middle the drop lies flat on top of it.
    const y = MAIN_Y[phase] + 10;
    // The drop comes forward to 270 before it turns down, which clears the main bars below, whose
    // front edges are at 240. The gap between 1490 and 1070 is left for -Q1, and below it the
    // copper is tagged -WB2.
    bars.push(
      bar('-WB1', phase, `drop-${phase}`, [60, 10], 'x', [
        [x, y, 165],
        [x, y, 270],
        [x, 1490, 270],
      ]),
      bar('-WB2', phase, `in-${phase}`, [60, 10], 'x', [
        [x, 1070, 270],
        [x, 560, 270],
      ]),
    );
  }
  // Only the three phases go on to the feeders. Each riser passes behind the main bars at depth
  // 115 and ends 10 below the middle of its bar in the lowest row, for L1 at 800 against 810. The
  // 720 therefore has to follow the last entry of `FEEDER_ROWS`.
  PHASES.slice(0, 3).forEach((phase, i) => {
    const x = 885 + i * 50;
    bars.push(
      bar('-WB1', phase, `riser-${phase}`, [30, 10], 'x', [
        [x, MAIN_Y[phase] + 10, 235],
        [x, MAIN_Y[phase] + 10, 115],
        [x, 720 + (2 - i) * 40, 115],
      ]),
    );
    FEEDER_ROWS.forEach((top, row) => {
      // The row bars are stacked above the breakers with L1 on top: for the first row L1 is at
      // 1730, L2 at 1690 and L3 at 1650.
      const y = top + 50 + (2 - i) * 40;
      // The third breaker of the row sets where the row bar ends, at its right edge, so each row
      // must be full.
      const last = feeders[row * 3 + 2]!;
      bars.push(
        bar('-WB1', phase, `row${row + 1}-${phase}`, [30, 5], 'y', [
          [x, y, 122],
          [x, y, 150],
          [plates[1]!.x + last.x + last.w, y, 150],
        ]),
      );
      for (const breaker of feeders.slice(row * 3, row * 3 + 3)) {
        // The middle of the breaker's pole i: a sixth, a half or five sixths of its width from the
        // left.
        const pole = plates[1]!.x + breaker.x + (breaker.w * (i + 0.5)) / 3;
        // At depth 156 the tap passes in front of the other phases' row bars, which lie at 150,
        // and ends 21 below the breaker's upper edge.
        const link: Point[] = [
          [pole, y + 12, 156],
          [pole, top - 21, 156],
        ];
        bars.push(bar('-WB1', phase, `tap-${breaker.id}-${phase}`, [20, 5], 'x', link));
      }
    });
  });
  // PE is not among `PHASES`, so its bar is added by itself; it runs through all three cabinets.
  bars.push(
    bar('-WPE', 'PE', 'pe', [40, 10], 'y', [
      [60, 200, 300],
      [2340, 200, 300],
    ]),
  );
  return bars;
}

/** Control cabinet: seven ducts across with a rail between each two. */
const CONTROL_DUCTS = [1740, 1510, 1280, 1050, 820, 590, 360];
/**
 * The rail sits midway between two ducts: below the duct at 1740 the gap runs from 1570 to 1740,
 * and 1740 - 85 is 1655. The lowest duct has no rail under it.
 */
const controlRails = CONTROL_DUCTS.slice(0, 6).map((y, i) =>
  rail('plate3', `rail3${i + 1}`, 60, y - 85, 570),
);
const incomingRail = rail('plate1', 'rail11', 70, 245, 550);

/**
 * Devices with an empty tag, such as bar holders and handles, cannot be the end of a wire. The
 * handles are computed from the breakers' centres, less the door's origin, so they follow a change
 * in the feeder layout.
 */
const devices: Device[] = [
  at('plate1', 345, 1120, '-Q1', cat.airBreaker(1600), 'Incoming supply'),
  ...(['-T1', '-T2', '-T3'] as const).map((tag, i) =>
    at('plate1', 210 + i * 90, 800, tag, cat.currentTransformer(1600), `Current in L${i + 1}`, 175),
  ),
  at('plate1', 345, 590, '-B1', cat.ringSensor(400), 'Earth fault current', 177),
  ...[40, 650].map((x) => at('plate1', x, 1772, '', cat.busbarHolder(4), 'Holds -WB1')),
  ...[190, 660].map((x) => at('plate2', x, 1772, '', cat.busbarHolder(4), 'Holds -WB1')),
  ...onRail(incomingRail, 90, [
    ['-F1', cat.fuseSwitch(3, 2), 'Measuring voltage'],
    ['-K9', cat.phaseRelay(), 'Supply healthy', 20],
    ['-F2', cat.fuseSwitch(3, 125), 'Surge arrester', 40],
    ['-F3', cat.surgeArrester(), 'Surge arrester', 12],
  ]),
  ...feeders,
  ...onRail(controlRails[0]!, 80, [
    ['-F4', cat.miniBreaker(2, 'C', 10), 'Control supply'],
    ['-F5', cat.miniBreaker(2, 'C', 6), 'Spring motor of -Q1'],
    ['-F6', cat.miniBreaker(2, 'C', 10), 'Heater, fan and light'],
    ['-F7', cat.miniBreaker(2, 'C', 16), 'Socket'],
    ['-G1', cat.powerSupply(10), 'Control voltage 24 V DC', 45],
    ['-F8', cat.miniBreaker(1, 'C', 6), 'Control 24 V DC', 45],
    ['-F9', cat.miniBreaker(1, 'C', 4), 'Remote I/O 24 V DC'],
  ]),
  ...onRail(controlRails[1]!, 80, [
    ['-K1', cat.relay(), '-Q1 closed'],
    ['-K2', cat.relay(), '-Q1 tripped'],
    ['-K3', cat.relay(), 'Feeder tripped'],
    ['-K4', cat.relay(), 'Earth fault'],
    ['-K5', cat.relay(), 'Remote close'],
    ['-K6', cat.relay(), 'Remote open'],
    ['-A1', cat.earthFaultRelay(), 'Earth fault protection', 60],
  ]),
  ...onRail(controlRails[2]!, 80, [
    ['-A2', cat.ioModule('head'), 'Link to the station control'],
    ['-A3', cat.ioModule('in'), 'Feeder states'],
    ['-A4', cat.ioModule('in'), 'Board states'],
    ['-A5', cat.ioModule('out'), 'Remote commands'],
  ]),
  ...onRail(controlRails[3]!, 80, [
    ['-X1', cat.terminalStrip(8, 4), 'Current transformers'],
    ['-X2', cat.terminalStrip(40), 'Control 24 V DC', 40],
  ]),
  ...onRail(controlRails[4]!, 80, [
    ['-X3', cat.terminalStrip(24), 'Signals to the station'],
    ['-X4', cat.terminalStrip(12, 4), 'Auxiliary 230 V AC', 40],
  ]),
  ...onRail(controlRails[5]!, 80, [
    ['-E1', cat.heater(150), 'Heating'],
    ['-B2', cat.thermostat('heating'), 'Heating', 30],
    ['-B3', cat.thermostat('cooling'), 'Fan', 15],
    ['-XS1', cat.socket(), 'Service socket', 60],
  ]),
  at('plate3', 345, 1850, '-E2', cat.enclosureLight(), 'Enclosure light'),
  at('door1', 397, 1560, '-P1', cat.meter(), 'Supply values'),
  at('door1', 317, 1440, '-H1', cat.lamp('red', '230 V'), 'L1 live'),
  at('door1', 397, 1440, '-H2', cat.lamp('yellow', '230 V'), 'L2 live'),
  at('door1', 477, 1440, '-H3', cat.lamp('blue', '230 V'), 'L3 live'),
  at('door1', 317, 1320, '-H4', cat.lamp('red'), '-Q1 closed'),
  at('door1', 397, 1320, '-H5', cat.lamp('green'), '-Q1 open'),
  at('door1', 477, 1320, '-H6', cat.lamp('yellow'), '-Q1 tripped'),
  at('door1', 317, 1200, '-S1', cat.pushButton('green', 'NO'), 'Close -Q1'),
  at('door1', 397, 1200, '-S4', cat.selector('Local / 0 / Remote'), 'Place of control'),
  at('door1', 477, 1200, '-S2', cat.pushButton('red', 'NO'), 'Open -Q1'),
  at('door1', 397, 1060, '-S3', cat.emergencyStop(), 'Emergency off'),
  ...feeders.map((f) => ({
    ...at(
      'door2',
      plates[1]!.x + f.x + f.w / 2 - 803,
      plates[1]!.y + f.y + f.h / 2 - 103,
      '',
      cat.rotaryHandle(),
      `Handle of ${f.tag}`,
    ),
    label: f.tag,
  })),
  at('door2', 397, 1840, '-H7', cat.lamp('yellow'), 'Feeder tripped'),
  at('door3', 317, 1440, '-H8', cat.lamp('white'), '24 V DC healthy'),
  at('door3', 397, 1440, '-H9', cat.lamp('yellow'), 'Earth fault'),
  at('door3', 477, 1440, '-S5', cat.pushButton('black', 'NO'), 'Reset'),
  at('door3', 397, 420, '-M1', cat.filterFan(), 'Ventilation'),
  at('door3', 397, 1740, '', cat.exhaustFilter(), 'Air outlet'),
];

/**
 * Plates must come before doors in `surfaces`, since routing takes the depth of the first surface
 * as that of the mounting plate.
 */
export const mdb: Panel = {
  loc: 'MDB',
  name: 'MDB',
  title: 'Main distribution board',
  titleAr: 'لوحة التوزيع الرئيسية',
  twin: 'MDB',
  supply: { volts: '400/230 V, 50 Hz', amps: 1600, icw: 50, ip: 'IP54', from: 'Transformer TR-1, 1000 kVA' },
  ...shell,
  surfaces: [...plates, ...shell.doors],
  rails: [incomingRail, ...controlRails],
  ducts: [
    duct('plate1', 'U11', 0, 60, 690, 60),
    duct('plate1', 'U12', 0, 340, 640, 60),
    duct('plate1', 'U13', 640, 120, 50, 1500),
    duct('plate2', 'U21', 0, 60, 690, 60),
    ...FEEDER_ROWS.map((top, i) =>
      duct('plate2', `U2${i + 2}`, 180, top - 160 - [325, 235, 200][i]!, 460, 50),
    ),
    duct('plate2', 'U25', 640, 120, 50, 1500),
    ...CONTROL_DUCTS.map((y, i) => duct('plate3', `U3${i + 1}`, 50, y, 590, 60)),
    duct('plate3', 'U38', 0, 120, 50, 1680),
    duct('plate3', 'U39', 640, 120, 50, 1680),
    duct('plate3', 'U30', 0, 60, 690, 60),
  ],
  bars: copper(),
  devices,
  feeders: [
    ...FEEDERS.map(([tag, to, , load, cable]) => ({ tag, to, load, cable })),
    { tag: '-F4', to: 'Control', load: '24 V DC', cable: '' },
    { tag: '-F2', to: 'Surge arrester', load: '25 kA', cable: '' },
  ],
  sheets: mdbSheets,
};
