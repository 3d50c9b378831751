// Install one by one: its start, the items of a panel, their pages and model, and the measured plates.
//
// An address may say: `loc` and `k` (keys are "MDB/F1": panel and 3D node); `items=2000` gives the opened panel so many
// open devices; `colleague=off`; `queue=manual` (see offline.ts); `wsn=off` for an app without a Notes screen;
// `plates=off` for a server that keeps no plate sizes, so that none is asked for; `exports=none` and `model=…` as in
// exports.ts. Technicians and engineers install, managers also act on other people's work.
//
// On the first day MDB is installed up to -B1, which the colleague did. In it -T2 has changed since it was installed,
// -K9 has a note of the technician, -F2 an open problem with files, the first datasheet finds the archive busy,
// -F3 is new, the pages of -K6 are found at the second `item`, the air outlet in door 3 has no part number, and lifting
// eyes stand on the roof. MCC-1 and MCC-2 are identical. The door devices of MDB are also on a page turned in the PDF.
import type { InstallActions, InstallConfig } from '../../viewer/install/actions.ts';
import type { Plates } from '../../viewer/install/record.ts';
import type { DoneTap } from '../../viewer/workshop/record.ts';
import { tagBoxes } from '../sample/index.ts';
import { applyTap, colleagueWorks, countsOf, rowsOf, setDetails } from './done-list.ts';
import { actions as exportActions } from './exports.ts';
import { type Items, itemsOf } from './items.ts';
import { notesOn } from './note-store.ts';
import { waitingCount } from './offline-queue.ts';
import { answerPage, submittalPages } from './pages.ts';
import { openDatasheet, partOf } from './parts.ts';
import { itemsByPanel, projectOf } from './project.ts';
import { type Context, refuse, type Service } from './types.ts';
import { answerPanels, exportInUse, noPanel, workshopConfig } from './workshop.ts';

export function config(ctx: Context): InstallConfig {
  const { title, titleAr } = projectOf(ctx.room);
  return {
    ...workshopConfig(ctx),
    title: ctx.query.get('lang') === 'ar' ? titleAr : title,
    tech: ctx.person.can('mark-done'),
    view: ctx.person.can('undo-anybody'),
    pending: waitingCount(ctx),
  };
}

/** How long the colleague takes for an item at least. */
const AN_ITEM_MS = 25_000;

const surfacesOf = ({ room }: Context, loc: string) => itemsByPanel(projectOf(room)).get(loc)?.surfaces ?? [];

const platesOf = ({ room }: Context, loc: string) => room.part(`plates of ${loc}`, (): Plates => ({}));

/** An item that is installed anew or taken out again has not changed since. */
function install(tap: DoneTap, ctx: Context) {
  const items = itemsOf(ctx);
  const answer = applyTap(items, tap, ctx);
  if ('code' in answer || !answer.row?.chg) return answer;
  setDetails(items, tap.k, { chg: 0 });
  return { ...answer, row: { ...answer.row, chg: 0 as const }, rev: items.rev };
}

/** The search for an item's pages has ended when the item is asked for the second time. */
function searchPages(items: Items, k: string, { room }: Context): void {
  const { row, loc } = items.rows.get(k)!;
  if (row.pg_state !== 'building' || room.part(`search for ${k}`, () => ({ asked: 0 })).asked++ === 0) return;
  setDetails(items, k, { pg_state: '', pp: items.all.get(loc)!.find((one) => one.k === k)!.pp });
}

type Own = 'panels' | 'items' | 'item' | 'done' | 'done_many' | 'page' | 'plate' | 'glb' | 'catalogue';

export const actions: Service<Pick<InstallActions, Own>> = {
  panels: (_, ctx) => answerPanels(itemsOf(ctx), 'inst', ctx),

  items({ loc, since = 0 }, ctx) {
    const items = itemsOf(ctx);
    if (since > 0 && since < items.loadedAt) return { rev: items.rev, full: true };
    if (!items.panels.has(loc)) return noPanel();
    // He works from the end of the list towards the user.
    if (since > 0) colleagueWorks(items, ctx, AN_ITEM_MS, () => rowsOf(items, loc).findLast((row) => !row.d));
    return {
      rev: items.rev,
      export_id: exportInUse(ctx, loc),
      me_bn: ctx.person.name,
      panel: countsOf(items, loc),
      surfaces: surfacesOf(ctx, loc),
      ...(ctx.query.get('plates') !== 'off' && { plates: { ...platesOf(ctx, loc) } }),
      rows: rowsOf(items, loc, since),
    };
  },

  item({ k }, ctx) {
    const items = itemsOf(ctx);
    if (!items.rows.has(k))
      return refuse('not_found', 'This is no longer in the list.', 'لم يعد هذا في القائمة.', 404);
    searchPages(items, k, ctx);
    const { row, loc } = items.rows.get(k)!;
    const pages = submittalPages(ctx.room, items.submittal);
    return {
      row,
      pages: row.pp?.map((pp) => ({ pp, name: pages[pp - 1].planned.title })) ?? [],
      notes: notesOn(ctx, loc, k),
    };
  },

  done: ({ k, done, expect }, ctx) => install({ k, done, expect }, ctx),

  done_many: install,

  page: (ask, ctx) =>
    answerPage(ask, ctx, (page) => {
      const tag = itemsOf(ctx).rows.get(ask.k ?? '')?.row.tag ?? '';
      return { styles: page.styles, tag, hits: tagBoxes(page, tag) };
    }),

  plate({ loc, sf, h, w }, ctx) {
    if (!ctx.person.can('mark-done'))
      return refuse('forbidden', 'You may not save plate sizes.', 'لا يحق لك حفظ مقاسات ألواح التركيب.', 403);
    if (!surfacesOf(ctx, loc).some(({ id, type }) => id === sf && type === 'plate'))
      return refuse('not_found', 'This panel has no such plate.', 'لا يوجد لوح التركيب هذا في اللوحة.', 404);
    if (![h, w].every((mm) => Number.isInteger(mm) && mm > 0))
      return refuse(
        'bad_size',
        'Give the size in whole millimetres.',
        'أدخل المقاس بالملليمتر دون كسور.',
        400,
      );
    itemsOf(ctx).rev++;
    return { plates: { ...Object.assign(platesOf(ctx, loc), { [sf]: { h, w } }) } };
  },

  /** By the item's node in the 3D, else by the part number that is sent. */
  catalogue({ export_id, node, pn }, ctx) {
    const number = node ? partOf(ctx, export_id, node)?.partNumbers[0] : pn;
    return number ? openDatasheet(ctx, number) : { none: true };
  },

  glb: (ask, ctx) => exportActions.l3d_glb(ask, ctx),
};
