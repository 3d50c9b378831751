// The drawing on the stage. It is always what `renderSVG` writes for the tab's page; after an edit only the groups of
// the elements that differ are written, by the same renderer, and swapped in.
import { str } from '../../base/values.ts';
import type { DrawnView } from '../../moves/document.ts';
import { renderSVG } from '../../output/svg.ts';
import { type SheetPage, type ViewPage, viewPage } from '../../pages/page.ts';
import { curView } from '../selection.ts';
import type { Editor, ShownView } from '../state.ts';
import { differences, viewOfOnly } from './differences.ts';
import { pageFor } from './pages.ts';
import { applyCam, cam, fitNow, sizeStage } from './viewport.ts';

const SELECTED = 'pd-sel';

/** The renderer escapes every value. */
export function svgElement(page: SheetPage, cls: string): SVGSVGElement {
  const holder = document.createElement('div');
  holder.innerHTML = renderSVG(page, { cls });
  return holder.firstElementChild as SVGSVGElement;
}

const idOf = (group: Element | null) => group?.getAttribute('data-pid');

function groupsOf(svg: SVGSVGElement): Map<string, Element[]> {
  const groups = new Map<string, Element[]>();
  for (const group of svg.children) {
    const id = idOf(group);
    if (id != null && !groups.get(id)?.push(group)) groups.set(id, [group]);
  }
  return groups;
}

/** False when the view differs from the one shown in a way that swapping groups cannot mend. */
function swapGroups(svg: SVGSVGElement, shown: ShownView, view: DrawnView): boolean {
  const found = differences(shown.view, view);
  if (!found) return false;
  const { changed, gone, appended } = found;
  const { groups } = shown;
  const toDraw = new Set([...changed, ...appended]);
  const fresh = toDraw.size
    ? groupsOf(svgElement(viewPage(viewOfOnly(view, toDraw), shown.lib), ''))
    : new Map();

  // Each must be one group that holds nothing else.
  const extras = new Set(view.extra?.map(({ g }) => str(g)));
  const isAlone = (id: string) => groups.get(id)?.length === 1 && !extras.has(id);
  const isDrawn = (id: string) => fresh.get(id)?.length === 1;
  if (![...changed, ...gone].every(isAlone) || appended.some((id) => groups.has(id))) return false;
  if (fresh.size !== toDraw.size || ![...toDraw].every(isDrawn)) return false;

  for (const id of gone) {
    const [group] = groups.get(id)!;
    // The renderer would join the two neighbours.
    if (group.nextElementSibling && idOf(group.previousElementSibling) === idOf(group.nextElementSibling))
      return false;
    group.remove();
    groups.delete(id);
  }
  for (const id of changed) groups.get(id)![0].replaceWith(fresh.get(id)[0]);
  for (const id of appended) svg.append(fresh.get(id)[0]);
  for (const id of toDraw) groups.set(id, fresh.get(id));
  shown.view = view;
  return true;
}

function writeWhole(editor: Editor, view: DrawnView | null): void {
  const { S, x, els } = editor;
  const page = pageFor(editor);
  x.svg?.remove();
  x.page = x.svg = x.shown = null;
  if (!page) return;
  const { w, h, lwScale, tx = 0, ty = 0, stacked } = page as SheetPage & Partial<ViewPage>;
  x.page = { w, h, lwScale: lwScale || 1, tx, ty, stacked };
  x.svg = svgElement(page, 'pde-svg');
  x.shown = view && { view, lib: S.lib, groups: groupsOf(x.svg) };
  els!.svgw.prepend(x.svg);
}

/** Gives the groups of the selected elements their class, and takes it from the others. */
export function markSelected({ S, x }: Editor): void {
  const selected = new Set(S.sel);
  for (const [id, groups] of x.shown?.groups ?? []) {
    for (const group of groups) {
      if (selected.has(id) === group.hasAttribute('class')) continue;
      if (selected.has(id)) group.setAttribute('class', SELECTED);
      else group.removeAttribute('class');
    }
  }
}

/** Every switch of tab opens fitted, and an automatic fit holds only for the page and stage that it was made for. */
function chooseCamera(editor: Editor): void {
  const { S, x } = editor;
  const camera = x.camTab === S.tab ? cam(editor) : null;
  const { page } = x;
  x.camTab = S.tab;
  if (!camera) delete x.cams[S.tab];
  if (!page) return;
  const stillFits = camera?.pw === page.w && camera.ph === page.h && camera.cw === x.cw && camera.ch === x.ch;
  if (!camera || (camera.auto && !stillFits)) fitNow(editor, page);
}

/** Shows the open tab's page through its camera. */
export function render(editor: Editor): void {
  const { S, x, els } = editor;
  if (!els) return;
  // Measured first: after the writing it would lay the whole drawing out once more.
  sizeStage(editor);
  const view = curView(editor);
  const isSwapped = view && x.svg && x.shown?.lib === S.lib && swapGroups(x.svg, x.shown, view);
  if (!isSwapped) writeWhole(editor, view);
  x.tg = null;
  markSelected(editor);
  chooseCamera(editor);
  applyCam(editor);
}
