// What the engineer must know about the open drawing, as one list. Chips, alert line and details are all made from it.
import { isolated, ltr } from '../../../kit/texts.ts';
import type { LayoutNote } from '../../base/layout.ts';
import type { OrvelCheckAnswer } from '../../base/orvel.ts';
import type { Dimensions } from '../../base/record.ts';
import { EN_T, errText, inSentence, isArabic, type Speaker, type Translate } from '../../base/texts.ts';
import { int, str, yes } from '../../base/values.ts';
import { hasSingleBoxEdits } from '../../drawing/compute.ts';
import { overlapNote } from '../../drawing/following.ts';
import { panelDrawings } from '../../drawing/slots.ts';
import type { ShellState, StateItem } from '../state.ts';

/**
 * Only `data` is required. The makers below must therefore cope with every other field being
 * absent.
 */
type Facts = Pick<ShellState, 'data'> &
  Partial<
    Pick<
      ShellState,
      | 'asNew'
      | 'keepStale'
      | 'lostEdits'
      | 'hasFollowed'
      | 'meantOverlaps'
      | 'orvelPartial'
      | 'orvelChg'
      | 'orvelc'
      | 'explain'
      | 'disc'
      | 'view'
      | 'auto'
      | 'model'
    >
  >;

export interface ItemOptions {
  T: Translate;
  host?: Speaker;
  phone?: boolean;
  /** An editor is alive. */
  editor?: boolean;
  canEdit?: boolean;
}

/**
 * Makes one item, or null when there is nothing to tell. Fields that it leaves out get their
 * defaults in `stateItems`.
 */
type Item = (
  S: Facts,
  options: ItemOptions,
) => (Pick<StateItem, 'sev' | 'chip' | 'full'> & Partial<StateItem>) | null;

export const PANEL_CHANGED = 'The panel changed since this drawing was saved.';

/**
 * A note without an Arabic text is shown in English rather than left blank.
 */
const noteText = (host: Speaker | undefined, { en, ar }: LayoutNote) => (isArabic(host) && ar) || en;

const stale: Item = (S, { T, host, canEdit }) => {
  // Once the user has answered the notice, it stays away until a load resets `keepStale`.
  if (!yes(S.data.stale) || S.keepStale) return null;
  const btns = [
    { pd: 'stalereset', label: T('Re-layout (your moves are lost)') },
    { pd: 'keepstale', label: T('Keep my moves'), ghost: true },
  ];
  // Moves that are kept can make parts overlap, so that warning joins the sentence on which the
  // user decides.
  const overlap = overlapNote(S);
  const full = T(PANEL_CHANGED) + (overlap ? ` ${noteText(host, overlap)}` : '');
  return { sev: 'warn', chip: T('Panel changed'), full, btns: canEdit ? btns : [], alert: true };
};

/**
 * A missing step or error shows as "?": the step "save" with no error ends in "(save: ?)".
 */
export const halfChangedText = (T: Translate, { step, error }: { step: string; error: string }) =>
  T('Orvel is half-changed and NOT saved (%1: %2)', step || '?', error || '?');

const orvelchg: Item = ({ orvelPartial, orvelChg }, { T, canEdit }) => {
  const chip = T('Orvel changed — save');
  // A half-done change outranks a finished one, because Orvel itself has not saved it. Its two
  // buttons do not depend on `canEdit`, unlike the save button below.
  if (orvelPartial) {
    const full = halfChangedText(T, orvelPartial);
    const btns = [
      { pd: 'orvelretry', label: T('Retry save') },
      { pd: 'orveldiscard', label: T('Discard Orvel changes'), ghost: true },
    ];
    return { sev: 'err', chip, full, btns, alert: true };
  }
  if (!orvelChg) return null;
  const full = T('Orvel was changed: %1. Save the drawing to keep it.', orvelChg.summary);
  return { sev: 'warn', chip, full, btns: canEdit ? [{ pd: 'save', label: T('Save') }] : [], alert: true };
};

/** A sentence and, where there is one, its detail. */
const explained = (sentence: string, detail: string) => (detail ? `${sentence}: ${detail}` : sentence);

/** In an Arabic sentence the parts of a date and time would change places, also where a line breaks between them. */
const inOnePiece = (time: string) => ltr(time.replaceAll(' ', '\u00a0').replaceAll('-', '-\u2060'));

const REPLACED =
  'The drawing is no longer the one Orvel shows — a robot draw or the Orvel panel editor replaced or dropped it.';
const REPLACED_PERHAPS_BY_OTHERS =
  'The drawing is no longer the one Orvel shows — another drawing of this panel, a robot draw or the Orvel panel editor replaced or dropped it.';

/**
 * The cases run from no state at all, through an unreadable one, to this drawing being current.
 * What is left was either not published or has been replaced.
 */
const orvel: Item = ({ data, asNew }, { T, host, phone }) => {
  const { orvel: state, drawing } = data;
  if (!state) return null;
  // Only an explicit false counts as a failure; an answer without `ok` goes on to the checks
  // below.
  if (state.ok === false)
    return {
      sev: 'warn',
      chip: T('Orvel ?'),
      full: explained(T('Orvel state could not be read'), errText(host, state)),
    };
  if (yes(state.ours?.current)) {
    const when = isArabic(host) ? inOnePiece(str(drawing?.published_at)) : str(drawing?.published_at);
    const by = drawing?.published_by_name ? ` ${T('by')} ${str(drawing.published_by_name)}` : '';
    // Empty without a publishing time, so the name of the publisher is never shown alone.
    const published = drawing?.published_at ? ` · ${T('Published')} ${when}${by}` : '';
    // Orvel still shows this drawing, but saves made after publishing have not reached it.
    if (yes(drawing?.changed_since_publish))
      return {
        sev: 'warn',
        chip: T('Changes not published'),
        full: T('Orvel has this drawing without its last saved changes — publish it') + published,
      };
    return {
      sev: 'ok',
      chip: T('In Orvel ✓'),
      full: T('In Orvel — the offer picture and the PDF') + published,
    };
  }
  // Any other warning, or none, reads as not published; only `not_current` means that the picture
  // was replaced.
  if (state.warning !== 'not_current')
    return { sev: 'info', chip: T('Not in Orvel'), full: T('Not published to Orvel yet') };
  // Another drawing is blamed only if the panel has one: with 12 open and 12 and 15 stored this is
  // true, with 12 alone false. `int` lets ids compare equal whether they come as numbers or text.
  const hasOthers = panelDrawings({ data }).some(({ id }) => int(id) !== int(drawing?.id));
  return {
    sev: 'err',
    chip: T('Replaced in Orvel'),
    full: T(hasOthers ? REPLACED_PERHAPS_BY_OTHERS : REPLACED),
    // A new drawing has no files to send yet, and its slot may be a colleague's by now.
    btns: !phone && !asNew && yes(drawing?.has_jpg) ? [{ pd: 'resend', label: T('Send again') }] : [],
    alert: true,
  };
};

/** Such as "800×1200×300". */
export const boxText = ({ w, h, d }: Dimensions) => (d ? [w, h, d] : [w, h]).map(Math.round).join('×');

/**
 * The order decides: a website estimate wins even when it has a box, then a box set by a
 * transformation, then any other box, and an error only when there is no box.
 */
const encl: Item = ({ explain }, { T, host }) => {
  if (!explain) return null;
  // A box without a width counts as none.
  const box = explain.encl?.w ? explain.encl : null;
  const size = box ? inSentence(host, boxText(box)) : '';
  if (explain.website) {
    const later = T('Orvel will confirm the box when the offer is generated.');
    return {
      sev: 'info',
      chip: T('Box estimated'),
      full: `${explained(T('Enclosure estimated by the website'), size)} · ${later}`,
    };
  }
  if (box?.source === 'transform_encl') {
    const full = T(
      'The transformation %1 replaces the enclosure: %2',
      isolated(box.trf_name || `#${box.trf_id}`),
      size,
    );
    return { sev: 'ok', chip: T('Replacement box %1', size), full };
  }
  if (box)
    return { sev: 'ok', chip: T('Orvel box %1', size), full: T('Orvel sizes this enclosure: %1', size) };
  // The check ran and found neither a box nor an error, so there is nothing to show.
  if (!explain.error) return null;
  // The error can be this very sentence; it is then dropped so that the text does not say it
  // twice.
  const sentence = T('Orvel could not be asked');
  return {
    sev: 'warn',
    chip: T('Orvel not asked'),
    full: explained(sentence, explain.error === sentence ? '' : explain.error),
  };
};

const disc: Item = ({ data, disc: found = [] }, { T, host, canEdit }) => {
  const offered = [
    { pd: 'relayout', label: T('Re-layout for this variant') },
    { pd: 'explain', label: T('Check with Orvel'), ghost: true },
  ];
  // Shared by both outcomes, so a drawing that matches can still be laid out again or checked.
  const both = { btns: canEdit ? offered : [], list: true };
  // Without a saved drawing there was nothing to compare, so an empty list is no proof of a match.
  if (!found.length)
    return data.drawing
      ? { sev: 'ok', chip: T('Matches ✓'), full: T('The drawing matches the panel'), ...both }
      : null;
  // One warning colours the whole chip: three differences with one warning give "Differences 3" as
  // `warn`, while each line keeps its own severity.
  return {
    sev: found.some(({ severity }) => severity === 'warning') ? 'warn' : 'info',
    chip: T('Differences %1', found.length),
    full: T('Differences'),
    lines: found.map(({ msg, args, severity }) => ({
      text: T(msg, ...args.map((value) => inSentence(host, value))),
      sev: severity,
    })),
    ...both,
  };
};

const nd: Item = ({ view, auto }, { T }) => {
  // The list of the view wins over that of the automatic layout, even when it is empty. A part
  // without a tag is named by its `pid`.
  const tags = (view?.notDrawn ?? auto?.notDrawn ?? []).map(({ tag, pid }) => tag || pid);
  return tags.length
    ? { sev: 'warn', chip: T('Not drawn %1', tags.length), full: T('Not drawn (no room)'), tags }
    : null;
};

const SINGLE_BOX_EDITS =
  'The changes of this drawing were made while the panel was drawn as one box. They are set aside: it is drawn as its two boxes now.';

const notes: Item = (S, { T, host }) => {
  const found = S.auto?.notes ?? [];
  const overlap = overlapNote(S);
  // The layout may already carry the overlap note; the English text identifies it, so it is not
  // listed twice.
  const isNew = overlap && !found.some(({ en }) => en === overlap.en);
  // `map` makes a new array, so the lines pushed below do not end up in the notes of the layout.
  const lines: StateItem['lines'] = (isNew ? [...found, overlap] : found).map((note) => ({
    text: noteText(host, note),
    sev: note.sev,
  }));
  if (hasSingleBoxEdits(S)) lines.push({ text: T(SINGLE_BOX_EDITS), sev: 'warn' });
  if (S.lostEdits?.length) {
    const tags = S.lostEdits.map((tag) => inSentence(host, tag)).join(isArabic(host) ? '، ' : ', ');
    lines.push({
      text: T('Your changes to parts that the panel no longer has are lost: %1', tags),
      sev: 'warn',
    });
  }
  if (!lines.length) return null;
  // A single warning among the lines is enough to raise the chip.
  const sev = lines.some((line) => line.sev === 'warn') ? 'warn' : 'info';
  return { sev, chip: T('Notes %1', lines.length), full: T('Notes'), lines };
};

/**
 * The phone is checked first, because there a missing editor is no failure. A caller that leaves
 * out `editor` gets the warning.
 */
const view: Item = (_S, { T, phone, editor }) => {
  const chip = T('View only');
  if (phone)
    return {
      sev: 'info',
      chip,
      full: T('View only on a phone — open the drawing on a computer to change or publish it.'),
    };
  return editor
    ? null
    : { sev: 'warn', chip, full: T('The drawing editor could not be loaded — view only.') };
};

/** Why Orvel does not let the panel be changed, in the user's language; empty when its answer does not say. */
export function lockReason(
  host: Speaker,
  { reason, reason_ar, error, error_ar, code }: OrvelCheckAnswer,
): string {
  // The Arabic texts are tried first for an Arabic host. If both are empty, the English reason,
  // the error and at last the bare code follow.
  return str((isArabic(host) && (reason_ar || error_ar)) || reason || error || code);
}

const lock: Item = ({ orvelc }, { T, host }) => {
  const answer = orvelc?.ans;
  // No item while the check runs or was not made, as `ans` is missing then; nor when the panel may
  // be changed.
  if (!answer || (answer.ok && yes(answer.editable))) return null;
  const reason = lockReason(host, answer) || T('Locked in Orvel');
  return { sev: 'info', chip: T('Locked in Orvel'), full: reason, title: reason };
};

/** By key, in the order of the chips and of the rows of the details. */
const ITEMS = { stale, orvelchg, orvel, encl, disc, nd, notes, view, lock };

export function stateItems(S: Facts, options?: Partial<ItemOptions>): StateItem[] {
  if (!S?.data) return [];
  // The entries keep the order in which `ITEMS` is written, so moving a key there moves its chip
  // and row and changes which alert comes first. The key also becomes `k`, by which closed alerts
  // are remembered.
  return Object.entries(ITEMS).flatMap(([k, make]) => {
    // `T` comes last so that a call without options, or with an undefined `T`, still gets English
    // texts.
    const item = make(S, { ...options, T: options?.T ?? EN_T });
    if (!item) return [];
    const {
      sev,
      chip,
      full,
      btns = [],
      alert = false,
      list = false,
      lines = [],
      tags = [],
      title = '',
    } = item;
    // Every field is filled in here, so the painters can read `btns.length` or `lines.map` without
    // checking.
    return [{ k, sev, chip, full, btns, alert, list, lines, tags, title }];
  });
}

/** The tips of the commands that items offer. */
export const BTN_TIP: Record<string, string> = {
  stalereset: 'Draw the panel again from its Orvel lines — your part moves are dropped',
  keepstale: 'Keep your moves and let them follow their parts',
  orvelretry: 'Try again to save the half-done Orvel change',
  orveldiscard: 'Undo the Orvel changes that were not saved',
  save: 'Save the drawing on the website (Orvel is not changed until you publish)',
  resend: 'Publish the saved picture and PDF to Orvel again',
  relayout: 'Lay the panel out again from its Orvel lines',
  explain: 'Ask Orvel which enclosure it picks for this panel',
};
