/*
 * Lays out the three pages that open a set, and the links that lead on from them. Each function
 * gets a pen and the area that the frame leaves, and places everything relative to that area.
 * Tables go through drawTable, while running text moves a base line down the page by hand. Links
 * only carry a page number, a name or an address; they are resolved when the PDF is written.
 */
import type { Project } from '../description.ts';
import { LINE, type Pen, type Rect, widthOf } from './pen.ts';
import { drawTable } from './table.ts';

/** The pages before the drawings: cover, contents and notes. */

const MAKER = 'Orvel Switchboards';

export function drawCover(pen: Pen, project: Project, [x, y, w]: Rect): void {
  // All centred lines hang on this axis, and the facts below it are split around it: names end 6
  // mm to its left, values start 2 mm to its right.
  const middle = x + w / 2;
  const line = (at: number, text: string, size: number, bold = false) =>
    pen.text(middle, at, text, { size, bold, align: 'middle' });
  line(y + 22, MAKER, 5, true);
  pen.line(
    [
      [middle - 22, y + 27],
      [middle + 22, y + 27],
    ],
    { width: LINE.heavy },
  );
  line(y + 62, project.title, 10, true);
  line(y + 76, project.titleAr, 9);
  line(y + 92, 'Switchboards: drawings for approval', 5);
  line(y + 102, 'مخططات اللوحات الكهربائية للاعتماد', 5);
  const facts = [
    ['Project', project.number],
    ['Customer', project.customer],
    ['Site', project.site],
    ['الموقع', project.siteAr],
    ['Revision', `${project.revision}, ${project.date}`],
  ];
  facts.forEach(([name, value], i) => {
    pen.text(middle - 6, y + 126 + i * 7, name!, { size: 3.4, align: 'end', colour: '#555' });
    pen.text(middle + 2, y + 126 + i * 7, value!, { size: 3.8, bold: true });
  });
  // The height in the last column is body.h plus body.y, so 2000 and 100 print as 2100. The five
  // facts above end at y + 154, which leaves 22 mm before the table.
  drawTable(
    pen,
    [x + 12, y + 176, w - 24, 0],
    [
      { title: 'Panel', w: 14, bold: true },
      { title: 'Description', w: 50 },
      { title: 'Current', w: 14, align: 'end' },
      { title: 'Width × height × depth', w: 32, align: 'end' },
    ],
    project.panels.map(({ name, title, supply, body }) => [
      name,
      title,
      `${supply.amps} A`,
      `${body.w} × ${body.h + body.y} × ${body.d}`,
    ]),
  );
}

export interface Entry {
  label: string;
  title: string;
  titleAr: string;
  /** The page in the document, from 1. */
  page: number;
}

/** The list of drawings; each row leads to its page. */
export function drawContents(pen: Pen, [x, y, w]: Rect, revision: string, entries: readonly Entry[]): void {
  pen.text(x, y + 6, 'Contents', { size: 6, bold: true });
  pen.text(x + w, y + 6, 'المحتويات', { size: 6, align: 'end' });
  const rows = drawTable(
    pen,
    [x, y + 12, w, 0],
    [
      { title: 'Drawing', w: 20, bold: true },
      { title: 'Title', w: 78 },
      { title: 'العنوان', w: 66, align: 'end' },
      { title: 'Rev.', w: 10, align: 'middle' },
      { title: 'Sheet', w: 12, align: 'end' },
    ],
    entries.map((e) => [e.label, e.title, e.titleAr, revision, String(e.page)]),
  );
  // Relies on drawTable giving one box for each row in the order of the entries. Page numbers
  // count from 1, as linkNote subtracts 1 when it looks up the page.
  entries.forEach(({ page }, i) => {
    pen.link(rows[i]!, { page });
  });
}

/**
 * Printed numbers come from the position in this list. The note on references must agree with
 * drawWires in plan.ts: "/9.3" is page 9 of the panel and column 3, with columns counted from 0.
 */
const NOTES = [
  'Built and tested to IEC 61439-1 and -2. Protection as stated for each panel.',
  'All sizes in millimetres. Do not measure from the paper.',
  'Wire numbers are printed at both ends. Beside each wire stand its number, its colour and its cross-section in mm².',
  'Colours: BK black for power, BU blue for neutral and for control 24 V DC, OG orange for voltages from outside, GNYE green and yellow for earth.',
  'References such as /9.3 name the page of the same panel and the column on it.',
  'Copper bars: electrolytic copper, bolted joints tightened to 50 Nm (M12).',
  'Cables enter from below through the gland plates.',
];

/**
 * Set one after the other below the English notes and not paired with them. Only the English is
 * wrapped, so each of these has to fit the width as a single line.
 */
const NOTES_AR = [
  'صنعت اللوحات واختبرت وفق المواصفة IEC 61439',
  'جميع الأبعاد بالمليمتر',
  'أرقام الأسلاك مطبوعة عند الطرفين، وبجانب كل سلك رقمه ولونه ومقطعه',
  'افصل التغذية قبل فتح الأبواب',
  'تدخل الكابلات من الأسفل عبر صفائح الدخول',
];

export function drawNotes(pen: Pen, [x, y, w]: Rect): void {
  // The base line of whatever is written next. heading, the loops and see all move it down after
  // writing, so their order is the order on the page.
  let at = y + 6;
  const heading = (left: string, right: string) => {
    pen.text(x, at, left, { size: 5, bold: true });
    pen.text(x + w, at, right, { size: 5, align: 'end' });
    at += 9;
  };
  heading('Notes', '');
  NOTES.forEach((note, i) => {
    pen.text(x, at, `${i + 1}.`, { size: 3.4, bold: true });
    // The size must be the one the line is written in, and the width is reduced by the 8 mm that
    // the text is set in from its number.
    for (const line of wrap(note, 3.4, w - 8)) {
      pen.text(x + 8, at, line, { size: 3.4 });
      at += 5;
    }
    at += 2;
  });
  at += 6;
  heading('', 'ملاحظات');
  for (const note of NOTES_AR) {
    pen.text(x + w, at, note, { size: 4, align: 'end' });
    at += 7.5;
  }
  at += 8;
  heading('See also', '');
  // Underlines the text 0.8 mm below its base line and makes its box clickable, with 1 mm more
  // above and below. The step to the next line comes last, since the underline still needs the old
  // height.
  const see = (text: string, to: Parameters<Pen['link']>[1]) => {
    const [bx, by, bw, bh] = pen.text(x, at, text, { size: 3.4, colour: '#0b5cab' });
    pen.line(
      [
        [bx, at + 0.8],
        [bx + bw, at + 0.8],
      ],
      { width: LINE.hair, colour: '#0b5cab' },
    );
    pen.link([bx, by - 1, bw, bh + 2], to);
    at += 7;
  };
  // Must match the name that panelPages in plan.ts gives to the single line diagram.
  see('Single line diagram of the station', { name: 'single-line' });
  see('Installation and service manual: example.com/orvel/manual', {
    url: 'https://example.com/orvel/manual?panel=MDB&lang=en',
  });
  // Left over from an older revision: the page is gone, as happens in real sets.
  see('Layout of MCC-3', { name: 'mcc-3-layout' });
}

/** Breaks a text into lines of a width. */
function wrap(text: string, size: number, w: number): string[] {
  // Fills lines greedily: a word joins the last line if the two still fit, otherwise it starts a
  // new one. A word wider than w is not broken and stands alone on a line that is too long.
  const lines: string[] = [];
  for (const word of text.split(' ')) {
    const longer = lines.length ? `${lines.at(-1)} ${word}` : word;
    if (lines.length && widthOf(longer, size) <= w) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}
