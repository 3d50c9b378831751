// Shows a running drag. Its elements are hidden in the drawing and drawn in two small SVGs above it, so that no step
// touches the drawing: one is shifted by a transform, the other is written again.
import type { DrawnView } from '../../moves/document.ts';
import { viewPage } from '../../pages/page.ts';
import { isEditDrag } from '../editing.ts';
import type { Editor, Lift } from '../state.ts';
import { svgElement } from './drawing.ts';
import { frameSvg } from './viewport.ts';

export const liftOf = ({ x }: Editor): Lift | null => (isEditDrag(x.drag) && x.drag.lift) || null;

const isEmpty = ({ items, shapes }: DrawnView) => !items.length && !shapes.length;

function hideInDrawing({ x }: Editor, { rigid, excerpt }: Lift, hidden: boolean): void {
  const ids = [...rigid.items.map(({ pid }) => pid), ...rigid.shapes.map(({ id }) => id), ...excerpt.ids];
  for (const group of ids.flatMap((id) => x.shown?.groups.get(id) ?? [])) {
    if (hidden) group.setAttribute('visibility', 'hidden');
    else group.removeAttribute('visibility');
  }
}

function fillLayer(editor: Editor, layer: HTMLElement, view: DrawnView): void {
  if (isEmpty(view)) return;
  const svg = svgElement(viewPage(view, editor.S.lib), 'pde-lifted');
  // The page's white ground.
  svg.firstElementChild?.remove();
  frameSvg(editor, svg);
  layer.replaceChildren(svg);
}

/** Empties the layers, and shows the drawing's own groups again. */
export function dropLift(editor: Editor): void {
  const { x, els } = editor;
  if (!x.lifted) return;
  hideInDrawing(editor, x.lifted, false);
  els?.shifted.replaceChildren();
  els?.redrawn.replaceChildren();
  x.lifted = null;
}

/** Shows the running drag as it stands, if there is one. */
export function paintLift(editor: Editor): void {
  const { x, els } = editor;
  const lift = liftOf(editor);
  if (lift !== x.lifted) dropLift(editor);
  if (!lift || !els) return;
  if (!x.lifted) {
    hideInDrawing(editor, lift, true);
    fillLayer(editor, els.shifted, lift.rigid);
    x.lifted = lift;
  }
  const [dx, dy] = lift.offset.map((mm) => mm * (x.appliedCam?.k ?? 1));
  els.shifted.style.transform = `translate(${dx}px, ${dy}px)`;
  fillLayer(editor, els.redrawn, lift.redrawn);
}
