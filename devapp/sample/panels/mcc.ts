/*
 * Builds the panel description of one drainage pump control centre: enclosure, mounting plate,
 * rails, ducts, copper, devices and wiring pages. The shell, plate, rails and devices are made
 * once when the module loads, and every panel from mcc() refers to those same objects, so changing
 * one in place would change it for all. Only the location, the feeder text, the ducts, the copper
 * and the sheets are made per call.
 */
import * as cat from '../catalogue.ts';
import type { Bar, Device, Panel } from '../description.ts';
import { at, bar, duct, enclosure, onRail, plate, rail } from '../enclosure.ts';
import { mccSheets } from './mcc-wiring.ts';

/** A motor control centre for two drainage pumps. The station has two of them, exactly alike. */

const shell = enclosure({
  h: 1600,
  d: 400,
  plinth: 100,
  canopy: 60,
  sections: [{ w: 800, title: 'Pumps', hinge: 'left' }],
});
const board = plate(1, shell.sections[0]!, 160, 1480);

/**
 * Stands apart from the device list because copper() reads its x and width to place the taps.
 * Moving it sideways moves them along; their lower end is a fixed height and does not follow.
 */
const mainSwitch = at('plate1', 110, 1195, '-Q0', cat.caseBreaker(160, 80), 'Main switch', 30);

function copper(): Bar[] {
  const bars = (['L1', 'L2', 'L3', 'N'] as const).flatMap((phase, i) => {
    // The phases step down by 35: L1 lies at 1393 above the plate's origin, L2 at 1358, L3 at 1323
    // and N at 1288.
    const y = board.y + 1288 + (3 - i) * 35;
    // The middle of the phase's third of the switch: a width of 90 would give 15, 45 and 75. For N
    // the result falls outside the switch and is not used.
    const pole = board.x + mainSwitch.x + (mainSwitch.w * (i + 0.5)) / 3;
    const main = bar('-WB1', phase, `main-${phase}`, [20, 5], 'y', [
      [board.x + 60, y, 146],
      [board.x + 630, y, 146],
    ]);
    if (phase === 'N') return [main];
    return [
      main,
      bar('-WB1', phase, `tap-${phase}`, [15, 5], 'x', [
        [pole, y + 8, 151],
        [pole, board.y + 1239, 151],
      ]),
    ];
  });
  // Here y is a plain 200, without the board.y that the phase bars add.
  bars.push(
    bar('-WPE', 'PE', 'pe', [30, 5], 'y', [
      [board.x + 20, 200, 150],
      [board.x + 670, 200, 150],
    ]),
  );
  return bars;
}

/**
 * The first rail starts at 200 instead of 60, to the right of where -Q0 begins, and is shorter by
 * the same 140, so all five end at 630. The device list picks rails by index, so their order must
 * stay.
 */
const rails = [1180, 960, 730, 520, 320].map((y, i) =>
  rail('plate1', `rail${i + 1}`, i ? 60 : 200, y, i ? 570 : 430),
);

/**
 * The tags must agree with those on the wiring pages, and so must the terminal names of -X2. On
 * the door, pump A's parts sit at 297 and pump B's at 497, 100 to either side of the handle.
 */
const devices: Device[] = [
  mainSwitch,
  ...[62, 628].map((x) => at('plate1', x, 1340, '', { ...cat.busbarHolder(4), h: 140, d: 84 }, 'Holds -WB1')),
  ...onRail(rails[0]!, 215, [
    ['-F1', cat.miniBreaker(2, 'C', 6), 'Control supply'],
    ['-F3', cat.miniBreaker(2, 'C', 6), 'Heater'],
    ['-G1', cat.powerSupply(5), 'Control voltage 24 V DC', 40],
    ['-F2', cat.miniBreaker(1, 'C', 4), 'Control 24 V DC', 40],
    ['-K9', cat.phaseRelay(), 'Supply healthy', 30],
  ]),
  ...onRail(rails[1]!, 90, [
    ['-Q11', cat.motorBreaker('9…14', 14), 'Pump A'],
    ['-Q12', cat.motorBreaker('17…23', 23), 'Pump B', 60],
  ]),
  ...onRail(rails[2]!, 90, [
    ['-K11', cat.contactor(18, '7.5'), 'Pump A'],
    ['-K12', cat.contactor(25, '11'), 'Pump B', 60],
    ['-K1', cat.relay(), 'Level high', 60],
  ]),
  ...onRail(rails[3]!, 90, [['-X1', cat.terminalStrip(40), 'Control']]),
  ...onRail(rails[4]!, 90, [
    ['-X2', cat.terminalStrip('1 2 3 PE1 5 6 7 PE2', 4), 'Motors'],
    ['-B1', cat.thermostat('heating'), 'Heating', 150],
    ['-E1', cat.heater(60), 'Heating', 40],
  ]),
  { ...at('door1', 397, 1238, '', cat.rotaryHandle(), 'Handle of -Q0'), label: '-Q0' },
  at('door1', 297, 1050, '-H11', cat.lamp('green'), 'Pump A runs'),
  at('door1', 497, 1050, '-H12', cat.lamp('green'), 'Pump B runs'),
  at('door1', 297, 970, '-H13', cat.lamp('yellow'), 'Pump A tripped'),
  at('door1', 497, 970, '-H14', cat.lamp('yellow'), 'Pump B tripped'),
  at('door1', 297, 890, '-S21', cat.pushButton('green', 'NO'), 'Start pump A'),
  at('door1', 497, 890, '-S22', cat.pushButton('green', 'NO'), 'Start pump B'),
  at('door1', 297, 810, '-S11', cat.pushButton('red', 'NC'), 'Stop pump A'),
  at('door1', 497, 810, '-S12', cat.pushButton('red', 'NC'), 'Stop pump B'),
  at('door1', 397, 690, '-S3', cat.emergencyStop(), 'Emergency off'),
];

export const mcc = (loc: string, feeder: string): Panel => ({
  loc,
  name: loc,
  title: 'Motor control centre, drainage pumps',
  titleAr: 'مركز التحكم بالمحركات',
  twin: 'MCC',
  supply: { volts: '400/230 V, 50 Hz', amps: 80, icw: 10, ip: 'IP55', from: `MDB, feeder ${feeder}` },
  ...shell,
  surfaces: [board, ...shell.doors],
  rails,
  ducts: [
    duct('plate1', 'U1', 50, 1420, 590, 60),
    ...[1050, 810, 590, 390, 60].map((y, i) => duct('plate1', `U${i + 2}`, 50, y, 590, 60)),
    duct('plate1', 'U7', 0, 60, 50, 1420),
    duct('plate1', 'U8', 640, 60, 50, 1420),
  ],
  bars: copper(),
  devices,
  feeders: [],
  sheets: mccSheets(loc),
});
