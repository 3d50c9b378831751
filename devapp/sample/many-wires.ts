// Wire lists of any length, for measurements.
import type { WireRow } from '../../viewer/wires/record.ts';
import type { DrawnPath, WiredPage } from './wire-list.ts';

const opened = ({ by: _by, at: _at, ...row }: WireRow): WireRow => ({ ...row, d: 0 });

/** Another wire like this one. No page prints its number, which sorts after the real ones. */
const copy = (row: WireRow, i: number): WireRow => ({ ...row, k: `${row.k}#${i}`, sg: `#${i}`, n: `Z${i}` });

/** A line with two corners; 200 of them cover a page. */
function linePath({ k }: WireRow, i: number): DrawnPath {
  const [x, y] = [400 + (i % 40) * 225, 700 + (Math.floor(i / 40) % 5) * 1600];
  return {
    k,
    e: 'w',
    ok: 1,
    pl: [[x, y, x, y + 700, x + 150, y + 700, x + 150, y + 1400]],
    lab: [x + 30, y + 150, 110, 300],
  };
}

/**
 * The pages with `count` wires in one panel. Its fullest page keeps its own wires, all open, and gets `traced` done
 * ones with a line each; the rest of the count are copies on the panel's other pages.
 */
export function withWireCount(
  pages: readonly WiredPage[],
  loc: string,
  count: number,
  traced = 0,
): WiredPage[] {
  const [fullest, ...others] = pages
    .filter((page) => page.loc === loc)
    .sort((a, b) => b.rows.length - a.rows.length);
  const own = fullest.rows.slice(0, count).map(opened);
  const done = Array.from(
    { length: traced },
    (_, i): WireRow => ({
      ...copy(own[i % own.length], i),
      d: 1,
      by: 'Omar Nasser',
      at: '2026-12-18T08:30:00',
    }),
  );
  const models = others.flatMap(({ rows }) => rows).map(opened);
  const copies = Array.from({ length: Math.max(0, count - own.length - traced) }, (_, i) =>
    copy(models[i % models.length], traced + i),
  );
  return [
    { ...fullest, rows: [...own, ...done], paths: [...fullest.paths, ...done.map(linePath)] },
    ...others.map((page) => ({ ...page, rows: copies.filter(({ pp }) => pp === page.pp) })),
    ...pages.filter((page) => page.loc !== loc),
  ];
}
