// Wire one by one: its start, the wires of a panel, their pages and lines, and the roads to the 3D page.
//
// An address may say: `loc` and `k`; `view=1` for the view-only screen; `paths=none` for a server that has traced
// nothing; `colleague=off`; `queue=manual` (see offline.ts); `wsn=off`; `routes=skipped|refused|none`; `robot=…` (see
// route-update.ts); `exports=none`. For measurements `wires=3000` gives the opened panel so many wires and opens it on
// its fullest page, and `traced=200` with it puts so many done, traced wires on that page.
//
// Technicians mark wires and see Update routes greyed; engineers may ask for it; managers also undo other people's work.
// Where the sample drew each wire's label and terminals is in `wiredPages` of the sample.
import type { WireRow } from '../../viewer/wires/record.ts';
import type { PanelRoutes, WiringActions, WiringConfig } from '../../viewer/wiring/actions.ts';
import { applyTap, colleagueWorks, countsOf, rowsOf } from './done-list.ts';
import { answerPage, submittalPages } from './pages.ts';
import { lastRefresh } from './route-update.ts';
import { missingRoutes, routeVisit } from './routes.ts';
import { submittalInUse } from './source-choice.ts';
import type { Context, Service } from './types.ts';
import { wiresOf } from './wires.ts';
import { answerPanels, exportInUse, noPanel, workshopConfig } from './workshop.ts';

export function config(ctx: Context): WiringConfig {
  const { person, query } = ctx;
  const view = query.get('view') === '1';
  const { loc, k, ...shared } = workshopConfig(ctx);
  // The app always opens the screen on a panel.
  const { panels, rows } = wiresOf(ctx);
  const panel = loc || rows.get(k)?.loc || [...panels.keys()][0];
  const first = view || query.has('wires') ? panels.get(panel)?.[0] : '';
  return {
    ...shared,
    loc: panel,
    k: k || first,
    archiverId: submittalInUse(ctx.room),
    view,
    mark: !view && person.can('mark-done'),
    undoAll: !view && person.can('undo-anybody'),
    reroute: person.staff,
    eplan: person.can('manage-3d'),
  };
}

/** How long the colleague takes for a wire at least. */
const A_WIRE_MS = 20_000;

/** Undefined where the panel has no route page. */
function routesOf(ctx: Context, loc: string): PanelRoutes | undefined {
  const missing = missingRoutes(ctx);
  if (missing?.state === 'none') return undefined;
  return missing ?? { state: 'ok', refreshed: lastRefresh(ctx, loc) };
}

/** Page by page, and on each from device to device: the next wire starts where the last one ended, if any does. */
function pathOrder(rows: readonly WireRow[]): string[] {
  const left = [...rows];
  const order: string[] = [];
  for (let last: WireRow | undefined; left.length > 0; order.push(last.k)) {
    const stop = left.findIndex(({ pp, fn }) => pp !== last?.pp || fn?.[0] === last?.tn?.[0]);
    [last] = left.splice(stop >= 0 && left[stop].pp === last?.pp ? stop : 0, 1);
  }
  return order;
}

/** How often each wire's end was looked for. The search through the pages takes three questions. */
const searchesOf = ({ room }: Context) => room.part('end searches', () => new Map<string, number>());
const QUESTIONS = 3;

type Own = 'panels' | 'wires' | 'done' | 'done_many' | 'page' | 'paths' | 'end_page' | 'show3d' | 'route3d';

export const actions: Service<Pick<WiringActions, Own>> = {
  panels: (_, ctx) => answerPanels(wiresOf(ctx), 'wire', ctx),

  wires({ loc, since = 0 }, ctx) {
    const wires = wiresOf(ctx);
    if (!wires.panels.has(loc)) return noPanel();
    // He works from the end of the list towards the user.
    if (since > 0) colleagueWorks(wires, ctx, A_WIRE_MS, () => rowsOf(wires, loc).findLast((row) => !row.d));
    const rows = rowsOf(wires, loc, since);
    const isFirst = loc === wires.pages[0].loc;
    return {
      rev: wires.rev,
      rows,
      routes: routesOf(ctx, loc),
      export_id: exportInUse(ctx, loc),
      panel: { ...countsOf(wires, loc), hidden: isFirst ? { open_ends: 3, no_def: 2 } : {} },
      ...(since === 0 && { path_order: pathOrder(rows) }),
    };
  },

  done: ({ k, done, expect }, ctx) => applyTap(wiresOf(ctx), { k, done, expect }, ctx),

  done_many: (tap, ctx) => applyTap(wiresOf(ctx), tap, ctx),

  page: (ask, ctx) =>
    answerPage(ask, ctx, ({ words }, pages) => ({
      pages,
      words: words.map(([text, x, y, w, h]) => [text, x, y, w, h]),
    })),

  /** An end whose wire is drawn on another page is listed once `end_page` has found it. */
  paths({ pp }, ctx) {
    const { pages, rows } = wiresOf(ctx);
    const all = ctx.query.get('paths') === 'none' ? [] : (pages.find((page) => page.pp === pp)?.paths ?? []);
    const isFound = (k: string, end: string) => (searchesOf(ctx).get(`${k}|${end}`) ?? 0) >= QUESTIONS;
    return { paths: all.filter(({ k, e = 'w' }) => rows.has(k) && (e === 'w' || isFound(k, e))) };
  },

  end_page({ k, end }, ctx) {
    const searches = searchesOf(ctx);
    const asked = (searches.get(`${k}|${end}`) ?? 0) + 1;
    searches.set(`${k}|${end}`, asked);
    if (asked < QUESTIONS) return { found: false, partial: true };
    const wires = wiresOf(ctx);
    const row = wires.rows.get(k)?.row;
    const [tag, pin] = (row?.[end] || row?.[`${end}e`] || '').split(':');
    const showing = submittalPages(ctx.room, wires.submittal).filter(
      ({ planned: { panel, sheet } }) =>
        panel?.loc === row?.loc &&
        sheet?.places.some((place) => place.tag === tag && place.pins.includes(pin)),
    );
    const page = showing.find(({ pp }) => pp === row?.pp) ?? showing[0];
    return page ? { found: true, pp: page.pp, pg: page.planned.label } : { found: false };
  },

  async show3d({ exportId, nodes }, { device }) {
    await device.openScreen({ screen: 'layout3d', query: { show: exportId, nodes } });
    return {};
  },

  async route3d(request, ctx) {
    const visit = Object.assign(routeVisit(ctx), { request, k: request.k });
    await ctx.device.openScreen({
      screen: 'layout3d',
      query: { show: request.exportId, route: request.k, from: 'wiring' },
    });
    return { k: visit.k };
  },
};
