// The server's dates in the user's language.
import { texts } from './texts.ts';

const WRITTEN = /^(\d{4})-(\d\d)-(\d\d)(?:[ T](\d\d):(\d\d)(?::\d\d)?(Z|[+-]\d\d:?\d\d)?)?$/;

/**
 * A server's date for people. One without a time zone is shown as written; with `utc` it is taken as UTC and shown in
 * the device's time, like one that names its zone. What is no date is shown as it came.
 */
export function fmtDate(text: string, dateOnly = false, utc = false): string {
  const trimmed = text.trim();
  if (!trimmed || trimmed.startsWith('0000')) return '';
  const parts = WRITTEN.exec(trimmed.replace(/\.\d+/, ''));
  const plain = parts !== null && !parts[6];
  const [year, month, day, hour = 0, minute = 0] = (parts ?? []).slice(1, 6).map((part) => Number(part ?? 0));
  const instant = plain ? Date.UTC(year, month - 1, day, hour, minute) : Date.parse(trimmed);
  if (Number.isNaN(instant)) return trimmed;
  try {
    return new Intl.DateTimeFormat(texts.language === 'ar' ? 'ar-u-nu-latn' : 'en-GB', {
      year: 'numeric',
      month: 'short',
      day: 'numeric',
      ...(dateOnly ? {} : { hour: '2-digit', minute: '2-digit' }),
      ...(plain && !utc ? { timeZone: 'UTC' } : {}),
    }).format(instant);
  } catch {
    return trimmed;
  }
}
