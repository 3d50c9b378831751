// Which panes are in sight and how they share the room: the mode, the tab rows, Full screen and the splitter.
import './bars.css';
import { html, nothing, render } from '../../kit/markup.ts';
import { recallJson, rememberJson } from '../../kit/storage.ts';
import { haptic } from '../../workshop/feedback.ts';
import { tip } from '../base/controls.ts';
import { el } from '../base/elements.ts';
import { t, texts } from '../base/texts.ts';
import { emit } from '../events.ts';
import { cur } from '../list/rows.ts';
import { openNotesSheet } from '../notes/panel.ts';
import { F, type Tab } from '../state.ts';
import { autoMode, layoutOf } from './modes.ts';

/** Split, Tabs, or null for what the window gives by itself. Kept here too, for a device that stores nothing. */
let choice = recallJson('inst_lay');

/** Follows the window's size. */
export function setMode(): void {
  const [w, h] = [innerWidth || 360, innerHeight || 640];
  const { mode, cmp } = layoutOf(w, h, choice);
  const changed = mode !== F.mode || cmp !== F.cmp;
  Object.assign(F, { mode, cmp, autoMode: autoMode(w, h) });
  if (changed) emit('layoutChanged');
  panes();
}

/** Gives the screen the classes that its styles go by. */
export function layoutFlags(): void {
  const row = cur();
  const mechi = !!row && (!!row.mech || (!row.pp?.length && row.pg_state !== 'building'));
  // The notes and the card have no Full screen button, so there the tabs stay as the way out.
  const keepsTabs = F.tab === 'notes' || (F.tab === 'draw' && mechi);
  const flags = {
    wide: F.mode === 'wide',
    mid: F.mode === 'mid',
    narrow: F.mode === 'narrow',
    cmp: F.cmp,
    det: F.detOpen,
    focus: F.focus && !!row && !F.failure,
    'keeps-tabs': keepsTabs,
    mechi,
  };
  for (const [name, on] of Object.entries(flags)) el('app').classList.toggle(name, on);
}

/** Shows every Full screen button as pressed while Full screen is on, whichever pane painted it. */
export function paintFullScreenButtons(): void {
  for (const button of document.querySelectorAll('[data-a="focus"]')) {
    button.setAttribute('aria-pressed', String(F.focus));
  }
}

const shownTab = (): Tab => (F.mode === 'narrow' ? F.tab : F.side);

function panes() {
  const narrow = F.mode === 'narrow';
  const tab = shownTab();
  const inSight = {
    left: tab === 'pos' || tab === '3d',
    pos: tab === 'pos',
    d3: tab === '3d',
    right: !narrow || tab === 'draw',
    notes: tab === 'notes',
    split: F.mode === 'wide',
    tabs: narrow,
    ltabs: !narrow,
  };
  for (const [id, shown] of Object.entries(inSight)) el(id as keyof typeof inSight).hidden = !shown;
  layoutFlags();
  emit('panesChanged');
}

function tabBtn(k: Tab, label: string, what: string, why = '', n = 0) {
  return html`<button role="tab" data-tab=${k} aria-selected=${shownTab() === k} ?disabled=${!!why} ${tip(what, why)}>
    ${t(label)} ${n > 0 ? html`<span class="badge">${n}</span>` : nothing}</button>`;
}

/** Leaves a tab that the item or the panel has nothing for, and paints the tab row. */
export function paintTabs(): void {
  const row = cur();
  const [tab, side] = [F.tab, F.side];
  if (F.mode === 'narrow' && row?.mech && F.tab === 'draw') F.tab = 'pos';
  if (F.loaded && !F.exportId) {
    F.side = 'pos';
    if (F.tab === '3d') F.tab = 'pos';
  }
  if (F.tab !== tab || F.side !== side) panes();

  const no3d = F.exportId ? '' : 'This panel has no 3D layout yet.';
  const noDrawing = row?.mech ? 'Mechanical items have no wiring diagram.' : '';
  const leftTabs = [
    tabBtn(
      'pos',
      'Position',
      'Show where to fix this item on its plate or door, with its distances to the edges',
    ),
    tabBtn('3d', '3D', 'Show this item in 3D (the other parts are faded)', no3d),
  ];
  const narrow = F.mode === 'narrow';
  const phoneRow = () => html`${leftTabs}
    ${tabBtn('draw', 'Drawing', 'Show this item on its wiring diagram page', noDrawing)}
    ${tabBtn('notes', 'Notes', 'Show and add notes about this item', '', row?.notes)}
    <button class="aside" data-tab="both" ?disabled=${!!noDrawing}
      ${tip('Show the position and the drawing together (split screen)', noDrawing)}>
      ⊟ <span class="split-word">${t('Split')}</span></button>`;
  const leftRow = () => html`${leftTabs}
    <button class="aside" data-tab="tabs" ${tip('Show one pane at a time (tabs)')}>▭ <span>${t('Tabs')}</span></button>`;
  render(narrow ? phoneRow() : nothing, el('tabs'));
  render(narrow ? nothing : leftRow(), el('ltabs'));
}

/** A tab was chosen, or Split ("both") or Tabs. */
export function setTab(k: Tab | 'both' | 'tabs'): void {
  if (k === 'both' || k === 'tabs') {
    // No override where the window gives the same, so that turning the device still picks its natural layout.
    choice = (k === 'tabs') === (F.autoMode === 'narrow') ? null : k;
    rememberJson('inst_lay', choice);
    if (k === 'tabs') F.tab = 'pos';
    haptic();
    setMode();
    return;
  }
  if (F.mode === 'narrow') F.tab = k;
  else if (k === 'pos' || k === '3d') F.side = k;
  else {
    if (k === 'notes') openNotesSheet();
    return;
  }
  haptic();
  paintTabs();
  panes();
}

/** Opens the current item's notes: their tab on a phone, else their sheet. */
export function sheetNotes(): void {
  if (cur()) setTab('notes');
}

const [LEAST_SHARE, MOST_SHARE] = [25, 75];
const setShare = (percent: number) => el('work').style.setProperty('--split', `${percent}%`);

export function splitWire(): void {
  const stored = recallJson('inst_split');
  if (typeof stored === 'number' && stored >= LEAST_SHARE && stored <= MOST_SHARE) setShare(stored);

  const splitter = el('split');
  splitter.title = t('Drag to make one side bigger');
  let drag: { x: number; width: number; share?: number } | null = null;
  splitter.addEventListener('pointerdown', ({ pointerId, clientX }) => {
    splitter.setPointerCapture(pointerId);
    drag = { x: clientX, width: el('left').offsetWidth };
  });
  splitter.addEventListener('pointermove', ({ clientX }) => {
    if (!drag) return;
    const way = (clientX - drag.x) * (texts.language === 'ar' ? -1 : 1);
    const share = Math.round((100 * (drag.width + way)) / el('work').offsetWidth);
    drag.share = Math.min(MOST_SHARE, Math.max(LEAST_SHARE, share));
    setShare(drag.share);
  });
  splitter.addEventListener('lostpointercapture', () => {
    if (drag?.share) {
      rememberJson('inst_split', drag.share);
      emit('panesChanged');
    }
    drag = null;
  });
}
