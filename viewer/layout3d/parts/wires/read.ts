import type { ModelPart } from '../../../scene/record.ts';
import { call } from '../../shell/app.ts';
import { errText } from '../../shell/texts.ts';
import { S } from '../../state.ts';
import { paintCard } from '../card/paint.ts';
import { partKey } from '../current.ts';
import { hasSearch } from './section.ts';

/** One search text serves all cards; a list without a search field could not show it, so it ends there. */
function settleSearch(part: ModelPart): void {
  const rows = S.wires[partKey(part)]?.rows ?? [];
  if (S.card === part.id && rows.length && !hasSearch(rows)) S.wq = '';
}

/** Shows the part's wires, which are read once; with `again` anew. */
export async function loadWires(part: ModelPart, again = false): Promise<void> {
  const key = partKey(part);
  if (S.wiresBusy[key] || !S.cur) return;
  if (again || !S.wires[key]) {
    S.wiresBusy[key] = true;
    paintCard();
    const before = new Map(S.wireNews);
    const answer = await call('wiring_device', { export_id: S.cur.exportId, node: part.id });
    S.wiresBusy[key] = false;
    S.wires[key] = answer.ok
      ? { rows: Array.isArray(answer.rows) ? answer.rows : [] }
      : { rows: [], failed: true, error: errText(answer, 'The wires could not be read.') };
    // The list may know nothing of a tap at a wire's other end that is on its way, or was answered meanwhile.
    for (const row of S.wires[key].rows) {
      const news = S.wireNews.get(row.k);
      if (news?.busy || news !== before.get(row.k)) Object.assign(row, news);
    }
  }
  settleSearch(part);
  paintCard();
}
