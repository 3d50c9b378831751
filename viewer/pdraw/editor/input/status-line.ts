// The line under the stage: where the pointer is, the scale and the zoom, and a hint for the active tool.
import { hasPage, s2m, sheetScale, tabView, zoomPercent } from '../stage/viewport.ts';
import type { Editor } from '../state.ts';
import { hintText } from '../tools.ts';

/** In a view y counts upwards from its bottom edge; on other pages downwards. */
export function positionText(editor: Editor): string {
  const { hover, page } = editor.x;
  if (!hover || !hasPage(editor)) return '';
  const [x, y] = s2m(editor, hover);
  const view = page?.stacked ? null : tabView(editor);
  return `x ${Math.round(x)} · y ${Math.round(view ? view.h - y : y)} mm`;
}

function zoomText(editor: Editor): string {
  const percent = zoomPercent(editor);
  return percent === null ? '' : `${percent} %`;
}

export function scaleText(editor: Editor): string {
  const zoom = zoomText(editor);
  if (!zoom || editor.S.tab === 'sheets') return zoom;
  return `1 : ${Math.max(1, Math.round(1 / sheetScale(editor)))} · ${zoom}`;
}

/** These are written at every move of the pointer, and an equal text would still be laid out again. */
function write(element: Element | null | undefined, text: string): void {
  if (!element || element.textContent === text) return;
  // A new text node would wake the page's observers.
  if (element.childNodes.length === 1 && element.firstChild instanceof Text) element.firstChild.data = text;
  else element.textContent = text;
}

export function paintStatus(editor: Editor): void {
  const { els } = editor;
  if (!els) return;
  write(els.xy, positionText(editor));
  write(els.sc, scaleText(editor));
  write(els.hint, hintText(editor));
}

/** The percentage in the tool strip. */
export function paintZoom(editor: Editor): void {
  write(editor.els?.tools.querySelector('.pde-pct'), zoomText(editor));
}
