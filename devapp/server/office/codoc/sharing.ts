// Who shares a document with whom: its beginning, its people, and its end.
import type { LiveRole, LiveSource, MemberChange, Person } from '../../../../viewer/codoc/service.ts';
import { refuse } from '../../types.ts';
import { freshDocument, type LiveDocument, sequence } from './document.ts';
import { readJson, readState } from './input.ts';
import { note } from './log.ts';
import { dropWindows } from './presence.ts';
import { notOwner, WHOLE } from './refusals.ts';
import { type Call, type DocumentCall, type Handlers, opened, sharedFrom } from './service.ts';
import { keepVersion } from './versions.ts';

/** Somebody who may open the file joins by opening it. */
export function join(doc: LiveDocument, me: Person, role: LiveRole, now: number): void {
  // Whoever has a role keeps it: a viewer who opens the file again isn't raised to `role`, and no
  // second 'joined' is logged.
  if (doc.roles.has(me.eid)) return;
  doc.roles.set(me.eid, role);
  note(doc, me, now, { what: 'joined' });
}

/** For everybody. `what` is "ended", or "cancelled" when the letter's number `ref` was released. */
export function endSharing(doc: LiveDocument, me: Person, now: number, what: string, ref?: string): void {
  // Ending twice gives one notice and one log entry, with the first reason.
  if (doc.ended) return;
  sequence(doc, { o: 'evt', what, ...(ref && { ref }) }, me, now);
  // From now on `whyNotWritable` refuses, and `sharedFrom` passes this document over, so its file
  // can be shared anew. The roles stay, so members can still open it.
  doc.ended = true;
  doc.leases.clear();
  note(doc, me, now, { what, after: ref ?? null });
}

type Changed = Person & Pick<MemberChange, 'role'>;

/** Gives people their new roles, and answers who they are; null when one of them cannot be given the document. */
function setRoles({ service, me }: Call, doc: LiveDocument, members: string): Changed[] | null {
  const changes = readJson<MemberChange[]>(members, []);
  // An unknown eid, or the caller's own, matches nobody and drops out. Two changes of which one is
  // for such an eid leave one person, and the shorter list shows it.
  const changed = changes.flatMap(({ eid, role }) =>
    service.people.filter((one) => one.eid === eid && eid !== me.eid).map((one) => ({ ...one, role })),
  );
  // Has to come before the first role is set, so that a refused list changes nothing.
  if (changed.length < changes.length) return null;
  for (const { eid, role } of changed) {
    // A role other than these two removes the person, along with their windows if they were a
    // member. When somebody is listed twice, the later change stands.
    if (role === 'edit' || role === 'view') doc.roles.set(eid, role);
    else if (doc.roles.delete(eid)) dropWindows(doc, eid);
  }
  return changed;
}

const namesOf = (people: Person[]) => ({ people: people.map(({ name }) => name) });

export const GENERAL: Handlers<'people' | 'create', Call> = {
  people({ id }, call) {
    const people = call.service.people.filter(({ eid }) => eid !== call.me.eid);
    if (id === undefined) return { people, members: [] };
    const found = opened(call, id);
    // Only a refusal has a `code`, which tells it from an opened document.
    if ('code' in found) return found;
    return { people, members: [...found.doc.roles].map(([eid, role]) => ({ eid, role })) };
  },

  create({ kind, name, members, ...text }, call) {
    const { service, me, now } = call;
    const state = readState(text.state, kind);
    if ('code' in state) return state;
    // Null when the document comes from no file or letter; then there is no earlier sharing to
    // look for.
    const src = readJson<LiveSource | null>(text.src, null);
    const shared = src && sharedFrom(service, src);
    if (shared) {
      const isLetter = 'letter_id' in src;
      const refusal = isLetter
        ? refuse('exists', 'This letter is shared live already.', 'هذا الخطاب مشترك مباشرةً بالفعل.', 409)
        : refuse('live_exists', 'This file is shared live already.', 'هذا الملف مشترك مباشرةً بالفعل.', 409);
      return { ...refusal, ...(isLetter ? { by: shared.owner.name } : { copies: 1 }) };
    }
    // The first document gets 501. With 501 and 502 there, the next is 503.
    const id = 1 + Math.max(500, ...service.documents.map((one) => one.id));
    const doc = freshDocument({ id, name, src, owner: me, state });
    // The roles are set before the document joins the service's list, so a refused creation leaves
    // nothing behind.
    const given = setRoles(call, doc, members);
    if (!given) return WHOLE.invalid();
    service.documents.push(doc);
    note(doc, me, now, { what: 'shared', event: namesOf(given) });
    keepVersion(doc, 'start', me, now);
    return { doc: { id, name }, rev: doc.rev, members: given as (Person & { role: LiveRole })[] };
  },
};

export const SHARING: Handlers<'members' | 'end' | 'leave', DocumentCall> = {
  members({ members }, call) {
    const { doc, me, now } = call;
    // Only the owner gets past this, and `setRoles` turns down the caller's own eid, so the
    // owner's role can't be changed here.
    if (doc.owner.eid !== me.eid) return notOwner();
    const changed = setRoles(call, doc, members);
    if (!changed) return WHOLE.invalid();
    note(doc, me, now, { what: 'members', event: namesOf(changed) });
    return {};
  },

  end(_, { doc, me, now }) {
    if (doc.owner.eid !== me.eid) return notOwner();
    endSharing(doc, me, now, 'ended');
    return {};
  },

  leave(_, { doc, me, now }) {
    if (doc.owner.eid === me.eid)
      return refuse(
        'owner',
        'The owner can end the sharing, but not leave.',
        'يمكن للمالك إنهاء المشاركة، لا مغادرة المستند.',
        409,
      );
    doc.roles.delete(me.eid);
    // Without this the person's windows would stay with the document although the role is gone.
    dropWindows(doc, me.eid);
    note(doc, me, now, { what: 'left' });
    return {};
  },
};
