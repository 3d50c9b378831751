// What the window's controls do. Each carries its command in a data attribute, and three handlers look it up here.
import { letRepeat } from '../../kit/second-taps.ts';
import { clamp, head, int, own, str } from '../base/values.ts';
import { blockEditor } from '../blocks/window.ts';
import type { Description } from '../drawing/description.ts';
import { flushSymbols } from '../drawing/loaders.ts';
import { defaultDrawing, variantDrawings } from '../drawing/slots.ts';
import { vk } from '../model/variants.ts';
import { paintBar } from './bar.ts';
import { ed, edCall } from './editor-calls.ts';
import { tellUnsaved } from './leaving.ts';
import { goTo, openVariant, relayout } from './loading.ts';
import { orvelDiscard, orvelRetrySave } from './orvel/write.ts';
import { paint, paintCanvas, paintStatus } from './painting.ts';
import { addPicker, queuePicker } from './pickers.ts';
import { nextNotDrawn } from './queue.ts';
import { download, publish, save, saveAndClose, saveAsNew } from './saving.ts';
import type { ShellState } from './state.ts';
import { openInfo, paintAlert, toggleInfo } from './status/details.ts';
import { paintFoot } from './status/foot.ts';
import { checkOrvel } from './variants/box-check.ts';
import { setDeadFront, setEngine, setLayoutMode } from './variants/choices.ts';
import { openForm, paintPopover, TITLE_LIMIT, vpopClose, vpopOpen } from './variants/popover.ts';

type Table<Control> = Record<string, (S: ShellState, control: Control) => unknown>;

const ZOOM = { step: 1.25, least: 0.3, most: 8 };

function zoomTo(S: ShellState, zoom: number): void {
  S.zoom = clamp(zoom, ZOOM.least, ZOOM.most);
  paintCanvas(S);
}

function showTab(S: ShellState, tab: string): void {
  vpopClose(S);
  Object.assign(S, { tab, zoom: 1 });
  if (!ed(S)) S.sel = [];
  paint(S);
}

function byEditor(S: ShellState, operation: 'resetMoves' | 'swap' | 'deleteSel'): void {
  edCall(S, operation);
  paintFoot(S);
}

function queueMenu(S: ShellState, button: HTMLElement): void {
  const { host, ids, qnames } = S;
  const names = Object.fromEntries(
    ids.filter((id) => qnames[id]?.name).map((id) => [id, str(qnames[id].name)]),
  );
  const pick = (id: number) => goTo(S, ids.indexOf(int(id)));
  if (host.queueMenu) host.queueMenu(button, { ids, current: S.orvelId(), names, pick });
  else queuePicker(S, (place) => goTo(S, place));
}

function resetStale(S: ShellState): void {
  const { host, T, current } = S;
  const reset = () => {
    if (!current()) return;
    S.keepStale = true;
    S.data.stale = false;
    // Also without moves to reset: Publish would otherwise send the picture of the panel as it was.
    S.dirty = true;
    edCall(S, 'resetMoves', { shapes: false });
    paintStatus(S);
  };
  host.confirm(T('Your moves will be lost. Re-layout the panel from its Orvel lines?'), reset, {
    title: T('Re-layout'),
  });
}

/** The edits have followed their parts already. */
function keepMoves(S: ShellState): void {
  S.keepStale = true;
  paintStatus(S);
}

/** An Arabic keyboard types its own digits, which a variant's key would take for separators. */
const latinDigits = (text: string) => text.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) % 16));

function applyForm(S: ShellState): void {
  if (!S.vform) return;
  const key = vk(S.vform.material, latinDigits(S.vform.ids));
  openVariant(S, key, int(defaultDrawing(S, key)?.id));
}

function editBlocks(S: ShellState): void {
  blockEditor(S.host, {
    onSaved() {
      flushSymbols();
      void relayout(S);
    },
  });
}

/** By `data-pd`. */
const COMMANDS: Table<HTMLElement> = {
  vmenu: (S) => (S.els.vpop ? vpopClose(S) : vpopOpen(S)),
  vapply: applyForm,
  vcancel(S) {
    S.vform = null;
    paintPopover(S);
  },
  info: (S) => toggleInfo(S),
  infox: (S) => toggleInfo(S, false),
  alertx(S, button) {
    S.alertHidden[str(button.dataset.k)] = 1;
    paintAlert(S);
  },
  zin: (S) => zoomTo(S, S.zoom * ZOOM.step),
  zout: (S) => zoomTo(S, S.zoom / ZOOM.step),
  fit: (S) => zoomTo(S, 1),
  prev: (S) => goTo(S, S.idx - 1),
  next: (S) => goTo(S, S.idx + 1),
  nextnd: (S) =>
    nextNotDrawn(S) < 0 ? S.host.toast(S.T('All panels are drawn.'), 'ok') : goTo(S, nextNotDrawn(S)),
  qmenu: queueMenu,
  stalereset: resetStale,
  keepstale: keepMoves,
  orvelretry: orvelRetrySave,
  orveldiscard: orvelDiscard,
  relayout,
  explain: checkOrvel,
  reset: (S) => byEditor(S, 'resetMoves'),
  swap: (S) => byEditor(S, 'swap'),
  remove: (S) => byEditor(S, 'deleteSel'),
  add: addPicker,
  save,
  saveas: saveAsNew,
  saveback: saveAndClose,
  publish: (S) => publish(S),
  resend: (S) => publish(S, true),
  jpg: (S) => download(S, 'jpg'),
  pdf: (S) => download(S, 'pdf'),
  editor: editBlocks,
};

letRepeat('data-pd', 'zin', 'zout', 'prev', 'next', 'nextnd');

/** The popover is not painted again, so that its field keeps the caret. */
function describe(S: ShellState, change: Partial<Description>): void {
  const touched = Object.fromEntries(Object.keys(change).map((field) => [field, undefined]));
  Object.assign(S, change, { described: { ...S.described, ...touched }, dirty: true });
  tellUnsaved(S);
  paintBar(S);
  paintFoot(S);
}

/** By `data-pdv`, when a list or a tick has changed. */
const CHANGES: Table<Pick<HTMLInputElement, 'value' | 'checked'>> = {
  variant(S, { value }) {
    if (value === '__other') openForm(S);
    else openVariant(S, value, int((defaultDrawing(S, value) ?? variantDrawings(S, value)[0])?.id));
  },
  slot: (S, { value }) => openVariant(S, S.variant, int(value), value === 'new'),
  default: (S, { checked }) => describe(S, { isDefault: checked }),
  mode: (S, { value }) => setLayoutMode(S, value === 'drovik' ? 'drovik' : 'varo3d'),
  engine: (S, { value }) => setEngine(S, value),
  deadfront: (S, { checked }) => setDeadFront(S, checked),
  material: (S, { value }) => S.vform && (S.vform.material = int(value)),
};

/** By `data-pdv`, at every key typed into a field. */
const INPUTS: Table<HTMLInputElement> = {
  title: (S, { value }) => describe(S, { title: head(value, TITLE_LIMIT) }),
  ids: (S, { value }) => S.vform && (S.vform.ids = value),
};

export function listen(S: ShellState): void {
  const { el, body } = S.win;
  const inBody = <Control extends HTMLElement>({ target }: Event, selector: string) => {
    const control = (target as Element).closest<Control>(selector);
    return body.contains(control) ? control : null;
  };
  el.addEventListener('click', (event) => {
    const { pdtab, pdchip } = inBody(event, '[data-pdtab], [data-pdchip]')?.dataset ?? {};
    const button = (event.target as Element).closest<HTMLButtonElement>('[data-pd]');
    if (pdtab) showTab(S, pdtab);
    else if (pdchip) openInfo(S, pdchip);
    else if (button && !button.disabled) own(COMMANDS, str(button.dataset.pd))?.(S, button);
  });
  el.addEventListener('change', (event) => {
    const control = inBody<HTMLInputElement>(event, '[data-pdv]');
    if (!control) return;
    own(CHANGES, str(control.dataset.pdv))?.(S, control);
    paintPopover(S);
  });
  el.addEventListener('input', (event) => {
    const field = inBody<HTMLInputElement>(event, '[data-pdv]');
    if (field) own(INPUTS, str(field.dataset.pdv))?.(S, field);
  });
}
