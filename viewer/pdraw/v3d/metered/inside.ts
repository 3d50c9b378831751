// The inside of a metered panel, placed from its plan. Heights z count up from the bottom of the boxes.

import type { Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { byCurrent } from '../../layout/placement.ts';
import { symbolOrBox } from '../../rules/library.ts';
import { Yof } from '../pieces/line-up.ts';
import { basePl } from '../pieces/line-up-front.ts';
import { largestOf, spanOf, sumOf } from '../pieces/lists.ts';
import { hasCT, isAcb } from '../pieces/parts.ts';
import {
  currentTransformer,
  duct,
  infra,
  type PartFields,
  pl,
  RAIL_H,
  terminalBar,
} from '../pieces/placements.ts';
import type { Device, MeteredPlan } from './plan.ts';
import { drawnValue, mpCover } from './terms.ts';

/** An ACB incomer's bottom in a floor-standing line-up, and the gap between its top and the KWHr cover. */
const ACB_MP_FLOOR_Z = 756.6;
const ACB_COVER_GAP = 40;
/** The N and E runs start inside a 4-pole incomer or beside a 3-pole one, and end short of the right duct. */
const MP_NE_N_POLE = 45.5;
const MP_NE_3P_GAP = 4;
const MP_NE_END_GAP = 54.8;
/** From the lowest row down to the upright feeders. */
const UPRIGHT_TOP_GAP = 70;
const CT_W = 63;
const CT_H = 70;
const KWH_WINDOW_SIDE = 150;
/** What an extra takes of the DIN rail. */
const EXTRA = { along: 52.5, across: 88 };

const PHASES = [0, 1, 2];

/** The plan with the centre lines and levels that the placements hang on. */
type Frame = MeteredPlan & ReturnType<typeof linesOf> & { symbolOf(part: PanelPart): string };

export function meteredInside(
  plan: MeteredPlan,
  model: PanelModel,
  lib: SymbolLibrary,
  symbolOf: (part: PanelPart) => string,
): Placement[] {
  const frame: Frame = { ...plan, ...linesOf(plan), symbolOf };
  const { incomer, cx1, incomerZ } = frame;
  const { part } = incomer;
  return [
    ...shells(plan),
    ...(part ? [standing(frame, { ...incomer, part }, cx1 - incomer.w / 2, incomerZ)] : []),
    ...columns(frame),
    ...uprightRow(frame),
    ...busbars(frame),
    ...kwhCover(frame),
    ...ducts(frame),
    ...neutralAndEarth(frame),
    ...(hasCT(model) ? currentTransformers(frame) : []),
    ...dinRail(frame, lib),
  ];
}

function linesOf(plan: MeteredPlan) {
  const { V, T, U1, U2, H, barW, single, floor, incomer, uprights, railDevices, railExtras } = plan;
  const acbIncomer = Boolean(incomer.part && isAcb(incomer.part));
  const onRail = sumOf(railDevices, spanOf) + railExtras.length * EXTRA.along;
  const railLength = railDevices.length || railExtras.length ? onRail + 10 : 0;
  const plateTop = H - (U2.H - U2.fh) / 2;
  const rowsTop = plateTop - Math.max(T.feederTopBand, railLength);
  const rowsBottom = rowsTop - T.tallestColumn;

  const tallestUpright = largestOf(uprights, ({ h }) => h);
  const cableRoom =
    drawnValue(V, 'feeders.uprightOutgoingToBottom') + drawnValue(V, 'busbar.uprightOutgoingMax');
  const uprightsTop = Math.max(
    rowsBottom - Math.max(UPRIGHT_TOP_GAP, T.subBarBand),
    cableRoom + tallestUpright,
  );

  const ductW = drawnValue(V, 'mp.ductWidth');
  const ductMargin = drawnValue(V, 'fitout.ductMargin');
  const plateInset = Math.max(0, (U2.W - U2.fw) / 2);
  return {
    /** The middles of the two boxes. */
    cx1: U1.x0 + U1.W / 2,
    cx2: U2.x0 + U2.W / 2,
    acbIncomer,
    /** The bottoms of the incomer and of the horizontal run. */
    incomerZ: acbIncomer && floor ? ACB_MP_FLOOR_Z : T.zoneU1 + drawnValue(V, 'mp.incomingRise'),
    runZ: plateTop - T.topClear - barW,
    railLength,
    rowsTop,
    uprightsTop,
    risersBottom: uprights.length ? uprightsTop : rowsBottom,
    ductW,
    /** The ducts' left edges. */
    leftDuct: U2.x0 + (single ? 0 : plateInset) + ductMargin,
    rightDuct: U2.x0 + U2.W - plateInset - ductMargin - ductW,
    neutralZ: drawnValue(V, 'mp.neutralAboveFloor'),
  };
}

function shells(plan: MeteredPlan): Placement[] {
  const boxes = plan.boxes.flatMap(({ x0, W, H, fw, fh }, i) => [
    infra(`in:encl${i + 1}`, 'ENCL_INSIDE', x0, plan.H - H, W, H, 'enclosure', { layer: 'encl' }),
    infra(
      `in:plate${i + 1}`,
      'MOUNT_PLATE',
      x0 + (W - fw) / 2,
      Yof(plan.H, (H - fh) / 2, fh),
      fw,
      fh,
      'plate',
    ),
  ]);
  return [...boxes, basePl('in:base', plan)];
}

const catalogue = ({ w, h, d }: Device): PartFields => ({ dw: w, dh: h, dd: d });

/** A device upright, by its left edge and its bottom. */
function standing({ H, symbolOf }: Frame, device: Device, x: number, z: number): Placement {
  const { part, w, h } = device;
  return pl(part, symbolOf(part), x, Yof(H, z, h), w, h, catalogue(device));
}

/** A device quarter-turned, by its centre line and its bottom. */
function lying({ H, symbolOf }: Frame, device: Device, cx: number, z: number, fields: PartFields): Placement {
  const { part, w, h } = device;
  return pl(part, symbolOf(part), cx - h / 2, Yof(H, z, w), h, w, { ...catalogue(device), ...fields });
}

function columns(frame: Frame): Placement[] {
  const { cx2, T } = frame;
  const items: Placement[] = [];
  let top = frame.rowsTop;
  for (const { a, b, rowH } of frame.rows) {
    items.push(lying(frame, a, cx2 - T.columnPitch / 2, top - a.w, { rot: 270, side: 'L' }));
    if (b) items.push(lying(frame, b, cx2 + T.columnPitch / 2, top - b.w, { rot: 90, side: 'R' }));
    top -= rowH;
  }
  return items;
}

/** The largest stands in the middle, the next right of it, the third left, and so on outwards. */
function uprightRow(frame: Frame): Placement[] {
  const [largest, ...others] = [...frame.uprights].sort((a, b) => byCurrent(a.part, b.part));
  if (!largest) return [];
  const row = [
    ...others.filter((_, i) => i % 2 === 1).reverse(),
    largest,
    ...others.filter((_, i) => i % 2 === 0),
  ];
  let x = frame.cx2 - frame.T.uprightRowWidth / 2;
  return row.map((device) => {
    const placement = standing(frame, device, x + device.sL, frame.uprightsTop - device.h);
    x += spanOf(device);
    return placement;
  });
}

/** The feeders' risers, the incomer's drops, and the run that joins their tops. */
function busbars({ H, T, barW, cx1, cx2, incomer, incomerZ, runZ, risersBottom }: Frame): Placement[] {
  const upright = (pid: string, cx: number, y: number, h: number, fields?: Partial<Placement>) =>
    infra(pid, 'BUSBAR_V', cx - barW / 2, y, barW, h, 'busbar', fields);
  const riserH = Math.max(10, runZ - risersBottom);
  const risers = PHASES.map((i) =>
    upright(`in:riser${i + 1}`, cx2 + (i - 1) * T.riserPitch, H - runZ, riserH, {
      attrs: { NAME: `L${i + 1}` },
    }),
  );

  const dropPitch = Math.min(70, incomer.w / 3);
  const incomerTop = incomerZ + incomer.h;
  const dropH = Math.max(10, runZ + barW - incomerTop);
  const drops = PHASES.map((i) =>
    upright(`in:drop${i + 1}`, cx1 + (i - 1) * dropPitch, Yof(H, incomerTop, dropH), dropH),
  );

  const left = cx1 - dropPitch - barW / 2;
  const right = cx2 + T.riserPitch + barW / 2;
  const run = infra('in:run', 'BUSBAR_H', left, Yof(H, runZ, barW), right - left, barW, 'busbar');
  return [...risers, ...(incomer.part ? drops : []), run];
}

/** It is drawn after the drops, and hides them. */
function kwhCover({ H, U1, cx1, incomer, incomerZ, acbIncomer }: Frame): Placement[] {
  const side = mpCover(U1.W);
  const middle = incomerZ + incomer.h + (acbIncomer ? ACB_COVER_GAP : 0) + side / 2;
  const square = (pid: string, sym: string, size: number, role: string) =>
    infra(pid, sym, cx1 - size / 2, Yof(H, middle - size / 2, size), size, size, role);
  return [
    square('in:kwhcover', 'COVER_PLATE', side, 'cover'),
    square('in:kwhbox', 'KWH_WINDOW', KWH_WINDOW_SIDE, 'kwh'),
  ];
}

function ducts({ H, barW, ductW, leftDuct, rightDuct, neutralZ, rowsTop }: Frame): Placement[] {
  const bottom = neutralZ + barW + 50;
  const h = Math.max(20, rowsTop - bottom);
  const y = Yof(H, bottom, h);
  return [duct('in:duct_l', leftDuct, y, ductW, h), duct('in:duct_r', rightDuct, y, ductW, h)];
}

function neutralAndEarth(frame: Frame): Placement[] {
  const { V, H, barW, cx1, incomer, ductW, leftDuct, rightDuct, neutralZ } = frame;
  const { part } = incomer;
  let start = part ? cx1 + incomer.w / 2 + (part.poles >= 4 ? -MP_NE_N_POLE : MP_NE_3P_GAP) : leftDuct;
  let end = rightDuct - MP_NE_END_GAP;
  if (end - start < 100) [start, end] = [leftDuct, rightDuct + ductW];
  const earthH = Math.max(20, barW / 2);
  return [
    terminalBar('N', start, Yof(H, neutralZ, barW), end - start, barW),
    terminalBar('PE', start, Yof(H, drawnValue(V, 'mp.earthAboveFloor'), earthH), end - start, earthH),
  ];
}

function currentTransformers({ H, barW, runZ, leftDuct, ductW }: Frame): Placement[] {
  const y = Yof(H, runZ + (barW - CT_H) / 2, CT_H);
  return PHASES.map((i) => currentTransformer(i, leftDuct + ductW + 25 + 65 * i, y, CT_W, CT_H));
}

/** An upright rail over the right column, filled from its bottom. */
function dinRail(frame: Frame, lib: SymbolLibrary): Placement[] {
  const { H, railLength, rowsTop } = frame;
  if (!railLength) return [];
  const cx = frame.cx2 + frame.T.columnPitch / 2;
  const turned = (pid: string, sym: string, z: number, w: number, h: number, role: string) =>
    infra(pid, sym, cx - w / 2, Yof(H, z, h), w, h, role, { rot: 90 });
  const items = [turned('in:dinrail', 'DIN_RAIL', rowsTop, RAIL_H, railLength, 'rail')];
  let z = rowsTop + 5;
  for (const device of frame.railDevices) {
    items.push(lying(frame, device, cx, z + device.sL, { rot: 90 }));
    z += spanOf(device);
  }
  frame.railExtras.forEach((sym, i) => {
    const bottom = z + i * EXTRA.along;
    const extra = turned(
      `in:dinx${i + 1}`,
      symbolOrBox(lib, sym),
      bottom,
      EXTRA.across,
      EXTRA.along,
      'dinmisc',
    );
    items.push({ ...extra, layer: 'dev' });
  });
  return items;
}
