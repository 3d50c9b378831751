// What a new mark is given: its id and its time.
import { randomText } from '../kit/random-text.ts';

/** An id for a new mark: the time, and enough chance that two people never make the same. */
export const newMarkId = (): string => `m${Date.now().toString(36)}${randomText(5)}`;

/** Now in UTC to the second, without zone: when a mark was made. */
export const utcSecond = (): string => new Date().toISOString().slice(0, 19);
