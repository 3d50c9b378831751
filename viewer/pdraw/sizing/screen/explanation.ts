// The explanation on the screen, the same in the tab and the popup: asked for, failed, or shown with its diagrams.
import { html, render, type TemplateResult } from '../../../kit/markup.ts';
import type { ExplainAnswer } from '../../base/explanation.ts';
import type { Host } from '../../base/host.ts';
import { directionOf, errText, isArabic, type Translate } from '../../base/texts.ts';
import { askExplain } from '../../drawing/explain.ts';
import { type BoardOptions, boards } from '../diagrams/boards.ts';
import type { SizingBoard } from '../diagrams/sketch.ts';
import { view } from '../model/explanation.ts';
import type { SizingOptions, SizingView } from '../model/view-model.ts';
import { camera } from './camera.ts';
import { mccRuleHtml } from './mcc-block.ts';
import { headerHtml, itemsHtml } from './summary.ts';

/** The state of one request. An empty `err` stands for a failure without words. */
export type Explanation = { busy: true } | { err: string } | { vm: SizingView; r: ExplainAnswer };

/**
 * A `Screen` is also the options object that `paint` hands to `boards`, so fields such as `rules`
 * and `ctx` travel with it. `el` is only the holder: each painting replaces its children.
 */
export interface Screen extends BoardOptions {
  el: HTMLElement;
  host?: Host;
  T: Translate;
  /** Stands under the header, and over an error. */
  toolbar?(): TemplateResult;
  /** Hears the `data-pdz` of every button pressed. */
  onAction?(action: string): void;
}

/**
 * A thrown value that is not an `Error` gives the empty text, for which `paintError` puts its
 * general sentence.
 */
const messageOf = (failure: unknown) => (failure instanceof Error ? failure.message : '');

/** Never rejects. */
export async function askExplanation(
  host: Host | undefined,
  orvelId: number,
  variant: string,
  opts: SizingOptions,
): Promise<Explanation> {
  try {
    // Without a host or its `api` nothing is asked, and the falsy value goes on to `view` like an
    // answer. The `await` has to stay inside the `try`, or a rejected request would get past the
    // `catch`.
    const answer = host?.api && (await askExplain(host, orvelId, variant));
    const vm = view(answer, opts);
    // A falsy view means that the answer cannot be shown, so the words for the failure are taken
    // from the host and that answer.
    return vm ? { vm, r: answer as ExplainAnswer } : { err: errText(host, answer) };
  } catch (failure) {
    return { err: messageOf(failure) };
  }
}

/** For markup text that this folder has escaped. */
const nodesOf = (markup: string) => document.createRange().createContextualFragment(markup);

/** Every painting makes a new root, so the old one's handlers go with it. */
function replaceRoot(el: HTMLElement, host: Host | undefined, content: TemplateResult): HTMLElement {
  // The root is filled before it enters the page. If rendering throws, the former content still
  // stands and `showExplanation` can paint the error over it.
  const root = Object.assign(document.createElement('div'), {
    className: 'pdz-root',
    dir: directionOf(host),
  });
  render(content, root);
  el.replaceChildren(root);
  return root;
}

/**
 * The area stays left to right inside a right-to-left root. Each call parses the picture anew,
 * because nodes can stand in one place only: the enlarged window gets its own copy and the card
 * keeps its picture.
 */
const diagramArea = ({ out }: SizingBoard) => html`<div class="pdz-cam" dir="ltr">${nodesOf(out.svg)}</div>`;

/**
 * Keeps one entry for each area in document order, with null for an area without a picture.
 * Dropping the nulls would shift the indexes by which `show` finds a card's camera.
 */
const camerasIn = (root: HTMLElement) => [...root.querySelectorAll<HTMLElement>('.pdz-cam')].map(camera);

/**
 * Takes most of the browser window up to a limit: 1000 pixels of width give 940, while 2000 would
 * give 1880 and are cut to 1400.
 */
function enlarge(board: SizingBoard, host: Host | undefined) {
  const win = host?.docWindow?.({
    icon: 'panelboard',
    title: board.title,
    width: Math.min(1400, Math.round(0.94 * innerWidth)),
    height: Math.min(1000, Math.round(0.92 * innerHeight)),
  });
  if (!win) return;
  win.el.classList.add('pdz-enlarged');
  // The cameras are not kept, since this window has no Fit button; a double tap fits the diagram.
  camerasIn(replaceRoot(win.body, host, diagramArea(board)));
}

/**
 * The index written to `data-pdz-b` is what the click handler reads back to find both the camera
 * and the board, so cards must be made in the order of `diagrams`.
 */
function boardCard(board: SizingBoard, index: number, T: Translate) {
  return html`<section class="pdz-board" data-pdz-b=${index}>
    <div class="pdz-bh">
      <b>${board.title}</b><i class="pdz-sp"></i>
      <button class="pdz-btn" data-pdz="fit" title=${T('Fit this diagram in its box')}>${T('Fit')}</button>
      <button class="pdz-btn" data-pdz="big" title=${T('Show this diagram larger')}>${T('Enlarge')}</button>
    </div>
    <p class="pdz-cap">${board.caption}</p>
    ${diagramArea(board)}
  </section>`;
}

/** Shows the content, and makes its buttons and diagrams work. */
function show({ el, host, onAction }: Screen, content: TemplateResult, diagrams: SizingBoard[] = []) {
  const root = replaceRoot(el, host, content);
  const cameras = camerasIn(root);
  // One listener on the root serves the cards and the toolbar alike.
  root.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-pdz]');
    const action = button?.dataset.pdz;
    if (!action) return;
    // A toolbar button such as "again" stands in no card, which makes this NaN. Only "fit" and
    // "big" use the index, and those buttons are made by `boardCard`.
    const index = Number(button.closest<HTMLElement>('[data-pdz-b]')?.dataset.pdzB);
    if (action === 'fit') cameras[index]?.fit();
    if (action === 'big') enlarge(diagrams[index], host);
    onAction?.(action);
  });
}

function paint(screen: Screen, vm: SizingView) {
  const { T, host } = screen;
  // Computed before the page is touched, with the screen itself as the options.
  const diagrams = boards(vm, T, screen);
  const content = html`
    ${headerHtml(vm, T, isArabic(host))}${nodesOf(mccRuleHtml(vm, T))}
    ${screen.toolbar?.()}
    ${diagrams.map((board, index) => boardCard(board, index, T))}
    <section class="pdz-board pdz-items">
      <div class="pdz-bh"><b>${T('Items Orvel sized from')}</b></div>
      ${itemsHtml(vm, T)}
    </section>`;
  show(screen, content, diagrams);
}

function paintError(screen: Screen, error: string) {
  // The operator is `||` because an empty text, not only a missing one, needs the general
  // sentence.
  const text = error || screen.T('The explanation could not be loaded.');
  show(screen, html`${screen.toolbar?.()}<p class="pdz-err" role="alert"><bdi>${text}</bdi></p>`);
}

function paintWaiting(screen: Screen) {
  show(screen, html`<p class="pdz-msg" role="status">${screen.T('Asking how the panel was sized…')}</p>`);
}

/**
 * The states are told apart by which property is present, not by its value, as `err` may be empty.
 * An error thrown while painting an answer is shown in its place.
 */
export function showExplanation(screen: Screen, explanation: Explanation): void {
  try {
    if ('vm' in explanation) paint(screen, explanation.vm);
    else if ('err' in explanation) paintError(screen, explanation.err);
    else paintWaiting(screen);
  } catch (failure) {
    paintError(screen, messageOf(failure));
  }
}
