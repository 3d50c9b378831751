// The editor's script: publishes `edit` on VaroPanelDraw, and the applier and the migration of the moves document.
// It needs no other script: without the engine its pure functions work alone.
import {
  anchorOf,
  anchorPoint,
  boundsAround,
  frameCorners,
  framePoint,
  HANDLES,
  normDeg,
  plCorners,
  plFrame,
  resizeFrame,
  rotQuarter,
  setRot,
  type TurnedBox,
} from './base/frames.ts';
import { addArabic } from './base/texts.ts';
import { AR, mkT } from './editor/arabic.ts';
import { describe, menuModel } from './editor/input/menu/model.ts';
import { placeCalc, placeSubCalc } from './editor/input/menu/placing.ts';
import { mount } from './editor/mount.ts';
import * as camera from './editor/stage/camera.ts';
import { hitShape, hitTest } from './editor/stage/hit-test.ts';
import { AUTO_DIMS } from './layout/dimensions.ts';
import { applyDocument, dimSetOn } from './moves/application.ts';
import { applyMovesV2 } from './moves/apply-moves.ts';
import {
  dimGeom,
  dimSpec,
  dimText,
  fmtLen,
  measure,
  ortho,
  refreshDimEnds,
  userDimPrims,
} from './moves/dimensions.ts';
import { emptyDocument, GEOM_KEYS, LIMITS } from './moves/document.ts';
import { type HasViews, indexKeys } from './moves/key-index.ts';
import { applyVersion1, isVersion2, migrateDocument } from './moves/migration.ts';
import * as ops from './moves/operations.ts';
import { DEFAULT_STYLE, DIM_STYLE, LWS, PALETTE, paperK, styleOf, TEXT_SIZES } from './moves/shape-style.ts';
import { resolveShapes, shapeBounds, shapeFrame, shapePrims } from './moves/shapes.ts';
import { PD } from './namespace.ts';

// The engine's setters put placed parts and locks around these two.
PD.migrateMoves = migrateDocument;
PD.applyMovesV2 = applyDocument;
PD.applyMoves = (layout: HasViews, moves?: unknown) =>
  isVersion2(moves) ? applyMovesV2(layout, moves) : applyVersion1(layout, moves);

addArabic(AR);

PD.edit = {
  // Texts
  AR,
  mkT,

  // The document
  emptyMoves: emptyDocument,
  assignSkeys: indexKeys,
  dimSetOn,
  AUTO_DIMS,
  GEOM_KEYS,
  LIMITS,
  ops: { ...ops },

  // Frames
  normDeg,
  quarter: rotQuarter,
  frame: plFrame,
  frameCorners,
  framePoint,
  corners: plCorners,
  bounds: (pl: TurnedBox) => boundsAround(plCorners(pl)),
  anchorPoint,
  anchorOf,
  setRot,
  resizeFrame,
  HANDLES,

  // Shapes and dimensions
  DEFAULT_STYLE,
  DIM_STYLE,
  PALETTE,
  LWS,
  TEXT_SIZES,
  paperK,
  styleOf,
  shapeFrame,
  shapeBounds,
  shapePrims,
  resolveShapes,
  dimGeom,
  dimText,
  dimSpec,
  dimPrims: userDimPrims,
  fmtLen,
  refreshDimEnds,
  ortho,
  measure,

  // The stage
  mount,
  hitTest,
  hitShape,
  camera: { ...camera },

  // The context menu
  describe,
  menuModel,
  placeCalc,
  placeSubCalc,
};

window.VaroPanelDraw ??= PD;
