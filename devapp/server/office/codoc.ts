// Live editing: the way to the documents that several people edit at once, which office/codoc/ keeps.
//
// With src=live a page's address can ask:
//   live=offer              a document that is there already: also offer-ar, prices or letter
//   codoc=501               any live document by its id
//   colleague=on            somebody works in it while this window looks
//   live_refuse=CODE        this window's first push is refused whole: "too_large", "unsafe", … any other code is a failure
//   live_moves=off          from now on the room's server applies pushes as they come, also over rows moved meanwhile
//   live_reset=on           from now on it keeps no changes: who missed one gets the whole document
//   codoc_lib=good          the app offers a copy of the engine: also changed (digest of another) or nodigest
// Of the samples the manager is the owner; the engineer may edit them, the technician view.
import { createHash } from 'node:crypto';
import type { Person as Colleague, SyncRequest } from '../../../viewer/codoc/service.ts';
import type { OfficeActions, OfficeConfig } from '../../../viewer/office/actions.ts';
import { type Context, refuse, type Service } from '../types.ts';
import type { LiveDocument } from './codoc/document.ts';
import { askService, isPath } from './codoc/paths.ts';
import { codocOf, writerOf } from './codoc/room.ts';
import { liveSample } from './codoc/samples.ts';
import { sharedFrom } from './codoc/service.ts';
import { join } from './codoc/sharing.ts';
import { tellOthers, watchDocument } from './codoc/windows.ts';
import { writerIn } from './codoc/writer.ts';
import { hold } from './store.ts';

/** What a test has the server do from now on, or to somebody's next push. No screen asks for it. */
export interface ServerActions {
  codoc_rules: {
    ask: { moves?: boolean; kept?: number; refuse?: { eid: number; code: string } };
    answer: object;
  };
}

export async function config(ctx: Context): Promise<OfficeConfig> {
  const { query, room, person } = ctx;
  if (query.get('src') !== 'live') return {};
  const { rules, documents } = codocOf(room);
  if (query.get('live_moves') === 'off') rules.moves = false;
  if (query.get('live_reset') === 'on') rules.kept = 0;
  const id = Number(query.get('codoc'));
  const doc = id
    ? documents.find((one) => one.id === id)
    : await liveSample(ctx, query.get('live') ?? 'offer');
  return { codocId: doc?.id ?? id, ...(doc?.roles.has(person.eid) && { name: doc.name }) };
}

const meOf = ({ person: { eid, name } }: Context): Colleague => ({ eid, name });

/** What the address asks for around an exchange of this window. */
function beforeExchange(ctx: Context, doc: LiveDocument, { client, ops }: SyncRequest): void {
  const { query, room, now } = ctx;
  const service = codocOf(room);
  const code = query.get('live_refuse');
  const pushed = room.part('windows that have pushed', () => new Set<string>());
  if (ops !== '[]' && !pushed.has(client)) {
    pushed.add(client);
    if (code) service.rules.refuseNext.set(client, code);
  }
  if (query.get('colleague') === 'on')
    room.part(`writer in ${doc.id}`, () => writerIn(service, doc, writerOf(room)))(now());
}

/** The app's copy of the engine. A changed one, and one that nobody vouches for, leave a trace when they run. */
async function offeredEngine(ctx: Context, kind: string) {
  const shipped = await fetch(`${ctx.origin}/viewer/office/vendor/codoc/codoc.js`);
  const script = await shipped.text();
  const sha256 = createHash('sha256').update(script).digest('base64');
  const sent = kind === 'good' ? script : `window.changedEngineRan = true;\n${script}`;
  const url = hold(ctx, new TextEncoder().encode(sent), 'text/javascript');
  return kind === 'nodigest' ? { url } : { url, sha256 };
}

export const actions: Service<
  Pick<OfficeActions, 'codoc' | 'codoc_lib' | 'co_open' | 'open_live'> & ServerActions
> = {
  codoc({ m, path, body }, ctx) {
    const [, name = '', query] = /^codoc\/([\w-]+)(?:\?(.*))?$/s.exec(path) ?? [];
    if (!isPath(m, name)) return refuse('no_path', 'There is no such path.', 'هذا المسار غير موجود.', 404);
    if (name === 'create' && !ctx.person.can('edit-documents'))
      return refuse('no_right', 'You may not share documents.', 'ليست لديك صلاحية مشاركة المستندات.', 403);
    const ask = m === 'POST' ? body! : Object.fromEntries(new URLSearchParams(query));
    const service = codocOf(ctx.room);
    const doc = service.documents.find(({ id }) => 'id' in ask && id === Number(ask.id));
    const before = doc?.rev;
    if (doc && name === 'sync') beforeExchange(ctx, doc, ask as SyncRequest);
    const answer = askService(service, meOf(ctx), name, ask as never, ctx.now());
    if (doc && doc.rev !== before) tellOthers(ctx, doc.id);
    return answer as object;
  },

  codoc_lib(_, ctx) {
    const kind = ctx.query.get('codoc_lib');
    return kind
      ? offeredEngine(ctx, kind)
      : refuse('no_copy', 'The app has no copy of its own.', 'ليست لدى التطبيق نسخة خاصة.');
  },

  co_open({ id }, ctx) {
    watchDocument(ctx, id);
    return {};
  },

  /** Whoever may open the file joins. Without a live document, as after its end, the file itself is opened. */
  async open_live(ask, ctx) {
    const { device, person, now, room } = ctx;
    const origin = 'pid' in ask ? { pid: ask.pid, rel: ask.path } : ask;
    const doc = sharedFrom(codocOf(room), origin);
    if (doc) {
      join(doc, meOf(ctx), person.can('edit-documents') ? 'edit' : 'view', now());
      await device.openScreen({ screen: 'office', query: { src: 'live', codoc: doc.id } });
    } else if ('pid' in ask)
      await device.openScreen({ screen: 'office', query: { pid: ask.pid, file: ask.path } });
    return {};
  },

  codoc_rules({ moves, kept, refuse: next }, { room }) {
    const { rules, documents } = codocOf(room);
    Object.assign(rules, moves !== undefined && { moves }, kept !== undefined && { kept });
    for (const [client, { eid }] of documents.flatMap(({ windows }) => [...windows]))
      if (eid === next?.eid) rules.refuseNext.set(client, next.code);
    return {};
  },
};
