// The screen's one click handler: a button's data attribute says what it does.

import { letRepeat } from '../../kit/second-taps.ts';
import { haptic } from '../../workshop/feedback.ts';
import { incSet, setDet, setFocus, whoSet } from '../bars/filters.ts';
import { pick } from '../bars/jump-list.ts';
import { setTab, sheetNotes } from '../bars/layout.ts';
import { snackHide } from '../bars/overlays.ts';
import { el } from '../base/elements.ts';
import { choosePage, retry } from '../drawing/pane.ts';
import { drawTool, marking } from '../drawing/view.ts';
import { restart, start } from '../list/loading.ts';
import { fltSet, go } from '../list/stepping.ts';
import { d3Click } from '../model/pane.ts';
import { noteClick } from '../notes/cards.ts';
import { posTool, seenFrom } from '../position/pane.ts';
import { plateAsk } from '../position/plate-size.ts';
import { flush } from '../queue/delivery.ts';
import { askGroup, closeAsk, closeScreen, undoAsk } from '../queue/questions.ts';
import { mark, undo, undoTarget } from '../queue/queue.ts';
import { F, type Tab } from '../state.ts';
import { datasheet, openPdf } from './documents.ts';
import { wasInSight } from './in-sight.ts';

function step(direction: number, openOnly: boolean) {
  haptic();
  go(direction, openOnly);
}

/** By the value of `data-a`. */
const COMMANDS: Record<string, () => unknown> = {
  close: () => closeAsk() || closeScreen(),
  next: () => step(1, true),
  skip: () => step(1, true),
  det: () => setDet(!F.detOpen),
  focus: () => setFocus(!F.focus),
  undo() {
    const target = undoTarget();
    if (target) undoAsk(target);
  },
  pick,
  note: sheetNotes,
  grp: () => askGroup(false),
  cat: datasheet,
  reload: restart,
  retry,
  pdf: openPdf,
  flush,
};

/** By data attribute; a handler gets the attribute's value and the click. The first that a button carries decides. */
const HANDLERS: Record<string, (value: string, event: MouseEvent) => unknown> = {
  go: (direction) => step(Number(direction), false),
  done: (scope, event) => wasInSight(event) && mark(true, scope === 'all'),
  snackundo(k) {
    snackHide();
    undo(k);
  },
  tab: (k) => setTab(k as Tab),
  pt: posTool,
  plsz: plateAsk,
  seen: seenFrom,
  flt: fltSet,
  d3: d3Click,
  pp: choosePage,
  dt: drawTool,
  mk: marking.mkClick,
  who: () => whoSet(!F.who),
  a: (name) => COMMANDS[name]?.(),
};

letRepeat('data-go');
letRepeat('data-a', 'next', 'skip');
letRepeat('data-pt', 'in', 'out');
letRepeat('data-dt', 'in', 'out');

export function onClick(event: MouseEvent): void {
  const button = (event.target as Element).closest('button');
  // By its path: a sheet's own handler may have taken the button out of the page already.
  if (!button || button.disabled || event.composedPath().includes(el('sheetwrap'))) return;
  const name = Object.keys(HANDLERS).find((attribute) => attribute in button.dataset);
  if (name) HANDLERS[name](button.dataset[name]!, event);
  else noteClick(button);
}

/** The panel chooser and the Include installed tick. */
export function onChange({ target }: Event): void {
  const field = target as HTMLInputElement;
  if ('inc' in field.dataset) incSet(field.checked);
  if ('instPanel' in field.dataset && field.value !== F.loc) {
    haptic();
    void start(field.value, '');
  }
}
