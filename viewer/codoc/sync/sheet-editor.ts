// What a live workbook asks of its grid's adapter. The cells themselves are read and painted through the grid.
import type { SheetAdapter } from '../engine.ts';
import type { SheetGrid } from '../grid.ts';
import type { PresenceEntry, SheetState } from '../records.ts';
import type { LineLog } from './line-log.ts';
import type { SheetChanges } from './sheet-changes.ts';
import type { LiveSession } from './side.ts';

export type SheetSession = LiveSession<SheetState>;

export interface SheetEditorAdapter extends SheetAdapter {
  readonly grid: SheetGrid;
  /** From the adapter's making on, so that nothing is missed until the session starts. */
  readonly changes: SheetChanges;
  readonly log: LineLog;
  attach(session: SheetSession): void;
  detach(): void;
  /** Draws where the others are. */
  presence(others: readonly PresenceEntry[]): void;
}
