// What the find bar and the app's own questions do.
import { emit } from '../events.ts';
import { cfg, S } from '../state.ts';
import { findField, paintFindUi } from './bar.ts';
import { runFind } from './search.ts';
import { stepHit } from './show.ts';
import { F } from './state.ts';

/** A change of the field is searched when it has rested for so long. */
const REST_MS = 300;

/** The user searches for something of their own: no frames, from the first page. */
function plain(): void {
  clearTimeout(F.timer);
  Object.assign(F, { red: false, whole: false, from: 0, terms: null });
}

function show(open: boolean): void {
  F.open = open;
  paintFindUi();
  emit('countsChanged');
}

/** Opens the find bar, ready to type. */
export function openFind(): void {
  if (!S.doc) return;
  show(true);
  const field = findField();
  field.focus();
  field.select();
}

/** Closes the find bar and takes every highlight away. */
export function closeFind(): void {
  const field = findField();
  field.blur();
  field.value = '';
  plain();
  void runFind('');
  show(false);
}

/** The field changed. */
export function onType(): void {
  plain();
  F.timer = setTimeout(() => runFind(findField().value), REST_MS);
}

/** Enter searches at once for what was typed; after that it steps through the hits. */
export function onEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  const { value } = findField();
  if (value === F.q) stepHit(event.shiftKey ? -1 : 1);
  else {
    clearTimeout(F.timer);
    void runFind(value);
  }
}

/** Frames what another screen asked to be shown, one term per line, from a page (from 1) on. */
export function startFind(startPage: number): void {
  const terms = (cfg.find ?? '').split('\n').flatMap((term) => term.trim() || []);
  if (!terms.length || !S.doc) return;
  const query = terms.join(' · ');
  Object.assign(F, {
    red: true,
    whole: true,
    from: Math.max(0, startPage - 1),
    terms: terms.length > 1 ? terms : null,
  });
  show(true);
  findField().value = query;
  void runFind(query);
}
