// Whether the drawing offers to change the panel's items in Orvel, and why not. The server is asked once for each
// load and each write, and again after a failure; the gate answers from that at once. The server checks every write again
// by itself.
import { serverRead, unlessItThrows } from '../../base/host.ts';
import type { OrvelCheckAnswer } from '../../base/orvel.ts';
import { isObj, str, yes } from '../../base/values.ts';
import { objectsIn } from '../../moves/stored-values.ts';
import { ed, edCall } from '../editor-calls.ts';
import { type Item, lineOf, plLine, plOf } from '../parts.ts';
import type { OrvelEdits, ShellState } from '../state.ts';
import { editTab } from '../status/foot.ts';
import { lockReason } from '../status/items.ts';

export const NOT_ASKED = 'Orvel could not be asked';
export const NO_ITEM = 'No Orvel item behind this part';

/** Roles of placements that are never items of their own. */
const NOT_ORVEL_ROLES: ReadonlySet<string | undefined> = new Set([
  'enclosure',
  'busbar',
  'power_conn',
  'plate',
  'space',
  'door',
  'hinge',
  'window',
  'section',
  'plinth',
  'nameplate',
  'logo',
  'zone',
  'compartment',
]);

const hasRight = ({ host }: ShellState) => Boolean(unlessItThrows(() => host.canOrvelEdit?.()));

const isEditable = (answer?: OrvelCheckAnswer | null) => Boolean(answer?.ok) && yes(answer?.editable);

const orvelReason = ({ host, T }: ShellState, answer: OrvelCheckAnswer) =>
  lockReason(host, answer) || T(NOT_ASKED);

async function ask(S: ShellState, check: NonNullable<OrvelEdits['orvelc']>) {
  const { orvel_id } = check;
  const answer = await serverRead(S.host, '/paneldraw/orvel-check', { orvel_id }).catch(() => null);
  if (S.orvelc !== check) return undefined;
  check.busy = false;
  check.ans =
    isObj(answer) && !answer.noAnswer ? answer : { ok: false, editable: false, error: S.T(NOT_ASKED) };
  if (S.els.bar) S.events.emit('statusChanged');
  edCall(S, 'ctxRefresh');
  // An open menu has told why by now.
  check.failed = !check.ans.ok;
  return check.ans;
}

/**
 * Settles with nothing when there is nothing to ask, or a newer check has taken this one's place. One that failed is made
 * again when it is next asked for.
 */
export async function orvelCheck(S: ShellState, force = false): Promise<OrvelCheckAnswer | undefined> {
  if (!hasRight(S) || S.phone || !S.view) {
    S.orvelc = null;
    return undefined;
  }
  if (force || S.orvelc?.failed || S.orvelc?.orvel_id !== S.orvelId()) {
    S.orvelc = { orvel_id: S.orvelId(), ans: null, busy: true };
    S.orvelc.p = ask(S, S.orvelc);
  }
  return S.orvelc.ans ?? S.orvelc.p;
}

// Each of the following answers its refusal in the user's language, or nothing.

export const writeRefusal = ({ orvelWriting, T }: ShellState) =>
  orvelWriting ? T('Another change to this panel is running — try again in a minute.') : '';

export function hostEditorRefusal({ host, orvelId, T }: ShellState): string {
  const state = unlessItThrows(() => host.orvelEditorState?.(orvelId()));
  return state?.dirty || state?.other_dirty ? T("Save or discard the panel editor's changes first.") : '';
}

function panelRefusal(S: ShellState): string {
  const { T } = S;
  if (!hasRight(S)) return T('You do not have permission to change Orvel panel items from the drawing.');
  if (S.phone) return T('View only on a phone — open the drawing on a computer to change or publish it.');
  if (!ed(S)) return T('The drawing editor could not be loaded — view only.');
  if (!editTab(S)) return T('Open the Front or Inside view first.');
  void orvelCheck(S);
  const answer = S.orvelc?.ans;
  if (!answer) return T('Checking with Orvel…');
  return isEditable(answer) ? writeRefusal(S) : orvelReason(S, answer);
}

function partRefusal(S: ShellState, item: Item): string {
  const { T } = S;
  const pl = plOf(S, item);
  if (!pl || pl.added || str(pl.pid).startsWith('add:')) return T(NO_ITEM);
  if (pl.layer === 'encl' || pl.layer === 'infra' || NOT_ORVEL_ROLES.has(pl.role))
    return T('This part cannot be deleted from the drawing.');
  if (!plLine(pl)) return T(NO_ITEM);
  const line = lineOf(S, plLine(pl));
  if (!line) return T('This item is no longer in the panel — the drawing is read again.');
  return line.auto && !yes(S.orvelc?.ans?.manual_mode)
    ? T('Automatic mode added this item — it cannot be deleted from the drawing.')
    : '';
}

/** May this part be removed; without one, may an item be added? Never waits. */
export function orvelGate(S: ShellState, item?: Item | null): { ok: boolean; reason: string } {
  const reason = panelRefusal(S) || (item != null && partRefusal(S, item)) || hostEditorRefusal(S);
  return { ok: !reason, reason };
}

/** The gate for the panel, with its refusal shown. */
export function passesGate(S: ShellState): boolean {
  const { ok, reason } = orvelGate(S);
  if (!ok) S.host.toast(reason, 'err');
  return ok;
}

export function orvelState(S: ShellState) {
  const answer = S.orvelc?.ans;
  return {
    checking: Boolean(S.orvelc?.busy),
    editable: isEditable(answer),
    reason: answer && !isEditable(answer) ? orvelReason(S, answer) : '',
    manual_mode: yes(answer?.manual_mode),
    offers: objectsIn(answer?.offers),
    changed: S.orvelChg !== null,
    partial: S.orvelPartial !== null,
    writing: S.orvelWriting,
    can: hasRight(S),
  };
}
