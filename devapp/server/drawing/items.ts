// Changes of a panel's items in Orvel: the check, removal and addition, and the two ways out of a half-done change.
//
// The page's address chooses what happens, with `orvel=` and words joined by commas:
//   the check   locked, manual (manual mode), offers (draft offers hold the panel), unreachable
//   a write     busy (every second time), refused, line_gone (somebody was quicker), partial (made, not saved),
//               unsaved (the same, told as a success), no_answer (nothing is made), lost (made, and the answer is lost),
//               other_box (the automatic mode takes a higher enclosure)
//   afterwards  stuck (neither the save nor the discard succeeds)
import type { ServerReads, ServerWrites } from '../../../viewer/pdraw/actions.ts';
import type { OrvelWriteAnswer, RemovalRequest } from '../../../viewer/pdraw/base/orvel.ts';
import type { PricedLine } from '../../../viewer/pdraw/base/record.ts';
import { int, num, str } from '../../../viewer/pdraw/base/values.ts';
import { type Context, type Refusal, refuse, type Service } from '../types.ts';
import { noSuchPanel, panelOf, panelsOf, type StoredPanel } from './store.ts';

const asks = ({ query }: Context, word: string) => str(query.get('orvel')).split(',').includes(word);

const LOCKED = {
  en: 'The panel is in a released offer — make a revision to change it.',
  ar: 'اللوحة ضمن عرض صادر — أنشئ مراجعة جديدة لتغييرها.',
};

const OFFERS = [
  { web_project_id: 501, label: 'Q-501 rev. B', released: 0 },
  { web_project_id: 502, released: 0 },
  { web_project_id: 488, label: 'Q-488', released: 1 },
  { web_project_id: 470, label: 'Q-470', released: 0, has_panel: 0 },
];

const REFUSALS = {
  forbidden: refuse('forbidden', 'You may not change panels.', 'ليست لديك صلاحية تغيير اللوحات.', 403),
  locked: refuse('locked', LOCKED.en, LOCKED.ar, 409),
  busy: refuse('orvel_busy', 'Orvel is busy with another panel.', 'Orvel مشغول بلوحة أخرى.', 409),
  refused: refuse('orvel_refused', 'Orvel refused the change.', 'رفض Orvel التغيير.', 422),
  lineGone: refuse('line_gone', 'This item is no longer in the panel.', 'لم يعد هذا البند في اللوحة.', 409),
  noItem: refuse('not_found', 'Orvel has no such item.', 'هذا البند غير موجود في Orvel.', 404),
  notSaved: refuse('save_failed', 'Orvel could not save the panel.', 'تعذّر على Orvel حفظ اللوحة.', 502),
  unreachable: refuse('orvel_down', 'Orvel does not answer.', 'Orvel لا يستجيب.', 502),
  noAnswer: refuse('bridge', 'The connection was lost.', 'انقطع الاتصال.'),
};

/** What Orvel holds of a panel beside its lines. */
const sessionOf = ({ room }: Context, { id }: StoredPanel) =>
  room.part(`pdraw-session-${id}`, () => ({
    /** The lines as last saved, while a change is not. */
    saved: null as PricedLine[] | null,
    wasBusy: false,
  }));

function removeItems(lines: PricedLine[], items: RemovalRequest['items']): PricedLine[] | Refusal {
  let left = lines;
  for (const { line_id, def_id, units } of items) {
    const line = left.find((one) => int(one.line_id) === line_id && int(one.def_id) === def_id);
    if (!line) return REFUSALS.lineGone;
    const qty = units > 0 ? int(line.qty) - units : 0;
    left = left.flatMap((one) => {
      if (one !== line) return one;
      return qty > 0 ? { ...line, qty, loads: line.loads?.slice(0, qty) } : [];
    });
    // Options belong to a definition within a section, and go with its last line.
    const inSection = (one: PricedLine) => one.section === line.section;
    if (!left.some((one) => inSection(one) && one.def_id === def_id))
      left = left.filter((one) => !inSection(one) || one.parent !== def_id);
  }
  return left;
}

function heightened(line: PricedLine): PricedLine {
  const height = num(line.height) + 200;
  return { ...line, height, function: str(line.function).replace(`X${line.height}X`, `X${height}X`) };
}

function savePanel(ctx: Context, panel: StoredPanel): void {
  sessionOf(ctx, panel).saved = null;
  // A save drops the drawing's picture.
  panel.inOrvel = 0;
}

/** The road of both writes. `change` answers the panel's new lines. */
function write(
  ctx: Context,
  orvelId: number,
  change: (lines: PricedLine[]) => PricedLine[] | Refusal,
): OrvelWriteAnswer | Refusal {
  const panel = panelOf(ctx.room, orvelId);
  if (!panel) return noSuchPanel();
  if (!ctx.person.can('decide')) return REFUSALS.forbidden;
  const session = sessionOf(ctx, panel);
  session.wasBusy = asks(ctx, 'busy') && !session.wasBusy;
  if (session.wasBusy) return REFUSALS.busy;
  if (asks(ctx, 'locked')) return REFUSALS.locked;
  if (asks(ctx, 'refused')) return REFUSALS.refused;
  if (asks(ctx, 'no_answer')) return REFUSALS.noAnswer;

  const lines = change(panel.lines);
  if (!Array.isArray(lines)) return lines;
  session.saved ??= panel.lines;
  panel.lines = asks(ctx, 'other_box')
    ? lines.map((line) => (line.enclosure ? heightened(line) : line))
    : lines;
  const save_error = REFUSALS.notSaved.error;
  if (asks(ctx, 'partial')) return { ...REFUSALS.notSaved, partial: 1, step: 'save', save_error };
  if (asks(ctx, 'unsaved')) return { saved: false, save_error };
  savePanel(ctx, panel);
  if (asks(ctx, 'line_gone')) return REFUSALS.lineGone;
  return asks(ctx, 'lost') ? REFUSALS.noAnswer : { saved: true };
}

function endSession(ctx: Context, orvelId: number, end: (panel: StoredPanel) => void): object {
  const panel = panelOf(ctx.room, orvelId);
  if (!panel) return noSuchPanel();
  if (!ctx.person.can('decide')) return REFUSALS.forbidden;
  if (asks(ctx, 'stuck')) return REFUSALS.unreachable;
  end(panel);
  return {};
}

export const reads: Service<Pick<ServerReads, '/paneldraw/orvel-check'>> = {
  '/paneldraw/orvel-check'({ orvel_id }, ctx) {
    if (!panelOf(ctx.room, orvel_id)) return noSuchPanel();
    if (!ctx.person.can('decide')) return REFUSALS.forbidden;
    if (asks(ctx, 'unreachable')) return REFUSALS.unreachable;
    if (asks(ctx, 'locked')) return { editable: 0, reason: LOCKED.en, reason_ar: LOCKED.ar };
    return { editable: 1, manual_mode: asks(ctx, 'manual'), offers: asks(ctx, 'offers') ? OFFERS : [] };
  },
};

type Paths = '/paneldraw/orvel-remove' | '/paneldraw/orvel-add' | '/panels/save' | '/panels/open';

export const writes: Service<Pick<ServerWrites, Paths>> = {
  '/paneldraw/orvel-remove': ({ orvel_id, items }, ctx) =>
    write(ctx, orvel_id, (lines) => removeItems(lines, items)),

  '/paneldraw/orvel-add': ({ orvel_id, function_id, qty, section_id, parent_id }, ctx) =>
    write(ctx, orvel_id, (lines) => {
      // The definitions that this Orvel knows are those of the offer's lines.
      const known = panelsOf(ctx.room).flatMap((panel) => panel.lines);
      const definition = known.find(({ def_id }) => def_id === function_id);
      if (!definition) return REFUSALS.noItem;
      const { loads, designation, ...fields } = definition;
      const line_id = ++ctx.room.part('pdraw-line-ids', () => ({ last: 9_000_000 })).last;
      return [...lines, { ...fields, line_id, qty, section: section_id, parent: parent_id }];
    }),

  '/panels/save': ({ orvel_id }, ctx) => endSession(ctx, orvel_id, (panel) => savePanel(ctx, panel)),

  '/panels/open': ({ orvel_id }, ctx) =>
    endSession(ctx, orvel_id, (panel) => {
      const session = sessionOf(ctx, panel);
      panel.lines = session.saved ?? panel.lines;
      session.saved = null;
    }),
};
