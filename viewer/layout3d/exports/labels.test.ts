/*
 * Checks the wording of dates, export names and file sizes. Time zone and language are global to
 * the process, so they are set before or reset after each test, and the expected hours hold only
 * for the zone set here.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { fmtDate } from '../base/dates.ts';
import { texts } from '../base/texts.ts';
import { exportLabel, mb } from './labels.ts';
import { normExport } from './normalise.ts';

const zone = process.env.TZ;
beforeEach(() => {
  process.env.TZ = 'Asia/Riyadh'; // UTC+3 all year
});
afterEach(() => {
  process.env.TZ = zone;
  texts.speak('en');
});

it('shows a date as written, or in the time of the device', () => {
  const date = '2026-03-12 14:05:33';
  expect(fmtDate(date)).toBe('12 Mar 2026, 14:05');
  // The third argument reads the bare time as UTC, so 14:05 becomes 17:05 here; without it the
  // time stays as written.
  expect(fmtDate(date, false, true)).toBe('12 Mar 2026, 17:05');
  expect(fmtDate('2026-03-12T23:05:33.250Z')).toBe('13 Mar 2026, 02:05');
  // 14:05 at +01:00 is 13:05 UTC, hence 16:05 in this zone.
  expect(fmtDate('2026-03-12T14:05:33+0100')).toBe('12 Mar 2026, 16:05');
  expect(fmtDate(' 2026-03-12 ', true)).toBe('12 Mar 2026');
  expect([fmtDate(''), fmtDate('0000-00-00 00:00:00'), fmtDate('last week')]).toEqual(['', '', 'last week']);
  texts.speak('ar');
  expect(fmtDate(date, true)).toMatch(/^12.*مارس.*2026$/);
});

it('names an export by what is known of it', () => {
  const label = (given: object) => exportLabel(normExport({ task_id: 5208, ...given }, {}));
  expect(label({ revision: 'B', at: '2026-10-21 14:05:33' })).toBe('Rev B · \u206821 Oct 2026\u2069');
  expect(label({ revision: 'B' })).toBe('Rev B');
  expect(label({ at: '2026-10-21 14:05:33' })).toBe('21 Oct 2026');
  expect(label({})).toBe('#5208');
});

it('tells file sizes', () => {
  // 100 bytes would round to 0 KB and are raised to 1. One byte below a megabyte still counts in
  // KB, hence 1024 KB.
  expect([100, 1.5 * 2 ** 20, 2 * 2 ** 20, 2 ** 20 - 1].map(mb)).toEqual([
    '1 KB',
    '1.5 MB',
    '2 MB',
    '1024 KB',
  ]);
});
