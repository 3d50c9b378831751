// The wires of the project and which of them are done. Every screen that shows or marks wires reads this one list.
import type { SubmittalActions } from '../../viewer/submittal/actions.ts';
import type { WireRow } from '../../viewer/wires/record.ts';
import { hostile, project, type WiredPage, wiredPages } from '../sample/index.ts';
import { personOf } from './people.ts';
import { type Room, refuse, type Service } from './types.ts';

/** The submittal that the wire list was made for. */
export const WIRED_SUBMITTAL = 4130;

interface Wires {
  /** Counts the changes. */
  rev: number;
  pages: WiredPage[];
  rows: Map<string, WireRow>;
  /** The revision of each wire's last change. */
  changed: Map<string, number>;
  /** When the colleague finished a wire, in ms since 1970. */
  busyAt: number;
}

const person = (name: string) => personOf(new URLSearchParams({ who: name }));

export const wiresOf = (room: Room): Wires =>
  room.part('wires', () => {
    const pages = wiredPages(room.sample === 'hostile' ? hostile(project) : project);
    const rows = new Map(pages.flatMap((page) => page.rows.map((row) => [row.k, row])));
    for (const row of rows.values()) if (row.by) row.be = person(row.by).eid;
    return { rev: 1, pages, rows, changed: new Map(), busyAt: 0 };
  });

/** Marks a wire done or open again; screens that poll hear of it. */
export function markWire(wires: Wires, row: WireRow, state: Pick<WireRow, 'd' | 'by' | 'be' | 'at'>): void {
  Object.assign(row, state);
  wires.changed.set(row.k, ++wires.rev);
}

/** How long the colleague takes for a wire at least. */
const A_WIRE_MS = 8000;

/** A colleague wires on while somebody watches: one wire more at a question, in the order of the pages. */
function colleague(wires: Wires, now: number): void {
  const next = [...wires.rows.values()].find((row) => !row.d);
  if (!next || now - wires.busyAt < A_WIRE_MS) return;
  wires.busyAt = now;
  const { name, eid } = person('Youssef Karam');
  markWire(wires, next, { d: 1, by: name, be: eid, at: siteTime(now) });
}

/** The site's local date and time. */
export function siteTime(now: number): string {
  const offset = new Date(now).getTimezoneOffset() * 60_000;
  return new Date(now - offset).toISOString().slice(0, 19);
}

const done = (rows: readonly WireRow[]) => rows.filter((row) => row.d).length;

/** Wire one by one joins the app as soon as its page is there. */
const screen = Object.keys(import.meta.glob('/viewer/wiring/index.html')).length > 0;

export const actions: Service<Pick<SubmittalActions, 'page_stats' | 'wpaths' | 'open_wiring'>> = {
  page_stats({ archiver_id, pp, since_rev }, { room, now }) {
    const wires = wiresOf(room);
    if (since_rev !== undefined) colleague(wires, now());
    const { title, revision, panels } = room.sample === 'hostile' ? hostile(project) : project;
    if (pp !== undefined) {
      return {
        rows: wires.pages.find((page) => page.pp === pp)?.rows ?? [],
        panels: Object.fromEntries(panels.map(({ loc, name }) => [loc, name])),
      };
    }
    if (since_rev === wires.rev) return { unchanged: true };
    const all = [...wires.rows.values()];
    const totals = {
      same: archiver_id === WIRED_SUBMITTAL ? 1 : 0,
      sub: { name: `${title} Rev ${revision}`, archiver_id: WIRED_SUBMITTAL },
      rev: wires.rev,
      total: all.length,
      done: done(all),
      pages: wires.pages.map(({ pp, pg, rows }) => ({ pp, pg, total: rows.length, done: done(rows) })),
    } as const;
    if (since_rev === undefined) return totals;
    const changed = all
      .filter(({ k }) => (wires.changed.get(k) ?? 0) > since_rev)
      .map(({ k, pp = 0, d = 0, by, be, at }) => ({ pp, k, d, by, be, at }));
    return { ...totals, changed };
  },

  wpaths: ({ pp }, { room }) => ({ paths: wiresOf(room).pages.find((page) => page.pp === pp)?.paths ?? [] }),

  async open_wiring({ loc, k }, { device }) {
    if (!screen)
      return refuse(
        'no_screen',
        'Wire one by one is not part of this app yet.',
        'شاشة التوصيل ليست في هذا التطبيق بعد.',
      );
    await device.openScreen({ screen: 'wiring', query: { loc, k } });
    return {};
  },
};
