import type { PanelView } from '../../scene/contract.ts';
import { S } from '../state.ts';

/** The device has no graphics for 3D. */
export class NoGraphics extends Error {}

/** The live view on the stage. */
export async function ensureView(): Promise<PanelView> {
  if (!S.view) throw new NoGraphics('No view yet');
  return S.view;
}
