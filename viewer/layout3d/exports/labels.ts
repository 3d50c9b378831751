// How exports, panel states and file sizes are named.
import { isolated } from '../../kit/texts.ts';
import { fmtDate } from '../base/dates.ts';
import { t } from '../base/texts.ts';
import type { Export3d, Panel } from '../state.ts';

const STATE_WORDS: Record<string, string> = {
  ready: '',
  nofiles: 'no 3D',
  failed: 'could not be prepared',
};

/** What a panel's chip adds to its name; nothing for one that is ready. */
export function panelStateWord({ state }: Panel): string {
  const word = Object.hasOwn(STATE_WORDS, state) ? STATE_WORDS[state] : 'being prepared';
  return word && t(word);
}

/** Names an export by its revision and date, or by its task. */
export function exportLabel(of: Export3d | null): string {
  if (!of) return '';
  const date = fmtDate(of.at, true);
  if (!of.revision) return date || `#${of.task_id}`;
  // In Arabic the day would cling to the revision's Latin letter and read as its number.
  return [`${t('Rev')} ${of.revision}`, date && isolated(date)].filter(Boolean).join(' · ');
}

const MEGABYTE = 2 ** 20;

/** The size of a file: 1.5 MB, 2 MB, 1 KB. */
export function mb(bytes: number): string {
  if (bytes < MEGABYTE) return `${Math.max(1, Math.round(bytes / 1024))} KB`;
  return `${Math.round((bytes / MEGABYTE) * 10) / 10} MB`;
}
