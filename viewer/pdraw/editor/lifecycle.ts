// The life of an editor in its window: it is attached to a canvas, takes up one panel after another, shows their tabs,
// and is destroyed.
import { drawn } from '../../kit/markup.ts';
import { directionOf } from '../base/texts.ts';
import { migrateMoves } from '../moves/apply-moves.ts';
import { AUTOSAVE_MS, writeDraft } from './autosave.ts';
import type { EditorOptions } from './contract.ts';
import { apply, dragCancel, openHistory, rebuildIdx } from './editing.ts';
import { editable, pruneSelection } from './selection.ts';
import { type Editor, type EditorElements, freshGestures, guarded, isAlive } from './state.ts';
import { cancelGestures } from './tools.ts';

function buildElements(editor: Editor, host: HTMLElement, side: HTMLElement | null): EditorElements {
  const dir = directionOf(editor.host);
  host.classList.add('pde-host');
  host.classList.toggle('pde-phone', editor.phone);
  host.innerHTML = String(drawn`
    <div class="pde-tools" role="toolbar" dir="${dir}"></div>
    <div class="pde-banner" dir="${dir}" hidden></div>
    <div class="pde-stage" dir="ltr" tabindex="0">
      <div class="pde-layer pde-svgw"><svg class="pde-grid" width="1" height="1"></svg></div>
      <div class="pde-layer pde-shifted"></div>
      <div class="pde-layer pde-redrawn"></div>
      <svg class="pde-ov"></svg>
      <div class="pde-tip" hidden></div>
    </div>
    <div class="pde-status" dir="${dir}">
      <bdi class="pde-xy" dir="ltr"></bdi><bdi class="pde-sc" dir="ltr"></bdi><span class="pde-hint"></span>
    </div>
    <div class="pde-pop" dir="${dir}" hidden></div>`);
  const names = 'tools banner stage svgw grid shifted redrawn ov tip status xy sc hint pop'.split(' ');
  const parts = Object.fromEntries(names.map((name) => [name, host.querySelector(`.pde-${name}`)]));
  return { ...parts, host, side } as EditorElements;
}

/** Builds the editor into a canvas. What is not given is looked for in the window; a `side` of null means none. */
export function attach(editor: Editor, canvas?: HTMLElement | null, side?: HTMLElement | null): void {
  const inWindow = (selector: string) => editor.S.win?.el.querySelector<HTMLElement>(selector) ?? null;
  const host = canvas ?? inWindow('.pdr-canvas');
  if (!host) return;
  editor.els = buildElements(editor, host, side === undefined ? inWindow('.pdr-side') : side);
  editor.events.emit('attached');
  repaint(editor);
}

function repaint({ events }: Editor): void {
  events.emit('applied');
  events.emit('refreshed');
}

export function setOpts(editor: Editor, options?: EditorOptions | null): void {
  Object.assign(editor.opts, options);
  if (options?.canvas && options.canvas !== editor.els?.host) attach(editor, options.canvas, options.side);
}

/** Takes up the panel that is in the state now. A drag that still runs was on another document, and is just dropped. */
export function load(editor: Editor): void {
  const { S, x, events } = editor;
  S.moves = migrateMoves(S.moves, S.auto);
  S.sel = [];
  rebuildIdx(editor);
  openHistory(editor);
  const forgotten = {
    cams: {},
    camTab: null,
    flash: null,
    ctxId: null,
    textBefore: null,
    writtenDraft: null,
    dirtyDraft: false,
  };
  Object.assign(x, freshGestures(), forgotten, { hot: true });
  apply(editor);
  events.emit('refreshed');
  events.emit('loaded');
  const focused = document.activeElement;
  if (!focused || focused === document.body) editor.els?.stage.focus({ preventScroll: true });
}

export function show(editor: Editor, tab?: string): void {
  const { S, x } = editor;
  if (tab) S.tab = tab;
  x.measure = x.ctxId = null;
  cancelGestures(editor);
  editor.events.emit('shown');
  if (editable(editor)) pruneSelection(editor);
  else S.sel = [];
  repaint(editor);
}

export function destroy(editor: Editor): void {
  const { S, x } = editor;
  if (!isAlive(editor)) return;
  guarded(() => {
    dragCancel(editor);
    writeDraft(editor);
  });
  guarded(() => editor.events.emit('destroyed'));
  editor.life.abort();
  clearInterval(x.timer);
  if (S._edit && !S._edit.alive) S._edit = null;
}

/** Writes the draft every minute, and when the app goes to the background, where it may be ended without notice. */
export function startAutosave(editor: Editor): void {
  const { S, x, life } = editor;
  x.timer = window.setInterval(
    () => (S.win?.el.isConnected === false ? destroy : writeDraft)(editor),
    AUTOSAVE_MS,
  );
  const onHidden = () => {
    if (!document.hidden || !S.view) return;
    guarded(() => editor.events.emit('hiding'));
    writeDraft(editor);
  };
  document.addEventListener('visibilitychange', onHidden, { signal: life.signal });
}
