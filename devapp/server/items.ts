// The items of the project's panels as the 3D run in use has them, and which of them are installed.
import type { InstallRow } from '../../viewer/install/record.ts';
import { COLLEAGUE, type DoneList, emptyList, load, markBy } from './done-list.ts';
import { noteFields, notesOf } from './note-store.ts';
import { personNamed, roles } from './people.ts';
import { inSample, itemsByPanel, projectOf } from './project.ts';
import { type Run, runInUse, sourceOf, submittalInUse } from './source-choice.ts';
import type { Context } from './types.ts';

export interface Items extends DoneList<InstallRow> {
  /** Every item that some run has, by panel. */
  all: Map<string, InstallRow[]>;
}

/** The part of each panel up to which work is done on the first day: by the technician, or the colleague. */
const INSTALLED_UP_TO = [
  { technician: 'T3', colleague: 'B1' },
  { technician: 'Q0', colleague: 'Q11' },
  { technician: 'U4', colleague: 'U6' },
];

/** What is special about some parts of the first panel. */
const DETAILS: Record<string, Partial<InstallRow>> = {
  T2: { chg: 1 },
  F3: { nw: 1 },
  K6: { pp: [], pg_state: 'building' },
};

/** So many open devices for measurements: those of a panel, over and over. */
function repeated(rows: readonly InstallRow[], count: number): InstallRow[] {
  const devices = rows.filter(({ pp }) => pp?.length);
  return Array.from({ length: count }, (_, i) => {
    const { on: _carrier, along: _along, ...row } = devices[i % devices.length];
    return { ...row, k: `${row.k}#${i}`, sg: `${row.sg}#${i}`, i };
  });
}

function firstDay({ room, query }: Context): Items {
  const all = new Map([...itemsByPanel(projectOf(room))].map(([loc, { rows }]) => [loc, rows]));
  const [first] = all.keys();
  const count = Number(query.get('items'));
  const measured = count > 0 ? query.get('loc') || first : '';
  if (all.has(measured)) all.set(measured, repeated(all.get(measured)!, count));

  const items: Items = { ...emptyList(), all };
  const run = runInUse({ ...sourceOf(room), pinned: null }, 'inst').run.task_id;
  [...all].forEach(([loc, rows], panel) => {
    if (loc === measured) return;
    const placeOf = (id: string) => rows.findIndex(({ nodes }) => nodes![0] === id);
    const { technician, colleague } = INSTALLED_UP_TO[panel];
    rows.slice(0, placeOf(colleague) + 1).forEach(({ k }, i) => {
      const person = i <= placeOf(technician) ? personNamed(roles.technician.name) : COLLEAGUE;
      const at = new Date(Date.UTC(2026, 11, 14 + panel, 8, 9 * i)).toISOString().slice(0, 19);
      items.marks.set(k, { ...inSample(room, markBy(person, at)), run });
    });
    if (loc !== first) return;
    for (const [id, fields] of Object.entries(DETAILS)) items.details.set(rows[placeOf(id)].k, fields);
  });
  for (const { k } of notesOf(room).list)
    items.details.set(k, { ...items.details.get(k), ...noteFields(room, k) });
  return items;
}

function rowsOfRun({ all }: Items, { panels = [], without }: Run): Map<string, InstallRow[]> {
  const kept = (row: InstallRow) => `-${row.nodes![0]}` !== without;
  return new Map([...all].slice(0, panels.length).map(([loc, rows]) => [loc, rows.filter(kept)]));
}

/** The room's items, read anew when the source has changed. Marks are carried over only when somebody asks. */
export function itemsOf(ctx: Context): Items {
  const items = ctx.room.part('items', () => firstDay(ctx));
  const { run } = runInUse(sourceOf(ctx.room), 'inst');
  const submittal = submittalInUse(ctx.room);
  if (items.run !== run.task_id || items.submittal !== submittal)
    load(items, { submittal, run: run.task_id }, rowsOfRun(items, run));
  return items;
}
