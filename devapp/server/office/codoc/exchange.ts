// One exchange with a screen: it brings the person's new ops and caret, and takes home what happened since its revision.
import { clone } from '../../../../viewer/codoc/model/stable.ts';
import type { Pushed } from '../../../../viewer/codoc/records.ts';
import type {
  LiveInfo,
  LiveRole,
  OpRefusal,
  Person,
  SyncAnswer,
  SyncRequest,
} from '../../../../viewer/codoc/service.ts';
import { type Refusal, refuse } from '../../types.ts';
import { forgetOps, type LiveDocument, type LiveOp, type Verdict } from './document.ts';
import { readCaret, readOps } from './input.ts';
import { leasesOf, presenceOf } from './presence.ts';
import { type Sender, takePush } from './push.ts';
import { WHOLE } from './refusals.ts';

/** How the server deals with exchanges. Tests change it, also while windows are open. */
export interface ExchangeRules {
  /**
   * A push is held against what others did since the revision that it was made on: it moves over the rows and columns that
   * they moved, and wipes no paragraph that they changed. The real server may not do so.
   */
  moves: boolean;
  /** How many ops a document keeps. A window that missed older ones gets the whole document. */
  kept: number;
  /** By client: its next push is refused whole with this code. */
  refuseNext: Map<string, string>;
}

export const infoOf = (doc: LiveDocument, role: LiveRole): LiveInfo => ({
  role,
  status: doc.ended ? 'ended' : 'live',
  saved: doc.saved,
});

/** A code that is no verdict on the push: its sender tries again. */
const busy = (code: string) => refuse(code, 'The live document is busy.', 'المستند المباشر مشغول.', 503);

function whyRefused(
  rules: ExchangeRules,
  doc: LiveDocument,
  role: LiveRole,
  client: string,
): Refusal | undefined {
  const asked = rules.refuseNext.get(client);
  rules.refuseNext.delete(client);
  if (asked) return Object.hasOwn(WHOLE, asked) ? WHOLE[asked as keyof typeof WHOLE]() : busy(asked);
  if (doc.ended) return WHOLE.ended();
  return role === 'view' ? WHOLE.read_only() : undefined;
}

/** Takes the ops that did not come before, and answers the refusals of all; or why the whole push is refused. */
function take(
  rules: ExchangeRules,
  doc: LiveDocument,
  sender: Sender,
  text: string,
  role: LiveRole,
  now: number,
): OpRefusal[] | Refusal {
  const ops = readOps(text);
  if ('code' in ops) return ops;
  const keyOf = ({ c }: Pushed<LiveOp>) => `${sender.client} ${c}`;
  const fresh = ops.filter((op) => !doc.verdicts.has(keyOf(op)));
  const refusal = fresh.length > 0 && whyRefused(rules, doc, role, sender.client);
  if (refusal && !Object.hasOwn(WHOLE, refusal.code)) return refusal;
  const verdicts: Verdict[] = refusal
    ? fresh.map(() => refusal)
    : takePush(doc, fresh, sender, now, rules.moves);
  fresh.forEach((op, index) => void doc.verdicts.set(keyOf(op), verdicts[index]));
  const refused = ops.map((op) => doc.verdicts.get(keyOf(op))!).filter((verdict) => verdict !== 'applied');
  return refused.find((verdict) => 'ok' in verdict) ?? (refused as OpRefusal[]);
}

export function exchange(
  rules: ExchangeRules,
  doc: LiveDocument,
  me: Person,
  role: LiveRole,
  ask: SyncRequest,
  now: number,
): SyncAnswer | Refusal {
  const [client, rev] = [String(ask.client), Number(ask.rev) || 0];
  const caret = readCaret(ask.caret);
  doc.windows.set(client, { ...me, ...(caret && { caret }), at: now });
  const block = caret?.k === 'w' ? caret.f.b : undefined;
  const rejected = take(rules, doc, { ...me, client, rev, block }, ask.ops, role, now);
  if ('code' in rejected) return rejected;
  const isWhole = rev < doc.keptFrom || rev > doc.rev;
  const news = isWhole
    ? { reset: { state: clone(doc.state), rev: doc.rev } }
    : { ops: doc.ops.filter((op) => op.rev > rev) };
  forgetOps(doc, rules.kept);
  return {
    rev: doc.rev,
    ...news,
    rejected,
    presence: presenceOf(doc, now),
    leases: leasesOf(doc, now),
    info: infoOf(doc, role),
  };
}
