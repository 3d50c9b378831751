// "Check with Orvel": asks the pricing system which enclosure it picks for the open variant.
import type { ExplainAnswer } from '../../base/explanation.ts';
import { errText } from '../../base/texts.ts';
import { int, isObj, num, str } from '../../base/values.ts';
import { askExplain } from '../../drawing/explain.ts';
import { estimateEnclosure } from '../../drawing/facts.ts';
import { messageOf } from '../../drawing/fetch.ts';
import type { Computed } from '../../drawing/state.ts';
import { recordOf } from '../../moves/stored-values.ts';
import { busy } from '../busy.ts';
import { computeDisc } from '../redraw.ts';
import type { BoxCheck, ShellState } from '../state.ts';

/** The box that an answer names, or the estimate that it asks for. */
export function readBox(raw: ExplainAnswer, { auto, rules }: Pick<Computed, 'auto' | 'rules'>): BoxCheck {
  const website = raw.source === 'website';
  // The facts may sit under explain or directly in the answer; both shapes are read alike.
  const { enclosure, chosen } = recordOf(isObj(raw.explain) ? raw.explain : raw);
  // A named enclosure wins. Otherwise chosen may be one box or a list, and the first with a
  // positive width counts: [null, { w: 0 }, box] gives the third.
  const named = isObj(enclosure) ? enclosure : [chosen].flat().find((box) => num(recordOf(box).w) > 0);
  const box = named ?? (website && estimateEnclosure(auto, recordOf(raw.inputs).candidates, rules));
  if (!isObj(box)) return { website, encl: null, raw };
  const fromOrvel = box.source === 'transform_encl' ? 'transform_encl' : 'orvel_explain';
  const encl = {
    w: num(box.w),
    h: num(box.h),
    d: num(box.d),
    source: website ? 'website_estimate' : fromOrvel,
    trf_name: str(box.trf_name),
    trf_id: int(box.trf_id),
  };
  return { website, encl, raw };
}

export async function checkOrvel(S: ShellState): Promise<void> {
  // Taken before the wait, so current keeps asking about the load this check began in, even when
  // S.current is replaced meanwhile.
  const { host, T, current } = S;
  const progress = busy(S, T('Asking Orvel…'));
  const answer = await askExplain(host, S.orvelId(), S.variant);
  // Ended before the test below, or a dropped answer would leave the window busy.
  progress();
  if (!current()) return;
  const fallback = T('Orvel could not be asked');
  try {
    S.explain = answer?.ok ? readBox(answer, S) : { error: errText(host, answer, fallback) };
  } catch (failure) {
    S.explain = { error: messageOf(failure) || fallback };
  }
  computeDisc(S);
  S.events.emit('statusChanged');
}
