import type { Project } from '../description.ts';
import { lock } from './encryption.ts';
import { writePdf } from './pdf.ts';
import { drawPage, type PlannedPage, planSet } from './plan.ts';

export interface SetOptions {
  /** Anyone may read the file, nobody may change it: encrypted with an empty password for readers. */
  locked?: boolean;
  /** A set of this many pages, for measuring: the wiring pages are repeated as further volumes. */
  pages?: number;
}

/** The project's drawing set as a PDF. The same project gives the same bytes. */
export async function drawingSet(
  project: Project,
  { locked = false, pages }: SetOptions = {},
): Promise<Uint8Array> {
  const plan = planSet(project);
  if (pages) fill(plan, pages);
  const doc = await writePdf(
    plan.map((_, i) => drawPage(project, plan, i)),
    {
      title: `${project.title}, drawings`,
      author: project.drawn,
      date: new Date(`${project.date}T09:00:00Z`),
    },
  );
  if (locked) lock(doc);
  return doc.save({ updateFieldAppearances: false, objectsPerTick: Number.POSITIVE_INFINITY });
}

function fill(plan: PlannedPage[], pages: number): void {
  const wiring = plan.filter((page) => page.sheet);
  for (let n = 0; plan.length < pages; n++)
    plan.push({ ...wiring[n % wiring.length]!, label: `V2/${n + 1}` });
}
