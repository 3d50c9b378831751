/*
 * Turns a place on a wiring sheet into a drawn symbol plus the geometry that wiring needs.
 * `drawSymbol` picks a shape by the place's kind and hands it a `Draft`; the shape draws with it
 * and, through the same object, records terminals, number boxes, tag positions and covered areas
 * in one `Drawn`. What the shape returns is where the tag goes, so the tag is printed last. Wires
 * later start from the recorded ports, and wire labels keep clear of the recorded bodies. All
 * measures are in page units with y growing downwards.
 */
import type { Place, SymbolKind } from '../description.ts';
import { LINE, type Pen, type Rect, type XY } from './pen.ts';

/** Circuit symbols as IEC 60617 has them. Each stands with its first terminal at its place. */

/** Where a wire can meet a terminal. */
export interface Port {
  x: number;
  y: number;
  /** The side the wire leaves to; a bar is met anywhere between two ends. */
  side: 'up' | 'down' | 'both' | { from: number; to: number };
}

/**
 * The maps are keyed by pin name, so a name used twice in one place keeps the later terminal.
 */
export interface Drawn {
  place: Place;
  ports: Map<string, Port>;
  /** Boxes of the printed terminal numbers. */
  numbers: Map<string, Rect>;
  /** Box of the printed device tag. */
  tag: Rect;
  /** Where the tag may be printed again for a terminal that stands far from it: the start of the base line. */
  repeats: Map<string, XY>;
  /** What the symbol covers: no label may stand here. */
  bodies: Rect[];
}

/** Distance between the poles of one device. */
const POLE = 10;
const NUMBER = 2.9;
const TAG = 4;

/** Draws a symbol, its terminal numbers and, unless a neighbour carries it, its tag with a small note below. */
export function drawSymbol(pen: Pen, place: Place, note: string, tagged: boolean): Drawn {
  // A tag box of width zero means that no tag was printed here; wiring tests that width and then
  // takes the tag of a neighbour to the left.
  const drawn: Drawn = {
    place,
    ports: new Map(),
    numbers: new Map(),
    repeats: new Map(),
    tag: [0, 0, 0, 0],
    bodies: [],
  };
  const tagAt = SHAPES[place.as](new Draft(pen, drawn), place);
  if (tagAt && tagged) {
    const [x, y] = tagAt;
    drawn.tag = pen.text(x, y, place.tag, { size: TAG, bold: true, align: 'end' });
    drawn.bodies.push(drawn.tag);
    // This note hangs on the tag and vanishes with it. It is separate from `place.note`, which
    // coils, motors and boxes print themselves.
    if (note) drawn.bodies.push(pen.text(x, y + 3.5, note, { size: 2.6, align: 'end' }));
  }
  return drawn;
}

/** One symbol being drawn: its lines, and the terminals it gives to the wires. */
class Draft {
  constructor(
    readonly pen: Pen,
    private readonly drawn: Drawn,
  ) {}

  /**
   * Registers a terminal and prints its number, whose box also counts as a body so that labels
   * avoid it. By default the number stands just right of the lead and within the symbol's height:
   * for a contact at y = 40 the base lines are 42.5 at the top and 55.6 at the bottom terminal.
   */
  port(
    name: string,
    x: number,
    y: number,
    side: Port['side'],
    number: XY = [x + 1, side === 'up' ? y + 2.5 : y - 0.4],
  ): void {
    this.drawn.ports.set(name, { x, y, side });
    const box = this.pen.text(...number, name, { size: NUMBER });
    this.drawn.numbers.set(name, box);
    this.drawn.bodies.push(box);
  }

  /**
   * Only notes the spot. Wiring prints the tag there if the terminal has a wire and its number is
   * far from the main tag.
   */
  repeatTag(name: string, at: XY): void {
    this.drawn.repeats.set(name, at);
  }

  body(x: number, y: number, w: number, h: number): void {
    this.drawn.bodies.push([x, y, w, h]);
  }

  line(...points: XY[]): void {
    wire(this.pen, ...points);
  }

  /** A linkage between the moving parts. */
  linkage(...points: XY[]): void {
    this.pen.line(points, { width: LINE.thin, dash: [1.2, 0.8] });
  }
}

/**
 * Draws one kind and returns the right-hand end of the tag's base line, or undefined for no tag.
 */
type Shape = (d: Draft, place: Place) => XY | undefined;

/** Height of a contact, coil or lamp between its terminals. */
const H = 16;
/** Height of a power device. */
export const BREAKER = 24;

/**
 * Needs two pins, the upper one first.
 */
function ends(d: Draft, { x, y, pins }: Place, height = H): void {
  d.port(pins[0]!, x, y, 'up');
  d.port(pins[1]!, x, y + height, 'down');
}

/** A contact that closes: the moving part hangs on the lower lead. */
function makes(d: Draft, x: number, y: number): void {
  d.line([x, y], [x, y + 4.5]);
  d.line([x, y + H], [x, y + 11.5], [x - 3.8, y + 4.2]);
}

/**
 * The upper lead hooks 3.6 to the right and the moving part leans across that hook, so the contact
 * reads as closed at rest.
 */
function breaks(d: Draft, x: number, y: number): void {
  d.line([x, y], [x, y + 4.8], [x + 3.6, y + 4.8]);
  d.line([x, y + H], [x, y + 11.5], [x + 4, y + 3.4]);
}

/**
 * `operated` draws what moves the contact, at the left end of a linkage; without it the tag moves
 * 7 closer.
 */
const contact =
  (closes: boolean, operated?: (d: Draft, x: number, y: number) => void): Shape =>
  (d, place) => {
    const { x, y } = place;
    ends(d, place);
    (closes ? makes : breaks)(d, x, y);
    d.body(x - 5, y + 3, 10, 10);
    if (!operated) return [x - 6, y + 9.2];
    const middle = y + 8;
    // Starts on the slanted moving part, which at mid-height lies about 1.9 left of the lead when
    // it closes and 1.8 right when it opens.
    d.linkage([x + (closes ? -1.9 : 1.8), middle], [x - 9, middle]);
    operated(d, x - 9, middle);
    d.body(x - 12, y + 4, 12, 8);
    return [x - 13, y + 9.2];
  };

const pushed = (d: Draft, x: number, y: number) =>
  d.line([x + 1.4, y - 2.2], [x, y - 2.2], [x, y + 2.2], [x + 1.4, y + 2.2]);
const turned = (d: Draft, x: number, y: number) =>
  d.line([x + 1.4, y - 2.2], [x, y - 2.2], [x, y + 2.2], [x - 1.4, y + 2.2]);
const mushroom = (d: Draft, x: number, y: number) => {
  d.pen.arc(x + 1.2, y, 2.4, 90, 270, { width: LINE.wire });
  d.line([x + 1.2, y - 2.4], [x + 1.2, y + 2.4]);
};
/**
 * The white fill covers the end of the linkage, so this has to be drawn after it.
 */
const warmed = (d: Draft, x: number, y: number) => {
  d.pen.rect(x - 3, y - 2.2, 4.4, 4.4, { width: LINE.normal, fill: '#fff' });
  d.pen.text(x - 0.8, y + 1, 't°', { size: 2.8, align: 'middle' });
};

/** Several poles beside each other, each `draw`n, joined by a linkage at `at`. */
const poles =
  (draw: (d: Draft, x: number, y: number) => void, linked = true): Shape =>
  (d, { x, y, pins }) => {
    // Pins come in pairs, top then bottom: 1, 2, 3, 4, 5, 6 give three poles at x, x + 10 and x +
    // 20, the second with 3 above and 4 below.
    const count = Math.ceil(pins.length / 2);
    for (let i = 0; i < count; i++) {
      const px = x + i * POLE;
      draw(d, px, y);
      d.port(pins[2 * i]!, px, y, 'up');
      d.port(pins[2 * i + 1]!, px, y + BREAKER, 'down');
      // The first pole stands beside the tag and needs no repeat. Both pins of a later pole get
      // the same point, which lets wiring print the tag there once.
      if (i > 0) for (const pin of pins.slice(2 * i, 2 * i + 2)) d.repeatTag(pin, [px + 0.7, y + 13.4]);
    }
    if (linked) d.linkage([x - 6, y + 8.2], [x + (count - 1) * POLE - 2, y + 8.2]);
    d.body(x - 6, y + 3, (count - 1) * POLE + 9, 18);
    return [x - 7.5, y + 10];
  };

const wire = (pen: Pen, ...points: XY[]) => pen.line(points, { width: LINE.wire });

/**
 * Stops at y + 14, short of the lower terminal; the caller draws the rest of the lead down to
 * `BREAKER`.
 */
const blade = (pen: Pen, x: number, y: number) => {
  wire(pen, [x, y], [x, y + 4.5]);
  wire(pen, [x, y + 14], [x, y + 11.5], [x - 3.8, y + 4.2]);
};

/** One pole of a breaker, `BREAKER` high: contact, the cross of a breaker, and the release's step aside. */
export function drawBreaker(pen: Pen, x: number, y: number): void {
  blade(pen, x, y);
  wire(pen, [x - 1.2, y + 3.3], [x + 1.2, y + 5.7]);
  wire(pen, [x + 1.2, y + 3.3], [x - 1.2, y + 5.7]);
  wire(pen, [x, y + 14], [x, y + 15], [x - 2.2, y + 15], [x - 2.2, y + 18], [x, y + 18], [x, y + BREAKER]);
}

/** One fuse, as high as a breaker. */
export function drawFuse(pen: Pen, x: number, y: number): void {
  wire(pen, [x, y], [x, y + BREAKER]);
  pen.rect(x - 1.6, y + 7, 3.2, 10, { width: LINE.wire });
}

const breaking = poles((d, x, y) => drawBreaker(d.pen, x, y));

const motor =
  (phases: string): Shape =>
  (d, { x, y, pins, note = '' }) => {
    const middle = x + ((pins.length - 1) * POLE) / 2;
    const r = 9;
    pins.forEach((pin, i) => {
      const px = x + i * POLE;
      // Draws the leads together so that they meet the circle. With three pins dx is -4.5, 0 and
      // 4.5, and the outer leads end at y + 6.2, the middle one at y + 5. More than five pins
      // would push dx beyond the radius and make the square root NaN.
      const dx = (px - middle) * 0.45;
      d.line([px, y], [px, y + 2], [middle + dx, y + 5 + r - Math.sqrt(r * r - dx * dx)]);
      d.port(pin, px, y, 'up');
      d.repeatTag(pin, [px + 1, y - 0.6]);
    });
    d.pen.circle(middle, y + 5 + r, r, { width: LINE.wire });
    d.pen.text(middle, y + 5 + r, 'M', { size: 5, bold: true, align: 'middle' });
    d.pen.text(middle, y + 9.5 + r, phases, { size: 3.4, align: 'middle' });
    d.pen.text(middle, y + 10 + 2 * r, note, { size: 3, bold: true, align: 'middle' });
    d.body(middle - r, y + 2, 2 * r, 2 * r + 8);
    return [middle - r - 3, y + 6 + r];
  };

/** Half a row of terminals each; "|" parts those on top from those below. */
const box: Shape = (d, { x, y, pins, w = 30, note = '' }) => {
  // Without a "|" all pins go on top and the lower row is empty.
  const cut = pins.includes('|') ? pins.indexOf('|') : pins.length;
  const rows = [pins.slice(0, cut), pins.slice(cut + 1)];
  // The longer row sets the pitch for both, so terminals line up: a width of 30 with three pins
  // above and two below puts them at 5, 15, 25 and at 5, 15.
  const pitch = w / Math.max(...rows.map((row) => row.length));
  const h = 20;
  d.pen.rect(x, y, w, h, { width: LINE.wire });
  rows[0]!.forEach((pin, i) => {
    // A "." keeps its slot free without making a terminal.
    if (pin !== '.') d.port(pin, x + (i + 0.5) * pitch, y, 'up', [x + (i + 0.5) * pitch - 1.4, y + 3.8]);
    d.repeatTag(pin, [x + (i + 0.5) * pitch - 1.8, y + 6.4]);
  });
  rows[1]!.forEach((pin, i) => {
    if (pin !== '.')
      d.port(pin, x + (i + 0.5) * pitch, y + h, 'down', [x + (i + 0.5) * pitch - 1.4, y + h - 1.4]);
    d.repeatTag(pin, [x + (i + 0.5) * pitch - 1.8, y + h - 4.4]);
  });
  d.pen.text(x + w / 2, y + h / 2 + 1, note, { size: 2.8, align: 'middle' });
  d.body(x, y, w, h);
  return [x - 2, y + h / 2 + 1.2];
};

/**
 * The record type demands a shape for each kind. `contact`, `poles` and `motor` are called while
 * the module loads, so these constants must stay above the table.
 */
const SHAPES: Record<SymbolKind, Shape> = {
  no: contact(true),
  nc: contact(false),
  'push-no': contact(true, pushed),
  'push-nc': contact(false, pushed),
  'estop-nc': contact(false, mushroom),
  'switch-no': contact(true, turned),
  'thermo-nc': contact(false, warmed),
  'thermo-no': contact(true, warmed),
  coil(d, place) {
    const { x, y, note = '' } = place;
    ends(d, place);
    d.line([x, y], [x, y + 4.5]);
    d.line([x, y + 11.5], [x, y + H]);
    d.pen.rect(x - 6, y + 4.5, 12, 7, { width: LINE.wire });
    d.pen.text(x, y + 9, note, { size: 2.5, align: 'middle' });
    d.body(x - 6, y + 3, 12, 10);
    return [x - 7.5, y + 9.2];
  },
  lamp(d, place) {
    const { x, y } = place;
    const r = 4.2;
    // Half the diagonal's extent, so that the cross ends on the circle.
    const s = r * Math.SQRT1_2;
    ends(d, place);
    d.line([x, y], [x, y + 8 - r]);
    d.line([x, y + 8 + r], [x, y + H]);
    d.pen.circle(x, y + 8, r, { width: LINE.wire });
    d.line([x - s, y + 8 - s], [x + s, y + 8 + s]);
    d.line([x + s, y + 8 - s], [x - s, y + 8 + s]);
    d.body(x - r, y + 3, 2 * r, 10);
    return [x - 6, y + 9.2];
  },
  terminal(d, { x, y, pins }) {
    d.port(pins[0]!, x, y, 'both', [x + 2, y + 1.1]);
    d.repeatTag(pins[0]!, [x + 1, y - 2]);
    return [x - 2.4, y + 1.4];
  },
  /** Terminals joined by a plug-in bridge. */
  comb(d, { x, y, pins, w = POLE }) {
    // Here `w` is the distance between neighbouring terminals, not the whole width.
    pins.forEach((pin, i) => {
      d.line([x + i * w, y], [x + i * w, y + 3.2]);
      d.port(pin, x + i * w, y, 'both', [x + i * w + 1.8, y + 1.1]);
      d.repeatTag(pin, [x + i * w + 1, y - 2]);
    });
    d.line([x, y + 3.2], [x + (pins.length - 1) * w, y + 3.2]);
    return [x - 2.4, y + 1.4];
  },
  mcb: breaking,
  motorbreaker(d, place) {
    // The poles bring the ports, bodies and tag position; only the dashed frame is added.
    const at = breaking(d, place);
    const count = Math.ceil(place.pins.length / 2);
    d.pen.rect(place.x - 6, place.y + 2.8, (count - 1) * POLE + 12.5, 17.5, {
      width: LINE.thin,
      dash: [1.2, 0.8],
    });
    return at;
  },
  contactor: poles((d, x, y) => {
    blade(d.pen, x, y);
    d.pen.arc(x - 1.3, y + 4.5, 1.3, 180, 360, { width: LINE.wire });
    d.line([x, y + 14], [x, y + BREAKER]);
  }),
  fuses: poles((d, x, y) => drawFuse(d.pen, x, y), false),
  motor: motor('3 ~'),
  fan: motor('1 ~'),
  // The place marks the middle of the symbol, not a terminal: the two pins stand 5 to either side
  // and 14 below it.
  ct(d, { x, y, pins }) {
    d.pen.line(
      [
        [x - 8, y + 5],
        [x + 8, y + 5],
      ],
      { width: LINE.heavy },
    );
    d.pen.circle(x, y + 5, 3.6, { width: LINE.wire });
    [-1, 1].forEach((side, i) => {
      d.line([x + side * 1.6, y + 8.2], [x + side * 5, y + 10.5], [x + side * 5, y + 14]);
      d.port(pins[i]!, x + side * 5, y + 14, 'down');
    });
    d.body(x - 8, y, 16, 13);
    return [x + 5, y - 1];
  },
  spd: box,
  box,
  socket(d, { x, y, pins }) {
    // Laid out for three pins, the second in the middle; the leads close up from 10 apart to 2.
    const middle = x + POLE;
    pins.forEach((pin, i) => {
      d.line(
        [x + i * POLE, y],
        [x + i * POLE, y + 3],
        [middle + (i - 1) * 2, y + 6],
        [middle + (i - 1) * 2, y + 9],
      );
      d.port(pin, x + i * POLE, y, 'up');
      d.repeatTag(pin, [x + i * POLE + 1, y - 0.6]);
    });
    d.pen.arc(middle, y + 14.5, 5.5, 180, 360, { width: LINE.wire });
    d.line([middle - 5.5, y + 9], [middle + 5.5, y + 9]);
    d.body(x, y + 3, 2 * POLE, 12);
    return [x - 2, y + 6];
  },
  heater(d, place) {
    const { x, y } = place;
    ends(d, place);
    d.line([x, y], [x, y + 3]);
    d.line([x, y + 13], [x, y + H]);
    d.pen.rect(x - 2.4, y + 3, 4.8, 10, { width: LINE.wire });
    for (const k of [5.5, 8, 10.5]) d.line([x - 2.4, y + k], [x + 2.4, y + k]);
    d.body(x - 3, y + 3, 6, 10);
    return [x - 4.5, y + 9.2];
  },
  // Each pin is a bar of its own, 6 below the one before. Its port spans the whole length, so a
  // wire may land anywhere on it.
  bars(d, { x, y, w = 100, pins, tag }) {
    pins.forEach((pin, i) => {
      const at = y + i * 6;
      d.pen.line(
        [
          [x, at],
          [x + w, at],
        ],
        { width: LINE.heavy, ...(pin === 'PE' ? { colour: '#2e7d32', dash: [6, 1.5] } : {}) },
      );
      d.port(pin, x, at, { from: x, to: x + w }, [x - 6, at + 1]);
      d.body(x, at - 0.5, w, 1);
    });
    // Covers the column of bar names at the left.
    d.body(x - 8, y - 1, 8, pins.length * 6);
    const middle = y + ((pins.length - 1) * 6) / 2 + 1.2;
    return tag ? [x - 8.5, middle] : undefined;
  },
};
