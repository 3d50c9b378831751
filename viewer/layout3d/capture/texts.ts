// The texts of pictures: count, caption, errors and file name.
import type { Failure } from '../../kit/failure.ts';
import { localDate } from '../../kit/local-time.ts';
import { changeErrText, t, texts } from '../base/texts.ts';

/** How many pictures the price request holds. */
export function capCount(n: number): string {
  if (n === 0) return t('No pictures yet');
  return n === 1 ? t('1 picture') : t('%n pictures', { n });
}

/** The line under a picture: project, panel and day. It is the same in every language. */
export function capCaption(title: string, panel: string, day: Date): string {
  return [title.trim(), panel.trim(), localDate(day), 'Varo 3D'].filter(Boolean).join(' · ');
}

const REFUSED: Readonly<Record<string, string>> = {
  too_large: 'The picture is too large.',
  closed: 'This price request is closed.',
  too_many: 'This price request already has the most pictures it can take.',
  no_security: 'You are not allowed to add pictures to price requests.',
  bad_image: 'The picture is not a valid JPEG.',
};

/** Why a picture was not added. The server's own words go first where they are in the user's language. */
export function capErr(answer: Failure): string {
  const { error, error_ar, code } = answer;
  const arabic = texts.language === 'ar';
  const known = typeof code === 'string' && Object.hasOwn(REFUSED, code) ? REFUSED[code] : '';
  if (known && !(arabic && error_ar) && (arabic || !error)) return t(known);
  return changeErrText(answer, 'The picture could not be added.');
}

/** The name of a shared picture: the panel's, without what file systems refuse. */
export function pictureName(panel: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are the ones to replace
  const safe = (panel || 'Panel').replace(/[\\/:*?"<>|\u0000-\u001f]+/g, '_');
  return `${safe.trim().slice(0, 80)} 3D.png`;
}
