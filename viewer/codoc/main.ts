// The live editing engine. The Word / Excel screen loads it as one script on first use, and knows it by `Engine` alone.
import type { Engine } from './engine.ts';
import {
  cellName,
  cellText,
  colName,
  compareSheet,
  compareWord,
  fmtTime,
  wordDiff,
} from './model/compare.ts';
import { lsSheetOf, lsSheets } from './model/grid-sheets.ts';
import { Sheet } from './model/sheet.ts';
import { clone, color, PALETTE, stable } from './model/stable.ts';
import { Word } from './model/word.ts';
import { sheetAdapter } from './sheet/adapter.ts';
import { Session } from './sync/session.ts';
import { pointAt, textOffset, wordAdapter } from './word/adapter.ts';

const engine: Engine = {
  version: '0.574.0',
  stable,
  clone,
  color,
  palette: PALETTE,
  Word,
  Sheet,
  Session,
  wordAdapter,
  sheetAdapter,
  wordDiff,
  compareWord,
  compareSheet,
  cellText,
  cellName,
  colName,
  fmtTime,
  lsSheets,
  lsSheetOf,
  textOffset,
  pointAt,
};

window.VaroCodoc = engine;
