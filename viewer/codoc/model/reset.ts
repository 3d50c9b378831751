// Replaces a whole state in place, so that its holders see the new one.
import { put } from './entries.ts';
import { clone } from './stable.ts';

export function replaceState(state: object, by: object | undefined): void {
  const members = state as Record<string, unknown>;
  for (const key of Object.keys(members)) delete members[key];
  for (const [key, value] of Object.entries(clone(by) ?? {})) put(members, key, value);
}
