// The cubicles of a main distribution board, formed from its enclosure lines.

import type { LayoutNote } from '../../base/layout.ts';
import type { EnclosureInfo, PanelModel, PanelPart } from '../../base/model.ts';
import { unitsTaken } from '../../model/normalize.ts';
import type { MdbConstants } from './defaults.ts';

export interface MdbSection {
  /** Its index from the left. */
  i: number;
  x: number;
  w: number;
  h: number;
  d: number;
  def_id: number;
  kind: EnclosureInfo['kind'];
  /** What the layout put in it. */
  parts: PanelPart[];
  /** The width that the Drovik line-up has used. */
  pw: number;
  /** An ACB took it. */
  acb: boolean;
  /** The panel has no enclosure at all. */
  est?: boolean;
  /** The breakers that a line-up meant for it, in rows from the top. */
  rows?: PanelPart[][];
}

/** Left to right. `skipped` are the lines without a size beside lines with one: they are no cubicles of their own. */
export type MdbSections = MdbSection[] & { skipped: EnclosureInfo[]; notes: LayoutNote[] };

const isSized = ({ w, h }: EnclosureInfo) => w > 0 && h > 0;

export function mdbSections(model: PanelModel, P: MdbConstants): MdbSections {
  const entries = model.enclosures.length ? model.enclosures : model.enclosure ? [model.enclosure] : [];
  const someSized = entries.some(isSized);
  const sections: MdbSection[] = [];
  const add = (box: Pick<MdbSection, 'w' | 'h' | 'd' | 'def_id' | 'kind' | 'est'>) => {
    const last = sections.at(-1);
    sections.push({
      i: sections.length,
      x: last ? last.x + last.w : 0,
      ...box,
      parts: [],
      pw: 0,
      acb: false,
    });
  };
  const notes: LayoutNote[] = [];
  for (const { w, h, d, def_id, kind, line_id = 0, qty = 1 } of someSized
    ? entries.filter(isSized)
    : entries) {
    const count = unitsTaken({ line_id, qty }, sections.length, notes);
    for (let unit = 0; unit < count; unit++)
      add({ w: w > 0 ? w : P.est_w, h: h > 0 ? h : P.est_h, d, def_id, kind });
  }
  if (!sections.length) add({ w: P.est_w, h: P.est_h, d: 0, def_id: 0, kind: 'floor', est: true });
  const skipped = someSized ? entries.filter((entry) => !isSized(entry)) : [];
  return Object.assign(sections, { skipped, notes });
}

/** The first section that holds nothing yet and suits. */
export function firstEmpty(sections: MdbSection[], suits: (section: MdbSection) => boolean) {
  return sections.find((section) => !section.acb && !section.parts.length && suits(section));
}
