// Which submittal and which runs the workshop reads: the newest that both the maker and the customer have approved,
// unless a manager chose another for everyone.
import {
  nameOf,
  type SourceActions,
  type SourceBlock,
  type SourceRun,
  type Submittal,
} from '../../viewer/wsrc/record.ts';
import { hostile, project } from '../sample/index.ts';
import type { StripPageActions } from '../strip/actions.ts';
import { type Context, type Room, refuse, type Service } from './types.ts';

type WorkshopScreen = 'inst' | 'wire';

/** A run and the tags of what came into the drawings only after it. */
type Run = SourceRun & { sub: number; at: string; without: readonly string[] };

interface Source {
  /** Oldest first. */
  submittals: (Submittal & { at: string })[];
  runs: Record<WorkshopScreen, Run[]>;
  pinned: { aid: number; r3: number; rw: number; by: string } | null;
  /** Installed items by tag and part number, and the run that each was marked on. */
  installed: Map<string, number>;
}

const panelsOfRun = project.panels.map(({ loc }) => loc);

function fresh(): Source {
  const devices = project.panels[1]!.devices.filter(({ tag }) => tag);
  return {
    submittals: [
      { archiver_id: 4101, rev: 'Rev A', at: '2026-09-21T09:12:00', varo: 'approved', client: 'declined' },
      { archiver_id: 4117, rev: 'Rev B', at: '2026-10-02T14:40:00', varo: 'approved', client: 'approved' },
      {
        archiver_id: 4130,
        rev: `Rev ${project.revision}`,
        at: `${project.date}T08:05:00`,
        varo: 'approved',
        client: '',
      },
    ],
    runs: {
      inst: [
        {
          task_id: 871,
          at: '2026-10-05T10:00:00',
          sub: 4117,
          panels: panelsOfRun.slice(0, 2),
          without: ['-Q12'],
        },
        { task_id: 902, at: '2026-11-14T16:20:00', sub: 4130, panels: panelsOfRun, without: ['-Q11'] },
      ],
      wire: [{ task_id: 880, at: '2026-10-06T07:30:00', sub: 4117, without: ['-Q12'] }],
    },
    pinned: null,
    installed: new Map(
      devices
        .filter(({ tag }) => tag !== '-Q12')
        .slice(0, 18)
        .map(({ tag, partNumber }) => [`${tag} ${partNumber}`, 871]),
    ),
  };
}

function sourceOf(room: Room): Source {
  return room.part('source', () => {
    const source = fresh();
    return room.sample === 'hostile' ? { ...source, submittals: hostile(source.submittals) } : source;
  });
}

const latestOf = <T extends { at: string }>(list: readonly T[]): T | undefined =>
  [...list].sort((a, b) => b.at.localeCompare(a.at))[0];

const varoOnly = (sub: Submittal) => (sub.varo === 'approved' && !sub.client ? 1 : 0);
const usable = (sub: Submittal) => sub.varo === 'approved' && sub.client !== 'declined';

/** The submittal that the workshop reads while nobody has chosen, and why that one. */
function defaultOf({ submittals }: Source) {
  const byBoth = latestOf(submittals.filter((sub) => sub.varo === 'approved' && sub.client === 'approved'));
  if (byBoth) return { sub: byBoth, why: 'client_approved' };
  const byMaker = latestOf(submittals.filter(usable));
  return byMaker ? { sub: byMaker, why: 'varo_approved' } : { sub: latestOf(submittals)!, why: 'newest' };
}

function inUse(source: Source) {
  const pinned = source.submittals.find((sub) => sub.archiver_id === source.pinned?.aid);
  return pinned ? { sub: pinned, why: 'chosen' } : defaultOf(source);
}

/** The run that a screen reads: the chosen one, else the latest made for the submittal, else the latest. */
function runInUse(source: Source, scr: WorkshopScreen) {
  const { sub } = inUse(source);
  const runs = source.runs[scr];
  const pinned = source.pinned?.[scr === 'wire' ? 'rw' : 'r3'];
  const chosen = runs.find((run) => run.task_id === pinned);
  const run = chosen ?? latestOf(runs.filter((made) => made.sub === sub.archiver_id)) ?? latestOf(runs)!;
  const older = run.at < sub.at;
  const why = chosen ? 'chosen' : run.sub === sub.archiver_id ? '' : older ? 'before' : 'after';
  return { run, older, why };
}

/** How many marks (Install) or done wires (Wire) are not in what the screen reads. */
function lostOn(source: Source, scr: WorkshopScreen): number {
  const { run } = runInUse(source, scr);
  if (scr === 'inst') return [...source.installed.values()].filter((on) => on !== run.task_id).length;
  const wires = project.panels.flatMap(({ sheets }) => sheets.flatMap((sheet) => sheet.wires));
  const ends = ({ from, to }: { from: string; to: string }) => [from, to].map((end) => end.split(':')[0]!);
  return wires.filter((wire) => wire.done && ends(wire).some((tag) => run.without.includes(tag))).length;
}

/** Moves the marks to the run in use, for the items that are there with the same tag and part number. */
function carryOver(source: Source): { carried: number; lost: number } {
  const { run } = runInUse(source, 'inst');
  let carried = 0;
  for (const [item, on] of source.installed) {
    if (on === run.task_id || run.without.includes(item.split(' ')[0]!)) continue;
    source.installed.set(item, run.task_id);
    carried++;
  }
  return { carried, lost: lostOn(source, 'inst') };
}

/** What a workshop screen's `panels` answer tells the strip. */
function sourceBlock(room: Room, scr: WorkshopScreen): SourceBlock {
  const source = sourceOf(room);
  const { sub, why } = inUse(source);
  const { run, older, why: whyRun } = runInUse(source, scr);
  const { sub: def } = defaultOf(source);
  return {
    scr,
    sub: { ...sub, varo_only: varoOnly(sub) },
    run: { at: run.at, why: whyRun, older },
    why,
    pinned: source.pinned && { by: source.pinned.by },
    newer: def.at > sub.at,
    def,
    orvel: true,
    lost: lostOn(source, scr),
  };
}

export const everyConfig = ({ person, screen }: Context) =>
  screen === 'strip' ? { client: person.can('approve-for-customer') } : {};

export const actions: Service<SourceActions & StripPageActions> = {
  panels: ({ scr }, { room }) => ({ src: sourceBlock(room, scr) }),

  sources(_, { room, person }) {
    const source = sourceOf(room);
    const { sub: used } = inUse(source);
    const { sub: def } = defaultOf(source);
    const subs = source.submittals.filter((sub) => usable(sub) || sub === used);
    return {
      can_pin: person.can('choose-source'),
      pinned: source.pinned,
      use: { aid: used.archiver_id },
      subs: subs
        .map((sub) => ({ ...sub, varo_only: varoOnly(sub), def: sub === def, inuse: sub === used }))
        .sort((a, b) => a.varo_only - b.varo_only || b.at.localeCompare(a.at)),
      others_count: source.submittals.length - subs.length,
      runs3d: source.runs.inst,
      runsw: source.runs.wire,
    };
  },

  source(ask, { room, person }) {
    const source = sourceOf(room);
    if ('carry_only' in ask) return carryOver(source);
    const { aid, run3d: r3, runw: rw } = ask;
    const pins = aid !== 0 || r3 !== 0 || rw !== 0;
    if (pins && !person.can('choose-source')) {
      return refuse('forbidden', 'Only a workshop manager can do this.', 'هذا متاح لمدير الورشة فقط.', 403);
    }
    source.pinned = pins ? { aid, r3, rw, by: person.name } : null;
    return carryOver(source);
  },

  sac({ aid }, { room, person }) {
    const sub = sourceOf(room).submittals.find(({ archiver_id }) => archiver_id === aid);
    if (!person.can('approve-for-customer')) {
      return refuse(
        'forbidden',
        'You may not approve for the customer.',
        'لا يمكنك الاعتماد نيابةً عن العميل.',
        403,
      );
    }
    if (sub?.varo !== 'approved' || sub.client) {
      const name = sub ? nameOf(sub) : `#${aid}`;
      return refuse('decided', `${name} cannot be approved now.`, `لا يمكن اعتماد ${name} الآن.`, 409);
    }
    sub.client = 'approved';
    return {};
  },
};
