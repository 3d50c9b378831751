// Reads what the app answers. Numbers may come as text and lists may be missing; behind this file the types hold.
import type { PanelCounts, PanelEntry, TwinAnswer } from '../../workshop/record.ts';
import { num } from '../base/numbers.ts';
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

type Fields = Record<string, unknown>;

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const text = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';
const flag = (value: unknown) => (num(value) ? 1 : 0);
const optional = (value: unknown) => (text(value) === '' ? undefined : num(value));
const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const records = (value: unknown) => list(value).filter(isRecord);
const textList = (value: unknown) => (Array.isArray(value) ? value : [value]).map(text).filter(Boolean);

const box = ({ u0, u1, v0, v1 }: Fields): SurfaceBox => ({
  u0: num(u0),
  u1: num(u1),
  v0: num(v0),
  v1: num(v1),
});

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
  const [w, h] = [num(given.w), num(given.h)];
  if ((shape !== 'circle' && shape !== 'square') || w <= 0 || h <= 0) return undefined;
  const [cx, cy] = [num(given.cx), num(given.cy)];
  return { shape, w, h, d: num(given.d) || undefined, cx, cy, c: distances(given.c), src: text(given.src) };
}

/** Null without a key. */
export function readRow(given: unknown): InstallRow | null {
  if (!isRecord(given) || !text(given.k)) return null;
  return {
    k: text(given.k),
    i: optional(given.i),
    ord: num(given.ord),
    sf: text(given.sf),
    cat: text(given.cat),
    box: isRecord(given.box) ? box(given.box) : undefined,
    dist: isRecord(given.dist) ? distances(given.dist) : undefined,
    on: text(given.on),
    along: optional(given.along),
    size: list(given.size).map(num),
    so: num(given.so),
    punch: punch(given.punch),
    nopn: flag(given.nopn),
    tag: text(given.tag),
    pn: textList(given.pn),
    dt: text(given.dt),
    desc: text(given.desc),
    d: flag(given.d),
    by: text(given.by),
    bn: text(given.bn),
    be: num(given.be),
    at: text(given.at),
    pend: flag(given.pend),
    chg: flag(given.chg),
    nw: flag(given.nw),
    issue: flag(given.issue),
    notes: num(given.notes),
    mech: flag(given.mech),
    pp: list(given.pp)
      .map(num)
      .filter((page) => page > 0),
    pg_state: text(given.pg_state),
    nodes: textList(given.nodes),
    sg: text(given.sg),
  };
}

/** In the answer's order; of several with one key the last counts. */
export function readRows(given: unknown): InstallRow[] {
  const rows = list(given).flatMap((row) => readRow(row) ?? []);
  return [...new Map(rows.map((row) => [row.k, row])).values()];
}

export const readSurfaces = (given: unknown): InstallSurface[] =>
  records(given).map((surface) => ({
    ...box(surface),
    id: text(surface.id),
    type: text(surface.type),
    n: num(surface.n) || 1,
    h: num(surface.h),
    w: num(surface.w),
    obj: text(surface.obj),
  }));

/** Sizes that are not above 0 are left out. */
export function readPlates(given: unknown): Plates {
  const sizes = Object.entries(isRecord(given) ? given : {}).flatMap(([id, size]) =>
    isRecord(size) && num(size.h) > 0 && num(size.w) > 0 ? [[id, { h: num(size.h), w: num(size.w) }]] : [],
  );
  return Object.fromEntries(sizes);
}

export const readCounts = (given: unknown): PanelCounts | null =>
  isRecord(given) ? { done: num(given.done), total: num(given.total), pct: num(given.pct) } : null;

export const readPanels = (given: unknown): PanelEntry[] =>
  records(given)
    .filter((panel) => text(panel.loc))
    .map((panel) => ({
      ...readCounts(panel)!,
      loc: text(panel.loc),
      name: text(panel.name),
      complete: !!flag(panel.complete),
      export_id: num(panel.export_id),
      approx: !!flag(panel.approx),
    }));

export const readTwinAnswers = (given: unknown): TwinAnswer<InstallRow>[] =>
  records(given).map((item) => ({
    loc: text(item.loc),
    ok: !!item.ok,
    row: readRow(item.row) ?? undefined,
    panel: readCounts(item.panel) ?? undefined,
    code: text(item.code),
  }));

export const readCopies = (given: unknown): string[][] => list(given).map(textList);

const file = (given: Fields): NoteFile => ({
  id: given.id && text(given.id) ? (given.id as number | string) : undefined,
  kind: text(given.kind),
  thumb: text(given.thumb),
  name: text(given.name),
  deleted: flag(given.deleted),
});

export const readNotes = (given: unknown): WorkshopNote[] =>
  records(given).map((note) => ({
    id: typeof note.id === 'number' ? note.id : text(note.id),
    by: text(note.by),
    bn: text(note.bn),
    be: num(note.be),
    at: text(note.at),
    edited_at: text(note.edited_at),
    pp: num(note.pp),
    issue: flag(note.issue),
    resolved_at: text(note.resolved_at),
    resolved_by: text(note.resolved_by),
    text: text(note.text),
    files: records(note.files).map(file),
  }));

export const readDetail = (given: ItemDetail): ItemDetail => ({
  row: readRow(given.row) ?? undefined,
  pages: records(given.pages).map((page) => ({ pp: num(page.pp), name: text(page.name) })),
  notes: readNotes(given.notes),
});
