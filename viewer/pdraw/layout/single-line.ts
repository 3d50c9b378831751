// The single line diagram: supply, incomer and metering in one column, and the outgoing circuits hanging from rows of
// busbar. It is drawn in paper millimetres.
import type { LayoutNote, LayoutView, Placement } from '../base/layout.ts';
import type { Metering, PanelModel, PanelPart } from '../base/model.ts';
import type { LinePrimitive, Point, Primitive, Size, TextPrimitive } from '../base/primitive.ts';
import type { Rules, SheetRules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { clamp, head, num, own, r2 } from '../base/values.ts';
import { deviceLabel } from '../model/sizes.ts';
import { symbolFor } from '../rules/library.ts';
import { penOf } from './pen.ts';
import { mkPl, note, sortFeeders } from './placement.ts';

/**
 * Stands in when the caller gives no width or 0. Less LEFT on both sides, it leaves 368 for
 * circuits.
 */
const WIDTH = 396;
/** The x of the incomer's column. */
const COLUMN = 60;
/** Where busbars begin; as much stays free on the right. */
const LEFT = 14;
/**
 * Rows are set at this fixed step without measuring what hangs in them, so symbols and labels have
 * to fit inside it.
 */
const ROW_PITCH = 104;
/**
 * The full size of a breaker symbol. The incomer is drawn at this size; circuits shrink from it
 * once their pitch falls below 18.125.
 */
const SYMBOL = { w: 14.5, h: 22 };
const DASHED = { lw: 'thin', dash: 1 } as const;

export interface SingleLineView extends LayoutView {
  paper: true;
  notes: LayoutNote[];
}

/** The diagram while it is drawn. Each step takes the y at which it begins and answers the y at which it ends. */
interface Diagram {
  /**
   * Placed symbols, pushed by `place` alone.
   */
  items: Placement[];
  /**
   * Loose lines, arrow heads and texts, with coordinates rounded by the helpers that push them.
   */
  extra: Primitive[];
  symbolOf(part: PanelPart): string;
}

/**
 * Works downwards, handing each step the y that the step before returned, so the order of calls is
 * the order on paper. With an incomer, metering and one row, the supply ends at 18, the incomer at
 * 40, metering at 50 and the drop at 56. The row then ends at 160, and the margin of 4 makes the
 * height 164.
 */
export function sld(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  options?: { width?: number } | null,
): SingleLineView {
  const { incomer, metering } = model;
  const w = num(options?.width) || WIDTH;
  const diagram: Diagram = {
    items: [],
    extra: [],
    symbolOf: (part) => symbolFor(part, 'sld', rules, lib, model),
  };
  // Leaves out the chosen incomer by identity, not by role, so a second incomer still hangs from
  // the busbar as a circuit.
  const circuits = sortFeeders(model.parts.filter((part) => part !== incomer && part.role !== 'space'));

  let y = drawSupply(diagram, incomer, 6);
  y = drawIncomer(diagram, incomer, y);
  if (metering.any) y = drawMetering(diagram, metering, y);
  y = drawDrop(diagram, COLUMN, y, 6);
  // Without an incomer the title is the bare word BUSBAR.
  const title = ['BUSBAR', ...(incomer ? busbarRatings(incomer) : [])].join('  ');
  const h = drawRows(diagram, circuits, planRows(circuits.length, w, rules.sheet), title, y) + 4;

  const { items, extra } = diagram;
  const notes = incomer
    ? []
    : [note('no_incomer', 'The panel has no incomer line.', 'لا يوجد بند قاطع رئيسي في اللوحة.')];
  return { name: 'sld', w, h, bounds: { x0: 0, y0: 0, x1: w, y1: h }, items, extra, paper: true, notes };
}

/** What the incomer tells of the busbar: "630 A", "3P+N", "50 kA". */
export function busbarRatings({ current, poles, ka }: PanelPart): string[] {
  // Four poles or more read as 3P+N. A breaking capacity of 0 is left out instead of being printed
  // as "0 kA".
  return [`${Math.round(current)} A`, poles >= 4 ? '3P+N' : `${poles}P`, ...(ka ? [`${r2(ka)} kA`] : [])];
}

function drawSupply(diagram: Diagram, incomer: PanelPart | null, y: number): number {
  write(diagram, [COLUMN + 10, y + 3], 3.2, 'INCOMING SUPPLY', { b: 1 });
  // Without an incomer, or with neither load nor cable, this joins to an empty text, which `write`
  // drops.
  write(diagram, [COLUMN + 10, y + 7.5], 2.6, [incomer?.load, incomer?.cable].filter(Boolean).join(' — '));
  place(diagram, 'supply', 'SLD_SUPPLY', 'supply', [COLUMN - 6, y], { w: 12, h: 12 });
  return y + 12;
}

/**
 * A missing incomer becomes a plain conductor as long as the symbol, so everything below keeps its
 * y.
 */
function drawIncomer(diagram: Diagram, incomer: PanelPart | null, y: number): number {
  if (!incomer) return drawDrop(diagram, COLUMN, y, SYMBOL.h);
  place(diagram, incomer.key, diagram.symbolOf(incomer), 'incomer', [COLUMN - SYMBOL.w / 2, y], SYMBOL);
  write(diagram, [COLUMN + 9, y + 7], 3.2, `${incomer.tag}  ${deviceLabel(incomer.device)}`, { b: 1 });
  write(diagram, [COLUMN + 9, y + 11.5], 2.8, incomer.rating);
  write(diagram, [COLUMN + 9, y + 15.5], 2.4, shortened(incomer.text, 70));
  return y + SYMBOL.h;
}

/**
 * A digital set wins over analog meters and needs one symbol. With neither, the list is empty and
 * lamps move up beside the CT.
 */
function meterKinds({ digital, analog, single }: Metering): string[] {
  if (digital) return ['MFM'];
  if (!analog) return [];
  return single ? ['A'] : ['A', 'V'];
}

/**
 * Lays out everything to the right of the column from the number of meters. For two meters `first`
 * is 74 and `after` is 98: the dashed lead ends at 100, lamps start at 102, 111 and 120, and the
 * CT text stands at 132 even if there are no lamps.
 */
function drawMetering(diagram: Diagram, metering: Metering, y: number): number {
  const kinds = meterKinds(metering);
  const first = COLUMN + 14;
  const after = first + 12 * kinds.length;
  place(diagram, 'ct', 'SLD_CT', 'ct', [COLUMN - 6, y], { w: 12, h: 10 });
  line(diagram, [COLUMN + 2.4, y + 5], [after + 2, y + 5], DASHED);
  // The capitals matter: the shorthand `{ TYPE }` makes the variable's name the attribute's name.
  for (const [i, TYPE] of kinds.entries())
    place(diagram, `meter${i}`, 'SLD_METER', 'meter', [first + 12 * i, y + 1], { w: 9, h: 9 }, { TYPE });
  for (const i of metering.lamps ? [0, 1, 2] : [])
    place(diagram, `lamp${i}`, 'SLD_LAMP', 'lamp', [after + 4 + 9 * i, y + 2], { w: 7, h: 7 });
  write(diagram, [after + 34, y + 6], 2.4, metering.ct_text || 'CTs');
  return y + 10;
}

interface RowPlan {
  /** Between two circuits. */
  pitch: number;
  perRow: number;
  rows: number;
}

/**
 * Spreads the circuits over the usable width, then lets the sheet's limits decide how many fit a
 * row. At width 396 and a minimum pitch of 16, for example, 30 circuits would get 12.3 each, so
 * the pitch becomes 16, with 23 to a row and 2 rows.
 */
function planRows(circuits: number, width: number, sheet: SheetRules): RowPlan {
  // Counting an empty panel as one way avoids a division by zero and still gives it a row of
  // busbar.
  const ways = Math.max(1, circuits);
  const usable = width - 2 * LEFT;
  // The floor of 0.1 keeps the pitch positive, since `perRow` divides by it.
  const pitch = Math.max(0.1, clamp(usable / ways, sheet.sld_min_pitch, sheet.sld_max_pitch));
  // 368 / (368 / 15) comes out a hair under 15.
  const perRow = Math.max(1, Math.floor(usable / pitch + 1e-6));
  return { pitch, perRow, rows: Math.ceil(ways / perRow) };
}

function drawRows(
  diagram: Diagram,
  circuits: PanelPart[],
  plan: RowPlan,
  title: string,
  top: number,
): number {
  const { pitch, perRow, rows } = plan;
  for (let row = 0; row < rows; row++) {
    const y = top + ROW_PITCH * row;
    const hanging = circuits.slice(row * perRow, (row + 1) * perRow);
    // Only the last row can be partly filled, and its busbar ends after its own circuits.
    const right = LEFT + Math.max(1, hanging.length) * pitch;
    // The first busbar has to reach past the incomer's column at 60, or the drop from above would
    // miss it. One circuit at a pitch of 24 would end at 38, so the bar is drawn to 64.
    line(diagram, [LEFT, y], [row ? right : Math.max(right, COLUMN + 4), y], { lw: 'heavy' });
    write(diagram, [LEFT, y - 1.6], 2.8, row ? `${title}  (continued)` : title, { b: 1 });
    if (row) drawLink(diagram, LEFT + perRow * pitch, y);
    for (const [i, part] of hanging.entries()) drawCircuit(diagram, part, LEFT + (i + 0.5) * pitch, y, pitch);
  }
  return top + ROW_PITCH * rows;
}

/** The dashed route from the right end of the row above to the left end of the busbar at `y`. */
function drawLink(diagram: Diagram, right: number, y: number): void {
  const above = y - ROW_PITCH;
  const route: Point[] = [
    [right, above],
    [right + 4, above],
    [right + 4, y - 6],
    [LEFT - 4, y - 6],
    [LEFT - 4, y],
    [LEFT, y],
  ];
  for (let i = 1; i < route.length; i++) line(diagram, route[i - 1], route[i], DASHED);
}

/**
 * Hangs the symbols from the busbar down, with `y` as the running lower end that `hang` moves on.
 * At a pitch of 10 the symbol is 8 wide and about 12.1 high, which keeps the proportions of
 * SYMBOL.
 */
function drawCircuit(diagram: Diagram, part: PanelPart, x: number, busbar: number, pitch: number): void {
  const w = Math.min(SYMBOL.w, 0.8 * pitch);
  const h = (SYMBOL.h * w) / SYMBOL.w;
  let y = drawDrop(diagram, x, busbar, 4);
  const hang = (id: string, sym: string, role: string, height: number) => {
    place(diagram, id, sym, role, [x - w / 2, y], { w, h: height });
    y += height;
  };
  hang(part.key, diagram.symbolOf(part), part.role, h);
  if (part.role === 'starter') {
    // The suffixes keep these ids apart from the breaker's, which uses the bare key.
    hang(`${part.key}:k`, 'SLD_CONTACTOR', 'contactor', h);
    hang(`${part.key}:ol`, 'SLD_OVERLOAD', 'overload', (h * 14) / 18);
  }
  y = drawDrop(diagram, x, y, 3);
  // The arrow points at a load, so parts that may feed the busbar get none.
  if (!own(SUPPLIES, part.role)) drawArrowHead(diagram, x, y);

  const size = Math.min(2.6, 0.2 * pitch);
  for (const [i, label] of labelsOf(part).entries()) {
    // Labels are turned upright and stand side by side. At size 2.6 they lie at -4.16, -1.17, 1.82
    // and 4.81 from the circuit's line.
    const at: Point = [x - 1.6 * size + 1.15 * size * i, y + 2];
    write(diagram, at, size, shortened(label, 46), { anchor: 'end', rot: -90, b: i ? 0 : 1 });
  }
}

/** Roles of parts on the busbar that may feed it, as their labels name them. */
const SUPPLIES = { incomer: 'INCOMER', buscoupler: 'BUS COUPLER' };

/**
 * Empty entries are filtered out, so later labels move up and leave no gap.
 */
function labelsOf({ tag, device, rating, load, role, cable }: PanelPart): string[] {
  const loadName = load || (role === 'apfc' ? 'APFC' : '');
  const name = [own(SUPPLIES, role), tag, deviceLabel(device)].filter(Boolean).join(' ');
  return [name, rating, loadName, cable].filter(Boolean);
}

/**
 * A text of exactly `most` characters stays whole. The cut is at `most - 2`, before the ellipsis
 * is added.
 */
const shortened = (text: string, most: number) => (text.length > most ? `${head(text, most - 2)}…` : text);

const pen = penOf('sld');

function drawDrop(diagram: Diagram, x: number, y: number, length: number): number {
  line(diagram, [x, y], [x, y + length]);
  return y + length;
}

function drawArrowHead({ extra }: Diagram, x: number, y: number): void {
  const pts: Point[] = [
    [r2(x - 1.6), r2(y - 1.6)],
    [r2(x), r2(y)],
    [r2(x + 1.6), r2(y - 1.6)],
  ];
  extra.push({ t: 'poly', pts, closed: false, ...pen.ink });
}

/**
 * `style` is spread last so that DASHED or a heavy width replaces the normal one.
 */
function line({ extra }: Diagram, [x1, y1]: Point, [x2, y2]: Point, style?: Partial<LinePrimitive>): void {
  extra.push(pen.line(r2(x1), r2(y1), r2(x2), r2(y2), { lw: 'normal', ...style }));
}

/**
 * Dropping empty text here lets callers pass optional fields unchecked.
 */
function write(
  { extra }: Diagram,
  [x, y]: Point,
  size: number,
  text: string,
  style?: Partial<TextPrimitive>,
) {
  if (text) extra.push(pen.text(r2(x), r2(y), size, text, style));
}

function place(
  diagram: Diagram,
  id: string,
  sym: string,
  role: string,
  [x, y]: Point,
  { w, h }: Size,
  attrs = {},
) {
  diagram.items.push(mkPl(`sld:${id}`, sym, x, y, w, h, { role, attrs, movable: false }));
}
