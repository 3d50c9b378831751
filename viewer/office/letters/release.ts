// Giving back the number of a letter that was never saved, and the question about it when such a letter is closed.
import { noVerdict } from '../../kit/failure.ts';
import { html } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import type { LetterPosts } from '../actions.ts';
import { ask, confirmBox } from '../base/ask.ts';
import { bridgeDirty, setDirty } from '../base/document.ts';
import { toast } from '../base/page.ts';
import { refused, run } from '../base/run.ts';
import { t } from '../base/texts.ts';
import { C, type LetterState, S } from '../state.ts';
import { tinyShow } from '../word/edit/editor.ts';
import { ltrOff } from './gate.ts';
import { lPost, notDone } from './server.ts';

/** The outcome can be read for so long before the screen closes. */
const CLOSE_MS = 1400;

const RELEASE = 'Release this number';

/** The app then closes the screen without a warning of its own. */
function dropChanges(): void {
  setDirty(false);
  bridgeDirty();
}

function outcome({ freed, already_void }: LetterPosts['cancel']['answer']): string {
  if (freed) return 'Letter number %r was released — the next letter takes it.';
  return already_void ? 'Letter number %r was already cancelled.' : 'Letter number %r was cancelled (VOID).';
}

async function release(L: LetterState): Promise<void> {
  // A save may have ended while the question stood.
  if (refused(ltrOff('release'))) return;
  await run('Releasing the number…', async () => {
    const answer = await lPost('cancel', { letter_id: L.letter.letter_id });
    if (noVerdict(answer)) L.doubt ??= 'released';
    if (!answer.ok)
      throw notDone(
        answer,
        'No answer came back — the number may have been released. Check the letters list.',
        'Orvel could not do it.',
      );
    toast(t(outcome(answer), { r: ltr(answer.ref || L.letter.ref) }), 'ok');
    L.cancelled = true;
    if (S.co) {
      // The server ends the sharing for the others.
      S.co.S.stop();
      S.co.ended = true;
    }
    tinyShow(false);
    dropChanges();
    setTimeout(() => window.VaroBridge.close(), CLOSE_MS);
  });
}

export async function ltrRelease(L: LetterState): Promise<void> {
  const question = t(
    'Release letter number %r? The letter is deleted from the register and its number becomes free for the next letter.',
    { r: ltr(L.letter.ref) },
  );
  if (await confirmBox(t(RELEASE), question, RELEASE, true)) await release(L);
}

/** Closing would leave a number reserved for nothing. */
export const ltrMustAsk = (): boolean =>
  !!S.L &&
  S.ready &&
  !S.L.saved &&
  !S.L.cancelled &&
  !S.L.doubt &&
  !!C.canLetters &&
  (!S.co || (S.co.owner && !S.co.ended));

/** Asks what becomes of the number, and closes the screen unless the question is dismissed. */
export async function ltrClose(L: LetterState): Promise<void> {
  const question = t(
    'Letter %r was never saved. Its number stays reserved unless you release it (the next letter then takes it).',
    { r: ltr(L.letter.ref) },
  );
  const confirmed = await ask({
    title: t('Not saved'),
    body: html`<p>${question}</p>`,
    yes: RELEASE,
    yesTip: 'Release the reserved number — the next letter takes it',
    danger: true,
    no: 'Close and keep the number',
    noTip: 'Close the letter; its number stays reserved',
    onNo() {
      dropChanges();
      window.VaroBridge.close();
    },
  });
  if (confirmed) await release(L);
}
