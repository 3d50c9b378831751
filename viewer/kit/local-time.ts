// The device's own date and time in figures, the same in every language.

const isoHere = (at: Date): string => new Date(at.getTime() - at.getTimezoneOffset() * 60_000).toISOString();

/** As "2026-03-09". */
export const localDate = (at = new Date()): string => isoHere(at).slice(0, 10);

/** As "14:05". */
export const localTime = (at = new Date()): string => isoHere(at).slice(11, 16);

/** As "14:05:07". */
export const localSecond = (at = new Date()): string => isoHere(at).slice(11, 19);
