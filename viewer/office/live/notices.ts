// What the session of the open live document reports: saves, refusals, roles, and the end of the sharing.
import type { SessionEvents } from '../../codoc/engine.ts';
import type { LiveSaveRecord } from '../../codoc/service.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { log } from '../base/app.ts';
import { bridgeDirty, setDirty } from '../base/document.ts';
import { toast } from '../base/page.ts';
import { liveWhy } from '../base/reasons.ts';
import { errOf, t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { isAhead } from '../saving/live.ts';
import { knowStamp } from '../saving/stamps.ts';
import { type LiveDoc, S } from '../state.ts';
import { tinyShow } from '../word/edit/editor.ts';
import { coMe } from './person.ts';
import { followFile } from './place.ts';

type Info = Parameters<SessionEvents['info']>[0];
type Notice = Parameters<SessionEvents['event']>[0];

/** Locks or unlocks the running editor or grid. */
export function lock(co: LiveDoc, on: boolean): void {
  S.mode = on ? 'view' : 'edit';
  try {
    co.A.readOnly(on);
  } catch (failure) {
    log(`locking the live document failed: ${failure}`);
  }
  if (S.kind === 'word') tinyShow(!on);
}

/** The sharing may end and a role may change while somebody types. */
export function followRights(co: LiveDoc): void {
  const locked = liveWhy() !== '';
  if (locked !== (S.mode === 'view')) lock(co, locked);
}

function tellSaved({ name }: LiveSaveRecord): void {
  const text = S.L ? '%n saved the letter.' : '%n saved the document to the project folder.';
  toast(t(text, { n: isolated(name) }), 'ok');
}

/** Somebody saved the document: the file holds what everybody had sent up to the record's revision. */
function takeSave(co: LiveDoc, record: LiveSaveRecord): void {
  const savedByOther = record.eid !== coMe().eid;
  if (co.seenSave && savedByOther) tellSaved(record);
  Object.assign(co, { seenSave: record.at, savedRev: record.rev, savedByOther });
  if (S.L) Object.assign(S.L, { saved: true, isNew: false });
  else void followFile(co, record);
  if (record.stamp && S.src.kind === 'folder') knowStamp(record.stamp);
  if (S.dirty && !isAhead(co) && !co.S.pending()) setDirty(false);
}

/** Takes the server's word on the document, which comes with every answer, and the session's own notices. */
export function coInfo(info: Info): void {
  const { co } = S;
  if (!co) return;
  if (info.gone) {
    toast(t('You are no longer in this live document.'), 'err');
    co.gone = true;
  } else {
    if (info.refused) toast(t('Your change was refused: %e', { e: errOf(info, info.refused) }), 'err');
    co.ended ||= !!info.ended || info.status === 'ended';
    co.info = info;
    // An answer that was long on its way tells of an earlier save.
    if (info.saved && info.saved.at > co.seenSave) takeSave(co, info.saved);
    else if (info.saved && co.unplaced) void followFile(co, info.saved);
  }
  followRights(co);
  if (co.gone) bridgeDirty();
  paint();
}

/** Something came into Not kept: until the person looks there, it is nowhere else. */
export function coLost(): void {
  if (!S.co) return;
  S.co.unread = true;
  bridgeDirty();
  paint();
}

/** A notice that stands among everybody's changes. */
export function coEvent({ what, ref = '', un = '' }: Notice): void {
  const { co } = S;
  if (!co) return;
  co.ended ||= what === 'ended' || what === 'cancelled';
  followRights(co);
  if (what === 'cancelled') {
    if (S.L) {
      S.L.cancelled = true;
      setDirty(false);
      bridgeDirty();
    }
    const text = 'The letter number %r was released by %n — the live editing has ended.';
    toast(t(text, { r: ltr(ref), n: isolated(un) }), 'err');
  }
  paint();
}
