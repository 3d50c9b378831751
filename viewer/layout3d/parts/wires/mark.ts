import { call } from '../../shell/app.ts';
import { errText, t } from '../../shell/texts.ts';
import { toast } from '../../shell/toast.ts';
import { type CardWire, S } from '../../state.ts';
import { paintCard } from '../card/paint.ts';
import { cardPart, partKey } from '../current.ts';
import { mayUndo, ONLY_OWNER } from './list.ts';

/** The wire on every card that was read: it ends on at least two parts. */
const copiesOf = (k: string): CardWire[] =>
  Object.values(S.wires).flatMap(({ rows }) => rows.filter((row) => row.k === k));

/** What the server may say of a wire after a tap. */
const TOLD = ['d', 'by', 'at', 'nw'] as const;

/** Marks a wire done, or takes the mark back. The row changes only when the answer is there. */
export async function toggleWire(k: string): Promise<void> {
  const part = cardPart();
  const row = part && S.wires[partKey(part)]?.rows.find((one) => one.k === k);
  if (!row || row.busy) return;
  const done = row.d === 1 ? 0 : 1;
  if (!done && !mayUndo(row)) return toast(t(ONLY_OWNER), 'err');
  const change = (news: Partial<CardWire>) => {
    S.wireNews.set(k, news);
    for (const copy of copiesOf(k)) Object.assign(copy, news);
    paintCard();
  };
  change({ busy: true });
  const answer = await call('wiring_done', { k, done, expect: done ? 0 : 1 });
  const { row: told, me = '', queued } = answer;
  // A refusal brings the wire's real state along.
  const news = Object.fromEntries(
    TOLD.filter((field) => told?.[field] !== undefined).map((field) => [field, told![field]]),
  );
  const flipped = answer.ok && !told ? { d: done, by: done ? me : '', at: '' } : {};
  const mine = answer.ok ? { mine: done === 1, pending: Boolean(queued) } : {};
  change({ busy: false, ...flipped, ...news, ...mine } as Partial<CardWire>);
  if (!answer.ok) toast(errText(answer, 'The wire could not be saved.'), 'err');
  else toast(t(queued ? 'Saved — will send when online' : done ? 'Wire done' : 'Mark undone'), 'ok');
}
