import type { ModelPart } from '../../../scene/record.ts';
import { call } from '../../shell/app.ts';
import { el } from '../../shell/elements.ts';
import { errText } from '../../shell/texts.ts';
import { markLabels } from '../../stage/tags.ts';
import { S } from '../../state.ts';
import { partKey } from '../current.ts';
import { infoAble, wiresAble } from '../offers.ts';
import { loadWires } from '../wires/read.ts';
import { freshCard, open } from './open.ts';
import { paintCard } from './paint.ts';

/** Opens the card of a part. What the server knows of it follows. */
export function showCard(part: ModelPart): void {
  S.card = part.id;
  open.card = freshCard();
  paintCard();
  el('card').hidden = false;
  el('card').querySelector('.in')!.scrollTop = 0;
  const keys = el('card').querySelector('footer');
  if (keys) keys.hidden = false;
  markLabels();
  if (infoAble(part, S)) void loadInfo(part);
  // Of other parts the wires are asked for only on request: most have none.
  if (wiresAble(part, S) && (part.kind === 'device' || S.wires[partKey(part)])) void loadWires(part);
}

async function loadInfo(part: ModelPart): Promise<void> {
  const key = partKey(part);
  if (S.pinfo[key] || !S.cur) return;
  const { card } = open;
  const answer = await call('l3d_part', { export_id: S.cur.exportId, node: part.id });
  if (answer.ok) S.pinfo[key] = answer;
  else card.infoError = errText(answer, 'The part information could not be read.');
  paintCard();
}
