// The workbook on the screen: opens it, starts its grid, and keeps the mode, the zoom and the unsaved mark in step.
import type { GridSheet, SheetGrid } from '../../codoc/grid.ts';
import { log } from '../base/app.ts';
import { OED } from '../base/components.ts';
import { bridgeDirty, setDirty } from '../base/document.ts';
import { hideMsg, say } from '../base/message.ts';
import { $ } from '../base/page.ts';
import { run } from '../base/run.ts';
import { notLoaded } from '../base/scripts.ts';
import { paint } from '../events.ts';
import { type Mode, S } from '../state.ts';
import { sheetLoad } from './loading.ts';

export const ZOOM_STEP = 1.2;
const [LEAST_ZOOM, MOST_ZOOM] = [0.3, 3];

function gridFailed(failure: unknown): never {
  log(`the grid did not start: ${failure}`);
  throw notLoaded();
}

function loadGrid() {
  const overdue = new Promise<never>((_, reject) =>
    setTimeout(reject, OED.loadMs, 'it took too long to load'),
  );
  return Promise.race([import('./grid/grid.ts'), overdue]).catch(gridFailed);
}

export function lsZoom(zoom: number): void {
  S.lsZoom = Math.min(MOST_ZOOM, Math.max(LEAST_ZOOM, Math.round(zoom * 100) / 100));
  S.grid?.view({ zoom: S.lsZoom });
  paint();
}

/** What is being typed counts as a change, so that Save is offered. Dropping it leaves a clean document clean. */
function followTyping(): (unsaved: boolean) => void {
  /** `S.edits` while the typed text is the only change. */
  let onlyTyped = -1;
  return (unsaved) => {
    const isOtherwiseClean = !S.dirty || S.edits === onlyTyped;
    if (unsaved || isOtherwiseClean) setDirty(unsaved);
    onlyTyped = unsaved && isOtherwiseClean ? S.edits : -1;
    if (S.co) bridgeDirty();
  };
}

/** Shows the sheets in a new grid. When that fails, the old one stays. */
export async function lsStart(sheets: readonly GridSheet[], edit: boolean): Promise<void> {
  const { createGrid, makesDirty } = await loadGrid();
  const old = $('stage').querySelector('.sheet-host');
  const container = Object.assign(document.createElement('div'), { className: 'sheet-host' });
  $('msg').before(container);
  let grid: SheetGrid;
  try {
    grid = createGrid(container, sheets, {
      editable: edit,
      names: S.names ?? undefined,
      zoom: S.lsZoom,
      gridlines: !S.lsNoGrid,
      onZoom: lsZoom,
      onTyping: followTyping(),
    });
  } catch (failure) {
    container.remove();
    gridFailed(failure);
  }
  S.grid?.destroy();
  old?.remove();
  grid.listen((change) => {
    if (change !== 'sel' && change.by === 'person' && makesDirty(change)) setDirty(true);
  });
  Object.assign(S, { grid, lsReady: true, ready: true });
  hideMsg();
  paint();
}

/** Settles when the grid shows the file `S.orig`; rejects with the text for the failure view. */
export async function sheetOpen(): Promise<void> {
  const [{ sheets, names }] = await Promise.all([sheetLoad(), loadGrid()]);
  Object.assign(S, { sheets, names });
  say('Loading the spreadsheet…');
  await lsStart(sheets, S.mode === 'edit');
}

/** The grid stays the same one, with its undo steps and its log of moved lines. */
export async function setSheetMode(mode: Mode): Promise<void> {
  const editable = mode === 'edit';
  await run(editable ? 'Opening the workbook for editing…' : 'Loading the spreadsheet…', async () => {
    if (!editable) await S.grid?.commit();
    S.grid?.view({ editable });
    S.mode = mode;
  });
}
