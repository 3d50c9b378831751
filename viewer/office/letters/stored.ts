// Whether somebody else has saved the letter since this screen last read it in the register.
import { latest } from '../../kit/latest.ts';
import type { LetterQueries } from '../actions.ts';
import { confirmBox } from '../base/ask.ts';
import { t } from '../base/texts.ts';
import type { LetterState } from '../state.ts';
import { lGet } from './server.ts';

type Answer = LetterQueries['get']['answer'];

/** The letter's text and details as the register answers them, to compare. Null when it has neither. */
export function storedOf({ body_html, fields }: Answer): string | null {
  if (body_html === undefined && fields === undefined) return null;
  const details = Object.entries(fields ?? {}).map(([key, value]) => `${key}: ${value}`);
  return JSON.stringify([body_html, ...details.sort()]);
}

async function askStored({ letter }: LetterState): Promise<string | null> {
  const answer = await lGet('get', { letter_id: letter.letter_id });
  return answer.ok ? storedOf(answer) : null;
}

const readings = latest();

/** The letter was written, or may have been: until the register is read again, nobody knows what it has. */
export function forgetStored(L: LetterState): void {
  readings.drop();
  L.stored = null;
}

/** After a save from here. The server may store a letter otherwise than it was sent. */
export async function readStored(L: LetterState): Promise<void> {
  const isLatest = readings.begin();
  const stored = await askStored(L);
  if (isLatest()) L.stored = stored;
}

/** Whether the letter may be saved: the person is asked when that would wipe out what somebody else has saved. */
export async function mayReplace(L: LetterState): Promise<boolean> {
  const { stored } = L;
  if (stored === null) return true;
  const now = await askStored(L);
  if (now === null || now === stored) return true;
  const question =
    'This letter was changed in the register after you last opened or saved it. Replacing it loses those changes.';
  return confirmBox(t('Save'), t(question), 'Replace', true);
}
