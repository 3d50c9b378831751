// The way to the co-editing service. It knows no HTTP and no clock, so tests run it as fast as they can:
//
//   const service = freshService([samir, lina]);
//   const made = askService(service, samir, 'create', { kind: 'word', state: JSON.stringify(state), … }, now);
//   const answer = askService(service, lina, 'sync', { id: made.doc.id, client: 'c1', rev: 1, ops, caret: '' }, now);
//
// The ops in its answers are its own: read them, and change copies.
import type { BridgeResult } from '../../../../viewer/bridge/contract.ts';
import { clone } from '../../../../viewer/codoc/model/stable.ts';
import type { FolderLiveSource, Person, SavedStamp } from '../../../../viewer/codoc/service.ts';
import { exchange, infoOf } from './exchange.ts';
import { HISTORY } from './history.ts';
import { readJson } from './input.ts';
import { beginSave, endSave, recordSave } from './saves.ts';
import {
  type Call,
  type CodocService,
  type DocumentCall,
  type Handlers,
  opened,
  type Paths,
  whyNotWritable,
} from './service.ts';
import { GENERAL, SHARING } from './sharing.ts';

const OF_DOCUMENT: Handlers<Exclude<keyof Paths, keyof typeof GENERAL>, DocumentCall> = {
  ...SHARING,
  ...HISTORY,

  open(_, { doc, me, role }) {
    const { id, name, src, saved, state, rev, owner } = doc;
    return {
      doc: { id, kind: state.k, name, src, saved },
      rev,
      state: clone(state),
      role,
      owner: owner.eid === me.eid,
      me,
      info: infoOf(doc, role),
    };
  },

  sync: (ask, { service, doc, me, role, now }) => exchange(service.rules, doc, me, role, ask, now),

  'save-begin': ({ client }, call) =>
    whyNotWritable(call) ?? beginSave(call.doc, call.me, client, call.now) ?? {},

  saved({ client, rev, ok, stamp, src }, call) {
    const { doc, me, now } = call;
    endSave(doc, client);
    if (!Number(ok)) return {};
    // A letter has no stamp: it comes as an empty record.
    const file = readJson<Partial<SavedStamp>>(stamp, {});
    const written = {
      rev: Number(rev),
      ...(file.modified && { stamp: file as SavedStamp }),
      ...(src && { src: readJson<FolderLiveSource | undefined>(src, undefined) }),
    };
    return whyNotWritable(call) ?? { saved: recordSave(doc, me, written, now) };
  },
};

const PATHS = { ...GENERAL, ...OF_DOCUMENT };

const READ = ['open', 'people', 'log', 'versions', 'version'];

export const isPath = (method: string, name: string): name is keyof Paths =>
  Object.hasOwn(PATHS, name) && READ.includes(name) === (method === 'GET');

export function askService<Name extends keyof Paths>(
  service: CodocService,
  me: Person,
  path: Name,
  ask: Paths[Name]['ask'],
  now: number,
): BridgeResult<Paths[Name]['answer']> {
  const general: Call = { service, me, now };
  const call = path in GENERAL ? general : opened(general, 'id' in ask && ask.id);
  if ('code' in call) return call as BridgeResult<Paths[Name]['answer']>;
  const answer = PATHS[path] as unknown as (ask: object, at: Call) => Paths[Name]['answer'];
  return { ok: true, ...answer(ask, call) };
}
