// Reads the server's rows, panels and paths into their types: numbers may come as text, and anything may be missing.
import { type Fields, listOf, numberOf, recordsOf, textOf } from '../../kit/json-values.ts';
import type { WirePathEntry, WireRow } from '../../wires/record.ts';
import type { PanelEntry } from '../../workshop/record.ts';

/**
 * Also used on the stored filter in fltLoad and on the panel copies in loadPanels.
 */
export const textsOf = (value: unknown): string[] => listOf(value).map(textOf);
/**
 * Any number other than zero becomes 1, so a 3 does too.
 */
const flagOf = (value: unknown) => (numberOf(value) ? 1 : 0);

/**
 * Page numbers are cut to whole ones and kept from going below 0: 3.7 gives 3, and −2 gives 0,
 * which pagesOf and wsfPageStep take as no page. A cut length of zero or less becomes null.
 */
function readRow(row: Fields): WireRow {
  return {
    k: textOf(row.k),
    n: textOf(row.n),
    c: textOf(row.c),
    s: textOf(row.s),
    pp: Math.max(0, Math.trunc(numberOf(row.pp))),
    pg: textOf(row.pg),
    f: textOf(row.f),
    t: textOf(row.t),
    fe: textOf(row.fe),
    te: textOf(row.te),
    fp: flagOf(row.fp),
    tp: flagOf(row.tp),
    fx: textOf(row.fx),
    tx: textOf(row.tx),
    fn: textsOf(row.fn),
    tn: textsOf(row.tn),
    fd: textsOf(row.fd),
    td: textsOf(row.td),
    d: flagOf(row.d),
    by: textOf(row.by),
    be: numberOf(row.be),
    at: textOf(row.at),
    pend: flagOf(row.pend),
    sg: textOf(row.sg),
    cl: textOf(row.cl),
    cm: numberOf(row.cm) > 0 ? numberOf(row.cm) : null,
    rt: flagOf(row.rt),
    rx: textOf(row.rx),
  };
}

/** The rows that have a key; of several with one key the first. */
export function readRows(rows: unknown): WireRow[] {
  // Starting with '' makes a row without a key look like a repeat, so it is dropped. `add` returns
  // the set, which is truthy, so the filter records a new key and keeps its row in one step.
  const keys = new Set(['']);
  return recordsOf(rows)
    .map(readRow)
    .filter(({ k }) => !keys.has(k) && keys.add(k));
}

/**
 * Negative counts become 0. Unlike in readRows, repeated entries are kept.
 */
export function readPanels(panels: unknown): PanelEntry[] {
  return recordsOf(panels).map((panel) => ({
    loc: textOf(panel.loc),
    name: textOf(panel.name),
    total: Math.max(0, numberOf(panel.total)),
    done: Math.max(0, numberOf(panel.done)),
    export_id: numberOf(panel.export_id),
  }));
}

const numbersOf = (value: unknown): number[] => listOf(value).map(numberOf);

/** A box has four numbers, and a line at least two points. */
export function readPaths(paths: unknown): WirePathEntry[] {
  // Surplus numbers are cut off and a shorter list gives undefined: five numbers keep their first
  // four, three give no box.
  const boxOf = (value: unknown) => (listOf(value).length >= 4 ? numbersOf(value).slice(0, 4) : undefined);
  // An unknown `e` becomes 'w', the part that svOf looks for by default. In a line an odd last
  // number has no partner and is dropped: five numbers leave two points.
  return recordsOf(paths).map((entry) => ({
    k: textOf(entry.k),
    e: entry.e === 'f' || entry.e === 't' ? entry.e : 'w',
    ok: flagOf(entry.ok),
    pl: listOf(entry.pl)
      .map(numbersOf)
      .filter(({ length }) => length >= 4)
      .map((line) => (line.length % 2 ? line.slice(0, -1) : line)),
    lab: boxOf(entry.lab),
    f: boxOf(entry.f),
    t: boxOf(entry.t),
    fg: boxOf(entry.fg),
    tg: boxOf(entry.tg),
    ff: textOf(entry.ff),
    tf: textOf(entry.tf),
    fpt: flagOf(entry.fpt),
    tpt: flagOf(entry.tpt),
    pa: flagOf(entry.pa),
    lw: numberOf(entry.lw),
    why: textOf(entry.why),
  }));
}
