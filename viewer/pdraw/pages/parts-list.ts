// The sheets that list a panel: one table of its enclosure, and one of its parts that runs on over further sheets.
import type { LayoutResult } from '../base/layout.ts';
import type { PanelModel, PanelPart } from '../base/model.ts';
import type { Primitive, Rect } from '../base/primitive.ts';
import { int, own } from '../base/values.ts';
import { penOf } from '../layout/pen.ts';
import { busbarRatings } from '../layout/single-line.ts';
import { drawTable, fitRows, type TableStyle } from './table.ts';

const ENCLOSURE_TABLE: TableStyle = { widths: [70, 230], header: ['Item', 'Value'], rowH: 7, textSize: 2.6 };

/**
 * The widths add up to 392, the width of the drawing area under the standard rules.
 */
const PARTS_TABLE: TableStyle = {
  widths: [34, 34, 14, 292, 18],
  header: ['Function', 'Designation', 'Qty', 'Description', 'Section'],
  rowH: 6.5,
  textSize: 2.4,
};

const FUNCTIONS: Record<string, string> = {
  incomer: 'Incomer',
  feeder: 'Feeder',
  starter: 'Starter',
  buscoupler: 'Bus coupler',
  apfc: 'APFC',
};

const NONE = '—';

const heading = (x: number, y: number, text: string) => penOf('title').text(x, y, 4, text, { b: 1 });

/** The primitives of each sheet; there is at least one. No row ends below the area. */
export function partsList(
  model: PanelModel,
  layout: LayoutResult,
  area: Rect,
  rowsPerSheet: number,
): Primitive[][] {
  // Works as a queue: rows leave it as they are drawn, and the loop ends when it is empty.
  const waiting = tableRows(model);
  // At least 1, or a setting of 0 would keep the queue from ever getting shorter.
  const most = Math.max(1, int(rowsPerSheet));
  const sheets: Primitive[][] = [];
  // The body runs before the test, so a panel without parts still gets its enclosure table and an
  // empty parts table.
  do {
    const isFirst = !sheets.length;
    const prims: Primitive[] = [];
    let y = area.y + 6;
    if (isFirst) {
      prims.push(heading(area.x, y, 'ENCLOSURE'));
      y = drawTable(prims, area.x, y + 3, ENCLOSURE_TABLE, enclosureRows(model, layout)) + 8;
    }
    prims.push(heading(area.x, y, isFirst ? 'PARTS' : 'PARTS (continued)'));
    // A further sheet takes one row even where the rules leave no room, or the list would never end.
    const room = area.y + area.h - (y + 3);
    // The first sheet may take no row, as a further one follows. Rows can also come back lower: 22
    // rows and the header need 149.5 at 6.5 each, and with 149 of room they shrink to about 6.48.
    const { count, rowH } = fitRows(PARTS_TABLE, waiting.slice(0, most), room, isFirst ? 0 : 1);
    // `splice` hands over the rows to draw and removes them from the queue in one step.
    drawTable(prims, area.x, y + 3, { ...PARTS_TABLE, rowH }, waiting.splice(0, count));
    sheets.push(prims);
  } while (waiting.length);
  return sheets;
}

function enclosureRows(model: PanelModel, { size }: LayoutResult): string[][] {
  const { enclosure, incomer, metering } = model;
  const estimated = model.profile === 'DB' ? 'Distribution board' : 'Wall-mounted enclosure (estimated)';
  // A side that is missing or 0 in the layout falls back to the enclosure, then to 0.
  const lengths = (['w', 'h', 'd'] as const).map((side) =>
    Math.round(size?.[side] || enclosure?.[side] || 0),
  );
  // Only the first letter keeps its case, so "FORM 4B" becomes "Form 4b"; an empty form becomes
  // the dash.
  const [initial = NONE, ...rest] = model.form;
  return [
    ['Enclosure', enclosure?.text || estimated],
    ['Dimensions (W × H × D)', `${lengths.join(' × ')} mm`],
    ['Protection', enclosure?.ip || NONE],
    ['Form of separation', initial + rest.join('').toLowerCase()],
    ['Cable entry', model.entry === 'top' ? 'Top' : 'Bottom'],
    ['Main incomer', incomer ? `${incomer.tag} — ${incomer.text}` : NONE],
    ['Main busbar', incomer ? busbarRatings(incomer).join(', ') : NONE],
    ...(metering.any ? [['Metering', metering.texts.join('; ')]] : []),
  ];
}

/** One row for each priced line. */
function tableRows({ parts }: PanelModel): string[][] {
  // Units of one priced line share a row. A `Map` keeps insertion order, so rows follow the first
  // unit of each line.
  const lines = new Map<number | string, PanelPart[]>();
  for (const part of parts) {
    const line = part.line_id || part.key;
    // `push` returns the new length, which is never 0, so the list is created only for a line not
    // seen before.
    if (!lines.get(line)?.push(part)) lines.set(line, [part]);
  }
  return [...lines.values()].map(rowOf);
}

function rowOf(units: PanelPart[]): string[] {
  // The first unit speaks for the whole line; only the tags and the quantity come from all units.
  const [{ role, text, acc, section }] = units;
  const tags = units.map((unit) => unit.tag);
  const options = acc.map((accessory) => accessory.text).join('; ');
  // A role without an entry in `FUNCTIONS` is shown as it is.
  return [
    own(FUNCTIONS, role) ?? role,
    tags.length > 2 ? `${tags[0]}..${tags.at(-1)}` : tags.join(', '),
    String(units.length),
    acc.length ? `${text} — Included options: ${options}` : text,
    String(section || 1),
  ];
}
