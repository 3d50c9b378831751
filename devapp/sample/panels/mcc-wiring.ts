/*
 * Describes the two wiring pages of a motor control centre for drainage pumps: the power circuits
 * and the 24 V control circuits. Both pages map over one pump table, so the tags, wire numbers and
 * terminals of pumps A and B follow one pattern. The pages meet at shared tags: the power page
 * brings 24 V to -X1:1 and 0 V to -X1:20, and the control page works from other terminals of that
 * strip. The location picks the sheet's place and its done record, but changes no circuit.
 */
import type { WiringSheet } from '../description.ts';
import { put, sheet, strip, wires } from './wiring.ts';

const EARTH = { cl: 'pe' } as const;
/**
 * Marks joins between terminals of one strip. Their lines have "-" where other wires have a
 * number.
 */
const BRIDGE = { cl: 'bridge' } as const;

/**
 * `n` ends up in the tags and as the first digit of the wire numbers: n = 2 gives -Q12, -K12, -M12
 * and the wires 21 to 29. The order in `terminals` counts: the first three take L1, L2 and L3 by
 * index, the fourth takes the earth. The panel's -X2 strip lists the same names, so both must
 * change together.
 */
const PUMPS = [
  { n: 1, name: 'A', kw: '5.5 kW', x: 70, size: 2.5, terminals: ['1', '2', '3', 'PE1'] },
  { n: 2, name: 'B', kw: '11 kW', x: 170, size: 4, terminals: ['5', '6', '7', 'PE2'] },
] as const;

/**
 * Three wires per pole lead from the busbar through breaker and contactor to -X2. For pump B and
 * L2 (n = 2, i = 1, pole 3) they are 22 to -Q12:3, 25 from -Q12:4 to -K12:3, and 28 from -K12:4 to
 * -X2:6. The common circuits use numbers from 31 up, clear of both pumps. In `cables`, `from` and
 * `to` pair by index, so PE must stay last in both. Any location but MCC-1 gets the second done
 * record.
 */
const power = (loc: string) =>
  sheet(loc, ['Drainage pumps A and B', 'مضخات التصريف أ و ب'], {
    done:
      loc === 'MCC-1'
        ? [22, 'Omar Nasser', '2026-12-18T08:30:00']
        : [5, 'Omar Nasser', '2026-12-21T10:00:00'],
    places: [
      put(40, 24, '-WB1', 'bars', 'L1 L2 L3 N', { w: 350 }),
      put(40, 48, '-WPE', 'bars', 'PE', { w: 350 }),
      ...PUMPS.flatMap(({ n, name, x, terminals }) => [
        put(x, 72, `-Q1${n}`, 'motorbreaker', '1 2 3 4 5 6'),
        put(x, 120, `-K1${n}`, 'contactor', '1 2 3 4 5 6'),
        ...strip(x, 175, '-X2', terminals.join(' '), 10),
        put(x, 212, `-M1${n}`, 'motor', 'U V W PE', { note: `Pump ${name}` }),
      ]),
      put(230, 72, '-F3', 'mcb', '1 2 3 4'),
      put(230, 120, '-B1', 'thermo-nc', '1 2'),
      put(230, 162, '-E1', 'heater', 'L N'),
      put(280, 72, '-F1', 'mcb', '1 2 3 4'),
      put(275, 125, '-G1', 'box', 'L N PE | + -', { w: 30, note: '24 V DC' }),
      put(280, 170, '-F2', 'mcb', '1 2'),
      ...strip(290, 212, '-X1', '20', 0),
      put(280, 240, '-X1', 'comb', '1 2 3 4 5 6 7 8', { w: 12 }),
      put(345, 125, '-K9', 'box', 'L1 L2 L3', { w: 30, note: '3 × U <' }),
    ],
    wires: [
      ...PUMPS.flatMap(({ n, size, terminals }) => [
        ...wires(
          ['BK', size],
          [1, 3, 5]
            .flatMap((pole, i) => [
              `${n}${1 + i} -WB1:L${i + 1} -Q1${n}:${pole}`,
              `${n}${4 + i} -Q1${n}:${pole + 1} -K1${n}:${pole}`,
              `${n}${7 + i} -K1${n}:${pole + 1} -X2:${terminals[i]}`,
            ])
            .join('\n'),
        ),
        ...wires(['GNYE', size], `PE -WPE:PE -X2:${terminals[3]}`, EARTH),
      ]),
      ...wires(
        ['BK', 1.5],
        `
        31 -WB1:L1 -F1:1
        51 -WB1:L1 -F3:1
        53 -F3:2 -B1:1
        54 -B1:2 -E1:L
        33 -F1:2 -G1:L
        36 -WB1:L1 -K9:L1
        37 -WB1:L2 -K9:L2
        38 -WB1:L3 -K9:L3`,
      ),
      ...wires(
        ['BU', 1.5],
        `
        32 -WB1:N -F1:3
        52 -WB1:N -F3:3
        55 -E1:N -F3:4 8
        34 -F1:4 -G1:N
        40 -G1:+ -F2:1
        41 -F2:2 -X1:1
        60 -G1:- -X1:20`,
      ),
      ...wires(['GNYE', 1.5], '- -WPE:PE -G1:PE', EARTH),
    ],
    cables: PUMPS.map(({ n, x, size, terminals }) => ({
      tag: `-W1${n}`,
      cores: `4G${size}`,
      x,
      y: 193,
      from: terminals.map((t) => `-X2:${t}`),
      to: ['U', 'V', 'W', 'PE'].map((pin) => `-M1${n}:${pin}`),
    })),
    captions: { 235: 'Heater', 295: 'Control voltage', 360: 'Phase monitor' },
  });

/**
 * The start button, the contactor's own contact 13-14 and a contact of -K1 lie in parallel, which
 * is why wires 102 and 103 occur three times: one number is one potential. The emergency stop, the
 * stop button and the -Q1n contact lie in series with them, so opening one of these drops the coil
 * whichever branch is closed. The bridges chain the 0 V terminals 20, 22, 24, 26, 23, 25, 27 and
 * 28; taking one out cuts off those behind it.
 */
const control = (loc: string) =>
  sheet(loc, ['Control of pumps A and B', 'التحكم بالمضخات'], {
    places: [
      ...strip(60, 26, '-X1', '2', 0),
      ...strip(225, 26, '-X1', '3', 0),
      ...PUMPS.flatMap(({ n }, i) => {
        // Gives 60 for pump A and 225 for pump B. The strips for terminals 2 and 3 above and the
        // captions repeat this spacing of 165 as plain numbers and must move with it.
        const x = 60 + i * 165;
        // Both pumps share -S3 and -K1 but take separate contacts of them, so their circuits stay
        // apart. The trip lamps count on from the running lamps: n + 2 makes -H13 and -H14.
        return [
          put(x, 42, '-S3', 'estop-nc', i ? '21 22' : '11 12'),
          put(x, 76, `-S1${n}`, 'push-nc', '21 22'),
          put(x, 118, `-S2${n}`, 'push-no', '13 14'),
          put(x + 30, 118, `-K1${n}`, 'no', '13 14'),
          put(x + 58, 118, '-K1', 'no', i ? '21 24' : '11 14'),
          put(x, 162, `-Q1${n}`, 'no', '13 14'),
          put(x, 196, `-K1${n}`, 'coil', 'A1 A2'),
          ...strip(x, 245, '-X1', String(22 + i), 0),
          ...strip(x + 90, 26, '-X1', String(4 + i), 0),
          put(x + 90, 90, `-K1${n}`, 'no', '43 44'),
          put(x + 90, 170, `-H1${n}`, 'lamp', 'X1 X2'),
          ...strip(x + 90, 245, '-X1', String(24 + i), 0),
          ...strip(x + 124, 26, '-X1', String(6 + i), 0),
          put(x + 124, 90, `-Q1${n}`, 'nc', '21 22'),
          put(x + 124, 170, `-H1${n + 2}`, 'lamp', 'X1 X2'),
          ...strip(x + 124, 245, '-X1', String(26 + i), 0),
        ];
      }),
      ...strip(390, 26, '-X1', '8', 0),
      put(390, 170, '-K1', 'coil', 'A1 A2'),
      ...strip(390, 245, '-X1', '28', 0),
    ],
    wires: [
      ...PUMPS.flatMap(({ n }, i) =>
        wires(
          ['BU', 1],
          `
          ${n}00 -X1:${2 + i} -S3:${i ? 21 : 11}
          ${n}01 -S3:${i ? 22 : 12} -S1${n}:21
          ${n}02 -S1${n}:22 -S2${n}:13
          ${n}02 -S2${n}:13 -K1${n}:13 9
          ${n}02 -K1${n}:13 -K1:${i ? 21 : 11} 9
          ${n}03 -S2${n}:14 -Q1${n}:13
          ${n}03 -S2${n}:14 -K1${n}:14 9
          ${n}03 -K1${n}:14 -K1:${i ? 24 : 14} 9
          ${n}04 -Q1${n}:14 -K1${n}:A1
          ${n}05 -K1${n}:A2 -X1:${22 + i}
          ${n}11 -X1:${4 + i} -K1${n}:43
          ${n}12 -K1${n}:44 -H1${n}:X1
          ${n}13 -H1${n}:X2 -X1:${24 + i}
          ${n}14 -X1:${6 + i} -Q1${n}:21
          ${n}15 -Q1${n}:22 -H1${n + 2}:X1
          ${n}16 -H1${n + 2}:X2 -X1:${26 + i}`,
        ),
      ),
      ...wires(
        ['BU', 1],
        `
        301 -X1:8 -K1:A1
        302 -K1:A2 -X1:28`,
      ),
      ...wires(
        ['BU', 1],
        `
        - -X1:20 -X1:22 7
        - -X1:22 -X1:24 7
        - -X1:24 -X1:26 7
        - -X1:26 -X1:23 7
        - -X1:23 -X1:25 7
        - -X1:25 -X1:27 7
        - -X1:27 -X1:28 7`,
        BRIDGE,
      ),
    ],
    captions: {
      85: 'Pump A',
      150: 'A runs',
      184: 'A tripped',
      250: 'Pump B',
      315: 'B runs',
      349: 'B tripped',
      388: 'Level',
    },
  });

/** The wiring pages of one motor control centre. */
export const mccSheets = (loc: string): WiringSheet[] => [power(loc), control(loc)];
