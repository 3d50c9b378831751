// The road to the whole submittal.
import { call } from '../base/app.ts';
import { ENDS, endFind, endTag, svOf } from '../list/ends.ts';
import { cur } from '../list/rows.ts';

/** Opens it at the current wire's page, with its number and the tags of its ends framed. */
export function openPdf(): void {
  const row = cur();
  if (!row) return;
  const tags = ENDS.map((end) => endTag(endFind(row, end, svOf(row)), row[`${end}x`]));
  void call('pdf', { pp: row.pp || 1, find: [row.n, ...tags].filter(Boolean).join('\n') });
}
