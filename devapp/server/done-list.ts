// A list of things that the workshop marks done, items or wires: its revisions, who may mark what, identical panels.
import type { DoneAnswer, DoneRow, DoneTap, PanelCounts, TwinAnswer } from '../../viewer/workshop/record.ts';
import { personNamed } from './people.ts';
import { type Context, type Person, type Refusal, refuse } from './types.ts';

/** Who did it and when. */
export type DoneMark = Required<Pick<DoneRow, 'by' | 'be' | 'at'>>;

/** Rows are never changed in place, so an answer or a phone may hold on to one. */
export interface DoneList<Row extends DoneRow> {
  /** Counts the changes in the whole project; one tap is one change, also on several panels. */
  rev: number;
  /** The revision at which the present source was read: changes since an older one cannot be told. */
  loadedAt: number;
  /** The submittal and the run that the rows come from. */
  submittal: number;
  run: number;
  rows: Map<string, { row: Row; loc: string; rev: number }>;
  /** The keys of each panel in their order, by location. */
  panels: Map<string, string[]>;
  /** Every mark with the run that it was made on, also those that the present run does not show. */
  marks: Map<string, DoneMark & { run: number }>;
  /** What has happened to a row besides its mark, such as notes. It outlasts a change of the source. */
  details: Map<string, Partial<Row>>;
  /** When the colleague finished something, in ms since 1970. */
  colleagueAt: number;
}

export const emptyList = <Row extends DoneRow>(): DoneList<Row> => ({
  rev: 0,
  loadedAt: 0,
  submittal: 0,
  run: 0,
  rows: new Map(),
  panels: new Map(),
  marks: new Map(),
  details: new Map(),
  colleagueAt: 0,
});

const OPEN = { d: 0, by: '', be: 0, at: '' } as const;

/** The site's local date and time. */
export function siteTime(now: number): string {
  const offset = new Date(now).getTimezoneOffset() * 60_000;
  return new Date(now - offset).toISOString().slice(0, 19);
}

export const markBy = ({ name, eid }: Person, at: string): DoneMark => ({ by: name, be: eid, at });

/** A row with a mark, or open without one. */
export const marked = <Row extends DoneRow>(row: Row, mark?: DoneMark): Row => ({
  ...row,
  ...(mark ? { d: 1, by: mark.by, be: mark.be, at: mark.at } : OPEN),
});

/** Takes the rows of another source, by panel. Only marks made on that run show. */
export function load<Row extends DoneRow>(
  list: DoneList<Row>,
  source: { submittal: number; run: number },
  panels: ReadonlyMap<string, readonly Row[]>,
): void {
  Object.assign(list, source, { loadedAt: ++list.rev, rows: new Map(), panels: new Map() });
  for (const [loc, rows] of panels) {
    list.panels.set(
      loc,
      rows.map(({ k }) => k),
    );
    for (const row of rows) {
      const mark = list.marks.get(row.k);
      const shown = marked({ ...row, ...list.details.get(row.k) }, mark?.run === list.run ? mark : undefined);
      list.rows.set(row.k, { row: shown, loc, rev: list.rev });
    }
  }
}

/** Sets a row's mark or takes it back, as part of the present revision. */
function setMark<Row extends DoneRow>(list: DoneList<Row>, k: string, mark?: DoneMark): Row {
  const entry = list.rows.get(k)!;
  if (mark) list.marks.set(k, { ...mark, run: list.run });
  else list.marks.delete(k);
  entry.rev = list.rev;
  return (entry.row = marked(entry.row, mark));
}

/** Changes other fields of a row than its mark; screens that poll hear of it. */
export function setDetails<Row extends DoneRow>(list: DoneList<Row>, k: string, fields: Partial<Row>): void {
  list.details.set(k, { ...list.details.get(k), ...fields });
  const entry = list.rows.get(k);
  if (entry) Object.assign(entry, { row: { ...entry.row, ...fields }, rev: ++list.rev });
}

/** Moves the marks of other runs to the rows that the present run has too, and counts them. */
export function carryOver<Row extends DoneRow>(list: DoneList<Row>): number {
  const carried = [...list.marks].filter(([k, { run }]) => run !== list.run && list.rows.has(k));
  if (carried.length > 0) list.rev++;
  for (const [k, mark] of carried) setMark(list, k, mark);
  return carried.length;
}

/** How many marks the present run does not show. */
export const lostIn = <Row extends DoneRow>({ marks, run }: DoneList<Row>): number =>
  [...marks.values()].filter((mark) => mark.run !== run).length;

/** A panel's rows; with `since` those that changed after that revision. */
export function rowsOf<Row extends DoneRow>(list: DoneList<Row>, loc: string, since = 0): Row[] {
  const entries = (list.panels.get(loc) ?? []).map((k) => list.rows.get(k)!);
  return entries.filter(({ rev }) => rev > since).map(({ row }) => row);
}

export function countsOf<Row extends DoneRow>(list: DoneList<Row>, loc: string): Required<PanelCounts> {
  const rows = rowsOf(list, loc);
  const done = rows.filter((row) => row.d).length;
  return { loc, done, total: rows.length, pct: Math.floor((done * 100) / (rows.length || 1)) };
}

/** A tap on one panel, or with `locs` on others too. Those are only marked when the tap's own row is. */
export function applyTap<Row extends DoneRow>(
  list: DoneList<Row>,
  { k, done, expect, locs }: DoneTap,
  { person, now }: Context,
): DoneAnswer<Row> | (Refusal & { row?: Row }) {
  if (!person.can('mark-done'))
    return refuse('forbidden', 'You may not mark work as done.', 'لا يحق لك تسجيل إنجاز العمل.', 403);
  const entry = list.rows.get(k);
  if (!entry) return refuse('not_found', 'This is no longer in the list.', 'لم يعد هذا في القائمة.', 404);
  const { row, loc } = entry;
  if (row.d !== expect) {
    const why = ['Somebody else has just changed this.', 'غيّر شخص آخر هذا للتو.'] as const;
    return { ...refuse('changed_meanwhile', ...why, 409), row };
  }
  const ofAnother = (one: Row) =>
    one.d === 1 && one.be !== person.eid && (done === 1 || !person.can('undo-anybody'));
  if (ofAnother(row))
    return { ...refuse('not_yours', 'Somebody else marked this.', 'سجّل شخص آخر إنجاز هذا.', 403), row };

  list.rev++;
  const mark = done ? markBy(person, siteTime(now())) : undefined;
  const onTwin = (other: string): TwinAnswer<Row> => {
    const twin = rowsOf(list, other).find(({ sg }) => sg !== undefined && sg === row.sg);
    if (!twin) return { loc: other, ok: false, code: 'no_twin' };
    if (ofAnother(twin)) return { loc: other, ok: false, code: 'not_yours', row: twin };
    const after = twin.d === done ? twin : setMark(list, twin.k, mark);
    return { loc: other, ok: true, row: after, panel: countsOf(list, other) };
  };
  return {
    row: setMark(list, k, mark),
    panel: countsOf(list, loc),
    rev: list.rev,
    ...(locs && { items: locs.map(onTwin) }),
  };
}

export const COLLEAGUE = personNamed('Youssef Karam');

/**
 * A colleague works on while somebody watches: at a poll, `every` ms at most, he finishes the row that `next` names.
 * An address's `colleague=off` keeps him still.
 */
export function colleagueWorks<Row extends DoneRow>(
  list: DoneList<Row>,
  { query, now }: Context,
  every: number,
  next: () => Row | undefined,
): void {
  if (query.get('colleague') === 'off' || now() - list.colleagueAt < every) return;
  const row = next();
  if (!row) return;
  list.colleagueAt = now();
  list.rev++;
  setMark(list, row.k, markBy(COLLEAGUE, siteTime(now())));
}
