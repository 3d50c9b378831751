// The choice of the identical panels that are wired together with this one.
import { askTogether, suggested } from '../../workshop/identical-panels.ts';
import { $, sheet } from '../base/page.ts';
import { grpKey, lsGet, lsSet } from '../base/storage.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { loadTwins } from '../list/panels.ts';
import { C, F } from '../state.ts';

const texts = {
  title: 'Wire these panels together',
  copies:
    'The ticked panels are exact copies of this panel (every wire the same number, ends, colour, cross-section and page). Done on all marks the same wire on each of them.',
  noCopies:
    'No other panel is an exact copy of this one. You may still tick panels: only the wires that match exactly are marked on them.',
};

export async function askGroup(first: boolean): Promise<void> {
  const { panels, copies, loc, grp } = F;
  const group = await askTogether(sheet, t, { texts, panels, copies, loc, group: grp, first, bar: $('bar') });
  if (!group) return;
  F.grp = group;
  lsSet(grpKey(), group);
  F.twin.clear();
  void loadTwins();
  emit('statusChanged');
}

/** A panel that has exact copies asks, until the question was answered on this device. */
export function askGroupOnce(): void {
  if (C.view || F.rows.length === 0 || Array.isArray(lsGet(grpKey()))) return;
  if (suggested(F.copies, F.loc).length > 0) void askGroup(true);
}
