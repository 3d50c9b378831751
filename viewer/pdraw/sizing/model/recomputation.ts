// Orvel's automatic sizing, recomputed from its inputs. It retells another system's rules, odd ones included.

import { type Fields, recordsOf, textOf } from '../../../kit/json-values.ts';
import { isObj, up, yes } from '../../base/values.ts';
import { KWH_DEF } from '../../model/metering-patterns.ts';
import { largestOf, sumOf } from '../../v3d/pieces/lists.ts';
import { chosenBox, faceText, freeStandingBox, mccWalkList, sizeText, walkList, wallBoxes } from './boxes.ts';
import { recordOf } from './fields.ts';
import { atMost, compactConstants, compactFormula, smdbConstants, smdbFormula } from './formulas.ts';
import { actualBox, needsCT, panelItems, takesRoom } from './items.ts';
import type { SizingNote } from './notes.ts';
import { v3dCheck, varo3dRaise } from './plate-check.ts';
import type { ChosenBox, SizingItem, SizingOptions, SizingView } from './view-model.ts';

/** What a branch sizes from. It marks the items with their roles. */
interface Panel extends SizingOptions {
  items: SizingItem[];
  candidates: Fields[];
  /**
   * Stops the SMDB and compact MDB branches before their formulas; the MCC branch does not read
   * it.
   */
  byHand: boolean;
  needCT: boolean;
  /** The provision for the utility's meter takes a second wall box. */
  kwhr: boolean;
}

/** What a branch adds to the view model. */
type Outcome = Partial<SizingView>;

const NOT_SIZED = ['APFC', 'ATS', 'PLC', 'OTHER', 'MV'];

/** A larger incomer stands on the floor. */
const WALL_UP_TO_AMPS = 400;

const BIG_FEEDER_AMPS = 200;
/** Added once, however many big feeders there are. */
const BIG_FEEDERS_HEIGHT = 120;
/** So many big feeders take no extra width. From the next one on every feeder does, big or small. */
const FREE_BIG_FEEDERS = 2;

/** An ACB as wide as a section. */
const ACB_WIDTHS = [600, 800, 1000, 1200];

/**
 * A line without a current counts as small.
 */
const isBig = ({ a }: SizingItem) => a !== null && a >= BIG_FEEDER_AMPS;
const stackedWidth = (items: readonly SizingItem[]) => sumOf(items, ({ w, qty }) => w * qty);

/** Of several incomers or feeders, the last one enters the formula. */
function markBreakers(items: readonly SizingItem[]) {
  // The roles are written into the items themselves, which the view model shares, so marking them
  // here is what makes them show. Lines with a quantity of 0 get no role.
  const named = (name: string) => items.filter((item) => item.name === name && item.qty > 0);
  const feeders = named('Feeder');
  const [incomer, feeder] = [named('Incomer').at(-1), feeders.at(-1)];
  for (const item of feeders) item.role = 'feeder';
  if (incomer) incomer.role = 'incomer';
  if (feeder) feeder.used_as_feeder = true;
  return { incomer, feeder, feeders };
}

/**
 * The order of the lines matters: a small feeder adds width only if more than two big units came
 * before it. It still counts in FeedersHeight as well.
 */
function feederTerms(feeders: readonly SizingItem[]) {
  let bigUnits = 0;
  let extraWidth = 0;
  for (const item of feeders) {
    if (isBig(item)) bigUnits += item.qty;
    const beyondFree = Math.max(0, bigUnits - FREE_BIG_FEEDERS);
    // Only units past the free two are charged. A big line of one and then one of three, 90 wide,
    // give bigUnits 4 and beyondFree 2, so the second line adds 2 × 90 = 180. A further big unit
    // adds its own 90, as min(1, 3) is 1.
    if (beyondFree) extraWidth += item.w * (isBig(item) ? Math.min(item.qty, beyondFree) : item.qty);
  }
  const small = feeders.filter((item) => !isBig(item));
  return {
    FeedersHeight: stackedWidth(small),
    feederscount: sumOf(small, ({ qty }) => qty),
    AdditionalPanelHeight: bigUnits ? BIG_FEEDERS_HEIGHT : 0,
    AdditionalFeedersCount: bigUnits,
    AdditionalPanelWidth: extraWidth,
  };
}

/**
 * Returns a new array each time, because smdbChoice and compute add notes to it in place.
 */
function choiceNotes(chosen: ChosenBox | null): SizingNote[] {
  return chosen?.kind === 'fs' ? [{ code: 'free_standing', a: faceText(chosen) }] : [];
}

function smdb(panel: Panel): Outcome {
  const { incomer, feeder, feeders } = markBreakers(panel.items);
  // Later marks overwrite earlier ones, so this must follow markBreakers, and metering has the
  // last word. Marking comes before the exits below, so a panel with a hand-chosen box shows its
  // roles too.
  for (const item of feeders.filter(isBig)) item.role = 'feeder_big';
  for (const item of panel.items) if (item.qty > 0 && needsCT(item)) item.role = 'metering';
  const begun = { branch: 'SMDB', terms: { need_CT: panel.needCT, KWHR: panel.kwhr } };
  if (panel.byHand) return begun;
  // With both missing, the incomer is the one reported.
  if (!incomer || !feeder) return { ...begun, notes: [{ code: incomer ? 'no_feeder' : 'no_incomer' }] };
  return { ...begun, ...smdbChoice(panel, incomer, feeder, feeders) };
}

function smdbChoice(panel: Panel, incomer: SizingItem, feeder: SizingItem, feeders: SizingItem[]): Outcome {
  const { items, needCT, kwhr, rules } = panel;
  const breaker = ({ line_id, def_id, tag, w, h, a }: SizingItem) => ({ line_id, def_id, tag, w, h, a });
  const terms = feederTerms(feeders);
  // feederscount covers the small feeders alone, so big ones do not push the spaces up.
  const { ct, ...spaces } = smdbConstants(incomer.a, terms.feederscount, needCT);
  const inputs = {
    incomer: breaker(incomer),
    feeder_used: breaker(feeder),
    ...terms,
    ...spaces,
    min_ct_add: ct,
  };
  const formula = smdbFormula(inputs);

  const boxes = wallBoxes(panel.candidates);
  const candidates = walkList(boxes, formula);
  // The list is walked for the view even when the incomer is too large for a wall box. Without a
  // first fit, for either reason, the choice goes to a free-standing box.
  const firstFit = atMost(incomer.a, WALL_UP_TO_AMPS) ? candidates.find((row) => row.chosen) : undefined;
  const varo3d = firstFit ? varo3dRaise(firstFit, boxes, items, needCT, rules) : null;
  // Once a wall box fits the formula, the result is a wall box, even if the plate check rejects it
  // and finds no replacement.
  const chosen = varo3d ? chosenBox(varo3d.box, 'wall', kwhr ? 2 : 1) : freeStandingBox(formula);

  const sized = {
    smdb: { ...inputs, ...formula, fits_compact: Boolean(chosen) },
    candidates,
    varo3d,
    chosen,
  };
  if (!chosen) return { ...sized, upgraded: true, notes: [{ code: 'upgraded' }] };
  const notes = choiceNotes(chosen);
  if (kwhr) notes.push({ code: 'kwhr' });
  if (firstFit && varo3d?.raised) notes.push({ code: 'raised', a: sizeText(firstFit), b: sizeText(chosen) });
  if (varo3d?.kept_failing) notes.push({ code: 'v3_kept' });
  // Checked again for the final box, since varo3d.first describes the box before it was raised.
  return { ...sized, notes, ...(varo3d && { stack: v3dCheck(chosen, items, needCT, rules) }) };
}

function lineUp({ items }: Panel, ...notes: SizingNote[]): Outcome {
  return { branch: 'MDB_FULL', full: { total_width: stackedWidth(items.filter(takesRoom)) }, notes };
}

function compactMdb(panel: Panel): Outcome {
  const { incomer, feeder, feeders } = markBreakers(panel.items);
  const branch = 'MDB_COMPACT';
  if (panel.byHand) return { branch };
  // Quantity is not looked at: an ACB line of 0 units still forces the line-up.
  if (panel.items.some(({ btype, w }) => up(btype) === 'ACB' && ACB_WIDTHS.includes(w)))
    return lineUp(panel, { code: 'acb_full' });
  if (!incomer || !feeder) return lineUp(panel);

  const inputs = {
    incomer: { tag: incomer.tag, w: incomer.w, h: incomer.h, a: incomer.a },
    feeder_used: { tag: feeder.tag, w: feeder.w, h: feeder.h },
    FeedersHeight: stackedWidth(feeders),
    ...compactConstants(incomer.a, panel.needCT),
  };
  const compact = { ...inputs, ...compactFormula(inputs) };
  const candidates = walkList(wallBoxes(panel.candidates), compact);
  const firstFit = atMost(incomer.a, WALL_UP_TO_AMPS) && candidates.find((row) => row.chosen);
  const chosen = firstFit ? chosenBox(firstFit, 'wall', panel.kwhr ? 2 : 1) : freeStandingBox(compact);
  // lineUp comes last and supplies the branch MDB_FULL, while the failed formula and its
  // candidates stay beside it.
  if (!chosen) return { compact, candidates, ...lineUp(panel, { code: 'compact_failed' }) };
  return { branch, compact, candidates, chosen, notes: choiceNotes(chosen) };
}

function mcc(panel: Panel): Outcome {
  const items = panel.items.filter(takesRoom);
  const needs = {
    total_area: sumOf(items, ({ w, h, qty }) => w * h * qty),
    max_depth: largestOf(items, ({ d }) => d),
  };
  const candidates = mccWalkList(panel.candidates, needs);
  // Drops the verdict fields, so that the block holds plain boxes; the first of them becomes the
  // choice.
  const boxes = candidates.filter((row) => row.chosen).map(({ ok, why, chosen, after, ...box }) => box);
  const choice: Outcome = boxes[0]
    ? { chosen: chosenBox(boxes[0], 'mcc') }
    : { notes: [{ code: 'mcc_multi' }] };
  return { branch: 'MCC', mcc: { ...needs, boxes }, candidates, ...choice };
}

/**
 * The order decides: manual mode beats everything, and MCC is sized whatever its form. An SMDB or
 * MDB of another form drops to the last line, which keeps its type as the branch unless it is Form
 * 4.
 */
function sizeByBranch({ type, form, manual_mode }: SizingView['panel'], panel: Panel): Outcome {
  if (manual_mode) return { branch: 'MANUAL', notes: [{ code: 'manual' }] };
  if (form === 'Form 2' && type === 'SMDB') return smdb(panel);
  if (form === 'Form 2' && type === 'MDB') return compactMdb(panel);
  if (type === 'MCC') return mcc(panel);
  if (NOT_SIZED.includes(type)) return { branch: type, notes: [{ code: 'not_sized' }] };
  // No branch is returned, so NONE remains, and compute then leaves out the "hand" note.
  if (type === 'DB') return { notes: [{ code: 'db_ways' }] };
  return { branch: form === 'Form 4' ? 'FORM4' : type || 'NONE', notes: [{ code: 'website_cannot' }] };
}

/** Depths are not compared. */
function selfCheck({ chosen, actual, hand_added }: SizingView): SizingView['selfcheck'] {
  // A hand-chosen box says nothing about the automatic result, so there is no verdict, which
  // differs from a failed one.
  if (!chosen || !actual || hand_added) return null;
  return { ok: chosen.w === actual.w && chosen.h === actual.h, chosen, actual };
}

/**
 * Accepts unknown input and reads it into records first. The lines become items once, and the same
 * objects go to the view and to the branch, which marks them.
 */
export function compute(inputs: unknown, opts?: SizingOptions | null): SizingView {
  const given = recordOf(inputs);
  const facts = recordOf(given.panel);
  const lines = recordsOf(given.lines);
  const variant = isObj(given.variant) ? given.variant : null;
  const items = panelItems(lines);
  const byHand = items.some(({ enclosure, parent }) => enclosure && !parent);
  const panel = {
    name: textOf(facts.name),
    type: textOf(facts.type).trim().toUpperCase(),
    form: textOf(facts.form).trim(),
    manual_mode: yes(facts.manual_mode),
  };
  // The branch's outcome is spread last and replaces these defaults. They must be complete, as
  // some branches return no notes, candidates or choice.
  const vm: SizingView = {
    source: 'website',
    branch: 'NONE',
    panel,
    items,
    candidates: [],
    chosen: null,
    notes: [],
    terms: {},
    variant,
    sizes_from: textOf(variant?.key) ? 'variant' : 'base',
    actual: actualBox(lines),
    hand_added: byHand,
    ...sizeByBranch(panel, {
      items,
      candidates: recordsOf(given.candidates),
      byHand,
      needCT: items.some(needsCT),
      kwhr: items.some(({ def_id }) => def_id === KWH_DEF),
      rules: opts?.rules,
    }),
  };
  // Placed first, ahead of the branch's own notes. The self-check has to wait until the outcome is
  // merged, since it reads the chosen box.
  if (byHand && !panel.manual_mode && vm.branch !== 'NONE') vm.notes.unshift({ code: 'hand' });
  return { ...vm, selfcheck: selfCheck(vm) };
}
