// The wires of the project and which of them are done. Every screen that shows or marks wires reads this one list.
import type { SubmittalActions } from '../../viewer/submittal/actions.ts';
import type { WireRow } from '../../viewer/wires/record.ts';
import { type WiredPage, withWireCount } from '../sample/index.ts';
import { carryOver, colleagueWorks, type DoneList, emptyList, load, markBy } from './done-list.ts';
import { personNamed } from './people.ts';
import { projectOf, wiredPagesOf } from './project.ts';
import { REVISIONS, type Run, runInUse, sourceOf, submittalInUse } from './source-choice.ts';
import type { Context, Service } from './types.ts';

export interface Wires extends DoneList<WireRow> {
  /** Every wire that some run has, as it was on the first day, and its line on the drawing. */
  pages: WiredPage[];
}

function firstDay({ room, query }: Context): Wires {
  const project = projectOf(room);
  const count = Number(query.get('wires'));
  const pages = count
    ? withWireCount(
        wiredPagesOf(project),
        query.get('loc') || project.panels[0].loc,
        count,
        Number(query.get('traced')),
      )
    : wiredPagesOf(project);
  const wires: Wires = { ...emptyList(), pages };
  for (const { k, by, at = '' } of pages.flatMap(({ rows }) => rows))
    if (by) wires.marks.set(k, { ...markBy(personNamed(by), at), run: 0 });
  return wires;
}

function rowsOfRun({ pages }: Wires, { without }: Run): Map<string, WireRow[]> {
  const kept = ({ fn = [], tn = [] }: WireRow) => ![...fn, ...tn].some((node) => `-${node}` === without);
  const panels = new Map<string, WireRow[]>();
  for (const { loc, rows } of pages) panels.set(loc, [...(panels.get(loc) ?? []), ...rows.filter(kept)]);
  return panels;
}

/** The room's wires, read anew when the source has changed. A done wire stays done in every list that has it. */
export function wiresOf(ctx: Context): Wires {
  const wires = ctx.room.part('wires', () => firstDay(ctx));
  const { run } = runInUse(sourceOf(ctx.room), 'wire');
  const submittal = submittalInUse(ctx.room);
  if (wires.run !== run.task_id || wires.submittal !== submittal) {
    load(wires, { submittal, run: run.task_id }, rowsOfRun(wires, run));
    carryOver(wires);
  }
  return wires;
}

/** How long the colleague takes for a wire at least, while somebody watches the Submittal. */
const A_WIRE_MS = 8000;

const done = (rows: readonly WireRow[]) => rows.filter((row) => row.d).length;

export const actions: Service<Pick<SubmittalActions, 'page_stats' | 'wpaths' | 'open_wiring'>> = {
  page_stats({ archiver_id, pp, since_rev }, ctx) {
    const wires = wiresOf(ctx);
    const rowsNow = () => [...wires.rows.values()].map(({ row }) => row);
    if (since_rev !== undefined) colleagueWorks(wires, ctx, A_WIRE_MS, () => rowsNow().find((row) => !row.d));
    const { title, panels } = projectOf(ctx.room);
    const all = rowsNow();
    const onPage = (page: number) => all.filter((row) => row.pp === page);
    if (pp !== undefined)
      return { rows: onPage(pp), panels: Object.fromEntries(panels.map(({ loc, name }) => [loc, name])) };
    if (since_rev === wires.rev) return { unchanged: true };
    const totals = {
      same: archiver_id === wires.submittal ? 1 : 0,
      sub: { name: `${title} Rev ${REVISIONS[wires.submittal]}`, archiver_id: wires.submittal },
      rev: wires.rev,
      total: all.length,
      done: done(all),
      pages: wires.pages.map(({ pp, pg }) => ({ pp, pg, total: onPage(pp).length, done: done(onPage(pp)) })),
    } as const;
    if (since_rev === undefined) return totals;
    const changed = [...wires.rows.values()]
      .filter(({ rev }) => rev > since_rev)
      .map(({ row: { k, pp = 0, d = 0, by, be, at } }) => ({ pp, k, d, by, be, at }));
    return { ...totals, changed };
  },

  wpaths: ({ pp }, ctx) => ({ paths: wiresOf(ctx).pages.find((page) => page.pp === pp)?.paths ?? [] }),

  async open_wiring({ loc, k }, { device }) {
    await device.openScreen({ screen: 'wiring', query: { loc, k } });
    return {};
  },
};
