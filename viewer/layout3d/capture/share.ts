import { call } from '../shell/app.ts';
import { errText } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { measOn } from '../stage/measuring.ts';
import { S } from '../state.ts';
import { pictureName } from './words.ts';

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
  if (!answer?.ok) toast(errText(answer, 'The picture could not be shared.'), 'err');
}
