// Paints the marking layer: the marks, the bar and the time of the last read. It changes nothing but the screen.
import { drawn, nothing, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { rnLabel } from '../../marks/renumber.ts';
import { visibility } from '../../marks/visibility.ts';
import { markingBar } from './controls.ts';
import { changeBox, type NumberedMark, shapeOf } from './geometry.ts';
import { type MarkLook, markSvg } from './shapes.ts';
import { type Layer, markable, mkWhy, shownOn } from './state.ts';

function lookOf(layer: Layer, { mark, number }: NumberedMark): MarkLook {
  const { host, store, labelled } = layer;
  const { t, me } = host;
  const author = mark.author || (store.mkIsMine(mark) ? me : '');
  const title =
    labelled && mark.rn
      ? [`${number}. ${rnLabel(mark.rn, t)}`, author].filter(Boolean).join(' — ')
      : [author, mark.text || `${t('Mark')} ${number}`].filter(Boolean).join(': ');
  return { author, title, labelled };
}

function paintMarks(layer: Layer): void {
  const page = markable(layer);
  const shown = page ? shownOn(layer, page) : [];
  const markup = String(drawn`${shown.map((one) => markSvg(page!.picture, one, lookOf(layer, one)))}`);
  if (markup === layer.painted) return;
  // `drawn` has escaped every value.
  layer.saved.innerHTML = layer.painted = markup;
  // A change is written just where the label of its wire would stand.
  const changes = shown.filter(({ mark }) => shapeOf(mark, layer.labelled) === 'change');
  layer.host.V.keepClear(changes.map(({ mark }) => changeBox(page!.picture, mark)));
}

/** Why the last save failed, in the user's language. */
const errorOf = ({ host, store }: Layer) => host.errOf(store.MK.err, 'Please try again.');

export function mkBar(layer: Layer): void {
  const { host, store, on, tool, color } = layer;
  host.bar.hidden = !on;
  host.bar.parentElement?.classList.toggle('marking', on);
  const view = {
    tool,
    color,
    renumbers: layer.labelled,
    canUndo: !!store.lastMine(),
    state: store.MK.state,
    error: errorOf(layer),
  };
  render(on ? markingBar(host, view) : nothing, host.bar);
}

/** Why marks are not saved, while the bar is not there to say it; else ''. */
function unseenFailure(layer: Layer): string {
  const { host, store, on } = layer;
  return !on && store.MK.err && store.unsent() ? `${host.t('Not saved:')} ${errorOf(layer)}` : '';
}

export function mkStamp(layer: Layer): void {
  const { host, store } = layer;
  const { off, at } = store.MK;
  const failure = unseenFailure(layer);
  host.stamp.hidden = (!failure && (off || !at)) || host.hidden?.() === true;
  host.stamp.classList.toggle('failed', failure !== '');
  const time = at?.toTimeString().slice(0, 8) ?? '';
  render(failure ? `✏ ${failure}` : `↻ ${host.t('Last refreshed %t', { t: ltr(time) })}`, host.stamp);
}

/** Once, not at every retry: who leaves the screen now loses the marks. */
function warnOfFailure(layer: Layer): void {
  const failure = unseenFailure(layer);
  if (!failure) layer.warned = false;
  if (!failure || layer.warned || layer.store.MK.busy) return;
  layer.warned = true;
  layer.host.toast(`✏ ${failure}`, 'err');
}

/** Paints everything, and tells the host what shows. */
export function paint(layer: Layer): void {
  const { host, store } = layer;
  paintMarks(layer);
  mkBar(layer);
  mkStamp(layer);
  warnOfFailure(layer);
  host.onUnsent(store.unsent());
  const all = store.mkAll();
  const now = JSON.stringify([
    layer.on,
    mkWhy(layer),
    visibility(),
    all.length > 0,
    all.filter((mark) => mark.page === host.page()?.pp),
  ]);
  if (now === layer.told) return;
  layer.told = now;
  host.onChange();
}
