/** What stands on the mounting plate around the devices: rails, ducts, copper, covers and labels. */
import { withPoles } from './breakers.ts';
import { poleCentres, polePorts, throughPorts } from './fittings.ts';
import {
  COPPER,
  circle,
  type Drawing,
  EARTH,
  FACE,
  GLASS,
  HOUSING,
  line,
  outline,
  PHASE_ROLES,
  RECESS,
  rect,
  type Shape,
  slot,
  tag,
  times,
} from './shapes.ts';

function endPorts(w: number, h: number): Drawing['ports'] {
  return [
    { id: 'in', x: 0, y: h / 2 },
    { id: 'out', x: w, y: h / 2 },
  ];
}

/** Upright copper, one bar on the middle of each pole of the breaker whose width it is given. */
function poleBars(family: string, name: Drawing['name'], poles: number, h: number): Drawing {
  const w = 35 * poles;
  const xs = poleCentres(poles, w);
  return {
    key: `${family}_${poles}P`,
    name: withPoles(name, poles),
    size: [w, h],
    shapes: xs.map((x, i) => rect(x - 10, 0, 20, h, { f: COPPER, role: PHASE_ROLES[i]! })),
    ports: polePorts(xs, h),
  };
}

/** A bar for outgoing wires. Its ways are strokes: holes would stretch into slots. */
function terminalBar(key: string, name: Drawing['name'], ends: Shape[]): Drawing {
  return {
    key,
    name,
    size: [500, 16],
    shapes: [
      rect(0, 0, 500, 16, outline(COPPER)),
      ...times(16, (i) => line(100 + 24 * i, 4.5, 100 + 24 * i, 11.5)),
      ...ends,
    ],
    ports: endPorts(500, 16),
    // Not in the middle, where two cubicles meet.
    slots: [slot('NAME', 56, 10.6, 10.5, { b: 1 })],
  };
}

export const plateItems: Drawing[] = [
  {
    key: 'DIN_RAIL',
    name: ['DIN rail', 'سكة DIN'],
    size: [300, 35],
    shapes: [rect(0, 0, 300, 35, { f: HOUSING }), rect(0, 5, 300, 25, { f: FACE })],
  },
  // Ducts and channels are placed lying and standing without being turned: nothing in them has a direction.
  {
    key: 'DUCT',
    name: ['Wiring duct', 'مجرى أسلاك'],
    size: [300, 40],
    shapes: [rect(0, 0, 300, 40, outline(RECESS))],
  },
  {
    key: 'CHANNEL',
    name: ['Channel or support', 'قناة أو حامل'],
    size: [300, 30],
    shapes: [rect(0, 0, 300, 30, { f: RECESS })],
  },
  {
    key: 'COMB_BUSBAR',
    name: ['Comb busbar', 'قضيب توزيع مشطي'],
    size: [216, 8],
    shapes: [rect(0, 0, 216, 8, { f: COPPER }), rect(0, 0, 216, 4.5, { f: RECESS })],
    ports: endPorts(216, 8),
  },
  {
    key: 'BUSBAR_H',
    name: ['Busbar, horizontal', 'قضيب توزيع أفقي'],
    size: [600, 30],
    shapes: [rect(0, 0, 600, 30, outline(COPPER))],
    ports: endPorts(600, 30),
    slots: [slot('NAME', 300, 21.5, 16, { b: 1 })],
  },
  {
    key: 'BUSBAR_V',
    name: ['Busbar, vertical', 'قضيب توزيع رأسي'],
    size: [20, 400],
    shapes: [rect(0, 0, 20, 400, outline(COPPER))],
    ports: throughPorts(10, 400),
  },
  ...[3, 4].map((poles) => poleBars('BUSBAR_RISER', ['Busbar riser', 'قضبان توزيع صاعدة'], poles, 400)),
  ...[3, 4].map((poles) => poleBars('MCCB_LINK', ['Breaker links', 'وصلات قاطع'], poles, 90)),
  {
    key: 'BUSBAR_SHROUD',
    name: ['Clear busbar shroud', 'غطاء شفاف لقضبان التوزيع'],
    size: [160, 400],
    shapes: [rect(0, 0, 160, 400, { f: GLASS, dash: 1 })],
  },
  terminalBar('N_BAR', ['Neutral bar', 'قضيب المحايد'], []),
  terminalBar(
    'PE_BAR',
    ['Earth bar', 'قضيب التأريض'],
    [0, 482].map((x) => rect(x, 0, 18, 16, EARTH)),
  ),
  {
    key: 'COVER_PLATE',
    name: ['Sealed cover', 'غطاء مختوم'],
    size: [400, 400],
    shapes: [
      rect(0, 0, 400, 400, outline(HOUSING), 4),
      ...[18, 382].flatMap((y) =>
        [18, 382].flatMap((x) => [circle(x, y, 7, { f: FACE }), line(x - 4, y + 4, x + 4, y - 4)]),
      ),
    ],
  },
];

export const labels: Drawing[] = [
  {
    key: 'LABEL_STRIP',
    name: ['Label strip', 'شريط تسمية'],
    size: [18, 10],
    stretch: 'scale',
    shapes: [rect(0, 0, 18, 10, { f: FACE })],
    slots: [tag(9, 7.6, 4.8)],
  },
  // Keeps its proportions, so that a load name of 17 letters still fits the small plate under a starter.
  {
    key: 'LABEL_PLATE',
    name: ['Label plate', 'لافتة تسمية'],
    size: [138, 30],
    shapes: [rect(0, 0, 138, 30, { f: FACE }, 2)],
    slots: [slot('LOAD', 69, 19.7, 13)],
  },
];
