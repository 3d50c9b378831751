/*
 * Decides which pages a project's set has and draws them one at a time. planSet only collects
 * sizes, titles and draw functions; nothing reaches a pen until drawPage is called with the
 * finished plan and an index. Because of that, a page can look up the labels of pages that come
 * after it, as the contents, the terminal plan and the wire references do.
 */
import type { Panel, Project, WiringSheet } from '../description.ts';
import { drawViews, type ViewKind } from './arrangement.ts';
import { drawCutOuts } from './cut-outs.ts';
import { columnOf, drawFrame } from './frame.ts';
import { drawContents, drawCover, drawNotes } from './front.ts';
import { type List, partsList, terminalPlan } from './lists.ts';
import type { Labelled } from './pdf.ts';
import { Pen, type Rect } from './pen.ts';
import { drawSingleLine } from './single-line.ts';
import { drawTable, rowsOn } from './table.ts';
import { type DrawnWire, drawWiring, type References } from './wiring.ts';

/** Which pages a drawing set has, in their order. */

const A3 = { w: 420, h: 297 };
const A4 = { w: 210, h: 297 };
/**
 * For a turned page: sizes are given as the page is read, and writePdf swaps the sides and sets
 * the turn.
 */
const A4_WIDE = { w: 297, h: 210 };

export interface PlannedPage {
  label: string;
  title: string;
  titleAr: string;
  size: { w: number; h: number };
  panel?: Panel;
  rotate?: 90;
  name?: string;
  /** What a wiring page shows. */
  sheet?: WiringSheet;
  draw(pen: Pen, area: Rect, plan: readonly PlannedPage[]): void;
}

/**
 * Labels are added last, when the order is settled. A panel's pages count from 1 behind its own
 * prefix, the pattern pageLabels expects. A further front page would need a further Roman number
 * in the list.
 */
export function planSet(project: Project): PlannedPage[] {
  const front: Omit<PlannedPage, 'label'>[] = [
    { title: 'Cover', titleAr: 'الغلاف', size: A4, draw: (pen, area) => drawCover(pen, project, area) },
    {
      title: 'Contents',
      titleAr: 'المحتويات',
      size: A4,
      // The page number is the index plus 1, which holds only because the slice starts at the
      // first page of the plan.
      draw: (pen, area, plan) =>
        drawContents(
          pen,
          area,
          project.revision,
          plan.slice(0, CONTENTS_ROWS).map((p, i) => ({ ...p, page: i + 1 })),
        ),
    },
    { title: 'Notes', titleAr: 'ملاحظات', size: A4, draw: drawNotes },
  ];
  return [
    ...front.map((page, i) => ({ ...page, label: ['i', 'ii', 'iii'][i]! })),
    ...project.panels.flatMap((panel) =>
      panelPages(panel).map((page, k) => ({ ...page, panel, label: `${panel.loc}/${k + 1}` })),
    ),
  ];
}

/** As many drawings as the contents page has room for. */
const CONTENTS_ROWS = 40;

function panelPages(panel: Panel): Omit<PlannedPage, 'label'>[] {
  const views = (title: string, titleAr: string, kinds: ViewKind[]) => ({
    title,
    titleAr,
    size: A3,
    draw: (pen: Pen, area: Rect) => drawViews(pen, panel, kinds, area),
  });
  // What stands here shifts the numbers of the wiring pages. With several sections and feeders
  // there are four pages first, so wiring starts at /5; with one section and no feeders it starts
  // at /2.
  const layout: Omit<PlannedPage, 'label'>[] =
    panel.sections.length > 1
      ? [
          views('Outside views', 'المظهر الخارجي', ['front', 'side']),
          views('Inside view', 'المظهر الداخلي', ['open']),
          {
            title: 'Cut-outs in the doors',
            titleAr: 'فتحات الأبواب',
            size: A4_WIDE,
            rotate: 90,
            draw: (pen, area) => drawCutOuts(pen, panel, area),
          },
        ]
      : [views('General arrangement', 'الترتيب العام', ['front', 'open', 'side'])];
  if (panel.feeders.length) {
    layout.push({
      title: 'Single line diagram',
      titleAr: 'المخطط الأحادي',
      size: A3,
      name: 'single-line',
      draw: (pen, area) => drawSingleLine(pen, panel, area),
    });
  }
  return [
    ...layout,
    ...panel.sheets.map((sheet) => ({
      title: sheet.title,
      titleAr: sheet.titleAr,
      size: A3,
      sheet,
      rotate: sheet.rotate,
      // The area is ignored, as places on a wiring sheet are measured on the whole page; drawWires
      // reads place.x against the full page width.
      draw: (pen: Pen, _: Rect, plan: readonly PlannedPage[]) => void drawWires(pen, panel, sheet, plan),
    })),
    ...listPages('Terminal plan', 'مخطط أطراف التوصيل', (plan) =>
      terminalPlan(panel, (wire) => pageOfWire(plan, panel, wire)),
    ),
    ...listPages('Parts list', 'قائمة القطع', () => partsList(panel)),
  ];
}

/** A list on as many pages as it needs. */
function listPages(
  title: string,
  titleAr: string,
  make: (plan: readonly PlannedPage[]) => List,
): Omit<PlannedPage, 'label'>[] {
  // Stays within the 258 mm that drawFrame leaves on an upright A4 page.
  const room = rowsOn(A4.h - 45);
  // An empty plan is enough for counting, as it changes only the text of cells. With room for 40
  // rows, 85 rows make 3 pages; a list without rows makes none.
  const count = Math.ceil(make([]).rows.length / room);
  return Array.from({ length: count }, (_, i) => ({
    title: count > 1 ? `${title} ${i + 1}/${count}` : title,
    titleAr,
    size: A4,
    draw(pen, area, plan) {
      // Made again with the real plan, so that the page references are filled in. In the example
      // above the third page takes rows 80 to 84.
      const { columns, rows } = make(plan);
      drawTable(pen, area, columns, rows.slice(i * room, (i + 1) * room));
    },
  }));
}

/**
 * Panels are compared as objects, so callers must pass the one that planSet was given. The first
 * page with the wire wins, and a wire found nowhere gives an empty text.
 */
const pageOfWire = (plan: readonly PlannedPage[], panel: Panel, key: string) =>
  plan.find((p) => p.panel === panel && p.sheet?.wires.some((w) => w.k === key))?.label ?? '';

/** Draws the wires of a sheet, with references to the panel's other wiring pages. */
export function drawWires(
  pen: Pen,
  panel: Panel,
  sheet: WiringSheet,
  plan: readonly PlannedPage[],
): DrawnWire[] {
  // Gives the first place in the plan that holds the pin, without the panel's prefix. On page
  // MDB/9, 420 mm wide, a place at x = 150 lies in column floor(145 / 410 × 10) = 3, so the
  // reference reads "/9.3".
  const refer: References = (tag, pin) => {
    for (const page of plan) {
      if (page.panel !== panel) continue;
      const place = page.sheet?.places.find((p) => p.tag === tag && p.pins.includes(pin));
      if (place) return `${page.label.slice(page.label.indexOf('/'))}.${columnOf(place.x, page.size.w)}`;
    }
    return '';
  };
  return drawWiring(pen, panel, sheet, refer);
}

/**
 * The index counts from 0, while the printed sheet number and link targets count from 1.
 */
export function drawPage(project: Project, plan: readonly PlannedPage[], index: number): Labelled {
  const { size, rotate = 0, label, name, panel, title, titleAr, draw } = plan[index]!;
  const page: Labelled = { ...size, rotate, marks: [], links: [], label, ...(name ? { name } : {}) };
  const pen = new Pen(page);
  // Comes before the page's own drawing, which needs the area it returns. The 2 for the contents
  // relies on that page being second in planSet.
  const area = drawFrame(pen, {
    project,
    title,
    titleAr,
    number: label,
    sheet: index + 1,
    sheets: plan.length,
    contents: 2,
    ...(panel ? { panel } : {}),
  });
  draw(pen, area, plan);
  return page;
}
