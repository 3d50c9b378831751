// The drawing page: its start configuration, what it hands to the app, and the way of `api` to the server's paths, which
// the files of drawing/ answer.
//
// Its address can ask: `panel=SMDB-1` (a sample panel's name) for the panel that opens first, `alone=1` for no queue,
// `variant=9|0`, `drawing=ID`, `offer=ID`, and `dead_front=1` or `0`.
// `lost=orvel-remove,save:empty` loses the first answer of these paths after the server has acted, in a form that
// troubles.ts names. For `orvel=` see drawing/items.ts, for `datasheets=` drawing/datasheets.ts.
import type { DrawingActions, DrawingConfig } from '../../viewer/pdraw/actions.ts';
import { samplePanels } from '../sample/offer/panels.ts';
import { inSample } from './project.ts';
import { deliver } from './troubles.ts';
import { type Context, refuse, type Service, type ServiceFile } from './types.ts';

type Handlers = ServiceFile['actions'];

/** A file of drawing/ joins by itself, with `reads: Service<Pick<ServerReads, …>>` and `writes` likewise. */
const files = Object.values(
  import.meta.glob<{ reads?: Handlers; writes?: Handlers }>(['./drawing/*.ts', '!./drawing/*.test.ts'], {
    eager: true,
  }),
);

export function config({ query, room, person }: Context): DrawingConfig {
  const first = samplePanels.find(({ name }) => name === query.get('panel')) ?? samplePanels[0];
  const queued = query.has('alone') ? [first] : samplePanels;
  return inSample(room, {
    orvel_id: first.id,
    name: first.name,
    orvel_ids: queued.map(({ id }) => id),
    queue: queued.map(({ id, name, record }) => ({
      orvel_id: id,
      name,
      type: record.panel?.type,
      form: record.panel?.form,
    })),
    variant: query.get('variant') ?? undefined,
    drawing_id: Number(query.get('drawing')),
    web_project_id: Number(query.get('offer')),
    dead_front: query.has('dead_front') ? query.get('dead_front') === '1' : undefined,
    can_orvel_edit: person.can('decide'),
  });
}

/** What the page told the app, for tests to read. */
export const toldOf = (room: Context['room']) => room.part('pdraw-told', () => [] as object[]);

/** How the answer reaches the page, when its address has this one lost. */
async function unlessLost(path: string, answer: object, { query, room }: Context): Promise<object> {
  const lost = (query.get('lost') ?? '').split(',').map((entry) => entry.split(':'));
  const [name, trouble = 'lost'] = lost.find(([word]) => word && path.endsWith(`/${word}`)) ?? [];
  const done = room.part('pdraw-lost', () => new Set<string>());
  if (!name || done.has(name)) return answer;
  done.add(name);
  const [reply = new Promise(() => {})] = deliver(trouble, answer, 0).replies;
  return typeof reply === 'string' ? { ok: false, error: reply } : (reply as object);
}

export const actions: Service<DrawingActions> = {
  async api({ path, method, body, body_slot }, ctx) {
    if (!ctx.person.staff)
      return refuse('forbidden', 'Only staff can draw panels.', 'رسم اللوحات للموظفين فقط.', 403);
    const { pathname, searchParams } = new URL(path, 'http://server');
    const kind = method === 'GET' ? 'reads' : 'writes';
    const handler = files.map((file) => file[kind]?.[pathname]).find(Boolean);
    if (!handler)
      return refuse(
        'not_found',
        `The server has no ${method} ${pathname}.`,
        'المسار غير موجود في الخادم.',
        404,
      );
    const text = body_slot ? new TextDecoder().decode(ctx.bytes(body_slot)) : body;
    const ask = kind === 'reads' ? Object.fromEntries(searchParams) : JSON.parse(text ?? '{}');
    return unlessLost(pathname, (await handler(ask, ctx)) as object, ctx);
  },
  async pdf({ name }, ctx) {
    await ctx.device.share({ slot: 'file', name });
    return {};
  },
  async file({ name }, ctx) {
    await ctx.device.share({ slot: 'file', name });
    return {};
  },
  changed(change, { room }) {
    toldOf(room).push(change);
    return {};
  },
  done(ask, { room }) {
    toldOf(room).push(ask);
    return {};
  },
};

export const ownScreenOnly = true;
