// What the card asks the app to open: datasheets and the bending card.
import type { ModelPart } from '../../../scene/record.ts';
import { call } from '../../shell/app.ts';
import { errText, t } from '../../shell/texts.ts';
import { toast } from '../../shell/toast.ts';
import { S } from '../../state.ts';
import { open } from './open.ts';
import { paintCard } from './paint.ts';

/** Has the app find and open a datasheet: of the part, or of one entry of a customer's answer. One at a time. */
export async function openDatasheet(part: ModelPart, entry = ''): Promise<void> {
  if (S.dsBusy || !S.cur) return;
  S.dsBusy = true;
  const { sheets } = open.card;
  sheets[entry] = 'looking';
  paintCard();
  const answer = await call('l3d_datasheet', {
    export_id: S.cur.exportId,
    node: part.id,
    ...(entry && { pi: entry }),
  });
  S.dsBusy = false;
  if (!answer.ok) sheets[entry] = { text: errText(answer, 'The datasheet could not be read.'), again: true };
  else if (answer.busy)
    sheets[entry] = { text: t('The datasheet archive is busy — try again in a moment.'), again: true };
  else if (answer.none) sheets[entry] = { text: t('No datasheet for this part.'), again: false };
  else delete sheets[entry];
  paintCard();
}

/** Has the app open its card that tells how to cut and bend the bar. One at a time. */
export async function openBend(part: ModelPart): Promise<void> {
  if (S.bendBusy || !S.cur) return;
  S.bendBusy = true;
  toast(t('Opening the bending card…'));
  const answer = await call('busbar_bend', { export_id: S.cur.exportId, node: part.id });
  S.bendBusy = false;
  if (!answer.ok) toast(errText(answer, 'The bending card could not be opened.'), 'err');
}
