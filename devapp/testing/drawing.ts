// Draws a panel's record without the app and its server, on the road that the drawing page takes.
import type { Layout, Placement } from '../../viewer/pdraw/base/layout.ts';
import type { PanelRecord } from '../../viewer/pdraw/base/record.ts';
import type { StoredSymbol } from '../../viewer/pdraw/base/symbol.ts';
import { layout } from '../../viewer/pdraw/layout/dispatch.ts';
import { sld } from '../../viewer/pdraw/layout/single-line.ts';
import { normalize } from '../../viewer/pdraw/model/normalize.ts';
import { applyAll, emptyMoves } from '../../viewer/pdraw/moves/loading.ts';
import { PD } from '../../viewer/pdraw/namespace.ts';
import { sheets } from '../../viewer/pdraw/pages/sheets.ts';
import { registerProfiles } from '../../viewer/pdraw/profiles/register.ts';
import { library } from '../../viewer/pdraw/rules/library.ts';
import { rulesWith } from '../../viewer/pdraw/rules/overrides.ts';
import { v3d } from '../../viewer/pdraw/v3d/engine.ts';
import { sampleV3dData } from '../sample/offer/v3d-data.ts';
import { sampleSymbols } from '../sample/symbols/index.ts';

registerProfiles();
PD.v3d = v3d;

const SYMBOLS = sampleSymbols();

export interface DrawOptions {
  /** The stand-in's whole library unless given. Several layouts change with what it holds. */
  symbols?: readonly StoredSymbol[];
  /** Stored overrides of the rules. */
  rules?: unknown;
  /** "new" asks the V3D-style engine first. Unless given, the record's own choice holds. */
  engine?: 'new' | 'current';
  /** The V3D data file to put in force: the stand-in's unless given, none for null. */
  v3dData?: unknown;
}

/** What a layout is called with. */
export function layoutInputs(record: PanelRecord, options: DrawOptions = {}) {
  const { engine, v3dData = sampleV3dData } = options;
  v3d.setData(v3dData);
  const model = normalize(engine ? { ...record, engine } : record);
  return { model, rules: rulesWith(options.rules), lib: library(options.symbols ?? SYMBOLS, model.brand) };
}

export function drawPanel(record: PanelRecord, options: DrawOptions = {}) {
  const { model, rules, lib } = layoutInputs(record, options);
  return { model, rules, lib, auto: layout(model, rules, lib) };
}

/** The A3 sheets of a drawn panel that nobody has edited. */
export function sheetsOf({ model, rules, lib, auto }: ReturnType<typeof drawPanel>, logo?: string | null) {
  const { name, project_name, project_no, client, revision, orvel_id } = model.panel;
  const info = {
    panel: name,
    project: project_name,
    project_no,
    client,
    rev: revision,
    drawing_no: `PD-${orvel_id}`,
    logo,
  };
  return sheets(model, applyAll(auto, emptyMoves()), sld(model, rules, lib), rules, lib, info);
}

/** The placement with this pid, in either view. */
export function placed({ views }: Pick<Layout, 'views'>, pid: string): Placement {
  const found = [...views.inside.items, ...views.front.items].find((pl) => pl.pid === pid);
  if (!found) throw new Error(`Nothing is drawn as ${pid}`);
  return found;
}

/** Its x, y, w and h. */
export function boxOf(result: Pick<Layout, 'views'>, pid: string): number[] {
  const { x, y, w, h } = placed(result, pid);
  return [x, y, w, h];
}
