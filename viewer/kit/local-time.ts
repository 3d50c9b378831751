// The device's own date and time in figures, the same in every language.

const pad2 = (n: number): string => String(n).padStart(2, '0');

/** As "2026-03-09". */
export const localDate = (at = new Date()): string =>
  [at.getFullYear(), pad2(at.getMonth() + 1), pad2(at.getDate())].join('-');

/** As "14:05". */
export const localTime = (at = new Date()): string => `${pad2(at.getHours())}:${pad2(at.getMinutes())}`;

/** As "14:05:07". */
export const localSecond = (at = new Date()): string => `${localTime(at)}:${pad2(at.getSeconds())}`;
