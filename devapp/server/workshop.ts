// What the app does alike for Install and Wire.
import type { WorkshopActions } from '../../viewer/workshop/actions.ts';
import type { DoneRow, PanelsAnswer } from '../../viewer/workshop/record.ts';
import { countsOf, type DoneList } from './done-list.ts';
import { exportIdOf } from './exports.ts';
import { copiesOf, projectOf } from './project.ts';
import {
  NEWER_SUBMITTAL,
  REVISIONS,
  runInUse,
  sourceOf,
  submittalInUse,
  type WorkshopScreen,
} from './source-choice.ts';
import { sourceBlock } from './sources.ts';
import { type Context, refuse, type Service } from './types.ts';

/** The keys of the start configuration that both screens have. */
export function workshopConfig({ person, query }: Context) {
  // Missing values become empty strings, which lets Wire fall back with a plain "or" to a panel
  // and wire of its own choice.
  return {
    me: person.name,
    eid: person.eid,
    projectId: 26118,
    loc: query.get('loc') ?? '',
    k: query.get('k') ?? '',
    markup: person.staff,
    wsn: person.staff && query.get('wsn') !== 'off',
    client: person.can('approve-for-customer'),
  };
}

export const noPanel = () => refuse('no_panel', 'There is no such panel.', 'لا توجد لوحة كهذه.', 404);

/** The 3D export of a panel in the 3D run in use; 0 for none. */
export function exportInUse(ctx: Context, loc: string): number {
  // The installation run is asked for even when Wire is the caller, since the export follows the
  // 3D run and not the wire run. The run's submittal gives the revision, and that gives the
  // export.
  const { run } = runInUse(sourceOf(ctx.room), 'inst');
  return exportIdOf(ctx, loc, REVISIONS[run.sub]!);
}

export function answerPanels<Row extends DoneRow>(
  list: DoneList<Row>,
  scr: WorkshopScreen,
  ctx: Context,
): PanelsAnswer {
  // Filtering the project's panels keeps their order there and leaves out those without rows in
  // this list.
  const panels = projectOf(ctx.room).panels.filter(({ loc }) => list.panels.has(loc));
  return {
    rev: list.rev,
    panels: panels.map(({ loc, name }) => {
      // A panel is complete only at exactly 100 percent, so this depends on how countsOf rounds.
      const counts = countsOf(list, loc);
      return { ...counts, name, complete: counts.pct === 100, export_id: exportInUse(ctx, loc) };
    }),
    copies: copiesOf(ctx.room, [...list.panels.keys()]),
    submittal: { archiver_id: list.submittal },
    src: sourceBlock(ctx, scr),
  };
}

export const actions: Service<Pick<WorkshopActions, 'pdf' | 'haptic'>> = {
  async pdf({ pp, find, aid }, { room, device }) {
    // An aid of 0 means the submittal in use. The doc key is added only for the newer one;
    // spreading false adds nothing.
    const isNewer = (aid || submittalInUse(room)) === NEWER_SUBMITTAL;
    await device.openScreen({
      screen: 'submittal',
      query: { startPage: pp, find, ...(isNewer && { doc: 'newer' }) },
    });
    return {};
  },

  async haptic({ kind }, { device }) {
    await device.haptic({ kind });
    return {};
  },
};
