import type { Panel, Project } from '../description.ts';
import { columnOf, drawFrame } from './frame.ts';
import { type Labelled, writePdf } from './pdf.ts';
import { type Page, Pen } from './pen.ts';
import { type DrawnWire, drawWiring } from './wiring.ts';

const A3 = [420, 297] as const;

/** TODO */
export async function drawingSet(project: Project) {
  const pages: Labelled[] = project.panels.flatMap((panel) =>
    panel.sheets.map((sheet, i) => {
      const page: Labelled = { w: A3[0], h: A3[1], rotate: 0, marks: [], links: [], label: `MDB/${i + 1}` };
      const pen = new Pen(page);
      drawFrame(pen, {
        project,
        panel,
        title: sheet.title,
        titleAr: sheet.titleAr,
        number: page.label,
        sheet: i + 1,
        sheets: 10,
        contents: 1,
      });
      drawWiring(pen, panel, sheet, (tag, pin) => {
        for (const [n, s] of panel.sheets.entries()) {
          const p = s.places.find((p) => p.tag === tag && p.pins.includes(pin));
          if (p) return `/${n + 1}.${columnOf(p.x, 420)}`;
        }
        return '';
      });
      return page;
    }),
  );
  const doc = await writePdf(pages, {
    title: project.title,
    author: 'x',
    date: new Date(`${project.date}T00:00:00Z`),
  });
  return doc.save({ updateFieldAppearances: false });
}
