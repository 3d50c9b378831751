// The edits that bring a sheet of the grid to the shared state, for as much of it as may differ.
import type { Edit, GridCell, GridSheet, SheetSettings } from '../grid.ts';
import {
  eachSharedCell,
  gridCell,
  metaOf,
  placeOf,
  sharedCell,
  sharedSetting,
} from '../model/grid-sheets.ts';
import { isSame } from '../model/stable.ts';
import type { LinesOp, SheetMeta, SheetRecord } from '../records.ts';
import { CFG } from './sheet-changes.ts';
import { movedKey } from './sheet-ops.ts';

/** The units of a sheet that may differ from the shared state. */
export class Doubts {
  /** By key, whether a formula that differs only in the places it reads counts too. Else the grid's is right: it follows all lines. */
  #cells = new Map<string, boolean>();
  /** Any cell. */
  all = false;
  /** Such formulas count everywhere. */
  exact = false;
  settings = false;
  tab = false;

  add(key: string, exact = false): void {
    this.#cells.set(key, exact || !!this.#cells.get(key));
  }

  get cells(): Iterable<string> {
    return this.#cells.keys();
  }

  isExact(key: string): boolean {
    return this.exact || !!this.#cells.get(key);
  }

  move(lines: readonly LinesOp[]): void {
    const moved = [...this.#cells].map(([key, exact]) => [movedKey(key, lines), exact] as const);
    this.#cells = new Map(moved.filter((entry): entry is [string, boolean] => entry[0] !== null));
  }

  /** Nothing of the sheet is sure any more. */
  addAll(): void {
    this.all = true;
    this.settings = true;
    this.tab = true;
  }
}

export const tabEdit = (sheet: string, { name, order, color, hide }: SheetMeta): Edit => ({
  kind: 'tab',
  sheet,
  name: name || 'Sheet',
  order: order || 0,
  color: color || undefined,
  hide: hide ? 1 : undefined,
});

function tabEdits(sheet: GridSheet, { m }: SheetRecord): Edit[] {
  const now = metaOf(sheet);
  const wanted = tabEdit(sheet.index, { ...m, name: m.name || now.name });
  return isSame(tabEdit(sheet.index, now), wanted) ? [] : [wanted];
}

function settingsEdits(sheet: GridSheet, { cfg }: SheetRecord): Edit[] {
  const config: SheetSettings = { ...sheet.config };
  const changed = CFG.filter((key) => !isSame(sharedSetting(config, key), sharedSetting(cfg, key)));
  for (const key of changed) {
    delete config[key];
    const value = sharedSetting(cfg, key);
    if (value) Object.assign(config, { [key]: value });
  }
  return changed.length > 0 ? [{ kind: 'settings', sheet: sheet.index, config }] : [];
}

/** The formula without the places that it reads. */
export const shapeOf = (formula: string) =>
  formula.replace(/("[^"]*")|\$?[A-Z]{0,3}\$?\d+|#REF!/gi, (_, text) => text ?? '#');

/** Results are left to the grid, which computes them anew. */
const withoutResult = ({ v: _v, m: _m, f: _f, ct, ...rest }: GridCell) => ({ ...rest, fa: ct?.fa });

function isShown(now: GridCell | null, wanted: GridCell | null, exact: boolean): boolean {
  if (!now?.f || !wanted?.f) return isSame(now, wanted);
  const isFormula = now.f === wanted.f || (!exact && shapeOf(now.f) === shapeOf(wanted.f));
  return isFormula && isSame(withoutResult(now), withoutResult(wanted));
}

function cellEdits(sheet: GridSheet, { c }: SheetRecord, doubts: Doubts): Edit[] {
  const cells: { r: number; c: number; v: GridCell | null }[] = [];
  const add = (key: string, v: GridCell | null) => {
    const place = placeOf(key);
    if (place) cells.push({ r: place[0], c: place[1], v });
  };
  if (doubts.all) {
    for (const key in c) {
      const wanted = sharedCell(c[key]);
      if (!isShown(gridCell(sheet, key), wanted, doubts.isExact(key))) add(key, wanted);
    }
    eachSharedCell(sheet, (key) => {
      if (!(key in c)) add(key, null);
    });
  } else
    for (const key of doubts.cells) {
      const wanted = sharedCell(c[key]);
      if (!isShown(gridCell(sheet, key), wanted, doubts.isExact(key))) add(key, wanted);
    }
  return cells.length > 0 ? [{ kind: 'cells', sheet: sheet.index, cells }] : [];
}

export const repairs = (sheet: GridSheet, record: SheetRecord, doubts: Doubts): Edit[] => [
  ...(doubts.tab ? tabEdits(sheet, record) : []),
  ...(doubts.settings ? settingsEdits(sheet, record) : []),
  ...cellEdits(sheet, record, doubts),
];
