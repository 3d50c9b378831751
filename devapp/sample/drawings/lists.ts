/*
 * Turns a panel's description into tables of plain text, without drawing anything. Both functions
 * return columns together with rows whose cells follow the same order, ready to be cut into pages
 * by listPages in plan.ts. The number of rows depends on the panel alone, which lets the caller
 * count pages before any page labels exist.
 */
import type { Panel } from '../description.ts';
import type { Column } from './table.ts';

/** The lists of a drawing set, as rows of texts. */
export interface List {
  columns: Column[];
  rows: string[][];
}

export function partsList(panel: Panel): List {
  const rows = new Map<string, { count: number; desc: string; maker: string; tags: string[] }>();
  const add = (partNumber: string, desc: string, maker: string, tag: string, count = 1) => {
    // Parts are merged by part number. The first one seen fixes the description, the maker and the
    // place in the list; later ones add only to the count and the tags.
    const row = rows.get(partNumber) ?? { count: 0, desc, maker, tags: [] };
    row.count += count;
    if (tag) row.tags.push(tag);
    rows.set(partNumber, row);
  };
  // A terminal strip counts one piece for each pin but gives its tag once: a strip with 12 pins
  // adds 12.
  for (const d of panel.devices)
    add(d.partNumber, d.desc, d.maker, d.tag, d.look === 'terminals' ? d.pins.length : 1);
  for (const d of panel.ducts)
    add(d.partNumber, `Wire duct ${Math.min(d.w, d.h)} × ${d.d}`, 'Quillon Connect', '');
  for (const r of panel.rails) add(r.partNumber, 'DIN rail 35 × 7.5', 'Quillon Connect', '');
  for (const b of panel.bars) add(b.partNumber, `Copper bar ${b.width} × ${b.thick}`, '', '');
  return {
    columns: [
      { title: 'Pos.', w: 8, align: 'end' },
      { title: 'Qty', w: 8, align: 'end' },
      { title: 'Description', w: 72 },
      { title: 'Part number', w: 30, bold: true },
      { title: 'Maker', w: 30 },
      { title: 'Tags', w: 46 },
    ],
    rows: [...rows].map(([partNumber, { count, desc, maker, tags }], i) => [
      String(i + 1),
      String(count),
      desc,
      partNumber,
      maker,
      tags.length > 6 ? `${tags.slice(0, 5).join(' ')} … ${tags.at(-1)}` : tags.join(' '),
    ]),
  };
}

/** What is connected to each terminal. `sheetOf` names the page of a wire. */
export function terminalPlan(panel: Panel, sheetOf: (wire: string) => string): List {
  const wires = panel.sheets.flatMap((sheet) => sheet.wires);
  const rows = panel.devices
    .filter((d) => d.look === 'terminals')
    .flatMap(({ tag, pins }) =>
      pins.map(({ name }) => {
        // Wires name their ends in this form, so the comparison below depends on it.
        const end = `${tag}:${name}`;
        const here = wires.filter((w) => w.from === end || w.to === end);
        // Room for two wires; the far end is whichever of from and to is not this terminal.
        const cells = here
          .slice(0, 2)
          .map((w) => [w.n, `${w.colour} ${w.size}`, w.from === end ? w.to : w.from]);
        // Blank cells stand in for absent wires, so a row keeps its nine cells even for an unused
        // terminal. The page is that of the first wire.
        const [a = ['', '', ''], b = ['', '', '']] = cells;
        return [tag, name, ...a, ...b, here[0] ? sheetOf(here[0].k) : ''];
      }),
    );
  return {
    columns: [
      { title: 'Strip', w: 14, bold: true },
      { title: 'No.', w: 12, bold: true },
      { title: 'Wire', w: 16 },
      { title: 'Kind', w: 22 },
      { title: 'Goes to', w: 32 },
      { title: 'Wire', w: 16 },
      { title: 'Kind', w: 22 },
      { title: 'Goes to', w: 32 },
      { title: 'Page', w: 20 },
    ],
    rows,
  };
}
