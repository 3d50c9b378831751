// The explain answer as a view model: Orvel's own explanation read field by field, or else the recomputation.

import { type Fields, listOf, recordsOf, textOf } from '../../../kit/json-values.ts';
import { int, isObj, num, own, up, yes } from '../../base/values.ts';
import { chosenBox, mccShortfalls, sizeShortfalls, sizeText } from './boxes.ts';
import { boxOf, currentOf, dimensionsOf, recordOf } from './fields.ts';
import { compactFormula, smdbFormula } from './formulas.ts';
import { mccRuleOf } from './mcc-rule.ts';
import type { SizingNote } from './notes.ts';
import { v3dCheck } from './plate-check.ts';
import { compute } from './recomputation.ts';
import type {
  BoxRow,
  ChosenBox,
  FormulaInputs,
  OrvelVerdict,
  SizingItem,
  SizingOptions,
  SizingView,
} from './view-model.ts';

/** Reads one branch's terms and tried boxes into the view model. */
type BranchReader = (vm: SizingView, terms: Fields, tried: Fields[]) => void;

/**
 * Branches whose view gets a note that Orvel does not itemise them; none of them has a reader
 * below.
 */
const NOT_ITEMISED = ['FORM4', 'ZANTOR', 'MPANEL', 'GE_SMDB'];
const MOST_MCC_ROWS = 12;

/**
 * `Object.fromEntries` forgets which keys it was given. The cast restores them, so callers can
 * spread the result into a typed object.
 */
function wholeNumbers<Key extends string>(fields: Fields, ...keys: Key[]) {
  return Object.fromEntries(keys.map((key) => [key, int(fields[key])])) as Record<Key, number>;
}

/**
 * Without a `base` object the used size stands for both sizes. A line counts unless `counted` is
 * exactly false, so an absent field means counted. `role` stays empty until `markBreakers` fills
 * it.
 */
function itemOf(item: Fields): SizingItem {
  const used = recordOf(item.used);
  return {
    ...wholeNumbers(item, 'line_id', 'def_id', 'qty', 'section'),
    tag: '',
    name: textOf(item.name),
    fn: textOf(item.function_name),
    a: currentOf(item.dcurrent),
    poles: int(item.dpoles),
    btype: textOf(item.btype).trim(),
    dtype: '',
    ...dimensionsOf(used),
    base: dimensionsOf(isObj(item.base) ? item.base : used),
    src: textOf(item.source) || 'base',
    counted: item.counted !== false,
    enclosure: yes(item.enclosure),
    is_auto: yes(item.is_auto),
    role: '',
  };
}

/**
 * Filters the list but hands out the view model's own items, so `markBreakers` can write its marks
 * straight onto them.
 */
const usersItems = ({ items }: SizingView) => items.filter(({ is_auto }) => !is_auto);

/**
 * Entries without a positive width are skipped, so the first real box wins. The kind is read from
 * the name, in any letter case, and a quantity of 0 becomes 1.
 */
function firstChosen(boxes: Fields[]): ChosenBox | null {
  const box = boxes.find(({ w }) => num(w) > 0);
  if (!box) return null;
  return chosenBox(boxOf(box), /free/i.test(textOf(box.name)) ? 'fs' : 'wall', int(box.qty) || 1);
}

/**
 * `ok` is Orvel's own verdict, while `why` is worked out here from the required W and H, so the
 * two can disagree. With no chosen box no row is marked; otherwise each row with its definition
 * is.
 */
function orvelCands(list: Fields[], W: number, H: number, chosen: ChosenBox | null): BoxRow[] {
  return list.map((entry) => {
    const box = boxOf(entry);
    return {
      ...box,
      area: num(entry.area) || box.w * box.h,
      ok: yes(entry.ok),
      why: sizeShortfalls(box, { W, H }),
      chosen: box.def_id === chosen?.def_id,
    };
  });
}

/** Orvel names its breakers by definition, not by line. */
function markBreakers(vm: SizingView, terms: Fields) {
  // A breaker that is not an object matches nothing, so a missing incomer or feeder leaves the
  // items unmarked.
  const itemsOf = (breaker: unknown) =>
    isObj(breaker) ? usersItems(vm).filter(({ def_id }) => def_id === int(breaker.def_id)) : [];
  // Each line with the incomer's definition gets the role, but of the feeder's lines only the last
  // is marked.
  for (const item of itemsOf(terms.incomer)) item.role = 'incomer';
  const feeder = itemsOf(terms.feeder_used).at(-1);
  if (feeder) feeder.used_as_feeder = true;
}

/**
 * The incomer's current may be null, which keeps an unknown current apart from 0 A.
 */
function formulaInputs(terms: Fields): FormulaInputs {
  const incomer = recordOf(terms.incomer);
  return {
    incomer: { ...wholeNumbers(incomer, 'w', 'h'), a: currentOf(incomer.dcurrent) },
    feeder_used: wholeNumbers(recordOf(terms.feeder_used), 'w', 'h'),
    ...wholeNumbers(terms, 'FeedersHeight', 'min_height'),
  };
}

/**
 * Needs `vm.chosen` to be set already, because the candidate rows are marked against it.
 */
const readSmdb: BranchReader = (vm, terms, tried) => {
  markBreakers(vm, terms);
  const inputs = {
    ...formulaInputs(terms),
    ...wholeNumbers(terms, 'AdditionalPanelHeight', 'AdditionalFeedersCount', 'AdditionalPanelWidth'),
    ...wholeNumbers(terms, 'feederscount', 'min_width', 'min_ct_add'),
    between: int(terms.min_add_in_between_feeders),
  };
  // The empty tag is added after the formula has run. `breakerTerms` gives a term a `line` as soon
  // as a tag is defined, so these terms carry none.
  const named = (key: 'incomer' | 'feeder_used') => ({
    ...inputs[key],
    def_id: int(recordOf(terms[key]).def_id),
    tag: '',
  });
  // The order of the spreads matters: `smdbFormula` brings its own W and H, which Orvel's stated
  // width and height then replace. The segments stay as explanation, and their sum may differ from
  // W, for example 655 against 660.
  vm.smdb = {
    ...inputs,
    ...smdbFormula(inputs),
    incomer: named('incomer'),
    feeder_used: named('feeder_used'),
    W: int(terms.SMDB_Width),
    H: int(terms.SMDB_Height),
    fits_compact: terms.fits_compact !== false,
    formula_width: textOf(terms.formula_width),
    formula_height: textOf(terms.formula_height),
  };
  vm.candidates = orvelCands(tried, vm.smdb.W, vm.smdb.H, vm.chosen);
  // Only an explicit false counts as not fitting, so an answer that lacks the field adds no note.
  if (!vm.smdb.fits_compact) {
    vm.upgraded = true;
    vm.notes.push({ code: 'upgraded' });
  }
  // Entries that are not records drop out before the pair is taken apart. With just one box left
  // it lands in `before`, `after` is undefined and no raise is reported.
  const [before, after] = recordsOf([terms.box_before_varo3d, terms.box_after_varo3d]).map(boxOf);
  if (after && before.def_id !== after.def_id)
    vm.notes.push({ code: 'raised', a: sizeText(before), b: sizeText(after) });
};

const readCompactMdb: BranchReader = (vm, terms, tried) => {
  markBreakers(vm, terms);
  const inputs = { ...formulaInputs(terms), ct_add: int(terms.ct_add) };
  // As for the SMDB, Orvel's W and H come last and replace the formula's sums.
  vm.compact = { ...inputs, ...compactFormula(inputs), ...wholeNumbers(terms, 'W', 'H') };
  vm.candidates = orvelCands(tried, vm.compact.W, vm.compact.H, vm.chosen);
};

/**
 * An MCC may be split over several boxes, so its rows are marked against the whole `boxes` list
 * and not against `vm.chosen`.
 */
const readMcc: BranchReader = (vm, terms, tried) => {
  const boxes = recordsOf(terms.boxes).map((box) => ({
    ...boxOf(box),
    ...wholeNumbers(box, 'area', 'usable'),
  }));
  const needs = wholeNumbers(terms, 'total_area', 'max_depth');
  vm.mcc = { ...needs, boxes };
  // The cut keeps the order of the answer, so the rows shown are the first twelve tried.
  vm.candidates = tried.slice(0, MOST_MCC_ROWS).map((entry) => {
    // The usable area is the one Orvel states; it is not worked out from `USABLE_PERCENT`.
    const box = { ...boxOf(entry), usable: int(entry.usable) };
    const chosen = boxes.some(({ def_id }) => def_id === box.def_id);
    return { ...box, area: box.w * box.h, ok: yes(entry.ok), why: mccShortfalls(box, needs), chosen };
  });
  if (boxes.length > 1) vm.notes.push({ code: 'mcc_split', a: boxes.length });
};

/**
 * Takes no tried boxes, so the candidates stay empty. The width of the small feeders stands in
 * when the width for sections is 0.
 */
const readLineUp: BranchReader = (vm, terms) => {
  vm.full = {
    total_width: int(terms.width_for_sections) || int(terms.small_feeders_width),
    ...wholeNumbers(terms, 'small_feeders_width', 'vertical_groups'),
    panel_width: int(terms.PanelWidth),
    acb: recordOf(terms.acb),
    sections: wholeNumbers(terms, 'P60', 'P80', 'P100', 'P120'),
  };
};

/**
 * Keyed by the branch name in the answer. A branch without an entry still gets its outline and
 * notes.
 */
const BRANCH_READERS: Record<string, BranchReader> = {
  SMDB: readSmdb,
  MDB_COMPACT: readCompactMdb,
  MCC: readMcc,
  MDB_FULL: readLineUp,
};

/** Of the branches that have no terms. */
function branchNotes({ branch, panel }: SizingView): SizingNote[] {
  // The order decides between the notes: a DB also has the branch NONE, so it must be picked out
  // before the general case.
  if (NOT_ITEMISED.includes(branch)) return [{ code: 'orvel_not_itemised' }];
  if (branch === 'NONE' && up(panel.type) === 'DB') return [{ code: 'db_ways' }];
  return ['APFC', 'ATS', 'NONE'].includes(branch) ? [{ code: 'not_sized' }] : [];
}

/**
 * Empty texts are dropped. The status is compared as text because `outlineOf` has already turned
 * it into a string, so a numeric 0 matches too. The error needs both that status and some wording.
 */
function orvelsNotes(explain: Fields, { status, error }: SizingView): SizingNote[] {
  const texts = listOf(explain.notes).map(textOf).filter(Boolean);
  const notes = texts.map((text): SizingNote => ({ code: 'orvel', text }));
  return status === '0' && error ? [...notes, { code: 'orvel_error', text: error }] : notes;
}

/**
 * `depth_ok` is true unless Orvel says false, whereas `checked` and `fits` need a positive yes.
 * The box's definition stands beside the result in the answer, hence the second parameter.
 */
function verdictOf(result: Fields, boxDefinition: unknown): OrvelVerdict {
  const { Part: part } = result;
  return {
    checked: yes(result.Checked),
    fits: yes(result.Fits),
    reason: textOf(result.Reason),
    need_w: num(result.NeedFaceW),
    need_h: num(result.NeedFaceH),
    need_depth: int(result.NeedDepth),
    box_depth: int(result.BoxDepth),
    depth_ok: result.DepthOk !== false,
    amps: int(result.IncomerAmps),
    part: isObj(part) ? { number: textOf(part.Number), w: num(part.FaceW), h: num(part.FaceH) } : null,
    box_def_id: int(boxDefinition),
  };
}

/** What every branch has. */
function outlineOf(explain: Fields): SizingView {
  const panel = recordOf(explain.panel);
  const terms = recordOf(explain.terms);
  // The state that the branch readers start from: they read `chosen` and `items`, fill
  // `candidates` and append to `notes`. The note on choosing by hand goes in here, so it comes
  // first.
  return {
    source: 'orvel',
    branch: textOf(explain.branch) || 'NONE',
    branch_path: listOf(explain.branch_path).map(textOf),
    panel: {
      name: textOf(panel.name),
      type: textOf(panel.type),
      form: textOf(panel.form),
      manual_mode: yes(panel.manual_mode),
      material_type: int(panel.material_type),
      transformation: textOf(panel.transformation),
    },
    items: recordsOf(explain.items).map(itemOf),
    candidates: [],
    chosen: firstChosen(recordsOf(explain.chosen)),
    chosen_all: listOf(explain.chosen),
    actual: null,
    notes: yes(explain.hand_added) ? [{ code: 'hand' }] : [],
    terms,
    hand_added: yes(explain.hand_added),
    brand_step: yes(explain.brand_step),
    sizes_from: yes(explain.brand_step) ? 'brand' : 'base',
    status: textOf(explain.status),
    error: textOf(explain.error),
    mccRule: mccRuleOf(terms.MCC),
  };
}

/**
 * The outline comes first, then the branch's reader, then the remaining notes, so notes from the
 * reader precede Orvel's own words. An empty or malformed explanation still gives a view, with the
 * branch NONE.
 */
export function fromOrvel(explanation: unknown, opts?: SizingOptions | null): SizingView {
  const explain = recordOf(explanation);
  const vm = outlineOf(explain);
  // The branch name comes from the answer, so `own` keeps a name such as `constructor` from
  // reaching an inherited property.
  const terms = own(vm.terms, vm.branch);
  const tried = recordsOf(own(recordOf(explain.candidates), vm.branch));
  if (isObj(terms)) own(BRANCH_READERS, vm.branch)?.(vm, terms, tried);
  vm.notes.push(...branchNotes(vm), ...orvelsNotes(explain, vm));

  const { result, box_def_id } = recordOf(explain.varo3d);
  if (isObj(result)) vm.varo3d_orvel = verdictOf(result, box_def_id);
  // Must follow the reader, which sets `vm.smdb` and with it `min_ct_add`. A free-standing box
  // gets no plate check, and lines that Orvel added itself are left out of the stack.
  if (vm.branch === 'SMDB' && vm.chosen?.kind === 'wall')
    vm.stack = v3dCheck(vm.chosen, usersItems(vm), Boolean(vm.smdb?.min_ct_add), opts?.rules);
  return vm;
}

/** Null for a missing or failed answer. */
export function view(answer: unknown, opts?: SizingOptions | null): SizingView | null {
  if (!isObj(answer) || answer.ok === false) return null;
  const { source, explain, inputs } = answer;
  // Orvel's explanation is used only when both the source and the object are there; otherwise the
  // view is recomputed from `inputs`.
  return source === 'orvel' && isObj(explain) ? fromOrvel(explain, opts) : compute(inputs, opts);
}
