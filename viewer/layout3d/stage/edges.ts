// The model's edge lines.
import { lsSet } from '../base/storage.ts';
import { t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { S } from '../state.ts';
import { paintLayers } from './display-sheet.ts';

/** The toast has to be seen before the work begins, ms. */
const FIRST = 60;

/** Switches the edge lines on or off, and remembers it on this device. */
export function setEdges(on: boolean): void {
  S.edges = on;
  lsSet('varo_l3d_edges', on ? '1' : '0');
  paintLayers();
  const { view } = S;
  if (!view) return;
  if (!on || view.meshes.some((mesh) => mesh.userData.l3dEdges)) {
    view.setEdges(on);
    return;
  }
  toast(t('Drawing the edges…'));
  setTimeout(() => {
    if (S.view === view && S.edges) view.setEdges(true);
  }, FIRST);
}

/** Has a new model's edge lines drawn, once the model itself was seen. */
export function drawEdges(): void {
  const { cur, view } = S;
  setTimeout(() => {
    if (S.edges && S.cur === cur && S.view === view) view?.setEdges(true);
  }, 30);
}
