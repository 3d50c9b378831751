// Sharing the view: as a picture, or as a link for a customer's customer.
import { call } from '../base/app.ts';
import { changeErrText, t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { measOn } from '../stage/measuring.ts';
import { S } from '../state.ts';
import { pictureName } from './texts.ts';

/** Hands the view as it is, with what the measuring tool shows on it, to the phone's share sheet. */
export async function shot(): Promise<void> {
  const { view, cur } = S;
  if (!view || !cur || S.shotBusy) return;
  S.shotBusy = true;
  const tool = measOn() ? S.meas : null;
  const png = await new Promise<Blob | null>((settle) => {
    view.shot(
      settle,
      tool
        ? (surface, k) => {
            const { width, height } = surface.canvas;
            tool.draw(surface, tool.proj(k), k, width, height, { capK: k });
          }
        : undefined,
    );
  });
  const answer = png && (await call('screenshot', { name: pictureName(cur.panel) }, { png }));
  S.shotBusy = false;
  const failed = 'The picture could not be shared.';
  if (!answer?.ok) toast(answer ? changeErrText(answer, failed) : t(failed), 'err');
}

/** A customer shares a view-only link of this panel's 3D with a customer of theirs; the app asks with whom. */
export async function gshare(): Promise<void> {
  if (!S.cur || !S.panelId) {
    toast(t('Choose a panel first'), 'err');
    return;
  }
  const answer = await call('l3d_gshare', { export_id: S.panelId, task_id: S.task });
  if (!answer.ok) toast(changeErrText(answer, 'Something went wrong. Please try again.'), 'err');
}
