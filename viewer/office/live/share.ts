// Share live: makes the open document a live one, with the people chosen.
import type { Engine, SheetAdapter, WordAdapter } from '../../codoc/engine.ts';
import type { SheetState, WordState } from '../../codoc/records.ts';
import type { CodocPosts, FolderLiveSource, MemberChange } from '../../codoc/service.ts';
import { noVerdict } from '../../kit/failure.ts';
import { call } from '../base/app.ts';
import { confirmBox } from '../base/ask.ts';
import { cdPost } from '../base/live-server.ts';
import { toast } from '../base/page.ts';
import { recordsOf } from '../base/projects.ts';
import { busyWhy, convOk, mayEdit, WHY_CONV, WHY_KEY, waitWhy } from '../base/reasons.ts';
import { refused, run } from '../base/run.ts';
import { t } from '../base/texts.ts';
import { setSheetMode } from '../sheet/host.ts';
import { S } from '../state.ts';
import { setWordMode } from '../word/mode.ts';
import { coLib } from './engine.ts';
import { coPeople } from './people.ts';
import { coMe, namesOf } from './person.ts';
import { refusal } from './requests.ts';
import { coAdapter, coStart } from './session.ts';

type Created = CodocPosts['create']['answer'];

/** Makes the adapter by `coAdapter`, creates the live document on the server and starts its session. */
export type CreateStep = (engine: Engine, members: MemberChange[], note: string) => Promise<unknown>;

/** Why the document cannot be shared now; an English text, or '' when it can. */
export function shareWhy(): string {
  return (
    waitWhy() ||
    busyWhy() ||
    (mayEdit() ? '' : WHY_KEY) ||
    (S.kind === 'word' && !S.ed && !convOk() ? WHY_CONV : '')
  );
}

/** Puts the document into Edit. False: it did not open there, and the person was told. */
async function ensureEdit(): Promise<boolean> {
  if (S.mode !== 'edit') await (S.kind === 'word' ? setWordMode('edit') : setSheetMode('edit'));
  return S.mode === 'edit';
}

/** In no folder, a document that was shared before cannot be found on the server: only the person can tell. */
async function mayShareAgain(): Promise<boolean> {
  const question =
    'It may be shared already: no answer came the last time. Sharing it again makes a second document, while your colleagues write in the first one. Ask one of them first.';
  return !S.coPerhaps || confirmBox(t('Share live'), t(question), 'Share again', true);
}

export async function shareLive(): Promise<void> {
  if (refused(shareWhy()) || !(await mayShareAgain())) return;
  const engine = coLib();
  // It loads while the editor opens; what went wrong with it is told below.
  engine.catch(() => {});
  if (!(await ensureEdit()) || !(await run('Loading…', () => engine))) return;
  await coPeople({ name: S.name, owner: true, create: coCreate });
}

/** Shares the open document or, with a step of its own, the open letter. */
export async function coCreate(
  members: MemberChange[],
  note: string,
  create: CreateStep = createDocument,
): Promise<void> {
  await run('Sharing…', async () => {
    const engine = await coLib();
    // The editor or grid may be another than when an adapter was last made.
    if (!S.co) S.coA = null;
    await create(engine, members, note);
  });
}

async function firstState(adapter: WordAdapter | SheetAdapter): Promise<WordState | SheetState> {
  if (adapter.kind === 'word') return adapter.initial({ page: S.page, css: S.css, dir: S.dir, lang: S.lang });
  await S.grid?.commit();
  return adapter.initial();
}

function liveSource(): FolderLiveSource | null {
  if (S.src.kind !== 'folder') return null;
  const { pid, plabel, dir, rel, name } = S.src;
  return { pid, plabel, dir, rel, name, route: 'folder', stamp: S.stamp };
}

const createDocument: CreateStep = async (engine, members, note) => {
  const adapter = coAdapter(engine);
  const state = await firstState(adapter);
  const source = liveSource();
  const answer = await cdPost('create', {
    kind: adapter.kind,
    name: S.name,
    state: JSON.stringify(state),
    src: source ? JSON.stringify(source) : '',
    members: JSON.stringify(members),
    note,
    link_only: 0,
  });
  if (!answer.ok) {
    // The server knows a file in a folder again.
    if (noVerdict(answer) && !source) S.coPerhaps = true;
    if (answer.code !== 'live_exists' || !source) throw refusal(answer);
    const { pid, rel: path, name } = source;
    void call('open_live', { pid, path, name, how: 'exists', copies: answer.copies ?? 0 });
    return;
  }
  if (S.ed) S.edChanged = true;
  S.src = S.src.kind === 'folder' ? { ...S.src, live: true } : { kind: 'new', live: true };
  startShared(engine, answer, state, S.name);
};

/** Starts the session of the live document that was just created, and says with whom it is shared. */
export function startShared(
  engine: Engine,
  { doc, rev, members }: Created,
  state: WordState | SheetState,
  name: string,
): void {
  const n = namesOf(recordsOf(members).map((member) => member.name));
  toast(
    `${t('Shared live with %n.', { n })} ${t('Shared live — everyone here sees your changes as you type.')}`,
    'ok',
  );
  coStart(engine, {
    id: doc.id,
    rev,
    state,
    role: 'edit',
    owner: true,
    name: doc.name || name,
    me: coMe(),
    info: {},
  });
}
