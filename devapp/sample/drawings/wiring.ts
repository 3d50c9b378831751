import type { Panel, Place, Wire, WiringSheet } from '../description.ts';
import { LINE, overlap, type Pen, type Rect, widthOf, type XY } from './pen.ts';
import { junctions, route } from './route.ts';
import { type Drawn, drawSymbol, type Port } from './symbols.ts';

/** A wire as it stands on its page. */
export interface DrawnWire {
  wire: Wire;
  points: XY[];
  /** The stack of number, colour and cross-section; absent for a wire without a number. */
  label?: Rect;
  from?: DrawnEnd;
  to?: DrawnEnd;
}

/** Boxes of a terminal's number and of its device's tag. */
export interface DrawnEnd {
  pin: Rect;
  tag: Rect;
}

/** Tells where a terminal of a device is drawn, such as "/9.3" for page and column; empty when nowhere. */
export type References = (tag: string, pin: string) => string;

const splitEnd = (end: string): [tag: string, pin: string] => {
  const at = end.indexOf(':');
  return [end.slice(0, at), end.slice(at + 1)];
};

/** Up to this distance a terminal's number is read together with the tag, mm. */
const NEAR = 18;

/** The distance between the middles of two boxes. */
const apart = (a: Rect, b: Rect) =>
  Math.hypot(a[0] - b[0] + (a[2] - b[2]) / 2, a[1] - b[1] + (a[3] - b[3]) / 2);

/** Draws a wiring page and tells where its wires came to lie. */
export function drawWiring(pen: Pen, panel: Panel, sheet: WiringSheet, refer: References): DrawnWire[] {
  const symbols = sheet.places.map((place) =>
    drawSymbol(pen, place, besideTag(panel, place, refer), !followsItsStrip(place, sheet.places)),
  );
  const wired = new Set(sheet.wires.flatMap(({ from, to }) => [from, to]));
  const tags = new Map(symbols.map((symbol) => [symbol, printedTags(pen, symbols, symbol, wired)]));
  const taken = symbols.flatMap((symbol) => [...symbol.bodies, ...tags.get(symbol)!.slice(1)]);
  for (const { x, text } of sheet.captions)
    taken.push(pen.text(x, 263, text, { size: 3.2, align: 'middle' }));

  const find = (end: string): { port: Port; end: DrawnEnd } | undefined => {
    const [tag, pin] = splitEnd(end);
    for (const symbol of symbols) {
      const port = symbol.place.tag === tag && symbol.ports.get(pin);
      if (!port) continue;
      const number = symbol.numbers.get(pin)!;
      const nearest = tags.get(symbol)!.reduce((a, b) => (apart(b, number) < apart(a, number) ? b : a));
      return { port, end: { pin: number, tag: nearest } };
    }
    return undefined;
  };

  const drawn = sheet.wires.map((wire): DrawnWire => {
    const from = find(wire.from);
    const to = find(wire.to);
    const here = from ?? to;
    if (!here) throw new Error(`${wire.k}: neither end stands on the page "${sheet.title}"`);
    if (from && to) return { wire, points: route(from.port, to.port, wire.lane), from: from.end, to: to.end };
    const { points, text } = leavePage(pen, here.port, refer(...splitEnd(from ? wire.to : wire.from)));
    taken.push(text);
    return from ? { wire, points, from: here.end } : { wire, points: points.reverse(), to: here.end };
  });

  const net = netsOf(sheet.wires);
  for (const { wire, points } of drawn) {
    pen.line(points, { width: LINE.wire, ...(wire.colour === 'GNYE' ? { colour: '#2e7d32' } : {}) });
  }
  const branches = junctions(drawn.map(({ wire, points }) => ({ net: net(wire), points })));
  for (const [x, y] of [...branches, ...tapsOf(symbols, drawn)]) pen.dot(x, y, 0.8);
  for (const { place, ports } of symbols) {
    if (place.as !== 'terminal' && place.as !== 'comb') continue;
    for (const { x, y } of ports.values()) pen.circle(x, y, 1.3, { width: LINE.wire, fill: '#fff' });
  }
  for (const cable of sheet.cables) {
    const cores = cable.from.map((from, i) => route(find(from)!.port, find(cable.to[i]!)!.port));
    for (const core of cores) pen.line(core, { width: LINE.wire });
    const width = cores.at(-1)![0]![0] - cable.x;
    pen.rect(cable.x - 3, cable.y, width + 6, 3, { width: LINE.normal, fill: '#fff' });
    for (const core of cores)
      pen.line(
        [
          [core[0]![0], cable.y],
          [core[0]![0], cable.y + 3],
        ],
        { width: LINE.wire },
      );
    taken.push(pen.text(cable.x - 5, cable.y + 2, cable.tag, { size: 3.2, align: 'end' }));
    taken.push(pen.text(cable.x - 5, cable.y + 5.2, cable.cores, { size: 2.6, align: 'end' }));
  }
  labelWires(pen, drawn, taken, sheet.turned ?? false);
  return drawn;
}

/** Where wires are fixed to a busbar. */
const tapsOf = (symbols: readonly Drawn[], drawn: readonly DrawnWire[]): XY[] => {
  const heights = symbols
    .filter((s) => s.place.as === 'bars')
    .flatMap((s) => [...s.ports.values()].map((port) => port.y));
  return drawn.flatMap(({ points }) => [points[0]!, points.at(-1)!]).filter(([, y]) => heights.includes(y));
};

/** Terminals of one strip that stand close together share the tag of the first. */
const followsItsStrip = (place: Place, all: readonly Place[]) =>
  place.as === 'terminal' &&
  all.some(
    (p) =>
      p.as === 'terminal' && p.tag === place.tag && p.y === place.y && place.x > p.x && place.x - p.x < 16,
  );

function nearestTag(symbols: readonly Drawn[], { place, tag }: Drawn): Rect {
  if (tag[2]) return tag;
  const same = symbols.filter(
    (s) => s.tag[2] && s.place.tag === place.tag && s.place.y === place.y && s.place.x < place.x,
  );
  return same.reduce((best, s) => (s.place.x > best.place.x ? s : best), same[0]!).tag;
}

/**
 * The boxes of a symbol's tag, the main one first. The workshop finds a terminal by its number near the tag, so the tag
 * is written again, in small print, beside wired terminals that stand far from it.
 */
function printedTags(pen: Pen, symbols: readonly Drawn[], symbol: Drawn, wired: ReadonlySet<string>): Rect[] {
  const { place, numbers, repeats } = symbol;
  const main = nearestTag(symbols, symbol);
  const far = [...repeats].filter(
    ([pin]) => wired.has(`${place.tag}:${pin}`) && apart(main, numbers.get(pin)!) >= NEAR,
  );
  // Both terminals of a pole share one place.
  const places = new Map(far.map(([, at]) => [String(at), at]));
  return [main, ...[...places.values()].map((at) => pen.text(...at, place.tag, { size: 2.2 }))];
}

/** The small print below a tag: a rating, a colour, or the page of the coil that moves a contact. */
function besideTag(panel: Panel, { tag, as }: Place, refer: References): string {
  const device = panel.devices.find((d) => d.tag === tag);
  if (!device) return '';
  if (as === 'mcb') return device.partNumber.slice(device.partNumber.indexOf('-') + 1);
  if (as === 'motorbreaker' || as === 'fuses') return `${device.amps}A`;
  if (as === 'lamp' || as.startsWith('push')) return device.colour ?? '';
  if (as === 'no' || as === 'nc' || as === 'contactor') return refer(tag, 'A1');
  return '';
}

/** Draws the arrow of a wire that goes on elsewhere. */
function leavePage(pen: Pen, { x, y, side }: Port, to: string): { points: XY[]; text: Rect } {
  const down = side === 'down' || (side !== 'up' && y > pen.page.h / 2);
  const step = down ? 1 : -1;
  const end = y + 13 * step;
  pen.line(
    [
      [x - 1.2, end - 1.8 * step],
      [x, end],
      [x + 1.2, end - 1.8 * step],
    ],
    { width: LINE.wire },
  );
  const text = pen.text(x + 0.9, end + step, to, { size: 2.6, turn: 90, align: down ? 'end' : 'start' });
  return {
    points: [
      [x, y],
      [x, end],
    ],
    text,
  };
}

/** Names the potential of each wire: wires that share a terminal share it. */
function netsOf(wires: readonly Wire[]): (wire: Wire) => string {
  const parent = new Map<string, string>();
  const root = (end: string): string => {
    const up = parent.get(end) ?? end;
    return up === end ? end : root(up);
  };
  for (const { from, to } of wires) parent.set(root(from), root(to));
  return (wire) => root(wire.from);
}

const NUMBER = 3.4;
const SMALL = 2.8;
/** Distance between the lines of a label. */
const STEP = 3.2;

/** Writes number, colour and cross-section beside each numbered wire, where nothing else stands. */
function labelWires(pen: Pen, drawn: DrawnWire[], taken: Rect[], turned: boolean): void {
  const lines = drawn.flatMap(({ points }) =>
    points.slice(1).map((b, i): Rect => {
      const a = points[i]!;
      return [
        Math.min(a[0], b[0]) - 0.3,
        Math.min(a[1], b[1]) - 0.3,
        Math.abs(a[0] - b[0]) + 0.6,
        Math.abs(a[1] - b[1]) + 0.6,
      ];
    }),
  );
  const busy = [...taken, ...lines];
  for (const one of drawn) {
    const { n, colour, size } = one.wire;
    if (!n) continue;
    const texts = [n, colour, String(size)];
    const long = Math.max(widthOf(n, NUMBER, true), ...texts.slice(1).map((t) => widthOf(t, SMALL)));
    const high = 2 * STEP + 0.72 * NUMBER;
    const [w, h] = turned ? [high, long] : [long, high];
    const hits = (box: Rect) => busy.filter((b) => overlap(b, box)).length;
    let best: Rect | undefined;
    let least = Number.POSITIVE_INFINITY;
    for (const [x, y] of spots(one.points, w, h)) {
      const count = hits([x - 0.5, y - 1, w + 1, h + 2]);
      if (count < least) [best, least] = [[x, y, w, h], count];
      if (!count) break;
    }
    const [x, y] = best!;
    texts.forEach((text, i) => {
      const style = i ? { size: SMALL } : { size: NUMBER, bold: true };
      const along = 0.72 * NUMBER + i * STEP;
      if (turned) pen.text(x + along, y + h, text, { ...style, turn: 90 });
      else pen.text(x, y + along, text, style);
    });
    busy.push(best!);
    one.label = best!;
  }
}

/** Places for a label of this size beside a line, the best first: right of its longest upright part. */
function* spots(points: readonly XY[], w: number, h: number): Generator<XY> {
  const parts = points.slice(1).map((b, i) => {
    const a = points[i]!;
    return { a, b, upright: a[0] === b[0], length: Math.abs(a[0] - b[0]) + Math.abs(a[1] - b[1]) };
  });
  parts.sort((p, q) => Number(q.upright) - Number(p.upright) || q.length - p.length);
  for (const far of [false, true]) {
    for (const { a, b, upright } of parts) {
      for (const t of [0.5, 0.4, 0.6, 0.3, 0.7, 0.2, 0.8, 0.1, 0.9]) {
        const x = a[0] + (b[0] - a[0]) * t;
        const y = a[1] + (b[1] - a[1]) * t;
        if (upright) yield [far ? x - 1.1 - w : x + 1.1, y - h / 2];
        else yield [x - w / 2, far ? y + 1 : y - 1 - h];
      }
    }
  }
}
