// What the context menu offers for a selection, and why an entry is greyed. Pure.

import type { Placement } from '../../../base/layout.ts';
import { EN_T, type Translate } from '../../../base/texts.ts';
import { int, isObj, str } from '../../../base/values.ts';
import { labelOf } from '../../../moves/application.ts';
import type { HiddenItem, MovesDocument, Shape } from '../../../moves/document.ts';
import { hasMove } from '../../../moves/operations.ts';
import { isBusbarLine } from '../../commands/elements.ts';
import type { EditorIcon } from '../../icons.ts';
import type { MenuEntry, MenuRow } from '../../menu-rows.ts';

/**
 * Turns placements and drawn shapes into flat descriptors, and a list of those plus a context into
 * menu rows. describe() handles one thing at a time; menuModel() then drops empty descriptors,
 * settles the translator and picks one builder by mode, count and kind. The builders get their
 * rows from entry(), which joins the wording in ENTRIES with a Verdict that sets the enabled state
 * and the reason. Nothing is kept between calls: the clipboard count, the hidden items and the
 * Orvel answers arrive in the context.
 */
export interface ShapeDescriptor {
  id: string;
  kind: 'shape';
  t: Shape['t'];
  locked: boolean;
}

export interface PartDescriptor {
  id: string;
  skey?: string;
  /** "orvel" has a priced line behind it; "gen" is generated and movable without one, such as a name plate. */
  kind: 'added' | 'fixed' | 'orvel' | 'gen';
  role: string;
  /**
   * Above zero when an Orvel line stands behind the part. orvelCan() refuses anything else without
   * asking the hook.
   */
  line_id: number;
  def_id: number;
  locked: boolean;
  /** The user moved, turned, resized or mirrored it. */
  hasEdit: boolean;
  enclosure: boolean;
  label: string;
  /**
   * The placement itself, not a copy; the busbar test and the Orvel hook need more of it than the
   * fields above.
   */
  pl: Placement;
}

/** One selected thing as the menu sees it. */
export type MenuDescriptor = ShapeDescriptor | PartDescriptor;

/**
 * A reason counts only while ok is false: entry() blanks it for an enabled row.
 */
export interface Verdict {
  ok: boolean;
  reason?: string;
}

/**
 * Each field may be missing. No clip counts as 0, no hidden as an empty list, no ds or orvel
 * leaves those rows out, and a missing Orvel answer is a refusal.
 */
export interface MenuContext {
  /** "view" is read-only; anything else edits. */
  mode?: string;
  T?: Translate;
  /** How many elements the clipboard holds. */
  clip?: number;
  hidden?: Pick<HiddenItem, 'skey' | 'label'>[];
  /** The Datasheets entry exists. */
  ds?: boolean;
  /** The Orvel entries exist. */
  orvel?: boolean;
  /** May this part be changed in Orvel? */
  orvelCan?(part: PartDescriptor): Verdict;
  /** May an item be added to the panel? */
  orvelPanel?: Verdict | null;
}

/**
 * menuModel() fills in T once, so the builders can call it without a check.
 */
type Context = MenuContext & { T: Translate };

/**
 * The order decides: an added placement stays "added" even when it is not movable. Only an
 * explicit false makes a part fixed; a missing movable does not. After that, line_id 12 gives
 * "orvel" and 0 gives "gen".
 */
function kindOf(pl: Placement): PartDescriptor['kind'] {
  if (pl.added) return 'added';
  if (pl.movable === false) return 'fixed';
  return int(pl.line_id) > 0 ? 'orvel' : 'gen';
}

export function describe(
  thing?: Placement | Shape | null,
  moves?: MovesDocument | null,
): MenuDescriptor | undefined {
  // An id that no longer resolves ends here as undefined, which callers drop from the list.
  if (!isObj(thing)) return undefined;
  const shape = thing as Shape & Partial<Placement>;
  // Shapes and placements arrive through one parameter. A shape has t and id but neither sym nor
  // pid; anything else is read as a placement.
  if (shape.t && shape.id && !shape.sym && !shape.pid)
    return { id: shape.id, kind: 'shape', t: shape.t, locked: !!shape.lock };
  const pl = thing as Placement;
  // hasEdit stays false for an added symbol and when no moves document is given, so there is then
  // no move to reset.
  return {
    id: pl.pid,
    skey: pl.skey,
    kind: kindOf(pl),
    role: str(pl.role),
    line_id: int(pl.line_id),
    def_id: int(pl.def_id),
    locked: !!pl.lock,
    hasEdit: !pl.added && !!moves && hasMove(moves, str(pl.skey)),
    enclosure: pl.role === 'enclosure',
    label: labelOf(pl),
    pl,
  };
}

type Wording = Pick<MenuEntry, 'label'> & Partial<Pick<MenuEntry, 'kbd' | 'danger'>> & { icon?: EditorIcon };

/**
 * The satisfies clause checks each wording yet keeps the literal keys, so entry() accepts no id
 * outside this table. Labels are English source texts that entry() translates; %1 is filled by the
 * caller that knows the number.
 */
const ENTRIES = {
  props: { label: 'Properties', kbd: 'Enter', icon: 'props' },
  ds: { label: 'Datasheets…', icon: 'ds' },
  fit: { label: 'Fit', kbd: 'F', icon: 'fit' },
  z100: { label: '1 : 1', kbd: '0', icon: 'z100' },
  paste: { label: 'Paste', kbd: 'Ctrl+V', icon: 'paste' },
  addsym: { label: 'Add symbol…', icon: 'add' },
  orveladd: { label: 'Add an item in Orvel here…', icon: 'orveladd' },
  selall: { label: 'Select all', kbd: 'Ctrl+A', icon: 'all' },
  hidden: { label: 'Show hidden (%1)', icon: 'eye' },
  showall: { label: 'Show all' },
  copy: { label: 'Copy', kbd: 'Ctrl+C', icon: 'copy' },
  dup: { label: 'Duplicate', kbd: 'Ctrl+D', icon: 'dup' },
  delete: { label: 'Delete', kbd: 'Del', icon: 'del', danger: true },
  rot90: { label: 'Rotate 90°', kbd: 'R', icon: 'rot' },
  rotm90: { label: 'Rotate −90°', kbd: 'Shift+R', icon: 'rotm' },
  mirror: { label: 'Mirror', icon: 'mirror' },
  mirx: { label: 'Horizontal', kbd: 'M' },
  miry: { label: 'Vertical', kbd: 'Shift+M' },
  front: { label: 'Bring to front', icon: 'front' },
  back: { label: 'Send to back', icon: 'back' },
  lock: { label: 'Lock position', kbd: 'Ctrl+L', icon: 'lock' },
  unlock: { label: 'Unlock position', kbd: 'Ctrl+L', icon: 'unlock' },
  hide: { label: 'Hide item', icon: 'hide' },
  swap: { label: 'Swap with…', icon: 'swap' },
  reset: { label: "Reset this part's move", icon: 'reset' },
  orveldel: { label: 'Delete from Orvel…', kbd: 'Shift+Del', icon: 'orveldel', danger: true },
  align: { label: 'Align', icon: 'align' },
  'al:l': { label: 'Left' },
  'al:c': { label: 'Centre' },
  'al:r': { label: 'Right' },
  'al:t': { label: 'Top' },
  'al:m': { label: 'Middle' },
  'al:b': { label: 'Bottom' },
  'al:h': { label: 'Distribute across' },
  'al:v': { label: 'Distribute down' },
  lockall: { label: 'Lock all', kbd: 'Ctrl+L', icon: 'lock' },
  unlockall: { label: 'Unlock all', icon: 'unlock' },
} satisfies Record<string, Wording>;

/**
 * These reasons stay in English here, because needs() translates them when it builds the verdict.
 */
const NOT_ONE = 'Select one part';
const NOT_TWO = 'Select two parts to swap them';
const NO_ORDER = 'Only drawn shapes and added symbols change order';
const NO_COPY = 'An Orvel part cannot be copied in the drawing — use Add an item in Orvel here…';

/**
 * One object shared by all menus, so a row must not be changed in place without knowing that it is
 * not this one.
 */
const SEPARATOR: MenuRow = { sep: true };
const ALLOWED: Verdict = { ok: true };

/** A condition, with the English reason to give when it fails. */
const needs = ({ T }: Context, ok: boolean, reason?: string): Verdict => ({
  ok,
  reason: reason && T(reason),
});

/**
 * Builds a fresh row on each call, so callers may alter the result without touching ENTRIES.
 * Without a verdict the row is enabled.
 */
function entry(
  { T }: Context,
  id: keyof typeof ENTRIES,
  { ok, reason } = ALLOWED,
  changes?: Partial<MenuEntry>,
) {
  // The Wording annotation widens the table entry, so that kbd can be read where it is absent.
  // What remains, icon and danger, is spread into the row.
  const { label, kbd = '', ...look }: Wording = ENTRIES[id];
  const row: MenuEntry = { id, label: T(label), kbd, enabled: ok, reason: ok ? '' : str(reason), ...look };
  // Applied last, so changes can replace the label or shortcut as well as add a sub-menu.
  return Object.assign(row, changes);
}

/** Rows that exist only under a condition. */
const when = (condition: unknown, rows: () => MenuRow[]) => (condition ? rows() : []);

/**
 * Only ok === true allows. Null, undefined and a refusal with an empty reason all end in the
 * general text "Locked in Orvel".
 */
function orvelVerdict({ T }: Context, answer?: Verdict | null): Verdict {
  return answer?.ok === true ? ALLOWED : { ok: false, reason: answer?.reason || T('Locked in Orvel') };
}

function orvelCan(context: Context, part: PartDescriptor): Verdict {
  if (!(part.line_id > 0) || part.kind === 'gen')
    return needs(context, false, 'No Orvel item behind this part');
  // The hook comes from outside this module. If it throws, the entry is greyed and the menu still
  // opens.
  try {
    // A context without the hook yields undefined here, which orvelVerdict() turns into a refusal.
    return orvelVerdict(context, context.orvelCan?.(part));
  } catch {
    return orvelVerdict(context);
  }
}

/**
 * One refusal blocks the deletion of the whole group, and its reason is the one shown. An empty
 * list is allowed, so the caller tests for priced parts first.
 */
function firstRefusal(context: Context, parts: PartDescriptor[]): Verdict {
  for (const part of parts) {
    const verdict = orvelCan(context, part);
    if (!verdict.ok) return verdict;
  }
  return ALLOWED;
}

const orvelAdd = (context: Context) => entry(context, 'orveladd', orvelVerdict(context, context.orvelPanel));

/**
 * One verdict serves both rotations, the mirror row and its two sub-rows, so they are greyed
 * together.
 */
function turningRows(context: Context, verdict: Verdict): MenuRow[] {
  const sub = [entry(context, 'mirx', verdict), entry(context, 'miry', verdict)];
  return [
    entry(context, 'rot90', verdict),
    entry(context, 'rotm90', verdict),
    entry(context, 'mirror', verdict, { sub }),
  ];
}

function readOnlyMenu(context: Context, selection: MenuDescriptor[]): MenuRow[] {
  // The length is tested first, so an empty selection never reads selection[0]. Shapes are refused
  // as well as groups.
  const onePart = needs(context, selection.length === 1 && selection[0].kind !== 'shape', NOT_ONE);
  return [
    entry(context, 'props', onePart, { kbd: '' }),
    ...when(context.ds, () => [entry(context, 'ds', onePart)]),
    SEPARATOR,
    entry(context, 'fit'),
    entry(context, 'z100'),
  ];
}

function hiddenRow(context: Context): MenuRow {
  // Tolerates a missing list and empty places in it, so that the count matches the rows below.
  const hidden = Array.isArray(context.hidden) ? context.hidden.filter(Boolean) : [];
  const row = entry(context, 'hidden', { ok: hidden.length > 0 });
  // entry() translated the label without a number; this replaces it. Three hidden items give "Show
  // hidden (3)", none gives a disabled "Show hidden (0)".
  row.label = context.T(ENTRIES.hidden.label, hidden.length);
  // These ids carry the item's skey and are not in ENTRIES, so the rows are built by hand instead
  // of by entry(). An item without a label shows its skey.
  const items = hidden.map(
    ({ skey, label }): MenuEntry => ({
      id: `show:${skey}`,
      label: label || skey,
      kbd: '',
      enabled: true,
      reason: '',
      ltr: true,
    }),
  );
  // With nothing hidden the row gets no sub-menu at all, not an empty one.
  if (items.length) row.sub = [...items, SEPARATOR, entry(context, 'showall')];
  return row;
}

function canvasMenu(context: Context): MenuRow[] {
  return [
    entry(context, 'paste', { ok: (context.clip ?? 0) > 0 }),
    entry(context, 'addsym'),
    ...when(context.orvel, () => [orvelAdd(context)]),
    SEPARATOR,
    entry(context, 'fit'),
    entry(context, 'z100'),
    entry(context, 'selall'),
    hiddenRow(context),
  ];
}

/** Of a shape or an added symbol. */
function ownElementMenu(context: Context, { locked }: MenuDescriptor): MenuRow[] {
  // The lock greys only turning and mirroring here. Copying, deleting and changing the order stay
  // enabled on a locked element.
  return [
    entry(context, 'props'),
    SEPARATOR,
    entry(context, 'copy'),
    entry(context, 'dup'),
    entry(context, 'delete'),
    SEPARATOR,
    ...turningRows(context, needs(context, !locked, 'Locked')),
    entry(context, 'front'),
    entry(context, 'back'),
    entry(context, locked ? 'unlock' : 'lock'),
  ];
}

/**
 * A fixed part gets no rows for moving, turning or locking. Datasheets need an Orvel line behind
 * it, and the enclosure cannot be hidden.
 */
function fixedPartMenu(context: Context, part: PartDescriptor): MenuRow[] {
  return [
    entry(context, 'props'),
    ...when(context.ds && part.line_id > 0, () => [entry(context, 'ds')]),
    ...when(!part.enclosure, () => [entry(context, 'hide')]),
    ...when(context.orvel, () => [SEPARATOR, orvelAdd(context)]),
  ];
}

/**
 * Serves both "orvel" and "gen" parts; orvelCan() greys the Orvel deletion for the latter.
 */
function generatedPartMenu(context: Context, part: PartDescriptor): MenuRow[] {
  const unlocked = needs(context, !part.locked, 'Locked');
  // A busbar line is the one kind of part here that can be copied, and the same verdict decides
  // whether Delete exists.
  const copyable = needs(context, isBusbarLine(part.pl), NO_COPY);
  // Swap, front and back are listed but refused, so the user can read why. Reset names the lock
  // first; on an unlocked part it depends on hasEdit and gives no reason.
  return [
    entry(context, 'props'),
    ...when(context.ds, () => [entry(context, 'ds')]),
    SEPARATOR,
    ...turningRows(context, unlocked),
    entry(context, 'swap', needs(context, false, NOT_TWO)),
    entry(context, 'front', needs(context, false, NO_ORDER)),
    entry(context, 'back', needs(context, false, NO_ORDER)),
    entry(context, 'reset', part.locked ? unlocked : { ok: part.hasEdit }),
    entry(context, part.locked ? 'unlock' : 'lock'),
    entry(context, 'copy', copyable),
    entry(context, 'dup', copyable),
    entry(context, 'hide'),
    ...when(copyable.ok, () => [entry(context, 'delete')]),
    ...when(context.orvel, () => [
      SEPARATOR,
      entry(context, 'orveldel', orvelCan(context, part)),
      orvelAdd(context),
    ]),
  ];
}

/**
 * Counts only unlocked movable things. With free = 2 the six alignments work but both
 * distributions are greyed, since spacing needs a third element between two outer ones.
 */
function alignRow(context: Context, free: number): MenuRow {
  const sub = [
    ...(['al:l', 'al:c', 'al:r', 'al:t', 'al:m', 'al:b'] as const).map((id) => entry(context, id)),
    SEPARATOR,
    ...(['al:h', 'al:v'] as const).map((id) => entry(context, id, { ok: free >= 3 })),
  ];
  return entry(context, 'align', { ok: free >= 2 }, { sub });
}

/**
 * With count 3 the labels become "Copy (3)" and "Duplicate (3)". With 0 they stay plain and carry
 * the refusal.
 */
function copyRows(context: Context, count: number): MenuRow[] {
  const rows = (['copy', 'dup'] as const).map((id) => entry(context, id, needs(context, count > 0, NO_COPY)));
  return count ? rows.map((row) => ({ ...row, label: `${row.label} (${count})` })) : rows;
}

function severalMenu(context: Context, selection: MenuDescriptor[]): MenuRow[] {
  const { T } = context;
  const parts = selection.filter((thing) => thing.kind !== 'shape');
  // Shapes count as movable; only fixed parts drop out.
  const movable = selection.filter(({ kind }) => kind !== 'fixed');
  const free = movable.filter(({ locked }) => !locked);
  const uncopyable = parts.filter(({ kind, pl }) => kind !== 'added' && !isBusbarLine(pl));
  // What can be copied: shapes, added symbols and busbar lines. Two shapes, a busbar line and an
  // ordinary Orvel part give 4 − 1 = 3.
  const copyable = selection.length - uncopyable.length;
  // All three lists must hold two: exactly two things selected, both parts, both movable and
  // unlocked. A part and a shape fail on the second list.
  const swappable = [selection, parts, free].every(({ length }) => length === 2);
  const hideable = parts.some(({ kind, enclosure }) => kind !== 'added' && !enclosure);
  const priced = parts.filter(({ kind }) => kind === 'orvel');
  // Turning is refused as "Locked" only if something movable is selected; for fixed parts alone no
  // reason is given. Of three movable things with one locked, free is 2, so Lock all and Unlock
  // all are both enabled.
  return [
    { header: true, label: T('%1 selected', selection.length) },
    entry(context, 'props'),
    ...when(context.ds, () => [entry(context, 'ds', needs(context, false, NOT_ONE))]),
    SEPARATOR,
    ...turningRows(context, needs(context, free.length > 0, movable.length ? 'Locked' : '')),
    alignRow(context, free.length),
    entry(context, 'swap', needs(context, swappable, NOT_TWO)),
    entry(context, 'lockall', { ok: free.length > 0 }),
    entry(context, 'unlockall', { ok: free.length < movable.length }),
    ...copyRows(context, copyable),
    ...when(hideable, () => [entry(context, 'hide', ALLOWED, { label: T('Hide items') })]),
    ...when(copyable, () => [entry(context, 'delete', ALLOWED, { label: T('Delete shapes') })]),
    ...when(context.orvel && priced.length, () => [
      SEPARATOR,
      entry(context, 'orveldel', firstRefusal(context, priced), {
        label: T('Delete from Orvel (%1 parts)…', priced.length),
      }),
    ]),
  ];
}

export function menuModel(
  given?: readonly (MenuDescriptor | null | undefined)[] | null,
  told?: MenuContext | null,
): MenuRow[] {
  // Empty descriptors go before anything is counted, so one real part among nulls still gets the
  // menu for a single part.
  const selection: MenuDescriptor[] = Array.isArray(given) ? given.filter(Boolean) : [];
  const context = { ...told, T: told?.T ?? EN_T };
  const [one] = selection;
  // Tested before the empty selection, so a read-only view never reaches the canvas menu with its
  // Paste and Add symbol.
  if (context.mode === 'view') return readOnlyMenu(context, selection);
  if (!one) return canvasMenu(context);
  if (selection.length > 1) return severalMenu(context, selection);
  if (one.kind === 'shape' || one.kind === 'added') return ownElementMenu(context, one);
  // By now one thing is left that is neither a shape nor added: a fixed part, or an "orvel" or
  // "gen" one.
  return one.kind === 'fixed' ? fixedPartMenu(context, one) : generatedPartMenu(context, one);
}
