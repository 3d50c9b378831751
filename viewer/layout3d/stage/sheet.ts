import { render } from '../../kit/markup.ts';
import { el } from '../shell/elements.ts';
import { S } from '../state.ts';
import { displaySheet } from './display.ts';
import { hiddenList } from './hidden-list.ts';
import { removedList } from './removed-list.ts';

const SHEETS = { layers: displaySheet, hidden: hiddenList, removed: removedList };

/** Brings the open sheet over the stage up to date. Three sheets share the place. */
export function paintLayers(): void {
  if (S.sheet && S.view) render(SHEETS[S.sheet](), el('layers'));
}
