// What the app opens for the current item: its part's datasheet, and the submittal at its page.

import { latest } from '../../kit/latest.ts';
import { call } from '../base/app.ts';
import { tagOf } from '../base/names.ts';
import { toast } from '../base/notices.ts';
import { errOf, t } from '../base/texts.ts';
import { pageOf } from '../drawing/pane.ts';
import { cur } from '../list/rows.ts';
import { F } from '../state.ts';

const lookups = latest();

export async function datasheet(): Promise<void> {
  const row = cur();
  if (!row || !F.exportId) return;
  const [node = '', pn = ''] = [row.nodes?.[0], row.pn?.[0]];
  if (!node && !pn) return toast(t('This item has no part number.'), 'warn');

  const current = lookups.begin();
  toast(t('Opening the datasheet…'));
  const ask = { export_id: F.exportId, node, pn: node ? '' : pn };
  const answer = await call('catalogue', ask, null, (text) => current() && text && toast(text));
  if (!current()) return;
  if (!answer.ok) toast(errOf(answer, 'The datasheet is not available here.'), 'err');
  else if (answer.none) toast(t('No datasheet was found for this part.'), 'warn');
  else if (answer.busy) toast(t('The datasheet is still being looked up — try again in a minute.'), 'warn');
  else toast('');
}

export function openPdf(): void {
  const row = cur();
  const find = F.pg?.tag || (row ? tagOf(row) : '');
  // Without an id the app opens the submittal in use. That of the team marks may be the one before the last switch.
  void call('pdf', { pp: (row && pageOf(row)) || 1, aid: F.aid, find });
}
