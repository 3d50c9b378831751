/*
 * Holds the ten wiring pages of the main board MDB as plain data, built once when the module
 * loads. The pages connect through tags and terminals: the control page makes 24 V DC and spreads
 * it over -X2, from which the later pages take their feeds and to which they bring their returns.
 * A relay's coil often stands on one page and its contacts on others, so a changed tag, pin or
 * terminal has to be followed through all of them. Wire lines read number, from, to, and a
 * repeated number means the same potential.
 */
import { put, sheet, strip, wires } from './wiring.ts';

/**
 * These pairs of colour and cross-section are the first argument of wires(). Sizes used on one
 * page only are written out there.
 */
const POWER = ['BK', 2.5] as const;
const NEUTRAL = ['BU', 2.5] as const;
const SURGE = ['BK', 16] as const;
/**
 * A conductor here, not the options object that bears this name in the pump centre's wiring. That
 * role belongs to PE below.
 */
const EARTH = ['GNYE', 2.5] as const;
const CONTROL = ['BU', 1] as const;
const BRIDGE = { cl: 'bridge' } as const;
const PE = { cl: 'pe' } as const;

/** Terminals of -X2 that are joined by a plug-in comb: 24 V and 0 V. */
const PLUS = '3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20';
/**
 * Terminal 21 stays outside the comb: it takes the supply's minus and a bridge carries it to 22.
 * Likewise 1 feeds 3 on the plus side. Each terminal from 22 to 40 already takes a return wire on
 * one of the pages, so another 0 V return needs a longer comb here and in the strip itself.
 */
const ZERO = '22 23 24 25 26 27 28 29 30 31 32 33 34 35 36 37 38 39 40';

/**
 * Fuses take the busbar on odd pins and give it out on even ones. Behind -F1 the wires 111 to 113
 * each go to both the meter and the phase monitor, and on the next page to a phase lamp, so these
 * three loads lose a phase together when its fuse opens. The surge arrester hangs on its own fuses
 * -F2 with wires of 16 mm².
 */
const supply = sheet(
  'MDB',
  ['Measuring voltage and surge protection', 'قياس الجهد والحماية من اندفاع الجهد'],
  {
    done: [18, 'Omar Nasser', '2026-12-14T08:10:00'],
    places: [
      put(40, 24, '-WB1', 'bars', 'L1 L2 L3 N', { w: 330 }),
      put(80, 72, '-F1', 'fuses', '1 2 3 4 5 6'),
      put(75, 175, '-P1', 'box', 'U1 U2 U3 UN', { w: 40, note: 'Meter' }),
      put(165, 175, '-K9', 'box', 'L1 L2 L3', { w: 30, note: '3 × U <' }),
      put(280, 72, '-F2', 'fuses', '1 2 3 4 5 6'),
      put(275, 175, '-F3', 'spd', 'L1 L2 L3 N | PE', { w: 40, note: 'SPD T1 + T2' }),
      put(260, 225, '-WPE', 'bars', 'PE', { w: 60 }),
    ],
    wires: [
      ...wires(
        POWER,
        `
      101 -WB1:L1 -F1:1
      102 -WB1:L2 -F1:3
      103 -WB1:L3 -F1:5
      111 -F1:2 -P1:U1
      112 -F1:4 -P1:U2
      113 -F1:6 -P1:U3
      111 -F1:2 -K9:L1 36
      112 -F1:4 -K9:L2 28
      113 -F1:6 -K9:L3 20`,
      ),
      ...wires(NEUTRAL, '110 -WB1:N -P1:UN'),
      ...wires(
        SURGE,
        `
      104 -WB1:L1 -F2:1
      105 -WB1:L2 -F2:3
      106 -WB1:L3 -F2:5
      121 -F2:2 -F3:L1
      122 -F2:4 -F3:L2
      123 -F2:6 -F3:L3`,
      ),
      ...wires(['BU', 16], '120 -WB1:N -F3:N'),
      ...wires(['GNYE', 16], 'PE -F3:PE -WPE:PE', PE),
    ],
    captions: { 95: 'Meter', 180: 'Phase monitor', 295: 'Surge arrester' },
  },
);

/**
 * The S2 ends of the three current transformers reach the terminals 2, 4 and 6, which the bridges
 * chain to 7, where a single wire earths them all. Taking out the link from 6 to 7 would lift all
 * three from earth. By the ratio in the caption, 800 A in the bar gives 2.5 A at the meter. The
 * lamp wires start at -F1, which is placed on the previous page: a wire may name a device that its
 * own page does not draw.
 */
const current = sheet('MDB', ['Measuring current and phase lamps', 'قياس التيار ومصابيح الأطوار'], {
  done: [17, 'Omar Nasser', '2026-12-15T07:45:00'],
  turned: true,
  places: [
    put(70, 34, '-T1', 'ct', 'S1 S2'),
    put(90, 34, '-T2', 'ct', 'S1 S2'),
    put(110, 34, '-T3', 'ct', 'S1 S2'),
    ...strip(65, 110, '-X1', '1 2 3 4 5 6 7', 10),
    put(60, 180, '-P1', 'box', 'S1.1 S2.1 S1.2 S2.2 S1.3 S2.3', { w: 60, note: 'Meter' }),
    put(50, 225, '-WPE', 'bars', 'PE', { w: 90 }),
    put(220, 110, '-H1', 'lamp', 'X1 X2'),
    put(270, 110, '-H2', 'lamp', 'X1 X2'),
    put(320, 110, '-H3', 'lamp', 'X1 X2'),
    put(200, 180, '-WB1', 'bars', 'N', { w: 140 }),
  ],
  wires: [
    ...wires(
      ['BK', 4],
      `
      201 -T1:S1 -X1:1
      202 -T1:S2 -X1:2
      203 -T2:S1 -X1:3
      204 -T2:S2 -X1:4
      205 -T3:S1 -X1:5
      206 -T3:S2 -X1:6
      211 -X1:1 -P1:S1.1
      212 -X1:2 -P1:S2.1
      213 -X1:3 -P1:S1.2
      214 -X1:4 -P1:S2.2
      215 -X1:5 -P1:S1.3
      216 -X1:6 -P1:S2.3`,
    ),
    ...wires(
      ['BK', 4],
      `
      - -X1:2 -X1:4 -9
      - -X1:4 -X1:6 -9
      - -X1:6 -X1:7 -9`,
      BRIDGE,
    ),
    ...wires(['GNYE', 4], 'PE -X1:7 -WPE:PE', PE),
    ...wires(
      ['BK', 1.5],
      `
      111 -F1:2 -H1:X1
      112 -F1:4 -H2:X1
      113 -F1:6 -H3:X1`,
    ),
    ...wires(
      ['BU', 1.5],
      `
      221 -H1:X2 -WB1:N
      222 -H2:X2 -WB1:N
      223 -H3:X2 -WB1:N`,
    ),
  ],
  captions: { 90: 'Current, 1600/5 A', 220: 'L1 live', 270: 'L2 live', 320: 'L3 live' },
});

/**
 * The plus of -G1 splits over two breakers. -F8 feeds -X2:1 and by the bridge to 3 the whole plus
 * comb; -F9 feeds only -X2:2, which supplies the remote I/O, so that keeps its 24 V when -F8
 * opens. The 0 V side is common to both. Of the 230 V circuits, -F5 goes to the spring motor, -F6
 * to heater, fan and light, and -F7 with thicker wire to the socket, matching the terminals of -X4
 * that later pages start from.
 */
const control = sheet(
  'MDB',
  ['Control voltage 24 V DC and auxiliary 230 V AC', 'جهد التحكم والتغذية المساعدة'],
  {
    done: [14, 'Youssef Karam', '2026-12-16T09:05:00'],
    places: [
      put(40, 24, '-WB1', 'bars', 'L1 N', { w: 340 }),
      put(40, 38, '-WPE', 'bars', 'PE', { w: 340 }),
      put(70, 62, '-F4', 'mcb', '1 2 3 4'),
      put(65, 112, '-G1', 'box', 'L N PE | + -', { w: 30, note: '24 V DC' }),
      put(70, 152, '-F8', 'mcb', '1 2'),
      put(120, 152, '-F9', 'mcb', '1 2'),
      ...strip(70, 197, '-X2', '1', 0),
      ...strip(120, 197, '-X2', '2', 0),
      put(165, 197, '-X2', 'comb', PLUS, { w: 11 }),
      ...strip(80, 247, '-X2', '21', 0),
      put(165, 247, '-X2', 'comb', ZERO, { w: 11 }),
      put(165, 214, '-H8', 'lamp', 'X1 X2'),
      put(210, 62, '-F5', 'mcb', '1 2 3 4'),
      put(265, 62, '-F6', 'mcb', '1 2 3 4'),
      put(320, 62, '-F7', 'mcb', '1 2 3 4'),
      ...strip(210, 150, '-X4', '1 2', 10),
      ...strip(265, 150, '-X4', '3 4', 10),
      ...strip(320, 150, '-X4', '5 6 7', 10),
    ],
    wires: [
      ...wires(
        ['BK', 1.5],
        `
      301 -WB1:L1 -F4:1
      311 -F4:2 -G1:L
      303 -WB1:L1 -F5:1
      313 -F5:2 -X4:1
      305 -WB1:L1 -F6:1
      315 -F6:2 -X4:3`,
      ),
      ...wires(
        ['BU', 1.5],
        `
      302 -WB1:N -F4:3
      312 -F4:4 -G1:N
      304 -WB1:N -F5:3
      314 -F5:4 -X4:2
      306 -WB1:N -F6:3
      316 -F6:4 -X4:4`,
      ),
      ...wires(
        EARTH,
        `
      PE -WPE:PE -G1:PE
      PE -WPE:PE -X4:7`,
        PE,
      ),
      ...wires(
        POWER,
        `
      307 -WB1:L1 -F7:1
      317 -F7:2 -X4:5`,
      ),
      ...wires(
        NEUTRAL,
        `
      308 -WB1:N -F7:3
      318 -F7:4 -X4:6`,
      ),
      ...wires(
        ['BU', 2.5],
        `
      320 -G1:+ -F8:1
      320 -G1:+ -F9:1 13
      321 -F8:2 -X2:1
      322 -F9:2 -X2:2
      330 -G1:- -X2:21`,
      ),
      ...wires(
        ['BU', 2.5],
        `
      - -X2:1 -X2:3 6
      - -X2:21 -X2:22 6`,
        BRIDGE,
      ),
      ...wires(
        CONTROL,
        `
      323 -X2:3 -H8:X1
      331 -H8:X2 -X2:22`,
      ),
    ],
    captions: { 95: 'Control voltage', 215: 'Spring motor of -Q1', 270: 'Heater, fan, light', 325: 'Socket' },
  },
);

/**
 * The breaker -Q1 appears as three coils and a motor, told apart by their pins. The undervoltage
 * coil U1-U2 is fed through the closed contact of -S3, so pressing the emergency stop takes its
 * voltage away and the breaker opens. Closing goes through -S4 and -S1 on the spot, or through -K5
 * past both. Opening has three parallel contacts on wire 422: the button, -K6 for the remote
 * command and -K4 for an earth fault. The spring motor takes 230 V from -X4, not the control
 * voltage.
 */
const breaker = sheet('MDB', ['Incoming breaker -Q1: close and open', 'القاطع الرئيسي: إغلاق وفتح'], {
  done: [6, 'Youssef Karam', '2026-12-17T13:20:00'],
  places: [
    ...strip(60, 30, '-X2', '3', 0),
    ...strip(115, 30, '-X2', '4 5', 40),
    ...strip(215, 30, '-X2', '6 7 8', 40),
    put(60, 60, '-S3', 'estop-nc', '11 12'),
    put(60, 175, '-Q1', 'coil', 'U1 U2', { note: 'U<' }),
    put(115, 60, '-S4', 'switch-no', '13 14'),
    put(115, 105, '-S1', 'push-no', '13 14'),
    put(155, 105, '-K5', 'no', '11 14'),
    put(115, 175, '-Q1', 'coil', 'A1 A2', { note: 'close' }),
    put(215, 105, '-S2', 'push-no', '13 14'),
    put(255, 105, '-K6', 'no', '11 14'),
    put(295, 105, '-K4', 'no', '11 14'),
    put(215, 175, '-Q1', 'coil', 'C1 C2', { note: 'open' }),
    ...strip(60, 240, '-X2', '23', 0),
    ...strip(115, 240, '-X2', '24', 0),
    ...strip(215, 240, '-X2', '25', 0),
    ...strip(355, 30, '-X4', '1 2', 10),
    put(355, 150, '-Q1', 'fan', 'D1 D2', { note: 'Spring' }),
  ],
  wires: [
    ...wires(
      CONTROL,
      `
      401 -X2:3 -S3:11
      402 -S3:12 -Q1:U1
      403 -Q1:U2 -X2:23
      411 -X2:4 -S4:13
      412 -S4:14 -S1:13
      413 -S1:14 -Q1:A1
      414 -Q1:A2 -X2:24
      415 -X2:5 -K5:11
      413 -K5:14 -Q1:A1 -12
      421 -X2:6 -S2:13
      422 -S2:14 -Q1:C1
      423 -Q1:C2 -X2:25
      424 -X2:7 -K6:11
      422 -K6:14 -Q1:C1 -12
      425 -X2:8 -K4:11
      422 -K4:14 -Q1:C1 -12`,
    ),
    ...wires(['BK', 1.5], '431 -X4:1 -Q1:D1'),
    ...wires(['BU', 1.5], '432 -X4:2 -Q1:D2'),
  ],
  captions: {
    60: 'Undervoltage',
    135: 'Close: local, remote',
    255: 'Open: local, remote, earth fault',
    360: 'Spring motor',
  },
});

/**
 * Seven columns, 50 apart, follow one pattern: column i, from 0, uses the terminals 9 + i and 26 +
 * i and three wires from 501 + 3i. Column 4, the lamp for tripped, has 13, 30 and 513 to 515. -K1
 * and -K2 repeat the breaker's two contacts so that several circuits can use each state. All four
 * contacts of -K1 are spread over the pages: 11 and 21 here, 31 on the board states, 41 on the
 * station signals.
 */
const states = sheet('MDB', ['Incoming breaker -Q1: states and lamps', 'القاطع الرئيسي: الحالات والمصابيح'], {
  places: [
    ...strip(55, 30, '-X2', '9 10 11 12 13 14 15', 50),
    put(55, 75, '-Q1', 'no', '13 14'),
    put(55, 165, '-K1', 'coil', 'A1 A2'),
    put(105, 75, '-Q1', 'no', '43 44'),
    put(105, 165, '-K2', 'coil', 'A1 A2'),
    put(155, 75, '-K1', 'no', '11 14'),
    put(155, 165, '-H4', 'lamp', 'X1 X2'),
    put(205, 75, '-K1', 'nc', '21 22'),
    put(205, 165, '-H5', 'lamp', 'X1 X2'),
    put(255, 75, '-K2', 'no', '11 14'),
    put(255, 165, '-H6', 'lamp', 'X1 X2'),
    put(305, 75, '-K3', 'no', '11 14'),
    put(305, 165, '-H7', 'lamp', 'X1 X2'),
    put(355, 75, '-K4', 'no', '21 24'),
    put(355, 165, '-H9', 'lamp', 'X1 X2'),
    ...strip(55, 240, '-X2', '26 27 28 29 30 31 32', 50),
  ],
  wires: wires(
    CONTROL,
    `
    501 -X2:9 -Q1:13
    502 -Q1:14 -K1:A1
    503 -K1:A2 -X2:26
    504 -X2:10 -Q1:43
    505 -Q1:44 -K2:A1
    506 -K2:A2 -X2:27
    507 -X2:11 -K1:11
    508 -K1:14 -H4:X1
    509 -H4:X2 -X2:28
    510 -X2:12 -K1:21
    511 -K1:22 -H5:X1
    512 -H5:X2 -X2:29
    513 -X2:13 -K2:11
    514 -K2:14 -H6:X1
    515 -H6:X2 -X2:30
    516 -X2:14 -K3:11
    517 -K3:14 -H7:X1
    518 -H7:X2 -X2:31
    519 -X2:15 -K4:21
    520 -K4:24 -H9:X1
    521 -H9:X2 -X2:32`,
  ),
  captions: {
    55: '-Q1 closed',
    105: '-Q1 tripped',
    155: 'Lamp closed',
    205: 'Lamp open',
    255: 'Lamp tripped',
    305: 'Lamp feeder',
    355: 'Lamp earth fault',
  },
});

/**
 * The position in this list sets a feeder's column, wire, input and caption. -Q5, at index 3,
 * stands at 186 with wire 604 on input I3 and the caption 'Control bldg.'. A change of order or
 * number must be made in the captions and the pins of -A3 as well.
 */
const FEEDERS = ['-Q2', '-Q3', '-Q4', '-Q5', '-Q6', '-Q7', '-Q8', '-Q9'];

/**
 * One feed, wire 600, runs from contact to contact. After slice(1) the index lags by one, so
 * FEEDERS[i] is the neighbour before `tag`: the first line made is -Q2:95 to -Q3:95. The box is
 * 336 wide, eight times the column step of 42, and starts at 39, half a step before the first
 * contact at 60, so eight equal slots sit under the eight contacts. A new step means recalculating
 * both numbers.
 */
const trips = sheet('MDB', ['Feeders -Q2 to -Q9: trip signals', 'إشارات فصل المغذيات'], {
  places: [
    ...strip(60, 30, '-X2', '16', 0),
    ...FEEDERS.map((tag, i) => put(60 + i * 42, 80, tag, 'no', '95 98')),
    put(39, 175, '-A3', 'box', 'I0 I1 I2 I3 I4 I5 I6 I7 | M1', { w: 336, note: 'Digital inputs 24 V DC' }),
    ...strip(60, 240, '-X2', '33', 0),
  ],
  wires: wires(
    CONTROL,
    [
      '600 -X2:16 -Q2:95',
      ...FEEDERS.slice(1).map((tag, i) => `600 ${FEEDERS[i]}:95 ${tag}:95 20`),
      ...FEEDERS.map((tag, i) => `${601 + i} ${tag}:98 -A3:I${i}`),
      '610 -A3:M1 -X2:33',
    ].join('\n'),
  ),
  captions: Object.fromEntries(
    ['Pump P1', 'Pump P2', 'Capacitors', 'Control bldg.', 'Ventilation', 'Crane', 'MCC-1', 'MCC-2'].map(
      (text, i) => [60 + i * 42, text],
    ),
  ),
});

/**
 * On the left, -A1 evaluates the transformer -B1 and switches -K4, whose contacts open -Q1, light
 * a lamp and signal the station on other pages. On the right, wire 710 is looped through five
 * contacts, and each has its own wire, 711 to 715, to the inputs I0 to I4. The box is placed as on
 * the trips page: 225 wide for five slots of 45, starting at 167.5 to put the first at 190.
 */
const earthFault = sheet('MDB', ['Earth fault protection and board states', 'الحماية من العطل الأرضي'], {
  places: [
    put(75, 34, '-B1', 'ct', 'k l'),
    ...strip(90, 70, '-X2', '17 34', 10),
    put(65, 110, '-A1', 'box', 'k l A1 A2 | 11 . 14', { w: 40, note: '3 A, 0.3 s' }),
    put(90, 150, '-K4', 'coil', 'A1 A2'),
    ...strip(70, 240, '-X2', '18 35', 20),
    ...strip(190, 30, '-X2', '19', 0),
    put(190, 80, '-S5', 'push-no', '13 14'),
    put(235, 80, '-S4', 'switch-no', '23 24'),
    put(280, 80, '-K9', 'no', '11 14'),
    put(325, 80, '-F3', 'no', '11 14'),
    put(370, 80, '-K1', 'no', '31 34'),
    put(167.5, 175, '-A4', 'box', 'I0 I1 I2 I3 I4 | M1', { w: 225, note: 'Digital inputs 24 V DC' }),
    ...strip(190, 240, '-X2', '36', 0),
  ],
  wires: wires(
    CONTROL,
    `
    701 -B1:k -A1:k
    702 -B1:l -A1:l
    703 -X2:17 -A1:A1
    704 -X2:34 -A1:A2
    705 -A1:11 -X2:18
    706 -A1:14 -K4:A1
    707 -K4:A2 -X2:35
    710 -X2:19 -S5:13
    710 -S5:13 -S4:23 20
    710 -S4:23 -K9:11 20
    710 -K9:11 -F3:11 20
    710 -F3:11 -K1:31 20
    711 -S5:14 -A4:I0
    712 -S4:24 -A4:I1
    713 -K9:14 -A4:I2
    714 -F3:14 -A4:I3
    715 -K1:34 -A4:I4
    716 -A4:M1 -X2:36`,
  ),
  captions: {
    85: 'Earth fault',
    190: 'Reset',
    235: 'Remote chosen',
    280: 'Supply healthy',
    325: 'Surge arrester',
    370: '-Q1 closed',
  },
});

/**
 * The plus comes from -X2:2, behind -F9, and goes on from -A5 to -A2. The outputs drive three
 * relays that do their work elsewhere: -K5 and -K6 close and open -Q1, and -K3 switches the feeder
 * lamp and a station signal. The box is 200 wide for four slots of 50 from 55 on, so the outputs
 * Q0 to Q2 stand over the coils at 80, 130 and 180.
 */
const remote = sheet('MDB', ['Remote I/O: supply and commands', 'وحدات الإدخال والإخراج'], {
  places: [
    ...strip(80, 30, '-X2', '2', 0),
    ...strip(130, 30, '-X2', '37', 0),
    put(55, 80, '-A5', 'box', 'L+ M . . | Q0 Q1 Q2 Q3', { w: 200, note: 'Digital outputs 24 V DC' }),
    put(80, 160, '-K5', 'coil', 'A1 A2'),
    put(130, 160, '-K6', 'coil', 'A1 A2'),
    put(180, 160, '-K3', 'coil', 'A1 A2'),
    ...strip(80, 240, '-X2', '38 39 40', 50),
    put(300, 80, '-A2', 'box', 'L+ M | P1 P2', { w: 60, note: 'Ethernet' }),
  ],
  wires: wires(
    CONTROL,
    `
    801 -X2:2 -A5:L+
    802 -X2:37 -A5:M
    801 -A5:L+ -A2:L+ 14
    802 -A5:M -A2:M 24
    811 -A5:Q0 -K5:A1
    812 -A5:Q1 -K6:A1
    813 -A5:Q2 -K3:A1
    821 -K5:A2 -X2:38
    822 -K6:A2 -X2:39
    823 -K3:A2 -X2:40`,
  ),
  captions: { 80: 'Close -Q1', 130: 'Open -Q1', 180: 'Feeder tripped', 330: 'Station network' },
});

/**
 * Tag, contact pins and caption of each signal. The pins must be two numbers with one blank
 * between them, since the wires are made by splitting there. They are contacts that the other
 * pages leave free: -K1 gives 41-44 because its first three are taken. The order fixes the
 * terminals on -X3, so an entry put in the middle renumbers all behind it.
 */
const SIGNALS = [
  ['-K1', '41 44', '-Q1 closed'],
  ['-K2', '21 24', '-Q1 tripped'],
  ['-K3', '21 24', 'Feeder tripped'],
  ['-K4', '31 34', 'Earth fault'],
  ['-Q1', '23 24', 'Spring charged'],
  ['-S3', '21 22', 'Emergency off'],
] as const;

/**
 * Each contact lies between two terminals of -X3 and touches no feed of this board, so the voltage
 * has to come from the station's side. -S3 is the one normally closed contact here: its signal is
 * the circuit opening.
 */
const station = sheet('MDB', ['Signals to the station control', 'الإشارات إلى تحكم المحطة'], {
  places: SIGNALS.flatMap(([tag, pins], i) => [
    ...strip(65 + i * 58, 45, '-X3', String(2 * i + 1), 0),
    put(65 + i * 58, 115, tag, tag === '-S3' ? 'estop-nc' : 'no', pins),
    ...strip(65 + i * 58, 225, '-X3', String(2 * i + 2), 0),
  ]),
  wires: wires(
    ['OG', 1],
    SIGNALS.flatMap(([tag, pins], i) => {
      const [top, bottom] = pins.split(' ');
      // For -S3, at index 5, this gives 911 from -X3:11 to -S3:21 and 912 from -S3:22 to -X3:12.
      // Odd numbers go in, even ones come back.
      return [
        `${901 + 2 * i} -X3:${2 * i + 1} ${tag}:${top}`,
        `${902 + 2 * i} ${tag}:${bottom} -X3:${2 * i + 2}`,
      ];
    }).join('\n'),
  ),
  captions: Object.fromEntries(SIGNALS.map(([, , text], i) => [65 + i * 58, text])),
});

/**
 * Heater, fan and light share the circuit of -F6, which arrives at -X4:3 and 4. Bridges pass the
 * live side on from 3 to 8 to 10 and the neutral from 4 to 9 to 11; without the first link, both
 * fan and light are dead. The socket has the terminals 5, 6 and 7 to itself, from -F7. -B2 opens
 * to stop the heater, while -B3 closes to start the fan.
 */
const auxiliaries = sheet('MDB', ['Heater, fan, light and socket', 'التدفئة والتهوية والإنارة والمقبس'], {
  rotate: 90,
  places: [
    ...strip(65, 45, '-X4', '3', 0),
    put(65, 80, '-B2', 'thermo-nc', '1 2'),
    put(65, 150, '-E1', 'heater', 'L N'),
    ...strip(65, 225, '-X4', '4', 0),
    ...strip(145, 45, '-X4', '8', 0),
    ...strip(175, 225, '-X4', '9', 0),
    put(145, 80, '-B3', 'thermo-no', '1 2'),
    put(145, 150, '-M1', 'fan', 'L N'),
    ...strip(235, 45, '-X4', '10', 0),
    put(235, 150, '-E2', 'lamp', 'L N'),
    ...strip(235, 225, '-X4', '11', 0),
    ...strip(315, 45, '-X4', '5 6 7', 10),
    put(315, 150, '-XS1', 'socket', 'L N PE'),
  ],
  wires: [
    ...wires(
      ['BK', 1.5],
      `
      - -X4:3 -X4:8 -12
      - -X4:8 -X4:10 -12
      - -X4:4 -X4:9 8
      - -X4:9 -X4:11 8`,
      BRIDGE,
    ),
    ...wires(
      ['BK', 1.5],
      `
      1001 -X4:3 -B2:1
      1002 -B2:2 -E1:L
      1004 -X4:8 -B3:1
      1005 -B3:2 -M1:L
      1007 -X4:10 -E2:L`,
    ),
    ...wires(
      ['BU', 1.5],
      `
      1003 -E1:N -X4:4
      1006 -M1:N -X4:9 9
      1008 -E2:N -X4:11`,
    ),
    ...wires(POWER, '1011 -X4:5 -XS1:L'),
    ...wires(NEUTRAL, '1012 -X4:6 -XS1:N'),
    ...wires(EARTH, 'PE -X4:7 -XS1:PE', PE),
  ],
  captions: { 65: 'Heater 150 W', 150: 'Fan', 235: 'Light', 325: 'Socket 230 V' },
});

/**
 * The wire numbers follow this order: the first page counts from 101, the fourth from 401, the
 * last from 1001. A wire that continues on another page keeps its number, as 111 to 113 do on the
 * second. A page put in between would break the pattern for those after it.
 */
export const mdbSheets = [
  supply,
  current,
  control,
  breaker,
  states,
  trips,
  earthFault,
  remote,
  station,
  auxiliaries,
];
