/** An id for a new mark: the time, and enough chance that two people never make the same. */
export function newMarkId(): string {
  const chance = Array.from({ length: 5 }, () => Math.floor(Math.random() * 36).toString(36));
  return `m${Date.now().toString(36)}${chance.join('')}`;
}

/** Now in UTC to the second, without zone: when a mark was made. */
export const utcSecond = (): string => new Date().toISOString().slice(0, 19);
