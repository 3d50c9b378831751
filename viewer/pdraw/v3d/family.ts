// Which of Varo 3D's families a panel belongs to, if any.
import type { PanelModel } from '../base/model.ts';
import type { Rules } from '../base/rules.ts';
import { num, up } from '../base/values.ts';
import { constantsOf } from '../profiles/parts.ts';
import type { SmdbConstants } from '../profiles/smdb/constants.ts';
import { smdbTwin } from '../profiles/smdb/profile.ts';
import { C } from './data/tables.ts';
import { sections } from './pieces/boxes.ts';
import { drawnParts, isDin, outgoingParts } from './pieces/parts.ts';

/** A: one upright row under a busbar. B: two columns beside risers. C: those, with DIN rails above them. */
export type SmdbPattern = 'A' | 'B' | 'C';
export type Family = 'mcc1box' | 'mpanel' | 'mdbF2' | `smdb${SmdbPattern}`;

/** The definitions that provide for the utility's meter at the incomer. */
const KWH_INCOMER_DEFS = [2180, 2174];

const hasKwhIncomer = (model: PanelModel) =>
  model.lines.some((line) => KWH_INCOMER_DEFS.includes(line.def_id));

/** A line-up and an automation cubicle are not covered. */
const isOneBox = (model: PanelModel) =>
  sections(model) <= 1 && !model.parts.some((part) => /\bPLC\b/.test(up(part.text)));

export function smdbPattern(model: PanelModel): SmdbPattern {
  const outgoing = outgoingParts(model).filter((part) => part.role !== 'incomer');
  if (outgoing.some((part) => ['mcb', 'rcbo', 'rccb'].includes(part.device))) return 'C';
  const bigFrom = num(C('smdb').bigBreakerAtOrAboveA) || 250;
  return drawnParts(model).filter((part) => !isDin(part) && part.current >= bigFrom).length >= 2 ? 'A' : 'B';
}

const isTwin = (model: PanelModel, rules?: Rules) =>
  smdbTwin(model, rules && constantsOf<SmdbConstants>(rules, 'SMDB2')) !== null;

/** Null leaves the panel to its profile, as one of two equal wall boxes. */
export function familyFor(model?: PanelModel | null, rules?: Rules): Family | null {
  if (!model || !Array.isArray(model.parts)) return null;
  const { profile, type, incomer } = model;
  if (type === 'MCC' && (profile === 'MCC2' || profile === 'DIN')) return isOneBox(model) ? 'mcc1box' : null;
  if (type === 'MDB' && profile === 'MDB2' && up(model.form).trim() === 'FORM 2')
    return hasKwhIncomer(model) ? 'mpanel' : 'mdbF2';
  if (type === 'SMDB' && profile === 'SMDB2')
    return (incomer && isDin(incomer)) || isTwin(model, rules) ? null : `smdb${smdbPattern(model)}`;
  return null;
}
