// What every save of a live document has in common, into a folder or the letters' register.
import type { LiveSaveRecord } from '../../codoc/service.ts';
import { err } from '../base/errors.ts';
import { liveWhy } from '../base/reasons.ts';
import { t } from '../base/texts.ts';
import type { LiveDoc } from '../state.ts';

const SENDING_MS = 15_000;

/** Settles with the document's revision once all that was typed here is on the server. The editor then shows just that. */
export const allSent = ({ S: session }: LiveDoc): Promise<number> =>
  session.flush(SENDING_MS).catch(() => {
    throw err(t(liveWhy() || 'Your last changes are still being sent — try again in a moment.'));
  });

/** Whether the live document has changes that its file lacks. The end of the sharing is a revision, too, but no change. */
export const isAhead = ({ S: session, savedRev, ended }: LiveDoc): boolean =>
  session.rev - (ended ? 1 : 0) > (savedRev || 1);

/** Takes the record of a save made here. False: a later save of somebody else was seen before it came. */
export function seeOwnSave(co: LiveDoc, record: LiveSaveRecord): boolean {
  if (record.at < co.seenSave) return false;
  const { at, rev } = record;
  Object.assign(co, {
    seenSave: at,
    savedRev: rev,
    savedByOther: false,
    info: { ...co.info, saved: record },
  });
  return true;
}
