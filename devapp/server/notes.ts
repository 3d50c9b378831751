// Writing and deleting workshop notes, from Install and from the app's Notes screen, which devapp/notes/ plays.
import type { InstallActions } from '../../viewer/install/actions.ts';
import type { WiringActions } from '../../viewer/wiring/actions.ts';
import type { NotesActions, NotesConfig } from '../notes/actions.ts';
import { markBy, setDetails, siteTime } from './done-list.ts';
import { itemsOf } from './items.ts';
import { NOTE_FILES, noteFields, notesOf, notesOn } from './note-store.ts';
import { pictureOf, submittalPages } from './pages.ts';
import { USUAL_SUBMITTAL } from './source-choice.ts';
import { type Context, refuse, type Service, type ServiceFile } from './types.ts';
import { wiresOf } from './wires.ts';

/**
 * `pp` becomes 0 when the address has none, since `Number(null)` is 0. The picture's key is
 * "file", a space and the id, which `page` below splits again at the space.
 */
export function config({ query, address }: Context): NotesConfig {
  const file = query.get('file');
  return {
    k: query.get('k') ?? '',
    name: query.get('name') ?? '',
    pp: Number(query.get('pp')),
    picture: file ? address('page', `file ${file}`) : '',
  };
}

/** The row of an item tells how many notes it has, so screens that poll hear of the change. */
function noteChanged(ctx: Context, k: string): void {
  // Counted for the whole room, whichever panel the note is on; `wsn_open` compares it before and
  // after the screen.
  notesOf(ctx.room).rev++;
  const items = itemsOf(ctx);
  // A key without a row among the items, such as the empty one of a general note, moves only the
  // revision.
  if (items.rows.has(k)) setDetails(items, k, noteFields(ctx.room, k));
}

/** The panel of an item or wire; for a general note the one that the Notes screen was opened for. */
const panelOf = (ctx: Context, k: string) =>
  k ? (itemsOf(ctx).rows.get(k) ?? wiresOf(ctx).rows.get(k))?.loc : ctx.query.get('loc');

const gone = () => refuse('not_found', 'This is no longer there.', 'لم يعد هذا موجوداً.', 404);

/**
 * Ids are compared as text because `page` cuts its id out of a string key. A deleted file counts
 * as unknown.
 */
const fileOf = (id: unknown) => NOTE_FILES.find((file) => !file.deleted && String(file.id) === String(id));

type Actions = Pick<InstallActions, 'note' | 'note_delete' | 'wsn_file' | 'wsn_open'> &
  Pick<WiringActions, 'wsn_counts'> &
  NotesActions;

export const actions: Service<Actions> = {
  note({ k, text, issue, pp, cguid }, ctx) {
    const { room, person, now } = ctx;
    if (!person.can('mark-done'))
      return refuse(
        'forbidden',
        'Only workshop technicians can add notes.',
        'إضافة الملاحظات متاحة لفنيي الورشة فقط.',
        403,
      );
    const loc = panelOf(ctx, k);
    // An unknown key and a general note without `loc` in the address both end here, before
    // anything is stored.
    if (!loc) return gone();
    if (!text.trim()) return refuse('empty', 'Write the note first.', 'اكتب الملاحظة أولاً.', 400);
    const notes = notesOf(room);
    // `cguid` makes sending twice harmless: a repeat adds nothing and gets the first note back
    // with the present count. Deleting leaves `sent` as it is, so a late repeat does not bring a
    // deleted note back.
    if (!notes.sent.has(cguid)) {
      const note = {
        id: notes.nextId++,
        ...markBy(person, siteTime(now())),
        bn: person.name,
        pp,
        issue,
        text: text.slice(0, 2000),
      };
      notes.sent.set(cguid, note);
      // Newest first. The list and `sent` hold the same note object.
      notes.list.unshift({ loc, k, note });
      noteChanged(ctx, k);
    }
    return { note: notes.sent.get(cguid), notes: notesOn(ctx, loc, k).length };
  },

  note_delete({ id }, ctx) {
    const notes = notesOf(ctx.room);
    const stored = notes.list.find(({ note }) => String(note.id) === String(id));
    if (!stored) return gone();
    if (stored.note.be !== ctx.person.eid && !ctx.person.can('undo-anybody'))
      return refuse(
        'not_yours',
        'Only its author or a manager can delete this note.',
        'لا يحذف هذه الملاحظة إلا كاتبها أو أحد المديرين.',
        403,
      );
    notes.list = notes.list.filter((one) => one !== stored);
    noteChanged(ctx, stored.k);
    return {};
  },

  // Where `note` would refuse for want of a panel, this looks under an empty one.
  note_list: ({ k }, ctx) => ({ notes: notesOn(ctx, panelOf(ctx, k) ?? '', k) }),

  wsn_counts({ loc }, ctx) {
    const { rows } = wiresOf(ctx);
    const counts: Record<string, number> = {};
    // Counts open notes by wire: two open and one resolved on the same wire give 2. Notes on
    // anything but a wire of this panel are skipped, and a wire without open notes has no entry.
    for (const { k, note } of notesOf(ctx.room).list)
      if (rows.get(k)?.loc === loc && !note.resolved_at) counts[k] = (counts[k] ?? 0) + 1;
    return { counts };
  },

  async wsn_open({ loc, panel, k, tag, pp }, { room, device }) {
    const { rev } = notesOf(room);
    await device.openScreen({ screen: 'notes', query: { loc, k, name: tag || panel, pp } });
    // Read anew after the wait, as `rev` above is a number copied before it. Anybody's note in the
    // room meanwhile also counts as a change.
    return { changed: notesOf(room).rev !== rev };
  },

  async wsn_file({ id }, { device }) {
    const file = fileOf(id);
    if (!file) return gone();
    await device.openScreen(
      file.kind === 'pdf'
        ? { screen: 'submittal', query: { startPage: file.pp } }
        : { screen: 'notes', query: { file: id, name: file.name! } },
    );
    return {};
  },
};

const THUMB = { w: 212, h: 150 };

export const files: ServiceFile['files'] = {
  async page(key, { room }) {
    const [size, id] = key.split(' ');
    const file = fileOf(id);
    if (!file) return null;
    // `pp` counts from 1, so page 1 is at index 0.
    const page = submittalPages(room, USUAL_SUBMITTAL)[file.pp - 1];
    const { pagePicture } = await import('../sample/drawings/picture.ts');
    const bytes = await (size === 'thumb' ? pagePicture(page.drawing, THUMB.w, THUMB.h) : pictureOf(page, 0));
    return { type: 'image/png', bytes };
  },
};
