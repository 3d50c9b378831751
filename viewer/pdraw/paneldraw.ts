// The first script of the drawing page: makes VaroPanelDraw and publishes the engine on it.
//
// The tool's folders, top floor first; each imports only those below it:
//   host/        the page in the app: server calls, windows, question, Back, the phone layer
//   window/      the drawing window: queue, status, variants, saving, Orvel's items, datasheets
//   blocks/      the block editor: symbols and rules
//   editor/      edits by finger, pen, mouse and keyboard
//   sizing/      how the enclosure was sized
//   drawing/     one panel without a screen
//   output/      SVG, PDF and JPG
//   pages/       title block, A3 sheets, the offer picture
//   primitives/  views as lists of lines, shapes and texts
//   moves/       the user's edits, laid over an automatic layout
//   v3d/         the V3D-style layout engine
//   profiles/    a layout for each kind of board
//   layout/      dispatch, stable keys, dimensions, the single line diagram
//   model/       priced lines read into parts
//   rules/       rules, profile registry, symbol library, palettes
//   base/        the records' types, values, geometry

import { b64ToBytes, bytesToB64 } from '../kit/base64.ts';
import { fitWin } from './base/fit-window.ts';
import {
  arcPts,
  placeTransform,
  plBounds,
  plCorners,
  plFrame,
  plOwnSize,
  ROT_ANY,
  rotatePl,
  rotQuarter,
  turnPrims,
} from './base/frames.ts';
import { sha1, sha1ish } from './base/hashes.ts';
import { partUrl, setEngineUrl } from './base/scripts.ts';
import { AR, addArabic, mkT } from './base/texts.ts';
import { clamp, clone, deepMerge, escXml, ext, int, isObj, num, r2, str, up } from './base/values.ts';
import { VERSION } from './base/version.ts';
import { primMove } from './blocks/shapes.ts';
import { importSvg } from './blocks/svg-import.ts';
import { blockEditor } from './blocks/window.ts';
import { dfRemember } from './drawing/compute.ts';
import { DISC, discrepancies } from './drawing/discrepancies.ts';
import { drawingFacts, estimateEnclosure, nowFacts } from './drawing/facts.ts';
import { drawSave } from './drawing/headless.ts';
import { flushSymbols, loadV3d } from './drawing/loaders.ts';
import { AUTO_DIMS, applyAutoDims, dimPrims } from './layout/dimensions.ts';
import { layout } from './layout/dispatch.ts';
import { assignSkeys, pidSkeyMap } from './layout/keys.ts';
import { mkPl, sortFeeders, viewBounds } from './layout/placement.ts';
import { sld } from './layout/single-line.ts';
import { deviceOf, doorKindOf, phaseLampsOf, roleOf, starterFrame } from './model/classify.ts';
import { parseEnclosure } from './model/enclosures.ts';
import { normalize } from './model/normalize.ts';
import { parseRatings, ratingText } from './model/ratings.ts';
import * as sizes from './model/sizes.ts';
import * as variants from './model/variants.ts';
import { applyLocks, keepingPlaced, r3Wrap, withPlacedAndLocks } from './moves/apply-moves.ts';
import { areaFor, boxHit, freeSpot, obstaclesOf } from './moves/free-spots.ts';
import { finalGeom } from './moves/item-edits.ts';
import { applyAll, emptyMoves, engineOf, hasEdits, loadMoves } from './moves/loading.ts';
import { applyVersion1 } from './moves/migration.ts';
import { applyPlaced } from './moves/placed-parts.ts';
import { partRef, rekeyMoves } from './moves/rekey.ts';
import { PD } from './namespace.ts';
import { FILL_OPACITY, LW } from './output/ink.ts';
import { renderJPG } from './output/jpg.ts';
import { pageNeedsRaster, renderPDF } from './output/pdf.ts';
import { rasterize, rasterPageJpeg } from './output/raster.ts';
import { renderSVG } from './output/svg.ts';
import { jpgPage } from './pages/offer-picture.ts';
import { fitView, viewPage } from './pages/page.ts';
import { sheets } from './pages/sheets.ts';
import { LOGO_AR, logoBox, titleBlock } from './pages/title-block.ts';
import { f4CovView } from './primitives/covers.ts';
import { flatten, portsOf } from './primitives/flatten.ts';
import { LAYER_Z, mapPrims, viewPrims } from './primitives/view.ts';
import { DEFAULT_RULES } from './rules/defaults.ts';
import { library, symbolFor } from './rules/library.ts';
import { rulesWith } from './rules/overrides.ts';
import { PALETTES, PHASE_COLOURS, recolour } from './rules/palettes.ts';
import { profiles } from './rules/registry.ts';
import { WINDOW_AR } from './window/arabic.ts';
import { dfSrcHtml } from './window/bar.ts';
import { open } from './window/open.ts';
import { ensureParts, FILES } from './window/sibling-scripts.ts';
import { chipHtml } from './window/status/chip.ts';
import { stateItems } from './window/status/items.ts';

// Values and geometry
Object.assign(PD, {
  version: VERSION,
  sha1,
  util: { num, int, clone, deepMerge, escXml, fingerprint: sha1ish },
});
Object.assign(PD, { ROT_ANY, rotQuarter, plFrame, plCorners, plBounds, plOwnSize, rotatePl });
Object.assign(PD, { placeTransform, turnPrims, arcPts });

// Rules and symbols
Object.assign(PD, {
  DEFAULT_RULES,
  rulesWith,
  profiles,
  library,
  symbolFor,
  PALETTES,
  PHASE_COLOURS,
  recolour,
});

// The model
Object.assign(PD, { roleOf, deviceOf, parseRatings, parseEnclosure, doorKindOf, phaseLampsOf, starterFrame });
Object.assign(PD, { ratingText, normalize }, variants, sizes);

// Layout
Object.assign(PD, { layout, assignSkeys, pidSkeyMap, AUTO_DIMS, applyAutoDims });
PD._int = {
  num,
  int,
  clone,
  isObj,
  deepMerge,
  r2,
  str,
  up,
  clamp,
  ext,
  dimPrims,
  mkPl,
  viewBounds,
  sortFeeders,
};

// Moves. The editor's script assigns the two wrapped members.
Object.assign(PD, { hasEdits, emptyMoves, loadMoves, applyAll, engineOf });
Object.assign(PD, { applyMoves: applyVersion1, partRef, applyPlaced, applyLocks, finalGeom, rekeyMoves });
Object.assign(PD, { obstaclesOf, boxHit, freeSpot, areaFor });
r3Wrap('applyMovesV2', withPlacedAndLocks);
r3Wrap('migrateMoves', keepingPlaced);

// Pictures
Object.assign(PD, { flatten, portsOf, LAYER_Z, viewPrims, mapPrims, fitView, viewPage });
Object.assign(PD, { sld, f4CovView, LOGO_AR, logoBox, titleBlock, sheets, jpgPage });

// Outputs
Object.assign(PD, { LW, FILL_OPACITY, renderSVG, pageNeedsRaster, renderPDF, renderJPG });
Object.assign(PD, { rasterize, rasterPageJpeg, b64ToBytes, bytesToB64 });

// What a saved drawing remembers
Object.assign(PD, { drawingFacts, nowFacts, DISC, discrepancies, estimateEnclosure });

// Services of the windows
setEngineUrl(import.meta.url);
addArabic(WINDOW_AR);
Object.assign(PD, { AR, mkT, fitWin, loadV3d, flushSymbols, FILES, partUrl, ensureParts });

// The drawing window. The sizing tab's script replaces the stand-by record.
Object.assign(PD, { open, dfRemember, dfSrcHtml, chipHtml, stateItems });
PD.drawSave = drawSave;
PD.sizing ??= { mount() {}, stub: true };

// The block editor
Object.assign(PD, { blockEditor, primMove, importSvg });

window.VaroPanelDraw = PD;
