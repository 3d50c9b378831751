import { closeFind } from '../shell/over-stage.ts';
import { partById } from './current.ts';
import { reveal } from './highlight.ts';
import { pickObj } from './select.ts';

/** Goes to a part that the search has found, and makes sure that it can be seen. */
export function pickFound(id: string): void {
  closeFind();
  const part = partById(id);
  if (!part) return;
  reveal(part);
  pickObj(part, true);
}
