// The filter by class, colour and cross-section.
import { colourCode } from '../../wires/colours.ts';
import type { WireRow } from '../../wires/record.ts';
import { fltKey, lsGet } from '../base/storage.ts';
import { t } from '../base/texts.ts';
import { F, type WireFilter } from '../state.ts';
import { textsOf } from './answers.ts';

const clOf = (row: WireRow): string => row.cl || 'wire';

export const clName = (cl: string): string => (cl === 'pe' ? 'PE' : t(cl === 'bridge' ? 'Bridges' : 'Wires'));

export const colOf = (row: WireRow): string => colourCode(row.c);

/** By the list's own spelling. A panel has few, and every repaint asks for each row's. */
const sections = new Map<WireRow['s'], string>();

/** The cross-section in one spelling: "1,5", "1.50" and "1.5 mm²" are all "1.5". */
export function secOf({ s }: Pick<WireRow, 's'>): string {
  let section = sections.get(s);
  if (section === undefined) {
    const bare = String(s ?? '')
      .trim()
      .replaceAll(',', '.')
      .replace(/mm[²2]?$/i, '')
      .trim();
    section = /^(\d+(\.\d+)?|\.\d+)$/.test(bare) ? String(Number(bare)) : bare.toUpperCase();
    sections.set(s, section);
  }
  return section;
}

export type Criterion = keyof WireFilter;

const VALUE_OF = { k: clOf, c: colOf, s: secOf };
const CRITERIA = ['k', 'c', 's'] as const;

export const noFilter = (): WireFilter => ({ c: [], s: [], k: [] });

export function passes({ k, c, s }: WireFilter, row: WireRow): boolean {
  return (
    (k.length === 0 || k.includes(clOf(row))) &&
    (c.length === 0 || c.includes(colOf(row))) &&
    (s.length === 0 || s.includes(secOf(row)))
  );
}

export const pass = (row: WireRow | null): boolean => !!row && passes(F.flt, row);

export const fltOn = (): boolean => CRITERIA.some((criterion) => F.flt[criterion].length > 0);

export const fltRows = (): WireRow[] => F.rows.filter(pass);

/** A cross-section with its unit; "—" for none. */
export const secName = (section: string): string => (section ? `${section} mm²` : '—');

/** The filter in a few words: its first two values, and how many more it has. */
export function fltLabel(isolate = (value: string) => value): string {
  const { k, c, s } = F.flt;
  const parts = [...k.map(clName), ...[...c.map((code) => code || '—'), ...s.map(secName)].map(isolate)];
  return parts.slice(0, 2).join(' · ') + (parts.length > 2 ? ` ${isolate(`+${parts.length - 2}`)}` : '');
}

export function fltLoad(): void {
  const stored = lsGet(fltKey()) as Partial<WireFilter> | null;
  for (const criterion of CRITERIA) F.flt[criterion] = textsOf(stored?.[criterion]);
}

/** Drops the chosen values that no wire has. */
export function fltTrim(): void {
  for (const criterion of CRITERIA)
    F.flt[criterion] = F.flt[criterion].filter((value) =>
      F.rows.some((row) => VALUE_OF[criterion](row) === value),
    );
}

export type Choice = [value: string, count: number];

const CLASSES = ['wire', 'bridge', 'pe'];
const byText = ([a]: Choice, [b]: Choice) => (a < b ? -1 : 1);
const size = ([section]: Choice) => Number(section) || 0;

/** What can be chosen on one criterion, in the order shown. Each count follows the choices on the other two. */
export function choices(rows: readonly WireRow[], filter: WireFilter, criterion: Criterion): Choice[] {
  const others = { ...filter, [criterion]: [] };
  const counts = new Map(filter[criterion].map((value) => [value, 0]));
  for (const row of rows) {
    const value = VALUE_OF[criterion](row);
    if (passes(others, row)) counts.set(value, (counts.get(value) ?? 0) + 1);
  }
  if (criterion === 'c') return [...counts].sort((a, b) => b[1] - a[1] || byText(a, b));
  if (criterion === 's') return [...counts].sort((a, b) => size(a) - size(b) || byText(a, b));
  const present = CLASSES.filter((cl) => rows.some((row) => clOf(row) === cl));
  return present.some((cl) => cl !== 'wire') ? present.map((cl) => [cl, counts.get(cl) ?? 0]) : [];
}
