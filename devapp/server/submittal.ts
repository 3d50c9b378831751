// A submittal: its file, who may do what with it, and what was decided. `doc` in a page's address chooses another one
// than the usual: "locked" (against changes), "long" (300 pages), "change" (a drawing change under review) or
// "newer" (the next revision).
import { setTimeout as wait } from 'node:timers/promises';
import type { AttachedFile, SubmittalActions } from '../../viewer/submittal/actions.ts';
import type { SubmittalConfig } from '../../viewer/submittal/state.ts';
import { drawingSet, type SetOptions } from '../sample/index.ts';
import { groupMarks, startRound } from './marks.ts';
import { projectOf, revisionOf } from './project.ts';
import { REVISIONS, sourceOf, submittalIdOf } from './source-choice.ts';
import { type Context, type Refusal, type Room, refuse, type Service, type ServiceFile } from './types.ts';

interface Submittal {
  /** The file in use: the drawing set until somebody saves marks into it. */
  file: Promise<Uint8Array>;
  status: string;
  /** Files that a customer attached to a decline that is not sent yet. */
  attached: AttachedFile[];
  /** Open notes of the workshop, and how many of them went out with an earlier change. */
  notes: { open: number; sent: number };
  /** The revision letter that the next change may create; '' while one is being prepared. */
  next: string;
}

const KINDS: Record<string, SetOptions> = {
  submittal: {},
  locked: { locked: true },
  long: { pages: 300 },
  change: {},
  newer: {},
};

const keyOf = ({ query }: Context) => query.get('doc') || 'submittal';
const shownIn = (room: Room, key: string) =>
  revisionOf(room, REVISIONS[submittalIdOf(key)] ?? projectOf(room).revision);

const submittal = (room: Room, key: string): Submittal =>
  room.part(`submittal ${key}`, () => ({
    file: drawingSet(shownIn(room, key), KINDS[key]),
    status: '',
    attached: [],
    notes: { open: 3, sent: 1 },
    next: 'D',
  }));

export function config(ctx: Context): Partial<SubmittalConfig> {
  const { person, room, query } = ctx;
  const key = keyOf(ctx);
  const { status } = submittal(room, key);
  const { number, revision, title } = shownIn(room, key);
  const customer = !person.staff;
  const review = key === 'change';
  const undecided = !['Approved', 'Declined'].includes(status);
  return {
    mode: customer ? 'guest' : 'staff',
    kind: 'SUBMITTAL',
    docUrl: ctx.address('doc', key),
    docKey: `${room.name} ${person.eid} ${key}`,
    docId: submittalIdOf(key),
    name: `${number} Rev ${revision}.pdf`,
    title,
    author: person.name,
    status,
    can: {
      markup: true,
      approve: customer && undecided,
      decline: customer && undecided,
      attach: customer,
      save: !customer && !review,
      rework: person.can('decide') && !review,
      reject: person.can('decide') && review,
      share: true,
      whatsapp: true,
      open: true,
      info: true,
    },
    shared: customer ? null : { eid: person.eid, lead: person.can('lead') },
    wired: person.can('mark-done')
      ? { project_id: 26118, archiver_id: submittalIdOf(key), canOpen: true }
      : null,
    startPage: query.get('startPage') ?? 0,
    find: query.get('find') ?? '',
  };
}

export const files: ServiceFile['files'] = {
  async doc(key, { room }) {
    if (!Object.hasOwn(KINDS, key)) return null;
    return { type: 'application/pdf', bytes: await submittal(room, key).file };
  },
};

const here = (ctx: Context) => submittal(ctx.room, keyOf(ctx));
const say = ({ query }: Context, english: string, arabic: string) =>
  query.get('lang') === 'ar' ? arabic : english;

/** Takes as long as a small upload, and tells how far it is. */
async function upload(ctx: Context): Promise<void> {
  for (const percent of [30, 80]) {
    ctx.progress(say(ctx, 'Uploading', 'جارٍ الرفع'), percent);
    await wait(120);
  }
}

/** The workshop hears of it too: it reads the newest submittal that the customer has approved. */
async function decide(ctx: Context, status: 'Approved' | 'Declined') {
  await upload(ctx);
  here(ctx).status = status;
  const id = submittalIdOf(keyOf(ctx));
  const issued = sourceOf(ctx.room).submittals.find(({ archiver_id }) => archiver_id === id);
  if (issued) issued.client = status.toLowerCase();
  return {};
}

const LIMIT = 25 * 2 ** 20;

async function attach(ctx: Context): Promise<{ files: AttachedFile[]; error?: string }> {
  const { attached } = here(ctx);
  const file = await ctx.device.pickFile({
    accept: 'image/*,.pdf,.dwg,.dxf,.doc,.docx,.xls,.xlsx,.zip',
  });
  if (!file) return { files: [] };
  await upload(ctx);
  if (file.bytes.length > LIMIT)
    return { files: [], error: say(ctx, 'This file is larger than 25 MB.', 'هذا الملف أكبر من 25 MB.') };
  if (attached.length === 20)
    return { files: [], error: say(ctx, 'No more than 20 files.', 'لا يمكن إرفاق أكثر من 20 ملفاً.') };
  const taken = { id: ctx.now(), name: file.name, size: file.bytes.length };
  attached.push(taken);
  return { files: [taken] };
}

async function share({ name }: { name: string }, ctx: Context): Promise<Record<string, never> | Refusal> {
  const sent = await ctx.device.share({ slot: 'pdf', name });
  return sent ? {} : refuse('cancelled', 'Cancelled.', 'أُلغيت المشاركة.');
}

export const actions: Service<
  Omit<SubmittalActions, 'gm_get' | 'gm_put' | 'gm_del' | 'page_stats' | 'wpaths' | 'open_wiring'>
> = {
  approve: (_, ctx) => decide(ctx, 'Approved'),

  async decline(_, ctx) {
    here(ctx).attached = [];
    return decide(ctx, 'Declined');
  },

  ccr_attach: (_, ctx) => attach(ctx),

  ccr_attach_remove({ id }, ctx) {
    const now = here(ctx);
    now.attached = now.attached.filter((file) => String(file.id) !== String(id));
    return {};
  },

  async save({ shared }, ctx) {
    const pdf = ctx.bytes('pdf');
    const { person, room } = ctx;
    if (!person.can('lead'))
      return refuse('forbidden', 'Only the group leader saves.', 'الحفظ لقائد المجموعة فقط.', 403);
    await upload(ctx);
    here(ctx).file = Promise.resolve(pdf);
    if (shared) {
      const group = groupMarks(room, submittalIdOf(keyOf(ctx)));
      startRound(group, [...group.marks.keys()], person);
    }
    return { reload: true };
  },

  async rework({ revise_first, ws_notes }, ctx) {
    const now = here(ctx);
    await upload(ctx);
    now.status = 'Changes requested';
    if (revise_first === '1') now.next = '';
    if (ws_notes === '1') now.notes.sent = now.notes.open;
    return {};
  },

  rvcaps(_, ctx) {
    const { next } = here(ctx);
    return {
      ready: next !== '',
      base_issued: true,
      label: next
        ? say(ctx, `Create Rev ${next} first`, `إنشاء المراجعة ${next} أولاً`)
        : say(ctx, 'Create a new revision first', 'إنشاء مراجعة جديدة أولاً'),
      hint: say(ctx, 'Rev C was issued to the customer.', 'أُرسلت المراجعة C إلى العميل.'),
      why: say(ctx, 'A new revision is already being prepared.', 'يجري تجهيز مراجعة جديدة.'),
    };
  },

  wsn_count(_, ctx) {
    const { open, sent } = here(ctx).notes;
    return { open, unsent: open - sent, sent_open: sent };
  },

  async reject(_, ctx) {
    await upload(ctx);
    return {};
  },

  share,
  whatsapp: share,
  open: share,

  async minimize({ page }, ctx) {
    // The page comes one higher than the one being read; a start page counts from 1.
    await ctx.device.minimize({ query: { startPage: page - 1 } });
    return {};
  },

  info: () => ({}),

  async openUrl({ url }, ctx) {
    await ctx.device.openUrl({ url });
    return {};
  },
};
