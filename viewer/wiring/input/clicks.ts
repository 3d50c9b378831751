// The page's one click handler, and what each control does by its `data-` attribute.

import { letRepeat } from '../../kit/second-taps.ts';
import { askFilter } from '../bars/filter-sheet.ts';
import { pick } from '../bars/jump-list.ts';
import { setFocus, setTop, showControls } from '../bars/layout.ts';
import { pgGo } from '../bars/page-pill.ts';
import { paintScreen } from '../bars/screen.ts';
import { haptic } from '../base/app.ts';
import { toast } from '../base/page.ts';
import { type Switch, setSwitch } from '../base/storage.ts';
import { t } from '../base/texts.ts';
import { askGroup } from '../done/identical-panels.ts';
import { mark } from '../done/taps.ts';
import { tapListClose, tapSel } from '../drawing/pick.ts';
import { V } from '../drawing/view.ts';
import { endTap, retry, showAlt } from '../drawing/wire-display.ts';
import { emit } from '../events.ts';
import { show3d, showRoute } from '../links/layout3d.ts';
import { wsnNote } from '../links/notes.ts';
import { rrAsk } from '../links/route-update.ts';
import { openPdf } from '../links/submittal.ts';
import { otherEnd } from '../list/ends.ts';
import { noFilter } from '../list/filter.ts';
import { flush } from '../list/queue.ts';
import { start } from '../list/refresh.ts';
import { altBack, fltApply, go, toggleSeq } from '../list/stepping.ts';
import { marking } from '../marking/layer.ts';
import { type End, F } from '../state.ts';

type Commands = Record<string, () => unknown>;

function toggle(name: Switch): void {
  setSwitch(name, !F[name]);
  haptic();
  paintScreen();
}

/** By `data-a`. */
const COMMANDS: Commands = {
  close() {
    marking.mkFlush();
    window.VaroBridge.close();
  },
  det: () => toggle('detOpen'),
  d3: () => toggle('d3Open'),
  tools: () => toggle('toolsOpen'),
  fs() {
    setFocus(!F.focus);
    paintScreen();
  },
  uion() {
    haptic();
    showControls();
  },
  toph() {
    haptic();
    setTop(true);
  },
  route: showRoute,
  reroute: rrAsk,
  wsnote: wsnNote,
  pick,
  grp: () => askGroup(false),
  seq: toggleSeq,
  flt: askFilter,
  fltclear: () => fltApply(noFilter()),
  undo: () => mark(false, true),
  tpx: tapListClose,
  altback() {
    haptic();
    if (F.alt) altBack(otherEnd(F.alt));
  },
  retry,
  reload: start,
  flush,
  pdf: openPdf,
};

const ZOOM_STEP = 1.6;

/** By `data-t`. */
const TOOLS: Commands = {
  dn() {
    toggle('dn');
    emit('rowsChanged');
  },
  dnlab() {
    if (!F.dn) return toast(t('Turn on “Show done wires” first'), 'warn');
    toggle('dnlab');
    emit('rowsChanged');
  },
  focus: () => V.focus(true),
  fit: () => V.fit(true),
  in: () => V.zoom(ZOOM_STEP),
  out: () => V.zoom(1 / ZOOM_STEP),
};

/** The first of these attributes that a button has decides. */
const ROUTES: [attribute: string, run: (value: string) => unknown][] = [
  ['tk', tapSel],
  [
    'go',
    (value) => {
      haptic();
      go(Number(value), Number(value) > 0);
    },
  ],
  ['pgo', (value) => pgGo(Number(value))],
  ['done', (value) => mark(true, value === 'all')],
  ['end', (end) => endTap(end as End)],
  [
    'alt',
    (end) => {
      haptic();
      void showAlt(end as End);
    },
  ],
  ['mk', marking.mkClick],
  ['3d', (end) => show3d(end as End)],
  ['t', (name) => TOOLS[name]?.()],
  ['a', (name) => COMMANDS[name]?.()],
];

letRepeat('data-go');
letRepeat('data-pgo');
letRepeat('data-t', 'in', 'out');

export function onClick(event: MouseEvent): void {
  const target = event.target as Element;
  if (target.closest('.sheet, #wsrc')) return;
  const tip = target.closest<HTMLElement>('[data-tip]');
  const button = target.closest<HTMLButtonElement>('button:enabled');
  if (tip) toast(tip.title);
  else if (button) {
    const [attribute, run] = ROUTES.find(([name]) => name in button.dataset) ?? [];
    if (attribute) run?.(button.dataset[attribute]!);
  }
}
