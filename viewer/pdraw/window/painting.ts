// Paints the window from its state: the canvas, the lines that stand in for it, and everything around it.
import { html, render, type TemplateResult } from '../../kit/markup.ts';
import { failedHtml } from '../base/failed.ts';
import { messageOf } from '../drawing/fetch.ts';
import { PD } from '../namespace.ts';
import { renderSVG } from '../output/svg.ts';
import { paintBar, shownTab } from './bar.ts';
import { ed, edCall } from './editor-calls.ts';
import { pageOf } from './pages.ts';
import type { ShellState } from './state.ts';
import { paintAlert, paintInfo } from './status/details.ts';
import { paintFoot } from './status/foot.ts';
import { sideHeadHtml } from './status/heading.ts';
import { paintPopover } from './variants/popover.ts';

/** Replaces the window's body; only the foot stays. */
function showLine(S: ShellState, line: TemplateResult): void {
  S.els = { foot: S.els.foot };
  S.view = null;
  render(line, S.root);
  paintFoot(S);
}

export function showLoading(S: ShellState): void {
  showLine(
    S,
    html`<div class="state" role="status"><i class="ring"></i><p>${S.T('Loading the panel…')}</p></div>`,
  );
}

export const fail = (S: ShellState, text: string, again: () => void) =>
  showLine(S, failedHtml(S.T, text, again));

export function paintBusy(S: ShellState): void {
  paintFoot(S);
  if (!S.els.busy) return;
  S.els.busy.hidden = !S.busy;
  render(html`<i class="ring"></i>${S.busy}`, S.els.busy);
}

function paintSizing(S: ShellState, pane: HTMLElement): void {
  const { host, model, auto, data } = S;
  // An element of its own each time: what an earlier mount still has to paint goes nowhere.
  const mountPoint = document.createElement('div');
  pane.replaceChildren(mountPoint);
  try {
    PD.sizing?.mount(mountPoint, { state: S, host, model, auto, data });
  } catch (failure) {
    pane.replaceChildren(
      Object.assign(document.createElement('p'), { className: 'pdr-err', textContent: messageOf(failure) }),
    );
  }
}

/** A sheet may be this much higher than the canvas: they scroll anyway. */
const SHEET_OVERHANG = 1.6;

/** Without an editor the window draws the pages itself. */
function paintViewOnly(S: ShellState, canvas: HTMLElement): void {
  const [width, height] = [canvas.clientWidth, canvas.clientHeight].map((side) => Math.max(200, side - 16));
  const tallest = S.tab === 'sheets' ? height * SHEET_OVERHANG : height;
  const pictures = [pageOf(S, S.tab) ?? []]
    .flat()
    .map((page) =>
      renderSVG(page, { width: Math.round(Math.min(width, (tallest * page.w) / page.h) * S.zoom) }),
    );
  canvas.innerHTML = `<div class="pdr-pages">${pictures.join('')}</div>`;
  paintSide(S);
}

export function paintCanvas(S: ShellState): void {
  const { canvas, sizing } = S.els;
  if (!canvas || !sizing) return;
  canvas.hidden = S.tab === 'sizing';
  sizing.hidden = !canvas.hidden;
  if (S.tab === 'sizing') paintSizing(S, sizing);
  else if (ed(S)) edCall(S, 'show', S.tab);
  else paintViewOnly(S, canvas);
}

/** With an editor the head stands above its Properties, and it paints both. */
function paintSide(S: ShellState): void {
  const { side } = S.els;
  if (!side?.offsetParent) return;
  if (!ed(S)) side.innerHTML = sideHeadHtml(S);
  else if (S.tab !== 'sizing') edCall(S, 'show', S.tab);
}

/** All but the canvas and the side panel. */
export function paintControls(S: ShellState): void {
  paintBar(S);
  paintPopover(S);
  paintAlert(S);
  paintInfo(S);
  paintFoot(S);
}

export function paintStatus(S: ShellState): void {
  paintControls(S);
  paintSide(S);
}

export function paint(S: ShellState): void {
  if (!S.els.bar) return;
  S.tab = shownTab(S, S.tab);
  paintControls(S);
  paintCanvas(S);
  // The editor drops the selection on a tab that cannot be edited.
  paintFoot(S);
  S.els.bar.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
