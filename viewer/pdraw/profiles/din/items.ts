// What goes on the rails of a DIN plate, in its order and with its size.
import type { NotDrawnEntry, NotDrawnReason } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import { clamp, int, num, r2, str } from '../../base/values.ts';
import { byCurrent, bySeq } from '../../layout/placement.ts';
import { deviceBox } from '../../model/sizes.ts';
import { nd } from '../parts.ts';
import { dinLightStarter, dinMotorStarter, dinPowerContactors, hasMpcb, isDinDevice } from './content.ts';
import { type DinControlItem, dinControls } from './controls.ts';
import type { DinConstants, DinSizes } from './defaults.ts';
import { type DinMergeResult, dinMerge } from './merge.ts';
import { dinBox, drawableSize } from './sizes.ts';

interface RailItem extends Size {
  /** "plate", "mcb", "smcb", "smpcb", "contactor", "pcontactor", another feeder's device or a control item's kind. */
  kind: string;
  tag: string;
  /** The comb busbar feeds it. */
  comb?: boolean;
}

/** A feeder, a starter's breaker or a starter's contactor. */
export interface PartItem extends RailItem {
  p: PanelPart;
  /** Where a feeder's box comes from; a starter's pieces always have catalogue sizes. */
  src?: string;
  /** The overload relay under a motor starter's contactor. The item's height includes it. */
  ol?: Size;
}

export interface PowerContactorItem extends RailItem {
  pc: PanelModel['misc'][number];
  key: string;
  text: string;
  amps: number;
}

export interface ControlItem extends RailItem {
  c: DinControlItem;
}

export type DinItem = PartItem | PowerContactorItem | ControlItem;

/** The feeders and starters of a plate, each in its order. */
export interface Circuits {
  feeders: PanelPart[];
  starters: PanelPart[];
  merge: DinMergeResult;
}

const ONE_MODULE = { w: 17.5, h: 88 };

/** It is screwed to the plate, and needs no rail under it. */
export const isPlateItem = ({ kind }: DinItem) => kind === 'plate' || kind === 'pcontactor';

export const isStarterBreaker = ({ kind }: DinItem) => kind === 'smcb' || kind === 'smpcb';

/** The pid of an item that draws no part. */
export const loosePid = (item: PowerContactorItem | ControlItem) =>
  'pc' in item ? `in:${item.key}` : `in:ctl:${item.c.key}`;

export function itemNotDrawn(item: DinItem, why: NotDrawnReason): NotDrawnEntry {
  if ('p' in item) return nd(item.p, why);
  return { pid: loosePid(item), tag: item.tag, text: ('pc' in item ? item : item.c).text || item.tag, why };
}

const rounded = <Box extends Size>(box: Box): Box => ({ ...box, w: r2(box.w), h: r2(box.h) });

const catalogue = (S: DinSizes, key: string, otherwise: Size, poles = 1) =>
  rounded(drawableSize(S, key, poles) ?? otherwise);

export function circuitsOf(model: PanelModel, P: DinConstants): Circuits {
  const starters = model.parts
    .filter((part) => dinLightStarter(part) || dinMotorStarter(part, P))
    .sort(bySeq);
  const merge = dinMerge(model, P, starters.filter(dinLightStarter));
  const feeders = model.parts
    .filter(({ role, key }) => role === 'feeder' && !merge.merged[key])
    .sort(byCurrent);
  return { feeders, starters, merge };
}

/** The feeders that stand upright on the plate: MCCBs and large isolators. */
export function plateFeeders({ feeders }: Circuits, rules: Rules): PartItem[] {
  return feeders
    .filter((p) => !isDinDevice(p))
    .map((p) => ({ p, kind: 'plate', tag: p.tag, ...rounded(deviceBox(p, rules)) }));
}

function starterBreaker(p: PanelPart, S: DinSizes): PartItem {
  return !dinLightStarter(p) && hasMpcb(p)
    ? { p, kind: 'smpcb', tag: p.tag, ...catalogue(S, 'mpcb', { w: 45, h: 90 }) }
    : { p, kind: 'smcb', tag: p.tag, comb: true, ...catalogue(S, 'mcb', ONE_MODULE, p.poles) };
}

/** Feeder MCBs and the starters' breakers first, so that one comb feeds them; then RCBOs, then the rest. */
export function deviceSequence({ feeders, starters }: Circuits, rules: Rules, S: DinSizes): PartItem[] {
  const devices = feeders.filter(isDinDevice).map((p) => ({
    p,
    kind: p.device,
    tag: p.tag,
    comb: p.device === 'mcb',
    ...rounded(dinBox(p, rules, S)),
  }));
  return [
    ...devices.filter(({ kind }) => kind === 'mcb'),
    ...starters.map((starter) => starterBreaker(starter, S)),
    ...devices.filter(({ kind }) => kind === 'rcbo'),
    ...devices.filter(({ kind }) => kind !== 'mcb' && kind !== 'rcbo'),
  ];
}

function powerContactors(model: PanelModel, usual: Size): PowerContactorItem[] {
  const units = dinPowerContactors(model).flatMap((pc) => {
    const { line } = pc;
    const own = { w: num(line.width), h: num(line.height) };
    return Array.from({ length: clamp(int(line.qty, 1), 1, 12) }, (_, unit) => ({
      pc,
      kind: 'pcontactor',
      key: `pc${int(line.line_id)}:${unit + 1}`,
      text: str(line.function),
      amps: int(line.dcurrent),
      ...(own.w > 0 && own.h > 0 ? rounded(own) : usual),
    }));
  });
  return units.map((unit, i) => ({ ...unit, tag: `KM${i + 1}` }));
}

/** Power contactors, which only a wall MCC draws; the starters' contactors; the lighting control items. */
export function controlList(
  model: PanelModel,
  { starters }: Circuits,
  wall: boolean,
  S: DinSizes,
): DinItem[] {
  const contactor = catalogue(S, 'contactor', { w: 44, h: 74 });
  const ol = catalogue(S, 'overload', { w: 44, h: 45 });
  return [
    ...(wall ? powerContactors(model, contactor) : []),
    ...starters.map((p, i) => ({
      p,
      kind: 'contactor',
      tag: `K${i + 1}`,
      ...contactor,
      ...(!dinLightStarter(p) && { ol, h: r2(contactor.h + ol.h) }),
    })),
    ...dinControls(model).map((c) => ({ c, kind: c.kind, tag: c.tag, ...catalogue(S, c.kind, ONE_MODULE) })),
  ];
}
