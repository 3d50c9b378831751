/*
 * Puts the same surround on every page it is given, whatever is drawn inside it. Lines, texts and
 * one link go to the pen in millimetres from the top left corner. drawFrame works out where the
 * title block begins, passes that height to drawBlock and returns the rectangle left over. The
 * printed column numbers and columnOf share their constants, so a reference names the place a
 * reader sees.
 */
import type { Panel, Project } from '../description.ts';
import { LINE, type Pen, type Rect } from './pen.ts';

export interface TitleBlock {
  project: Project;
  panel?: Panel;
  title: string;
  titleAr: string;
  /** The drawing's number, printed and used as the page's label. */
  number: string;
  sheet: number;
  sheets: number;
  /** Where the contents page is. */
  contents: number;
}

/**
 * Changing MARGIN or COLUMNS moves the printed strip and the references together.
 */
const MARGIN = 5;
const STRIP = 5.6;
const BLOCK = 21;
const COLUMNS = 10;

/** The column of a place across the page, as references count them. */
export const columnOf = (x: number, w: number) => Math.floor(((x - MARGIN) / (w - 2 * MARGIN)) * COLUMNS);

/** Draws the border, on wide pages the numbered columns, and the title block. Gives the area left for the drawing. */
export function drawFrame(pen: Pen, block: TitleBlock): Rect {
  const { w, h } = pen.page;
  const wide = w - 2 * MARGIN;
  pen.rect(MARGIN, MARGIN, wide, h - 2 * MARGIN, { width: LINE.frame });
  // On upright pages a strip of 0 also ends the loop below at once, and the upper rule then falls
  // on the border.
  const strip = w > h ? STRIP : 0;
  for (let i = 0; strip && i < COLUMNS; i++) {
    const x = MARGIN + (wide * i) / COLUMNS;
    if (i) {
      pen.line(
        [
          [x, MARGIN],
          [x, MARGIN + STRIP],
        ],
        { width: LINE.normal },
      );
    }
    pen.text(x + wide / COLUMNS / 2, MARGIN + STRIP - 1.6, String(i), { size: 3.2, align: 'middle' });
  }
  const top = h - MARGIN - BLOCK;
  for (const y of [MARGIN + strip, top]) {
    pen.line(
      [
        [MARGIN, y],
        [w - MARGIN, y],
      ],
      { width: LINE.normal },
    );
  }
  drawBlock(pen, block, top);
  // Keeps 4 mm clear on all sides. On a page of 420 × 297, top is 271 and the area is 9, 14.6, 402
  // × 252.4.
  return [MARGIN + 4, MARGIN + strip + 4, wide - 8, top - MARGIN - strip - 8];
}

/** Cells of the title block from the left: their share of the width, and an upper and a lower entry. */
function drawBlock(pen: Pen, block: TitleBlock, top: number): void {
  const { project, panel, title, titleAr, number, sheet, sheets, contents } = block;
  const { w } = pen.page;
  const wide = w - 2 * MARGIN;
  const small = w < 250;
  const size = small ? 2.6 : 3.2;
  // Each set adds up to 1, so the last edge meets the right border. The 0 keeps column numbers the
  // same on small pages, where the second column is left out.
  const shares = small ? [0.27, 0, 0.37, 0.16, 0.2] : [0.2, 0.15, 0.34, 0.14, 0.17];
  const edges = [MARGIN];
  for (const share of shares) edges.push(edges.at(-1)! + share * wide);
  const middle = top + BLOCK / 2;
  // Skips the left edge of a column without width, which would fall on the next one and be drawn
  // twice.
  edges.slice(1, -1).forEach((x, i) => {
    if (shares[i + 1] === 0) return;
    pen.line(
      [
        [x, top],
        [x, top + BLOCK],
      ],
      { width: LINE.thin },
    );
  });
  pen.line(
    [
      [MARGIN, middle],
      [w - MARGIN, middle],
    ],
    { width: LINE.hair },
  );
  const cell = (column: number, row: 0 | 1, caption: string, text: string, bold = false) => {
    const x = edges[column]! + 2;
    const y = (row ? middle : top) + 3.4;
    pen.text(x, y, caption, { size: 2, colour: '#555' });
    return pen.text(x, y + 5, text, { size: bold ? size * 1.15 : size, bold });
  };
  cell(0, 0, 'Project', project.title, true);
  cell(0, 1, 'Customer', project.customer);
  if (!small) {
    cell(1, 0, 'Drawn', `${project.drawn}  ${project.date}`);
    cell(1, 1, 'Checked', `${project.checked}  ${project.date}`);
  }
  cell(2, 0, 'Title', title, true);
  pen.text(edges[3]! - 2, middle + 7.6, titleAr, { size: size * 1.15, align: 'end' });
  // Written without cell, at the same heights, because cell would enlarge the bold text by 1.15
  // and the Arabic title shares this row.
  pen.text(edges[2]! + 2, middle + 3.4, panel ? 'Panel' : 'Project number', { size: 2, colour: '#555' });
  pen.text(edges[2]! + 2, middle + 8.4, panel ? `+${panel.loc}` : project.number, { size, bold: true });
  cell(3, 0, 'Revision', project.revision, true);
  cell(3, 1, 'Issued for', 'Approval');
  cell(4, 0, 'Drawing', `${project.number}-${number}`);
  const page = cell(4, 1, 'Sheet', `${sheet} of ${sheets}`, true);
  pen.link([page[0] - 1, page[1] - 1, page[2] + 2, page[3] + 2], { page: contents });
}
