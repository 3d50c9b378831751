// The Find box of the Word bar: opening, closing, typing and Enter.
import { $ } from '../../base/page.ts';
import { paint } from '../../events.ts';
import { S } from '../../state.ts';
import { findClear, findGo, findRun } from './find.ts';

const TYPING_MS = 280;

let pending: ReturnType<typeof setTimeout> | undefined;

export function openFind(): void {
  S.findOn = true;
  // The box opens with the last text: its count must be true.
  findRun(S.fq);
  // Within the tap, or an iPhone shows no keyboard.
  $('fq').focus();
  ($('fq') as HTMLInputElement).select();
}

/** False when Find was not open. */
export function closeFind(): boolean {
  if (!S.findOn) return false;
  clearTimeout(pending);
  S.findOn = false;
  findClear();
  paint();
  return true;
}

export function onFindInput(event: Event): void {
  clearTimeout(pending);
  pending = setTimeout(findRun, TYPING_MS, (event.target as HTMLInputElement).value);
}

export function onFindKey(event: KeyboardEvent): void {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  clearTimeout(pending);
  const { value } = event.target as HTMLInputElement;
  if (S.fx.length > 0 && value === S.fq) findGo(S.fi + (event.shiftKey ? -1 : 1));
  else findRun(value);
}
