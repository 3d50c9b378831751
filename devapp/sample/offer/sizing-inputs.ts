// A panel as the pricing system's automatic sizing sees it: its lines under their kinds and with their sizes, and the
// enclosures in stock.
import type { ExplainedBox, SizingInputs, SizingLine } from '../../../viewer/pdraw/base/explanation.ts';
import type { LineRole, PanelPart } from '../../../viewer/pdraw/base/model.ts';
import type { PanelRecord, PricedLine } from '../../../viewer/pdraw/base/record.ts';
import { int, str, up } from '../../../viewer/pdraw/base/values.ts';
import { roleOf } from '../../../viewer/pdraw/model/classify.ts';
import { normalize } from '../../../viewer/pdraw/model/normalize.ts';
import { deviceBox } from '../../../viewer/pdraw/model/sizes.ts';
import { DEFAULT_RULES } from '../../../viewer/pdraw/rules/defaults.ts';
import { cubicle, wallBox } from './lines.ts';

const WALL = 'Wall Mounted Enclosure';
const FLOOR = 'Free Standing Enclosure';
/**
 * In mm, and inclusive: a box of exactly 1800 stands on the floor.
 */
const FLOOR_FROM_H = 1800;

/** The 800 × 1000 box is too shallow for any SMDB, so that Varo 3D has one to raise. */
const STOCK_SIZES = [
  [300, 400, 200],
  [400, 500, 200],
  [500, 600, 200],
  [500, 700, 250],
  [600, 800, 250],
  [600, 1000, 250],
  [600, 1200, 300],
  [800, 1000, 150],
  [800, 1200, 300],
  [1000, 1200, 300],
  [1000, 1400, 400],
  [1200, 1600, 500],
  [800, 2000, 600],
  [1000, 2000, 600],
  [1200, 2000, 600],
];

/**
 * Names both the stock and the priced enclosures, so that the two agree on which height counts as
 * free standing.
 */
export const enclosureName = (height: unknown) => (int(height) >= FLOOR_FROM_H ? FLOOR : WALL);

/**
 * Each size goes through the maker that priced lines use, which supplies its `def_id` and
 * description. The area is that of the front: 600 × 800 gives 480000.
 */
const STOCK: ExplainedBox[] = STOCK_SIZES.map(([w, h, d]) => {
  const { def_id, function: description } = (h >= FLOOR_FROM_H ? cubicle : wallBox)(w, h, d);
  return { def_id, name: enclosureName(h), description, w, h, d, area: w * h, cons_form: 'Form 2' };
});

/**
 * A role that is missing here is named "Miscellaneous". Enclosures do not reach this table, as
 * `sizingLine` names them by height first.
 */
const KINDS: Partial<Record<LineRole, string>> = {
  incomer: 'Incomer',
  feeder: 'Feeder',
  starter: 'Starter',
  buscoupler: 'Bus Coupler',
  metering: 'Metering',
  power_conn: 'Power Connections',
};

/**
 * By device. Any other device is 75 deep.
 */
const DEPTHS: Record<string, number> = { acb: 400, mccb: 90 };

/** An ACB is defined as wide as its section. */
const ACB_SECTION = { w: 800, h: 1600 };

/**
 * The part goes to `deviceBox` with its own size blanked, so the result is the size by definition
 * and not the one priced on the line.
 */
function definedSize(part: PanelPart) {
  const { w, h } =
    part.device === 'acb' ? ACB_SECTION : deviceBox({ ...part, size: undefined }, DEFAULT_RULES);
  return { width: w, height: h, depth: DEPTHS[part.device] ?? 75 };
}

/**
 * The first case that fits wins: an enclosure, then a line with a drawn part, then the rest. Only
 * the last looks for the kind of meter, so a metering line that has a part gets a size and no
 * `dtype`.
 */
function sizingLine(line: PricedLine, part: PanelPart | undefined): SizingLine {
  const role = roleOf(line);
  if (role === 'enclosure') return { ...line, name: enclosureName(line.height), auto: 1 };
  const named = { ...line, name: KINDS[role] ?? 'Miscellaneous' };
  if (part) return { ...named, ...definedSize(part), tag: part.tag, btype: up(part.device) };
  // The function text is searched for "DIGITAL" first, then "ANALOG". `dtype` is false for other
  // roles and undefined when neither word occurs, and both leave the key out.
  const dtype =
    role === 'metering' && ['Digital', 'Analog'].find((kind) => str(line.function).includes(up(kind)));
  return dtype ? { ...named, dtype } : named;
}

export function sizingInputsOf(record: PanelRecord): Required<SizingInputs> {
  // Normalized once for the whole record. The lines then find their parts by `line_id`, and a line
  // without a part is still passed on.
  const { parts } = normalize(record);
  const { name, type, form } = record.panel ?? {};
  const partOf = (line: PricedLine) => parts.find(({ line_id }) => line_id === int(line.line_id));
  // A record without a panel gives undefined names, one without lines an empty list. `candidates`
  // is the shared stock list, not a copy.
  return {
    panel: { name, type, form, manual_mode: false },
    lines: (record.lines ?? []).map((line) => sizingLine(line, partOf(line))),
    variant: record.variant ?? null,
    candidates: STOCK,
  };
}
