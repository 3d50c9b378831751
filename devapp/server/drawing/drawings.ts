// Saving a drawing, publishing it to Orvel, and what can be asked about saved drawings.
//
// The page's address can ask: `replaced=1` (somebody gives Orvel another picture right after each publish) and
// `orvel_state=down` (Orvel's state cannot be read).
import type { ServerReads, ServerWrites } from '../../../viewer/pdraw/actions.ts';
import { head, int, str, yes } from '../../../viewer/pdraw/base/values.ts';
import type { PanelStatus, SaveRequest } from '../../../viewer/pdraw/drawing/record.ts';
import { vkParse } from '../../../viewer/pdraw/model/variants.ts';
import { type Context, type Refusal, refuse, type Service } from '../types.ts';
import { defaultDrawing, isReplaced, isStale, noSuchDrawing, orvelState, wholeRecord } from './records.ts';
import {
  nextDrawingId,
  noSuchPanel,
  panelOf,
  panelsOf,
  type StoredDrawing,
  type StoredPanel,
} from './store.ts';

/**
 * Drawings live in their panel's list, and `inOrvel` holds the id of the one that Orvel shows. A
 * save checks the files, lets targetOf choose between replacing and adding, and then changes that
 * list. Publishing needs a drawing that is already stored; it marks it and points `inOrvel` at it.
 * The reads derive status and staleness from the same two, so they follow each write at once. Each
 * variant has these ten slots for itself.
 */
const SLOTS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9];
const TITLE_LENGTH = 190;

/**
 * Without `before` the save adds a drawing; with it, `slot` is the one which that drawing already
 * has.
 */
interface Target {
  before?: StoredDrawing;
  slot: number;
}

/** Such as "2026-03-09 14:05:00". */
export const timeOf = (ctx: Context) => new Date(ctx.now()).toISOString().slice(0, 19).replace('T', ' ');

/**
 * Eight base64 characters decode to six bytes, enough for the five of `%PDF-`, so the whole file
 * need not be decoded. Latin-1 maps each byte to one character, which lets the JPEG bytes FF D8 be
 * compared as text.
 */
const beginsWith = (base64: unknown, start: string) =>
  Buffer.from(str(base64).slice(0, 8), 'base64').toString('latin1').startsWith(start);

/**
 * A missing `svg` fails too, since undefined is not greater than 0. The thumbnail is not looked
 * at.
 */
const hasFiles = ({ jpg_base64, pdf_base64, svg }: SaveRequest) =>
  beginsWith(jpg_base64, '\xff\xd8') && beginsWith(pdf_base64, '%PDF-') && svg?.length > 0;

/**
 * The stored drawing that a save replaces, the slot of a further one, or why it has no place. A colleague's save, or one
 * whose answer was lost, may have taken the slot asked for: then the lowest free one is given, and nothing is overwritten.
 */
function targetOf({ drawings }: StoredPanel, ask: SaveRequest, vk: string): Target | Refusal {
  const ofVariant = drawings.filter((drawing) => drawing.vk === vk);
  // An id together with `as_new` goes on to the free slots. An id that belongs to another variant
  // is not found here.
  if (ask.drawing_id && !ask.as_new) {
    const before = ofVariant.find(({ id }) => id === ask.drawing_id);
    return before ? { before, slot: before.slot } : noSuchDrawing();
  }
  const free = SLOTS.filter((slot) => !ofVariant.some((drawing) => drawing.slot === slot));
  // A slot outside 0 to 9 is refused even while others are free; only a taken one is exchanged.
  if (!free.length || !SLOTS.includes(ask.slot))
    return refuse('no_slot', 'A variant has at most 10 drawings.', 'الحد الأقصى لكل متغيّر 10 رسومات.', 400);
  // `free` keeps the rising order of SLOTS: with 0, 1 and 3 taken, a request for 3 gets 2.
  return { slot: free.includes(ask.slot) ? ask.slot : free[0] };
}

export const writes: Service<Pick<ServerWrites, '/paneldraw/save' | '/paneldraw/publish'>> = {
  '/paneldraw/save'(ask, ctx) {
    const panel = panelOf(ctx.room, ask.orvel_id);
    if (!panel) return noSuchPanel();
    if (!hasFiles(ask))
      return refuse('bad_files', 'The picture or the PDF is missing.', 'الصورة أو ملف PDF غير موجود.', 400);
    const vk = vkParse(ask.variant).key;
    const target = targetOf(panel, ask, vk);
    // The field `ok` tells a refusal from a target, so Target must not get a field of that name.
    if ('ok' in target) return target;
    const { before, slot } = target;
    // The old fields come first and the new ones override them. What the save does not name, such
    // as `published_at`, therefore survives, and it is what makes `changed_since_publish` true.
    const drawing: StoredDrawing = {
      ...before,
      id: before?.id ?? nextDrawingId(panel),
      vk,
      slot,
      title: head(str(ask.title), TITLE_LENGTH),
      is_default: yes(ask.is_default) ? 1 : 0,
      status: 'saved',
      changed_since_publish: Boolean(before?.published_at),
      lines_hash: str(ask.lines_hash),
      moves: ask.moves,
      facts: ask.facts,
      scene: ask.scene,
      updated_at: timeOf(ctx),
      updated_by_name: ctx.person.name,
      files: { jpg: ask.jpg_base64, pdf: ask.pdf_base64, thumb: ask.thumb_base64, svg: ask.svg },
    };
    // This must run before the drawing is stored. The loop also clears the flag of `before`, which
    // the assignment below sets again; afterwards it would wipe the new default itself.
    if (drawing.is_default) for (const other of panel.drawings) if (other.vk === vk) other.is_default = 0;
    if (before) Object.assign(before, drawing);
    else panel.drawings.push(drawing);
    return { drawing: wholeRecord(panel, drawing) };
  },

  '/paneldraw/publish'({ orvel_id, drawing_id, variant, slot }, ctx) {
    const panel = panelOf(ctx.room, orvel_id);
    if (!panel) return noSuchPanel();
    if (!ctx.person.can('decide'))
      return refuse('forbidden', 'You may not publish to Orvel.', 'لا تملك صلاحية النشر إلى Orvel.', 403);
    // An id wins over variant and slot, which are compared only when the id is missing or 0.
    const drawing = panel.drawings.find((one) =>
      drawing_id ? one.id === drawing_id : one.vk === vkParse(variant).key && one.slot === slot,
    );
    if (!drawing) return refuse('not_saved', 'Save the drawing first.', 'احفظ الرسم أولاً.', 409);
    drawing.status = 'published';
    drawing.changed_since_publish = false;
    drawing.published_at = timeOf(ctx);
    drawing.published_by_name = ctx.person.name;
    // A panel has one such id, so publishing another drawing overwrites it, while the earlier
    // drawing keeps its status `published`.
    panel.inOrvel = drawing.id;
    // The answer is built while `inOrvel` still names this drawing; the replacement below shows
    // only in later reads.
    const answer = { drawing: wholeRecord(panel, drawing) };
    if (ctx.query.has('replaced')) panel.inOrvel = 0;
    return answer;
  },
};

/**
 * A panel without a default drawing gets an empty status. A replaced picture changes only `state`,
 * and `status` still tells what was last done here.
 */
function statusOf(panel: StoredPanel): PanelStatus {
  const drawing = defaultDrawing(panel, '');
  const status = drawing?.status ?? '';
  return {
    orvel_id: panel.id,
    status,
    state: isReplaced(panel, drawing) ? 'not_current' : status,
    stale: isStale(panel, drawing),
    changed_since_publish: drawing?.changed_since_publish ?? false,
  };
}

/**
 * Unknown ids drop out of the status list: three ids of which one is unknown give two items, so
 * they are to be matched by `orvel_id` and not by position.
 */
export const reads: Service<
  Pick<ServerReads, '/paneldraw/status' | '/paneldraw/drawing' | '/paneldraw/orvel-state'>
> = {
  '/paneldraw/status': ({ orvel_ids }, { room }) => ({
    items: str(orvel_ids)
      .split(',')
      .flatMap((id) => panelOf(room, id) ?? [])
      .map(statusOf),
  }),

  '/paneldraw/drawing'({ drawing_id, scene }, { room }) {
    // The request names no panel, so all are searched and the first drawing with the id wins. This
    // relies on ids that do not repeat between panels.
    for (const panel of panelsOf(room)) {
      const drawing = panel.drawings.find(({ id }) => id === int(drawing_id));
      if (drawing)
        return { drawing: { ...wholeRecord(panel, drawing), ...(scene && { scene: drawing.scene }) } };
    }
    return noSuchDrawing();
  },

  '/paneldraw/orvel-state'({ orvel_id, drawing_id }, { room, query }) {
    const panel = panelOf(room, orvel_id);
    if (!panel) return noSuchPanel();
    if (query.get('orvel_state') === 'down')
      return refuse('orvel_down', 'Orvel does not answer.', 'Orvel لا يستجيب.', 502);
    const drawing = panel.drawings.find(({ id }) => id === int(drawing_id));
    return { orvel: orvelState(panel, drawing) };
  },
};
