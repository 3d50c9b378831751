// What a panel measures, told from nothing but the boxes of its parts.
import { bigOf, boxOver, type SizeBox, unionOf } from './boxes.ts';
import { type Limits, limitsWith } from './limits.ts';
import { type MeasurePiece, norm, type Piece } from './pieces.ts';
import { type MeasureAnalysis, VERSION } from './record.ts';
import { sectionsOf } from './sections.ts';

const ENC_KINDS = ['enclosure', 'door'];
const CAP_KINDS = ['enclosure', 'other', 'plate'];

/** Words that name a plinth or a canopy, anywhere a word begins. */
const RX_PLINTH = /(^|[^a-z])(base|plinth|sockel|socle)/i;
const RX_CANOPY = /(^|[^a-z])(canopy|roof|dach|hood)/i;

/** Models give places in steps of up to this, metres: a slab just as high as the limit may read a little higher. */
const STEP = 0.0001;

/** Tells body, plinth, canopy and sections apart. Reads nothing but its arguments and never throws. */
export function analyze(
  pieces?: readonly MeasurePiece[] | null,
  opt?: Parameters<typeof limitsWith>[0],
): MeasureAnalysis {
  const limits = limitsWith(opt);
  const all = (pieces ?? []).map(norm).filter((piece) => piece !== null);
  const nothing: MeasureAnalysis = {
    ok: false,
    version: VERSION,
    units: 'm',
    rule: 'none',
    approx: false,
    body: null,
    plinth: null,
    canopy: null,
    total: null,
    sections: [],
    posts: 0,
  };
  if (all.length === 0) return nothing;

  const enclosure = all.filter(({ kind }) => ENC_KINDS.includes(kind));
  if (enclosure.length === 0) {
    const body = unionOf(bigOf(all, limits.bigFrac))!;
    return { ...nothing, ok: true, rule: 'all-parts', approx: true, body, total: body, sections: [body] };
  }

  const { under, over } = caps(all, enclosure, limits);
  const parts = enclosure.filter((piece) => !under.includes(piece) && !over.includes(piece));
  const big = bigOf(parts.length > 0 ? parts : enclosure, limits.bigFrac);
  const [plinth, canopy, whole] = [unionOf(under), unionOf(over), unionOf(big)!];
  // Exports often let them reach a little into the body.
  const body = boxOver({
    ...whole,
    y0: Math.max(whole.y0, plinth?.y1 ?? whole.y0),
    y1: Math.min(whole.y1, canopy?.y0 ?? whole.y1),
  });
  const total = boxOver({ ...body, y0: plinth?.y0 ?? body.y0, y1: canopy?.y1 ?? body.y1 });
  return { ...nothing, ok: true, body, plinth, canopy, total, ...sectionsOf(parts, big, body, limits) };
}

/** The slabs under and over the enclosure that make its plinth and its canopy. */
function caps(all: readonly Piece[], enclosure: readonly Piece[], limits: Limits) {
  const { capMinH, capMaxH, capMinW, capMinD, bigFrac } = limits;
  const extent = unionOf(enclosure)!;
  const isSlab = ({ w, h, d }: Piece) =>
    h >= capMinH - STEP && h <= capMaxH + STEP && w >= capMinW * extent.w && d >= capMinD * extent.d;
  const isNamed = ({ text, h }: Piece, name: RegExp) => h <= capMaxH + 0.05 + STEP && name.test(text);
  const slabs = all.filter(({ kind }) => CAP_KINDS.includes(kind));
  const low = slabs.filter((piece) => isSlab(piece) || isNamed(piece, RX_PLINTH));
  const high = slabs.filter((piece) => isSlab(piece) || isNamed(piece, RX_CANOPY));
  const between = enclosure.filter((piece) => !low.includes(piece) && !high.includes(piece));
  const core = unionOf(bigOf(between.length > 0 ? between : enclosure, bigFrac))!;
  const under = stackUnder(core, low);
  const over = stackOver(core, high, under);
  return { under, over };
}

/** From the floor up, the slabs that stand on each other as far as the core's bottom. */
function stackUnder(core: SizeBox, slabs: readonly Piece[]): Piece[] {
  const stack: Piece[] = [];
  let top = Math.min(core.y0, ...slabs.map(({ y0 }) => y0));
  for (const slab of slabs.filter(({ y1 }) => y1 <= core.y0 + 0.03).sort((a, b) => a.y0 - b.y0)) {
    if (slab.y0 > top + 0.02) continue;
    stack.push(slab);
    top = Math.max(top, slab.y1);
  }
  return stack;
}

/** From the highest down, the slabs that lie under each other as far as the core's top. */
function stackOver(core: SizeBox, slabs: readonly Piece[], taken: readonly Piece[]): Piece[] {
  const stack: Piece[] = [];
  let bottom = Math.max(core.y1, ...slabs.map(({ y1 }) => y1));
  const free = slabs.filter((slab) => !taken.includes(slab) && slab.y0 >= core.y1 - 0.01);
  for (const slab of free.sort((a, b) => b.y1 - a.y1)) {
    if (slab.y1 < bottom - 0.02) continue;
    stack.push(slab);
    bottom = Math.min(bottom, slab.y0);
  }
  return stack;
}
