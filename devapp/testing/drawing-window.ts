// A drawing window without a screen, with the editor's own record behind it and the stand-in's server before it. Pictures
// and PDF are the test's to leave out.
import { vi } from 'vitest';
import { openDrawing } from '../../viewer/pdraw/drawing/compute.ts';
import { fetchPanel } from '../../viewer/pdraw/drawing/fetch.ts';
import { saved, writeDraft } from '../../viewer/pdraw/editor/autosave.ts';
import {
  apply,
  edit,
  followHistory,
  markDirty,
  openHistory,
  pushStep,
  refresh,
} from '../../viewer/pdraw/editor/editing.ts';
import { createEditor } from '../../viewer/pdraw/editor/state.ts';
import { computeDisc } from '../../viewer/pdraw/window/redraw.ts';
import { freshLoad, freshState, type OpenOptions } from '../../viewer/pdraw/window/state.ts';
import type { hostInRoom } from './drawing-host.ts';

type Place = Awaited<ReturnType<typeof hostInRoom>>;

export async function openWindow({ host }: Pick<Place, 'host'>, options: OpenOptions) {
  const S = freshState(host, options);
  const editor = createEditor(S, host, {});
  const ed = {
    saved: saved.bind(null, editor),
    refresh: () => refresh(editor),
    markDirty: () => markDirty(editor),
    pushStep: pushStep.bind(null, editor),
    followHistory: followHistory.bind(null, editor),
  };
  Object.assign(S, { canEdit: true, ed, els: {}, win: { close: vi.fn() } });

  async function load(changes: Partial<typeof S> = {}) {
    Object.assign(S, freshLoad(), changes, { current: S.loads.begin() });
    await fetchPanel(S);
    openDrawing(S, options.dead_front);
    openHistory(editor);
    apply(editor);
    computeDisc(S);
  }
  /** Moves the first part inside, and keeps the draft. */
  function move(dx: number) {
    const { skey } = S.auto.views.inside.items.find((pl) => pl.pk)!;
    edit(editor, 'move', (moves) => (moves.items[skey!] = { dx }));
    writeDraft(editor);
  }
  await load();
  return { S, editor, load, move };
}
