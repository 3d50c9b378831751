// Opens a drawing window and connects its parts. The folder's files, top floor first:
//   open, commands      the window, and what its controls do
//   loading             panels, variants and drawings come into it
//   frame, pickers      its body and the editor's hooks; the lists of panels and symbols
//   painting, bar, queue
//   saving              save, publish and the downloads
//   stored-drawing      what the window takes over from a saved record
//   orvel/              removing and adding the panel's items in Orvel, and carrying the moves over
//   datasheets/, props-focus
//   variants/           the popover, the drawing's choices, "Check with Orvel"
//   status/             status items, chips, details, foot
//   parts, panel-window, leaving, redraw, busy, editor-calls, state, events
import { fitWin } from '../base/fit-window.ts';
import { type Host, unlessItThrows } from '../base/host.ts';
import { titleInfo } from '../drawing/exports.ts';
import { recordFields } from '../drawing/requests.ts';
import { busy, type Progress } from './busy.ts';
import { listen } from './commands.ts';
import { datasheets, datasheetsWin } from './datasheets/slot.ts';
import { ed, edCall } from './editor-calls.ts';
import { confirmLeave, mayClose, tellUnsaved } from './leaving.ts';
import { load, openVariant, relayout, windowTitle } from './loading.ts';
import { orvelCheck } from './orvel/gate.ts';
import { orvelHooks } from './orvel/hooks.ts';
import { pageOf } from './pages.ts';
import { paint, paintBusy, paintCanvas, paintStatus, showLoading } from './painting.ts';
import { closePanelWindows } from './panel-window.ts';
import { propsFocus } from './props-focus.ts';
import { loadQueueStatus } from './queue.ts';
import { computeDisc } from './redraw.ts';
import { save } from './saving.ts';
import { ensureParts } from './sibling-scripts.ts';
import { freshState, type OpenOptions, type ShellState } from './state.ts';
import { chipOf } from './status/chip.ts';
import { openInfo, paintState, toggleInfo } from './status/details.ts';
import { paintFoot } from './status/foot.ts';
import { checkOrvel } from './variants/box-check.ts';
import { setEngine, setLayoutMode } from './variants/choices.ts';
import { vpopClose, vpopOpen } from './variants/popover.ts';

function connect(S: ShellState): void {
  const { events } = S;
  events.on('drawingChanged', () => paint(S));
  events.on('statusChanged', () => paintStatus(S));
  for (const change of ['drawingChanged', 'statusChanged', 'loaded'] as const)
    events.on(change, () => tellUnsaved(S));
  events.on('busyChanged', () => paintBusy(S));
  events.on('loading', () => closePanelWindows(S));
  events.on('loaded', () => void orvelCheck(S));
  events.on('closed', () => {
    S.loads.drop();
    S.orvelc = null;
    closePanelWindows(S);
    vpopClose(S);
    edCall(S, 'destroy');
    S.els = { foot: S.els.foot };
    unlessItThrows(() => S.host.closeQueueMenu?.());
  });
}

type Operations = Record<string, (S: ShellState, ...args: never[]) => unknown>;

const boundTo = (S: ShellState, operations: Operations) =>
  Object.fromEntries(Object.entries(operations).map(([name, run]) => [name, run.bind(null, S)]));

/** Puts the window's operations on its state, for callers outside. Our own code imports them. */
function publishOperations(S: ShellState): void {
  let progress: Progress | undefined;
  const setBusy = (text = '') => {
    progress?.();
    progress = busy(S, text);
  };
  Object.assign(
    S,
    { setBusy, orvel: orvelHooks(S) },
    boundTo(S, { datasheets, datasheetsWin, propsFocus }),
    boundTo(S, { pageOf, sheetPages: () => pageOf(S, 'sheets'), info: titleInfo, chipOf, computeDisc }),
    boundTo(S, { reload: load, relayout, confirmLeave, openVariant, setLayoutMode, setEngine, checkOrvel }),
    boundTo(S, { repaint: paint, paintFoot, paintState, paintMsgs: paintState }),
    boundTo(S, { save, recordFields }),
    boundTo(S, { toggleInfo, openInfo, vpopOpen, vpopClose }),
  );
}

/** An editor watches its own stage. */
function refitWithoutEditor(S: ShellState): void {
  const refit = () => S.view && !ed(S) && S.tab !== 'sizing' && paintCanvas(S);
  const observer = new ResizeObserver(() => requestAnimationFrame(refit));
  observer.observe(S.win.el);
  S.events.on('closed', () => observer.disconnect());
}

/** Returns at once; the panel loads behind. */
export function open(host: Host, options: OpenOptions = {}) {
  const S = freshState(host, options);
  S.win = host.docWindow({
    icon: 'panelboard',
    title: windowTitle(S, options.name),
    width: Math.min(1280, Math.round(innerWidth * 0.92)),
    height: Math.min(900, Math.round(innerHeight * 0.9)),
    body: '<div class="varo-orvel-pdraw"></div>',
    footer: '<div class="pdr-foot"></div>',
    mayClose: () => mayClose(S),
    onClose: () => S.events.emit('closed'),
  });
  const { el } = S.win;
  el.classList.add('varo-orvel-pdraw-win');
  el.classList.toggle('pdr-phone', S.phone);
  fitWin(S.win);
  S.root = el.querySelector('.varo-orvel-pdraw')!;
  S.els = { foot: el.querySelector('.pdr-foot')! };
  showLoading(S);
  connect(S);
  listen(S);
  publishOperations(S);

  const stillOpen = S.loads.begin();
  void ensureParts().then(() => {
    if (!stillOpen()) return;
    refitWithoutEditor(S);
    void load(S);
    void loadQueueStatus(S);
  });
  return { win: S.win, state: S, reload: (forceSymbols?: boolean) => load(S, forceSymbols) };
}
