// What the drawing page gets from the app at its start, the actions that it sends, and the server's paths behind `api`.
import type { InitConfig } from '../bridge/contract.ts';
import type { ExplainAnswer } from './base/explanation.ts';
import type {
  AdditionRequest,
  DatasheetAnswer,
  OrvelCheckAnswer,
  OrvelWriteAnswer,
  RemovalRequest,
} from './base/orvel.ts';
import type { StoredSymbol, SymbolRecord } from './base/symbol.ts';
import type { Numeric } from './base/values.ts';
import type { DrawingRecord, PanelAnswer, PanelStatus, SaveRequest } from './drawing/record.ts';

export interface QueueEntry {
  orvel_id?: Numeric;
  name?: string;
  type?: string;
  form?: string;
}

export interface DrawingConfig extends InitConfig {
  /** The panel to open first, and its name. */
  orvel_id?: Numeric;
  name?: string;
  /** The panels to go through, and what to call them. */
  orvel_ids?: Numeric[];
  queue?: QueueEntry[];
  /** A variant's key. */
  variant?: string | number;
  drawing_id?: Numeric;
  /** The offer that the page was opened from. */
  web_project_id?: Numeric;
  dead_front?: unknown;
  /** The user may change the panel's items in Orvel from the drawing. */
  can_orvel_edit?: unknown;
}

export interface DrawingActions {
  /** One call of the server. A long body travels as bytes, and `body_slot` says so. */
  api: {
    ask: { path: string; method: string; body?: string; body_slot?: 'body' };
    answer: object;
    bytes: 'body';
  };
  /** Shows a PDF in the app's viewer. */
  pdf: { ask: { name: string; title: string }; answer: object; bytes: 'file' };
  /** Saves or shares a file. */
  file: { ask: { name: string; mime: string }; answer: object; bytes: 'file' };
  /** A drawing was saved or published, or the panel's lines were changed in Orvel. */
  changed: { ask: { orvel_id: Numeric; drawing_id: Numeric } | { orvel: 1 }; answer: object };
  done: { ask: { changed: boolean }; answer: object };
}

export interface SymbolsAnswer {
  symbols: StoredSymbol[];
  /** The stored overrides of the rules; absent when there are none. */
  rules?: unknown;
  can_edit?: boolean | Numeric;
}

/** `geom` is JSON text, and `ver` the version that was opened. A new symbol has `id` 0. */
export type SymbolSave = Omit<SymbolRecord, 'geom'> & { geom: string };

/** The paths that are read with GET; `ask` is the query. */
export interface ServerReads {
  '/paneldraw/explain': {
    ask: { orvel_id: Numeric; material: Numeric; transformation: string };
    answer: ExplainAnswer;
  };
  /** Refused without the right to edit transformations. */
  '/orveltrf/list': { ask: object; answer: { transforms: { id: Numeric; description: string }[] } };
  '/paneldraw/symbols': { ask: { with_deleted?: 1 }; answer: SymbolsAnswer };
  /** `data` is left out when the build that the device has is current. */
  '/paneldraw/v3d-data': { ask: { have?: string }; answer: { data?: unknown } };
  '/paneldraw/panel': {
    ask: {
      orvel_id: Numeric;
      variant?: string;
      drawing_id?: Numeric;
      web_project_id?: Numeric;
      web_offer_item_id?: Numeric;
    };
    answer: PanelAnswer;
  };
  /** The ids are joined by commas. */
  '/paneldraw/status': { ask: { orvel_ids: string }; answer: { items?: PanelStatus[] } };
  '/paneldraw/drawing': { ask: { drawing_id: Numeric; scene?: 1 }; answer: { drawing?: DrawingRecord } };
  '/paneldraw/orvel-check': { ask: { orvel_id: Numeric }; answer: OrvelCheckAnswer };
  /** With `fetch` 0 the server answers what it knows; with 1 it asks the archive for the rest. */
  '/paneldraw/datasheets': {
    ask: { orvel_id: Numeric; line_id: Numeric; variant: string; web_project_id?: Numeric; fetch: Numeric };
    answer: DatasheetAnswer;
  };
  '/paneldraw/orvel-state': {
    ask: { orvel_id: Numeric; drawing_id?: Numeric };
    answer: Pick<PanelAnswer, 'orvel'>;
  };
}

/** The paths that are called with POST; `ask` is the body. */
export interface ServerWrites {
  '/paneldraw/save': { ask: SaveRequest; answer: { drawing?: DrawingRecord } };
  '/paneldraw/orvel-add': { ask: AdditionRequest; answer: OrvelWriteAnswer };
  '/paneldraw/orvel-remove': { ask: RemovalRequest; answer: OrvelWriteAnswer };
  /** Saves the panel that is open in Orvel; with `manual` as it is, without generating it again. */
  '/panels/save': { ask: { orvel_id: number; manual: 0 | 1 }; answer: object };
  /** Opens the panel in Orvel as it was last saved. */
  '/panels/open': { ask: { orvel_id: number }; answer: object };
  /** Hands the saved picture and PDF to Orvel. */
  '/paneldraw/publish': {
    ask: { orvel_id: number; from_saved: 1; drawing_id: number; variant: string; slot: number };
    answer: { drawing?: DrawingRecord };
  };
  '/paneldraw/symbol-save': { ask: SymbolSave; answer: { symbol?: { id: Numeric; key: string } } };
  '/paneldraw/symbol-delete': { ask: { id: number; restore: 0 | 1 }; answer: object };
  /** Back to before the last save, or to the set that the library started with. */
  '/paneldraw/symbol-reset': {
    ask: { undo: 1; id: number } | { key: string; brand: string };
    answer: object;
  };
  /** The overrides go as JSON text, and come back as they are now stored. */
  '/paneldraw/rules-save': { ask: { rules: string }; answer: { rules?: unknown } };
}
