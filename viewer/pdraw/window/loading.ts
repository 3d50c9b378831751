// Loads a panel into the window: the first, another of the queue, another variant or drawing, or the same one again.
import { inSentence } from '../base/texts.ts';
import { openDrawing } from '../drawing/compute.ts';
import { fetchPanel, messageOf, NOT_MADE } from '../drawing/fetch.ts';
import { vkParse } from '../model/variants.ts';
import { shownTab } from './bar.ts';
import { busy } from './busy.ts';
import { attachEditor, frame } from './frame.ts';
import { confirmLeave, tellUnsaved } from './leaving.ts';
import { followPanel } from './orvel/rekeying.ts';
import { owesAfterStep, repeatAfterStep } from './orvel/write.ts';
import { fail, paint, paintControls, showLoading } from './painting.ts';
import { noteLoaded } from './queue.ts';
import { computeDisc } from './redraw.ts';
import { freshLoad, panelName, type ShellState, variantFor } from './state.ts';
import { vpopClose } from './variants/popover.ts';

export const windowTitle = (S: ShellState, name?: string) =>
  S.T('Panel drawing') + (name ? ` — ${inSentence(S.host, name)}` : '');

function setTitle(S: ShellState, name?: string): void {
  const title = S.win.el.querySelector('.win-head h1');
  if (title) title.textContent = windowTitle(S, name);
}

function show(S: ShellState): void {
  openDrawing(S, S.options.dead_front);
  computeDisc(S);
  setTitle(S, panelName(S));
  noteLoaded(S);
  frame(S);
  S.tab = shownTab(S, S.tab);
  // The editor fits the drawing into the room that bar, alert line and foot leave it.
  paintControls(S);
  attachEditor(S);
  S.tab = S.wantTab ?? S.tab;
  delete S.wantTab;
  paint(S);
  S.events.emit('loaded');
}

/** Whatever was asked for before it, for another panel or drawing, changes nothing in the window any more. */
export async function load(S: ShellState, forceSymbols = false): Promise<void> {
  S.current = S.loads.begin();
  vpopClose(S);
  S.events.emit('loading');
  Object.assign(S, freshLoad());
  tellUnsaved(S);
  showLoading(S);
  const again = () => void load(S, forceSymbols);
  try {
    if (!(await fetchPanel(S, forceSymbols))) return;
  } catch (failure) {
    return fail(S, messageOf(failure) || S.T(NOT_MADE), again);
  }
  try {
    show(S);
  } catch (failure) {
    console.error(failure);
    fail(S, `${S.T(NOT_MADE)}: ${messageOf(failure)}`, again);
  }
}

/** Reads the panel again and lays it out under the user's moves, which follow their parts. */
export async function relayout(S: ShellState): Promise<void> {
  // The block editor also opens over a panel that is loading or has failed.
  if (!S.view) return load(S);
  if (owesAfterStep(S)) return repeatAfterStep(S);
  const { current } = S;
  const progress = busy(S, S.T('Laying the panel out…'));
  try {
    if (!(await followPanel(S))) return;
    computeDisc(S);
    S.events.emit('drawingChanged');
  } catch (failure) {
    if (current()) S.host.toast(messageOf(failure) || S.T(NOT_MADE), 'err');
  } finally {
    progress();
  }
}

/** Opens the panel at a place of the queue. */
export function goTo(S: ShellState, place: number): void {
  const id = S.ids[place];
  if (!id || place === S.idx) return;
  confirmLeave(S, () => {
    Object.assign(S, {
      idx: place,
      variant: variantFor(S.options, id),
      drawingId: 0,
      asNew: false,
      vform: null,
    });
    // A failure must not stand under the name of the panel before.
    setTitle(S, S.qnames[id]?.name);
    void load(S);
  });
}

/** Opens another variant or drawing of the same panel. */
export function openVariant(S: ShellState, key: string, drawingId = 0, asNew = false): void {
  confirmLeave(S, () => {
    const variant = vkParse(key).key;
    // An offer decides its own variant.
    if (S.webProjectId && variant !== S.variant) Object.assign(S, { webProjectId: 0, webOfferItemId: 0 });
    Object.assign(S, { variant, drawingId, asNew, vform: null });
    void load(S);
  });
}
