// The runs of the CAD program's 3D export: which panels they hold, what became of a request, and the models.
//
// In a page's address `exports=none` opens a project without any 3D, `robot=fails` lets requests fail and `robot=2`
// makes them take 2 seconds in place of 30. `model=` names what goes wrong with models; see `troubled`.
import { createHash } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import type { Layout3dActions, ListedExport, ListedPanel } from '../../viewer/layout3d/actions.ts';
import { type Panel, partsOf } from '../sample/index.ts';
import { panelModel } from '../sample/model/panel.ts';
import { projectOf } from './project.ts';
import { type Context, type Refusal, type Room, refuse, type Service, type ServiceFile } from './types.ts';

interface ExportedPanel {
  export_id: number;
  name: string;
  /** The sample panel whose model it is; null where the export brought none. */
  panel: Panel | null;
  state: 'ready' | 'working' | 'failed' | 'nofiles';
  /** When a panel that is being prepared is ready, in ms since 1970. */
  readyAt: number;
}

interface Export {
  task_id: number;
  revision: string;
  at: string;
  saved_utc: string;
  by: string;
  panels: ExportedPanel[];
}

interface Exports {
  /** Newest first. */
  list: Export[];
  /** What the robot is asked for, until when it works on that, and whether it will fail. */
  request: { task_id: number; by: string; created_at: string; until: number; fails: boolean } | null;
  failed: { task_id: number; error: string; at: string } | null;
  nextTask: number;
}

/** Date and time as the server writes them, without a zone. */
const written = (time: number) => new Date(time).toISOString().slice(0, 19).replace('T', ' ');

/** For so long the newest export's last panel counts as being prepared. */
const PREPARING_MS = 60_000;
const ROBOT_SECONDS = 30;

function newExport(room: Room, task_id: number, told: Omit<Export, 'task_id' | 'by' | 'panels'>): Export {
  const { panels, drawn } = projectOf(room);
  return {
    task_id,
    by: drawn,
    ...told,
    panels: panels.map((panel, n) => ({
      export_id: task_id * 10 + n,
      name: panel.name,
      panel,
      state: 'ready',
      readyAt: 0,
    })),
  };
}

function firstDay({ room, query, now }: Context): Exports {
  const newest = newExport(room, 5208, {
    revision: projectOf(room).revision,
    at: '2026-11-14 09:12:40',
    saved_utc: '2026-11-14 05:48:03',
  });
  Object.assign(newest.panels.at(-1)!, { state: 'working', readyAt: now() + PREPARING_MS });
  newest.panels.push(
    { export_id: 52088, name: 'SMDB-1', panel: null, state: 'failed', readyAt: 0 },
    { export_id: 52089, name: 'DB-L3', panel: null, state: 'nofiles', readyAt: 0 },
  );
  const older = newExport(room, 5121, {
    revision: 'B',
    at: '2026-10-21 14:05:33',
    saved_utc: '2026-10-21 10:30:12',
  });
  older.panels.pop();
  return {
    list: query.get('exports') === 'none' ? [] : [newest, older],
    request: null,
    failed: null,
    nextTask: 5311,
  };
}

/** The room's exports as they are by now: the robot and the converter have gone on meanwhile. */
function exportsOf(ctx: Context): Exports {
  const now = ctx.now();
  const exports = ctx.room.part('3D exports', () => firstDay(ctx));
  for (const panel of exports.list.flatMap((one) => one.panels)) {
    if (panel.state === 'working' && now >= panel.readyAt) panel.state = 'ready';
  }
  const { request } = exports;
  if (!request || now < request.until) return exports;
  exports.request = null;
  const at = written(request.until);
  if (request.fails) {
    exports.failed = { task_id: request.task_id, error: 'EPLAN could not open the project.', at };
  } else {
    const revision = String.fromCharCode((exports.list[0]?.revision ?? 'B').charCodeAt(0) + 1);
    exports.list.unshift(newExport(ctx.room, request.task_id, { revision, at, saved_utc: at }));
  }
  return exports;
}

const find = (ctx: Context, exportId: number): ExportedPanel | undefined =>
  exportsOf(ctx)
    .list.flatMap((one) => one.panels)
    .find((panel) => panel.export_id === Number(exportId));

/** The sample panel behind an export id; undefined for one without a model. */
export const exportedPanel = (ctx: Context, exportId: number): Panel | undefined =>
  find(ctx, exportId)?.panel ?? undefined;

/** The export that holds a panel as a submittal's revision has it: the newest that is not of a later one; 0 for none. */
export function exportIdOf(ctx: Context, loc: string, revision: string): number {
  const made = exportsOf(ctx).list.find((one) => one.revision <= revision);
  return made?.panels.find(({ panel }) => panel?.loc === loc)?.export_id ?? 0;
}

/** Customers' models carry no part numbers. */
function modelOf({ room }: Context, panel: Panel, staff: boolean) {
  return room.part(`model of ${panel.loc} ${staff}`, () => {
    const bytes = panelModel(panel, { staff });
    return { bytes, sha: createHash('sha1').update(bytes).digest('hex') };
  });
}

function listed(ctx: Context, { export_id, name, panel, state }: ExportedPanel): ListedPanel {
  const model = panel && modelOf(ctx, panel, ctx.person.staff);
  return {
    export_id,
    panel: name,
    layout_space: name,
    state,
    ...(model && panel && { sha: model.sha, size: model.bytes.length, nodes: partsOf(panel).length }),
  };
}

const listedExport = (ctx: Context, { panels, ...told }: Export): ListedExport => ({
  ...told,
  panels: panels.map((panel) => listed(ctx, panel)),
});

/** What an address's `model=` makes of the answer about a model; null where it changes nothing. */
function troubled(ctx: Context, panel: ExportedPanel): { url: string } | Refusal | null {
  switch (ctx.query.get('model')) {
    case 'elsewhere':
      return { url: 'https://models.example/panel.glb' };
    case 'missing':
    case 'tiny':
    case 'broken':
      return { url: ctx.address('model', ctx.query.get('model')!) };
    case 'converting':
      return refuse('converting', 'The model is still being converted.', 'ما زال النموذج قيد التحويل.');
    case 'gone': {
      // Only the first panel that is asked for.
      const { export_id } = ctx.room.part('gone panel', () => panel);
      if (export_id !== panel.export_id) return null;
      panel.state = 'nofiles';
      return refuse('no_3d', 'This panel has no 3D.', 'لا يوجد نموذج ثلاثي الأبعاد لهذه اللوحة.');
    }
    default:
      return null;
  }
}

export const actions: Service<Pick<Layout3dActions, 'l3d_list' | 'l3d_glb' | 'l3d_request'>> = {
  l3d_list(_, ctx) {
    const { list, request, failed } = exportsOf(ctx);
    if (!ctx.person.staff) {
      // What customers are shown: the newest export's finished panels, and nothing of how it came about.
      const [newest] = list;
      const panels = newest?.panels.filter((panel) => panel.state === 'ready') ?? [];
      const latest = newest ? listedExport(ctx, { ...newest, by: '', panels }) : null;
      return { exports: latest ? [latest] : [], latest, open: null };
    }
    const exports = list.map((one) => listedExport(ctx, one));
    const open = request && { ...request, status: 1, status_word: 'In the queue' };
    return { exports, latest: exports[0] ?? null, open, ...(failed && { last_failed: failed }) };
  },

  async l3d_glb({ export_id }, ctx) {
    const found = find(ctx, export_id);
    if (!found)
      return refuse(
        'not_in_project',
        'This panel is not part of the project.',
        'هذه اللوحة ليست ضمن المشروع.',
      );
    const trouble = troubled(ctx, found);
    if (trouble) return trouble;
    if (!found.panel) {
      const why = refuse(
        'failed',
        'EPLAN exported no bodies for this panel.',
        'لم يُصدّر EPLAN أي مجسمات لهذه اللوحة.',
      );
      return { ...why, detail: `l3d ${export_id}: empty layout space` };
    }
    if (found.state === 'working') {
      ctx.progress('Converting');
      await wait(1500);
    }
    const { bytes, sha } = modelOf(ctx, found.panel, ctx.person.staff);
    for (const percent of [20, 55, 90]) {
      ctx.progress('Downloading', percent);
      await wait(80);
    }
    const key = `${export_id}${ctx.person.staff ? ' staff' : ''}`;
    return {
      url: ctx.address('model', key),
      sha,
      size: bytes.length,
      nodes: partsOf(found.panel).length,
      panel: found.name,
      export_id,
    };
  },

  l3d_request(_, ctx) {
    const { person, query } = ctx;
    if (!person.can('manage-3d')) {
      return refuse('forbidden', 'You may not ask for a 3D.', 'لا يحق لك طلب نموذج ثلاثي الأبعاد.', 403);
    }
    const exports = exportsOf(ctx);
    const created = exports.request === null;
    const now = ctx.now();
    const fails = query.get('robot') === 'fails';
    const seconds = fails ? 2 : Number(query.get('robot')) || ROBOT_SECONDS;
    exports.request ??= {
      task_id: exports.nextTask++,
      by: person.name,
      created_at: written(now),
      until: now + 1000 * seconds,
      fails,
    };
    return { task_id: exports.request.task_id, created, status: 'open' };
  },
};

export const files: ServiceFile['files'] = {
  model(key, ctx) {
    const type = 'model/gltf-binary';
    if (key === 'tiny') return { type, bytes: new Uint8Array(10) };
    if (key === 'broken') return { type, bytes: Buffer.from('This is no model, but it is long enough.') };
    const [exportId, staff] = key.split(' ');
    const panel = exportedPanel(ctx, Number(exportId));
    return panel ? { type, bytes: modelOf(ctx, panel, staff !== undefined).bytes } : null;
  },
};
