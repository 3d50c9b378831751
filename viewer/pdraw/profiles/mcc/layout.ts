// The MCC2 profile: a Form 2 motor control centre as racks framed by wiring channels on one mounting plate.
import type { LayoutResult, Placement } from '../../base/layout.ts';
import type { MccDetails } from '../../base/layout-details.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Primitive, Rect } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { clamp, r2 } from '../../base/values.ts';
import { note } from '../../layout/placement.ts';
import { symbolFor } from '../../rules/library.ts';
import type { ProfileDefinition } from '../../rules/registry.ts';
import { copperLine } from '../bars/copper-line.ts';
import { flatBars } from '../bars/n-pe.ts';
import { terminalPl } from '../bars/terminal.ts';
import { mccFront } from '../door/mcc-front.ts';
import { boxPl, enclosurePl, platePl, viewOnPlinth } from '../frame.ts';
import { constantsOf, partPl } from '../parts.ts';
import { MCC_DEFAULTS, type MccConstants } from './defaults.ts';
import { type IncomerPlan, type MccPlan, planMcc, RAIL_H } from './plan.ts';
import type { Rack, Slot } from './racks.ts';

/**
 * Each entry holds the English text first and the Arabic second; `mccNote` reads them by that
 * position.
 */
const NOTES = {
  mcc_big_incomer: [
    'An MCC incomer above 630 A is not laid out by the Drovik rules.',
    'القاطع الرئيسي فوق 630 أمبير لا تُرتّبه قواعد Drovik.',
  ],
  mcc_top_entry: [
    'Top cable entry: the MCC is drawn as for bottom entry (Drovik).',
    'دخول الكوابل من الأعلى: رُسمت اللوحة كدخول سفلي (Drovik).',
  ],
} as const;

const mccNote = (code: keyof typeof NOTES) => note(code, NOTES[code][0], NOTES[code][1]);

const POLE_ROLES = ['ph_r', 'ph_y', 'ph_b', 'ph_n'];

/** The middle channel keeps this far from a part that reaches through it, and leaves out shorter stretches than that. */
const CHANNEL_CLEAR = 4;
/**
 * This one decides whether a stretch is drawn at all. Two starters side by side leave a stretch of
 * -8 between them, which is dropped by the same test.
 */
const SHORTEST_CHANNEL = 20;

/** One line for each pole, up from the incomer's top. */
function powerConnection({ part, x, y, w, connection }: IncomerPlan): Primitive[] {
  // An incomer with fewer than three poles still gets three lines; the fourth, `ph_n`, needs four
  // poles.
  const poles = clamp(part.poles, 3, 4);
  return POLE_ROLES.slice(0, poles).map((pr, i) => {
    // The middle of the pole's equal share of the width: for x = 77.5, w = 105 and three poles,
    // the first is 77.5 + 17.5 = 95.
    const centre = x + ((i + 0.5) * w) / poles;
    return { ...copperLine([centre, y], [centre, y - connection], 'thick', 'in:pc'), pr };
  });
}

/** The rails from the bottom up, each filled from the right. */
function terminalRails({ plate, terminals }: MccPlan, lib: SymbolLibrary, P: MccConstants): Placement[] {
  const { x, w, count, perRail, rails } = terminals;
  return Array.from({ length: rails }, (_, rail) => {
    // The lowest rail has its bottom edge `term_y0` above the plate's, at 1975 - 150 - 35 = 1790
    // for the floor-standing default. Each further rail lies 75 higher, the same step by which the
    // plan reserves the zone.
    const y = plate.y + plate.h - P.term_y0 - rail * (RAIL_H + P.term_gap) - RAIL_H;
    const before = rail * perRail;
    // Terminals are taller than the rail, 45 against 35, so they start 5 above it to be centred on
    // it.
    const top = y + (RAIL_H - P.term_h) / 2;
    const fields = { layer: 'infra', movable: false, role: 'rail' } as const;
    // The last rail takes what remains of the count. Numbering runs on from rail to rail, and `k +
    // 2` leaves one terminal's width free at the right end.
    return [
      boxPl(`in:trail${rail + 1}`, 'DIN_RAIL', { x, y, w, h: RAIL_H }, fields),
      ...Array.from({ length: Math.min(perRail, count - before) }, (_, k) =>
        terminalPl(before + k + 1, { x: x + w - (k + 2) * P.term_w, y: top, w: P.term_w, h: P.term_h }, lib),
      ),
    ];
  }).flat();
}

/**
 * A slot's x counts from the place of a lane's first part, so the left channel and its distances
 * are added here: 25 + 0 + 30 + 25 + 5 = 85.
 */
const slotLeft = (slot: Slot, plate: Rect, P: MccConstants) =>
  plate.x + slot.x + P.channel + P.trim + P.part_off_x;

/** What is left of the middle channel between the parts of lane 1 that reach through it. */
function middleStretches(rack: Rack, plate: Rect, P: MccConstants): { x: number; w: number }[] {
  if (rack.comb) return [];
  const right = plate.x + plate.w - P.trim;
  const stretches = [];
  let x = plate.x + P.trim;
  // The middle channel's upper edge is at 180 + 25 = 205 below the rack's top. A starter ending at
  // 95 + 200 = 295 interrupts it, while an MCCB feeder ending at 65 + 75 = 140 does not.
  for (const slot of rack.l1.filter(({ dy, h }) => dy + h > P.rack_h / 2 + P.trim)) {
    const left = slotLeft(slot, plate, P);
    // A stretch may come out negative here, when parts stand close together; the filter at the end
    // removes it.
    stretches.push({ x, w: Math.min(left - CHANNEL_CLEAR, right) - x });
    // The maximum keeps the start from moving back to the left if a slot ends before an earlier
    // one.
    x = Math.max(x, left + slot.w + CHANNEL_CLEAR);
  }
  return [...stretches, { x, w: right - x }].filter(({ w }) => w >= SHORTEST_CHANNEL);
}

/** The channels of a rack by the ends of their pids. The next rack's top channel closes all but the last. */
function channelBoxes(rack: Rack, isLast: boolean, plate: Rect, P: MccConstants): [string, Rect][] {
  // All of a rack's channels derive from this box, so they share its left edge and thickness.
  const across = { x: plate.x + P.trim, y: rack.top + P.trim, w: plate.w - 2 * P.trim, h: P.channel };
  const upright = { ...across, w: P.channel, h: rack.h };
  const boxes: [string, Rect][] = [['top', across]];
  // The height is half of `rack_h`, not of the rack's own height, so a rack that has grown keeps
  // the channel where lane 2 expects it. Numbers follow the stretches that remain, the first
  // having none.
  for (const [i, stretch] of middleStretches(rack, plate, P).entries())
    boxes.push([i ? `mid${i + 1}` : 'mid', { ...across, ...stretch, y: across.y + P.rack_h / 2 }]);
  // Elsewhere the next rack starts where this one ends, so a bottom channel would lie exactly on
  // that rack's top channel.
  if (isLast) boxes.push(['bot', { ...across, y: across.y + rack.h }]);
  boxes.push(['v1', upright], ['v2', { ...upright, x: across.x + across.w - P.channel }]);
  return boxes;
}

function rackPls(
  { racks, plate }: MccPlan,
  symbolOf: (part: PanelPart) => string,
  lib: SymbolLibrary,
  P: MccConstants,
): Placement[] {
  // Chosen once, so that all racks show the same symbol.
  const channel = lib.get('CHANNEL') ? 'CHANNEL' : 'DUCT';
  return racks.flatMap((rack, i) => [
    ...[...rack.l1, ...rack.l2].map((slot) => {
      const { part, dy, w, h, rot, lane } = slot;
      // Rack numbers start at 1, matching those in the pids of the channels.
      const fields = { rot, rack: i + 1, lane };
      return partPl(part, symbolOf(part), slotLeft(slot, plate, P), rack.top + dy, w, h, fields);
    }),
    ...channelBoxes(rack, i === racks.length - 1, plate, P).map(([name, box]) =>
      boxPl(`in:rk${i + 1}:${name}`, channel, box, { layer: 'infra', movable: false, role: 'channel' }),
    ),
  ]);
}

function details({ racks, terminals }: MccPlan): MccDetails {
  const tags = (lane: Slot[]) => lane.map(({ part }) => part.tag);
  return {
    racks: racks.map(({ top, h, comb, l1, l2 }) => ({
      top: r2(top),
      h: r2(h),
      combined: comb,
      lane1: tags(l1),
      lane2: tags(l2),
    })),
    terminals: terminals.count,
    rails: terminals.rails,
    rail_cap: terminals.perRail,
  };
}

/**
 * The plan settles every position on the plate first; the steps after it only turn the plan into
 * placements, lines and notes. The front is laid out separately from the same model, box and
 * plinth, and its refused parts and notes are added after those of the inside.
 */
export function layoutMCC2(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const P = constantsOf<MccConstants>(rules, 'MCC2');
  const plan = planMcc(model, rules, P);
  const { box, plinth, plate, incomer, terminals } = plan;
  const symbolOf = (part: PanelPart) => symbolFor(part, 'inside', rules, lib, model);
  const incomerPl = ({ part, x, y, w, h }: IncomerPlan) => partPl(part, symbolOf(part), x, y, w, h);
  // The y of a bar lying on the plate's bottom edge. The two bars are 80 and 40 above that, at
  // 1879 and 1919, which is below the lowest terminal rail ending at 1825.
  const aboveBottom = plate.y + plate.h - P.bar_h;

  const items = [
    enclosurePl('in:encl', 'ENCL_INSIDE', box),
    platePl('in:plate', plate),
    ...(incomer ? [incomerPl(incomer)] : []),
    ...terminalRails(plan, lib, P),
    ...rackPls(plan, symbolOf, lib, P),
    ...flatBars({ x: terminals.x, w: terminals.w, h: P.bar_h }, aboveBottom - 80, aboveBottom - 40),
  ];
  // The box goes in without the plinth, whose height is added to the view there. The incomer's
  // lines come first, ahead of plinth and dimensions.
  const inside = viewOnPlinth('inside', box, plinth, items, incomer ? powerConnection(incomer) : []);
  const front = mccFront(model, rules, lib, box.w, box.h, P, plinth);

  const notes = [];
  // A null plan alone could also mean that the panel has no incomer, so the model is asked too.
  // The part itself is already in the plan's list of refused ones.
  if (model.incomer && !incomer) notes.push(mccNote('mcc_big_incomer'));
  if (model.entry === 'top') notes.push(mccNote('mcc_top_entry'));

  return {
    views: { inside, front: front.view },
    notDrawn: [...plan.notDrawn, ...front.notDrawn],
    notes: [...notes, ...front.notes],
    size: { w: box.w, h: box.h, d: box.d },
    mode: 'drovik',
    palette: 'drovik',
    mcc: details(plan),
  };
}

export const MCC2_PROFILE: ProfileDefinition = {
  order: 40,
  when: (model) => model.type === 'MCC',
  layout: layoutMCC2,
  defaults: MCC_DEFAULTS,
};
