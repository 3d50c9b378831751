// Reads what the app answers. Numbers may come as text and lists may be missing; behind this file the types hold.
import { type Fields, isRecord, listOf, numberOf, recordsOf, textOf } from '../../kit/json-values.ts';
import type { PanelCounts, PanelEntry, TwinAnswer } from '../../workshop/record.ts';
import type {
  EdgeDistances,
  InstallRow,
  InstallSurface,
  ItemDetail,
  NoteFile,
  Plates,
  Punch,
  SurfaceBox,
  WorkshopNote,
} from '../record.ts';

const flag = (value: unknown) => (numberOf(value) ? 1 : 0);
/**
 * Undefined stands for a value without text, so a caller can tell "not given" from a number.
 */
const optional = (value: unknown) => (textOf(value) === '' ? undefined : numberOf(value));
/**
 * A single value counts as a list of one. Blanks are dropped, so positions may shift: 'A', '', 'B'
 * gives 'A', 'B', and the first entry is the first one with text.
 */
const textList = (value: unknown) => (Array.isArray(value) ? value : [value]).map(textOf).filter(Boolean);

const box = ({ u0, u1, v0, v1 }: Fields): SurfaceBox => ({
  u0: numberOf(u0),
  u1: numberOf(u1),
  v0: numberOf(v0),
  v1: numberOf(v1),
});

/**
 * Each side is optional by itself, so a hole or device may be measured from some edges only.
 */
const distances = ({ l, r, t, b }: Fields): EdgeDistances => ({
  l: optional(l),
  r: optional(r),
  t: optional(t),
  b: optional(b),
});

/** Only a hole with a known shape, a size and distances counts as one. */
function punch(given: unknown): Punch | undefined {
  if (!isRecord(given) || !isRecord(given.c)) return undefined;
  const { shape } = given;
  const [w, h] = [numberOf(given.w), numberOf(given.h)];
  // Both sizes must be above 0: w 22 with h 0 gives no punch. The shape test also narrows `shape`
  // from unknown to the two literals returned below.
  if ((shape !== 'circle' && shape !== 'square') || w <= 0 || h <= 0) return undefined;
  const [cx, cy] = [numberOf(given.cx), numberOf(given.cy)];
  // A `d` of 0 becomes undefined, while `cx` and `cy` keep a 0, since that is a valid position.
  return {
    shape,
    w,
    h,
    d: numberOf(given.d) || undefined,
    cx,
    cy,
    c: distances(given.c),
    src: textOf(given.src),
  };
}

/** Null without a key. */
export function readRow(given: unknown): InstallRow | null {
  // The key is required because rows are merged, looked up and asked for by it; a row without one
  // could not be told from another.
  if (!isRecord(given) || !textOf(given.k)) return null;
  // Only the fields named here get through, so a new one in the answer has to be added. `pp` keeps
  // its order, because its first page is taken as the main one: 0, 14, 9 gives 14, 9, and 14 is
  // the main page.
  return {
    k: textOf(given.k),
    i: optional(given.i),
    ord: numberOf(given.ord),
    sf: textOf(given.sf),
    cat: textOf(given.cat),
    box: isRecord(given.box) ? box(given.box) : undefined,
    dist: isRecord(given.dist) ? distances(given.dist) : undefined,
    on: textOf(given.on),
    along: optional(given.along),
    size: listOf(given.size).map(numberOf),
    so: numberOf(given.so),
    punch: punch(given.punch),
    nopn: flag(given.nopn),
    tag: textOf(given.tag),
    pn: textList(given.pn),
    dt: textOf(given.dt),
    desc: textOf(given.desc),
    d: flag(given.d),
    by: textOf(given.by),
    bn: textOf(given.bn),
    be: numberOf(given.be),
    at: textOf(given.at),
    pend: flag(given.pend),
    chg: flag(given.chg),
    nw: flag(given.nw),
    issue: flag(given.issue),
    notes: numberOf(given.notes),
    mech: flag(given.mech),
    pp: listOf(given.pp)
      .map(numberOf)
      .filter((page) => page > 0),
    pg_state: textOf(given.pg_state),
    nodes: textList(given.nodes),
    sg: textOf(given.sg),
  };
}

/** In the answer's order; of several with one key the last counts. */
export function readRows(given: unknown): InstallRow[] {
  // Rows without a key vanish here, as an empty list adds nothing in flatMap. The Map then keeps
  // the place of a key's first row but the content of its last: A, B, A gives the second A, then
  // B.
  const rows = listOf(given).flatMap((row) => readRow(row) ?? []);
  return [...new Map(rows.map((row) => [row.k, row])).values()];
}

/**
 * The four bounds lie on the surface itself, not in a `box` field as with a row. A count `n` of 0
 * becomes 1.
 */
export const readSurfaces = (given: unknown): InstallSurface[] =>
  recordsOf(given).map((surface) => ({
    ...box(surface),
    id: textOf(surface.id),
    type: textOf(surface.type),
    n: numberOf(surface.n) || 1,
    h: numberOf(surface.h),
    w: numberOf(surface.w),
    obj: textOf(surface.obj),
  }));

/** Sizes that are not above 0 are left out. */
export function readPlates(given: unknown): Plates {
  // The pair is wrapped in a second list because flatMap removes one level; a plain pair would
  // fall apart into id and size. One bad side drops the whole plate: h 500 with w 0 leaves no
  // entry.
  const sizes = Object.entries(isRecord(given) ? given : {}).flatMap(([id, size]) =>
    isRecord(size) && numberOf(size.h) > 0 && numberOf(size.w) > 0
      ? [[id, { h: numberOf(size.h), w: numberOf(size.w) }]]
      : [],
  );
  return Object.fromEntries(sizes);
}

/**
 * Null means that no counts were given, which differs from counts of 0.
 */
export const readCounts = (given: unknown): PanelCounts | null =>
  isRecord(given)
    ? { done: numberOf(given.done), total: numberOf(given.total), pct: numberOf(given.pct) }
    : null;

/**
 * Panels without a `loc` are left out, since a panel is chosen by it. The `!` relies on recordsOf
 * passing on records alone, as readCounts gives null for anything else.
 */
export const readPanels = (given: unknown): PanelEntry[] =>
  recordsOf(given)
    .filter((panel) => textOf(panel.loc))
    .map((panel) => ({
      ...readCounts(panel)!,
      loc: textOf(panel.loc),
      name: textOf(panel.name),
      complete: !!flag(panel.complete),
      export_id: numberOf(panel.export_id),
      approx: !!flag(panel.approx),
    }));

/**
 * An answer stays in the list even when its row is unusable, so `ok` and `code` still reach the
 * caller. Unlike in readRows, several answers for one `loc` are not merged.
 */
export const readTwinAnswers = (given: unknown): TwinAnswer<InstallRow>[] =>
  recordsOf(given).map((item) => ({
    loc: textOf(item.loc),
    ok: !!item.ok,
    row: readRow(item.row) ?? undefined,
    panel: readCounts(item.panel) ?? undefined,
    code: textOf(item.code),
  }));

/**
 * An entry that is no list becomes a list of one, and an entry with nothing but blanks stays as an
 * empty list, so the groups keep their positions.
 */
export const readCopies = (given: unknown): string[][] => listOf(given).map(textList);

/**
 * The id is passed on as it came, number or text, without conversion; 0 or an empty text gives
 * undefined.
 */
const file = (given: Fields): NoteFile => ({
  id: given.id && textOf(given.id) ? (given.id as number | string) : undefined,
  kind: textOf(given.kind),
  thumb: textOf(given.thumb),
  name: textOf(given.name),
  deleted: flag(given.deleted),
});

/**
 * A numeric id stays a number and any other becomes text, so 7 and "7" remain different ids under
 * a strict comparison. Notes without an id are kept.
 */
export const readNotes = (given: unknown): WorkshopNote[] =>
  recordsOf(given).map((note) => ({
    id: typeof note.id === 'number' ? note.id : textOf(note.id),
    by: textOf(note.by),
    bn: textOf(note.bn),
    be: numberOf(note.be),
    at: textOf(note.at),
    edited_at: textOf(note.edited_at),
    pp: numberOf(note.pp),
    issue: flag(note.issue),
    resolved_at: textOf(note.resolved_at),
    resolved_by: textOf(note.resolved_by),
    text: textOf(note.text),
    files: recordsOf(note.files).map(file),
  }));

/**
 * The parameter's type is only what the app is expected to send; each part is read anew. A missing
 * or keyless row becomes undefined, while its pages and notes are still returned.
 */
export const readDetail = (given: ItemDetail): ItemDetail => ({
  row: readRow(given.row) ?? undefined,
  pages: recordsOf(given.pages).map((page) => ({ pp: numberOf(page.pp), name: textOf(page.name) })),
  notes: readNotes(given.notes),
});
