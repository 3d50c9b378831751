// Looking back at a document: its change log and its versions, and bringing one back.
import { refuse } from '../../types.ts';
import { sequence } from './document.ts';
import { logOf, note } from './log.ts';
import { type DocumentCall, type Handlers, whyNotWritable } from './service.ts';
import { keepVersion } from './versions.ts';

/**
 * A `vid` that comes as text still matches; one that is no number becomes NaN, which equals no id,
 * so nothing is found.
 */
const versionOf = ({ doc }: DocumentCall, vid: number) => doc.versions.find(({ id }) => id === Number(vid));

const noVersion = () =>
  refuse('no_version', 'This version is no longer kept.', 'لم تعد هذه النسخة محفوظة.', 404);

type Names = 'log' | 'versions' | 'version' | 'version-save' | 'restore';

export const HISTORY: Handlers<Names, DocumentCall> = {
  // A limit that is missing, zero or not a number becomes 500.
  log: ({ limit }, { doc }) => ({ entries: logOf(doc, Number(limit) || 500) }),

  // `map` makes a new array of copies without `state` and `rev`, so `reverse` leaves the
  // document's own list in its order.
  versions: (_, { doc }) => ({
    versions: doc.versions.map(({ state, rev, ...version }) => version).reverse(),
  }),

  version({ vid }, call) {
    const version = versionOf(call, vid);
    return version ? { state: JSON.parse(version.state) } : noVersion();
  },

  'version-save'({ label }, call) {
    const { doc, me, now } = call;
    const refusal = whyNotWritable(call);
    if (refusal) return refusal;
    keepVersion(doc, 'named', me, now, label.slice(0, 190));
    note(doc, me, now, { what: 'version', event: { label } });
    return {};
  },

  restore({ vid }, call) {
    const { doc, me, now } = call;
    const refusal = whyNotWritable(call);
    if (refusal) return refusal;
    const version = versionOf(call, vid);
    if (!version) return noVersion();
    keepVersion(doc, 'restore', me, now);
    // A reset is an op that `isOp` turns down when a screen sends it. Parsing the text anew gives
    // the document a state that shares no objects with the kept version.
    sequence(doc, { o: 'reset', s: JSON.parse(version.state) }, me, now);
    // These leases were taken on the replaced text; left in place they could refuse a colleague's
    // change as held for up to six seconds.
    doc.leases.clear();
    note(doc, me, now, { what: 'restore', event: { label: version.label } });
    return {};
  },
};
