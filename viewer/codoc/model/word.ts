// The shared state of a Word document: a list of blocks, each with its markup, that changes by ops only.
import type { WordMeta, WordModel } from '../engine.ts';
import type {
  ApplyResult,
  AuthorStamp,
  EditorSnapshot,
  UndoEntry,
  WordLocal,
  WordOp,
  WordState,
} from '../records.ts';
import { entry, put } from './entries.ts';
import { replaceState } from './reset.ts';
import { clone } from './stable.ts';

const asText = (value: unknown) => (value === undefined || value === null ? '' : String(value));
const gone: ApplyResult = { ok: false, code: 'gone' };

function empty(meta: WordMeta = {}): WordState {
  return {
    v: 1,
    k: 'word',
    order: [],
    b: {},
    page: meta.page ?? null,
    css: meta.css || '',
    dir: meta.dir === 'rtl' ? 'rtl' : 'ltr',
    lang: meta.lang || '',
    a: {},
  };
}

/** Where a new block goes in `order`; a deleted block still marks its place. Null behind an unknown one. */
function placeBehind(order: readonly string[], after: string | undefined): number | null {
  if (!after) return 0;
  const place = order.indexOf(after);
  return place < 0 ? null : place + 1;
}

function setField(state: WordState, key: string, value: string | null): ApplyResult {
  if (typeof state.fd !== 'object' || state.fd === null || Array.isArray(state.fd)) state.fd = {};
  const prev = entry(state.fd, key) ?? null;
  if (value === null || value === undefined) delete state.fd[key];
  else put(state.fd, key, String(value));
  return { ok: true, prev };
}

/** Changes the state in place; an op that fails changes nothing. Without a stamp nobody is noted as the author. */
function apply(state: WordState, op: WordOp, stamp: AuthorStamp | null): ApplyResult {
  const sign = (key: string) => stamp && put(state.a, key, stamp);
  switch (op.o) {
    case 'set':
    case 'del': {
      const prev = entry(state.b, op.id);
      if (prev === undefined) return gone;
      if (op.o === 'del') delete state.b[op.id];
      else put(state.b, op.id, asText(op.h));
      sign(op.id);
      return { ok: true, prev };
    }
    case 'ins': {
      if (state.order.includes(op.id)) return { ok: false, code: 'exists' };
      const place = placeBehind(state.order, op.after);
      if (place === null) return { ok: false, code: 'bad' };
      state.order.splice(place, 0, op.id);
      put(state.b, op.id, asText(op.h));
      sign(op.id);
      return { ok: true, prev: null };
    }
    case 'page': {
      const prev = state.page ?? null;
      state.page = clone(op.page) ?? null;
      return { ok: true, prev };
    }
    case 'fld':
      sign(`fld|${op.k}`);
      return setField(state, op.k, op.v);
    case 'reset':
      replaceState(state, op.s);
      return { ok: true, prev: null };
    case 'evt':
      return { ok: true, prev: null };
    default:
      return { ok: false, code: 'bad' };
  }
}

/** The ids of the blocks that are not deleted, in document order. */
const live = (state: WordState): string[] => state.order.filter((id) => Object.hasOwn(state.b, id));

/** Without looking for the end of a tag where none is: a long row of "<" would take minutes. */
function withoutTags(markup: string): string {
  const end = markup.lastIndexOf('>') + 1;
  return markup.slice(0, end).replace(/<[^>]*>/g, '') + markup.slice(end);
}

function text(markup: string | undefined): string {
  const lines = asText(markup)
    .replace(/<br\s*\/?>/gi, '\n')
    .replace(/<\/(?:p|div|li|h[1-6]|tr)>/gi, '\n');
  return withoutTags(lines)
    .replaceAll('&nbsp;', ' ')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replaceAll('&#39;', "'")
    .replaceAll('&amp;', '&');
}

function withCid(markup: string | undefined, id: string): string {
  const whole = asText(markup);
  const start = /^\s*<[a-z][\w:-]*/i.exec(whole)?.[0];
  if (!start) return `<p data-cid="${id}">${whole}</p>`;
  return `${start} data-cid="${id}"${whole.slice(start.length)}`;
}

/** Only inside tags: the same words typed as text stay. */
function stripCid(markup: string): string {
  if (!markup.includes('data-cid="')) return markup;
  return markup.replace(/<[^<>]*>/g, (tag) => tag.replace(/\s+data-cid="[^"]*"/g, ''));
}

const html = (state: WordState): string =>
  live(state)
    .map((id) => withCid(state.b[id], id))
    .join('');

/**
 * What the editor changed against the view. `rendered` holds the markup that the editor itself made of a block when it
 * was last painted or pushed: it writes the same content in its own way. A block that only moved gives no op.
 */
function diff(
  view: WordState,
  rendered: Readonly<Record<string, string>>,
  now: EditorSnapshot,
): Omit<WordLocal, 'now'> {
  const ops: WordOp[] = [];
  const keys: Record<string, 1> = {};
  const undo: UndoEntry[] = [];
  const add = (op: WordOp & { id: string }, back: UndoEntry) => {
    ops.push(op);
    put(keys, op.id, 1);
    undo.push(back);
  };
  const expected = (id: string) => entry(rendered, id) ?? view.b[id]!;
  const present = new Set(now.list);
  let after = '';
  for (const id of live(view)) {
    if (!present.has(id)) add({ o: 'del', id }, { o: 'del', id, old: expected(id), after });
    after = id;
  }
  after = '';
  for (const id of now.list) {
    const h = now.h[id]!;
    if (!Object.hasOwn(view.b, id)) add({ o: 'ins', id, after, h }, { o: 'ins', id });
    else if (h !== expected(id)) add({ o: 'set', id, h }, { o: 'set', id, old: expected(id) });
    after = id;
  }
  return { ops, keys, undo };
}

export const Word: WordModel = { empty, apply, live, text, html, withCid, stripCid, diff };
