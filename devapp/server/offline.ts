// What the app does between a page and its server, so that work goes on without network: it keeps one-panel taps and
// sends them later, and it keeps the lists, page pictures and models that the phone has had.
//
// The queue is sent as soon as the app has network again. With `queue=manual` in a page's address it waits for `flush`
// or the next tap.
import type { BridgeResult } from '../../viewer/bridge/contract.ts';
import type { DoneAnswer, DoneRow, DoneTap } from '../../viewer/workshop/record.ts';
import { markBy, siteTime } from './done-list.ts';
import { takeNews } from './office/codoc/windows.ts';
import { queueOf, type WaitingTap, waitingCount, withWaitingTap } from './offline-queue.ts';
import { askService, type Services } from './services.ts';
import { type Context, refuse } from './types.ts';

/** What the app tells a page by itself: the arguments of `__varoPush`. */
export type Push = [name: 'live' | 'pending' | 'conflict' | 'codoc', data: object];

type Row = DoneRow & { tag?: string };
type Answer = BridgeResult<DoneAnswer<Row> & { rows?: Row[] }>;
type Ask = Record<string, unknown>;

interface PhoneStore {
  /** Answers by `keyOf` their question. */
  answers: Map<string, Answer>;
  /** The newest state of each row that any answer brought. */
  rows: Map<string, Row>;
  /** What Install has not been told yet. */
  pushes: Push[];
  /** Settles when the queue is sent; null while it is not being sent. */
  sending: Promise<void> | null;
}

const storeOf = ({ room, person }: Context) =>
  room.part(
    `phone of ${person.eid}`,
    (): PhoneStore => ({ answers: new Map(), rows: new Map(), pushes: [], sending: null }),
  );

/** The taps that the queue takes. One for several panels needs the server. */
const QUEUED = ['done', 'wiring_done'];
/** What the app does without its server. */
const LOCAL = ['haptic', 'route_k', 'pdf', 'show3d', 'route3d'];
const OFFICE_LOCAL = ['haptic', 'pick_image', 'share', 'phone', 'openwith'];

const noConnection = () => refuse('offline', 'No connection.', 'لا يوجد اتصال.', 0);

/** The actions whose answers are kept, with the fields that tell one question from another. */
const KEPT: Record<string, string[] | undefined> = {
  panels: [],
  items: ['loc'],
  item: ['k'],
  wires: ['loc'],
  paths: ['pp'],
  wiring_device: ['export_id', 'node'],
  page: ['aid', 'pp', 'hi'],
  glb: ['export_id'],
};

/** Null where nothing is kept, as for a poll: only the server can tell what has changed. */
function keyOf(action: string, ask: Ask, { screen }: Context): string | null {
  const fields = KEPT[action];
  const isPoll = ask.since || (action === 'panels' && ask.bg);
  return fields && !isPoll ? JSON.stringify([screen, action, ...fields.map((name) => ask[name])]) : null;
}

const withRows = (answer: Answer, change: (row: Row) => Row): Answer =>
  answer.ok
    ? {
        ...answer,
        ...(answer.row && { row: change(answer.row) }),
        ...(answer.rows && { rows: answer.rows.map(change) }),
      }
    : answer;

async function askServer(services: Services, action: string, ask: Ask, ctx: Context): Promise<Answer> {
  const store = storeOf(ctx);
  const answer = await askService(services, action, ask, ctx);
  const { row, rows = [], items = [] } = answer as DoneAnswer<Row> & { rows?: Row[] };
  const twins = action === 'done_many' ? items.map((twin) => twin.row) : [];
  for (const one of [row, ...rows, ...twins]) if (one) store.rows.set(one.k, one);
  const key = keyOf(action, ask, ctx);
  if (key && answer.ok) store.answers.set(key, answer);
  return answer;
}

async function askPhone(services: Services, action: string, ask: Ask, ctx: Context): Promise<Answer> {
  // The drawing page needs the network only for `api`, and its `done` is no tap.
  if (ctx.screen === 'pdraw' && action !== 'api') return askService(services, action, ask, ctx);
  // The Word / Excel screen's `pdf` is made by the server.
  if (ctx.screen === 'office')
    return OFFICE_LOCAL.includes(action) ? askService(services, action, ask, ctx) : noConnection();
  if (QUEUED.includes(action)) {
    const mark = markBy(ctx.person, siteTime(ctx.now()));
    queueOf(ctx).push({ screen: ctx.screen, action, tap: ask as unknown as DoneTap, mark });
    return { ok: true, queued: true, n: waitingCount(ctx) };
  }
  const { answers, rows } = storeOf(ctx);
  const kept = answers.get(keyOf(action, ask, ctx) ?? '');
  if (!kept && !LOCAL.includes(action)) return noConnection();
  // A page that is on the phone has its words there too, so any item's tag can be found on it.
  if (!kept || action === 'page') return askService(services, action, ask, ctx);
  return withRows(kept, (row) => ({ ...row, ...rows.get(row.k) }));
}

/** Sends one tap, and gives the reason when it is refused. */
async function send(
  services: Services,
  { screen, action, tap }: WaitingTap,
  ctx: Context,
): Promise<string | null> {
  const answer = await askServer(services, action, { ...tap }, { ...ctx, screen });
  if (answer.ok) return null;
  const row = storeOf(ctx).rows.get(tap.k);
  // The server has it already: the answer to an earlier try was lost.
  const isStored = row?.d === tap.done && (!tap.done || row.be === ctx.person.eid);
  if (answer.code === 'changed_meanwhile' && isStored) return null;
  return `${row?.tag || tap.k}: ${ctx.query.get('lang') === 'ar' ? answer.error_ar : answer.error}`;
}

async function sendInOrder(services: Services, ctx: Context): Promise<void> {
  const { pushes } = storeOf(ctx);
  const queue = queueOf(ctx);
  const tellsInstall = queue.some(({ screen }) => screen === 'install');
  // Later taps on a refused row go with it: an Undo must not take back the mark that its own Done lost to.
  const refused = new Set<string>();
  for (; queue.length > 0; queue.shift()) {
    const { tap, screen } = queue[0];
    const msg = refused.has(tap.k) ? null : await send(services, queue[0], ctx);
    if (msg === null) continue;
    refused.add(tap.k);
    if (screen === 'install') pushes.push(['conflict', { msg }]);
  }
  if (tellsInstall) pushes.push(['pending', { n: 0 }], ['live', {}]);
}

function sendQueue(services: Services, ctx: Context): Promise<void> {
  const store = storeOf(ctx);
  store.sending ??= sendInOrder(services, ctx).finally(() => {
    store.sending = null;
  });
  return store.sending;
}

/** The app has found that it has network. */
export async function networkBack(services: Services, ctx: Context): Promise<void> {
  if (ctx.query.get('queue') !== 'manual' && queueOf(ctx).length > 0) await sendQueue(services, ctx);
}

/** What the calling page is to be told now. Only Install and live documents take pushes. */
export function takePushes(ctx: Context): Push[] {
  if (ctx.screen === 'install') return storeOf(ctx).pushes.splice(0);
  const id = ctx.screen === 'office' ? takeNews(ctx) : null;
  return id === null ? [] : [['codoc', { id }]];
}

/** The app's answer to a page's call while `trouble` lasts. Rows show the taps that still wait. */
export async function answerCall(
  services: Services,
  action: string,
  ask: unknown,
  ctx: Context,
  trouble: string,
): Promise<Answer> {
  if (trouble === 'fail')
    return refuse('error', 'The server could not do this.', 'تعذّر على الخادم تنفيذ ذلك.', 500);
  const online = trouble !== 'offline';
  const queue = queueOf(ctx);
  // A new tap must not overtake those that wait.
  const sends = [...QUEUED, 'done_many', 'flush'].includes(action);
  if (online && queue.length > 0) await (sends ? sendQueue : networkBack)(services, ctx);
  if (action === 'pending' || action === 'flush') return { ok: true, n: waitingCount(ctx) };
  const answer = await (online ? askServer : askPhone)(services, action, (ask ?? {}) as Ask, ctx);
  return queue.length > 0 && KEPT[action] ? withRows(answer, (row) => withWaitingTap(queue, row)) : answer;
}
