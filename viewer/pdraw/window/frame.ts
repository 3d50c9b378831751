// The window's body for a loaded panel, and the editor in it with its hooks back into the window.
import { html, render } from '../../kit/markup.ts';
import { titleInfo } from '../drawing/exports.ts';
import { followTo } from '../drawing/following.ts';
import type { EditorOptions } from '../editor/contract.ts';
import { PD } from '../namespace.ts';
import { datasheets, datasheetsWin } from './datasheets/slot.ts';
import { ed, edCall } from './editor-calls.ts';
import { tellUnsaved } from './leaving.ts';
import { orvelHooks } from './orvel/hooks.ts';
import { pageOf } from './pages.ts';
import { paintControls } from './painting.ts';
import { addPicker } from './pickers.ts';
import { propsFocus } from './props-focus.ts';
import { save } from './saving.ts';
import type { ShellState } from './state.ts';
import { toggleInfo } from './status/details.ts';
import { sideHeadHtml } from './status/heading.ts';
import { adoptChoices } from './variants/choices.ts';

/** It follows the loading line, so all its elements are new. */
export function frame(S: ShellState): void {
  render(
    html`<div class="pdr-bar"></div>
      <div class="pdr-alert" role="status" hidden></div>
      <div class="pdr-info" hidden></div>
      <div class="pdr-main">
        <div class="pdr-busy" role="status" hidden></div>
        <div class="pdr-canvas" dir="ltr" tabindex="0"></div>
        <div class="pdr-canvas pdr-sizing" dir="ltr" hidden></div>
        ${S.phone ? null : html`<aside class="pdr-side"></aside>`}
      </div>`,
    S.root,
  );
  S.els = { foot: S.els.foot };
  for (const name of ['bar', 'alert', 'info', 'busy', 'canvas', 'sizing', 'side'] as const)
    S.els[name] = S.root.querySelector<HTMLElement>(`.pdr-${name}`) ?? undefined;
}

function edOpts(S: ShellState): EditorOptions {
  return {
    canvas: S.els.canvas,
    side: S.els.side ?? null,
    // Not the foot alone: an edit can place a part that was not drawn, and an undo can change the tab.
    onChange() {
      tellUnsaved(S);
      paintControls(S);
    },
    onDraft: () => tellUnsaved(S),
    onChoices: () => adoptChoices(S),
    onFollow: (keys) => followTo(S, keys),
    onSave: () => S.busy || save(S),
    sideTop: () => sideHeadHtml(S),
    pageOf: (tab) => pageOf(S, tab),
    info: () => titleInfo(S),
    orvel: orvelHooks(S),
    datasheets: (item, slot) => datasheets(S, item, slot),
    datasheetsWin: (item) => datasheetsWin(S, item),
    propsFocus: (item) => propsFocus(S, item),
    onInfoKey: () => toggleInfo(S),
    addPicker: () => addPicker(S),
  };
}

/** Mounts the editor once; later panels get the same one. Without it the window only shows the drawing. */
export function attachEditor(S: ShellState): void {
  if (ed(S)) {
    edCall(S, 'attach', S.els.canvas, S.els.side ?? null);
    edCall(S, 'load');
  } else {
    try {
      S.ed = PD.edit?.mount?.(S, S.host, edOpts(S)) ?? null;
    } catch (failure) {
      console.error('paneldraw-edit mount', failure);
    }
  }
  S.canEdit = !S.phone && ed(S) !== null;
}
