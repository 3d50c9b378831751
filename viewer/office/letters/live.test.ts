// The details of a live letter, as they go to the others and come from them.
import { expect, it, vi } from 'vitest';
import type { Engine } from '../../codoc/engine.ts';
import { Word } from '../../codoc/model/word.ts';
import type { WordState } from '../../codoc/records.ts';
import { coStart, type LetterSide } from '../live/session.ts';
import { freshState, type LiveDoc, type LiveStart, S } from '../state.ts';
import { freshLetter } from './letter.ts';
import { ltrJoinLive } from './live.ts';
import type { FoundLetter } from './lookup.ts';

// With the session mocked, nothing is exchanged. `joined` takes the letter's side from the last
// `coStart` call and plays the other people itself.
vi.mock('../live/session.ts', () => ({ coStart: vi.fn() }));
vi.mock('./opening.ts', () => ({
  async ltrOpen(found: FoundLetter) {
    S.L = freshLetter(found);
  },
}));

/** Joins a letter with these shared details. */
async function joined(fd: Record<string, string> | undefined) {
  const state: WordState = { ...Word.empty(), fd };
  // `S` is shared by all tests of the module, so each join starts it afresh.
  Object.assign(S, freshState());
  const start: LiveStart = {
    ...{ id: 1, rev: 1, state, role: 'edit', owner: false, name: '' },
    ...{ me: { eid: 1, name: '' }, info: {} },
  };
  const source = { type: 'letter', letter_id: 7, ref: 'VG/7', file_name: '', date_text: '' } as const;
  await ltrJoinLive({ Word } as Engine, start, { ...source, signer_name: '', initials: '' });
  // The mocked `coStart` sets no live document. This one uses the same `state` object that `set`
  // changes, so `fields` compares with the current base.
  S.co = { S: { base: state } } as LiveDoc;
  const side = vi.mocked(coStart).mock.lastCall![2] as LetterSide;
  /** What the next exchange would push. */
  const changes = () =>
    Object.entries(side.fields()!).filter(([key, value]) => value !== (state.fd?.[key] ?? null));
  const set = (key: string, value: string | null) => {
    // Both steps are needed. With the base changed alone, the letter's old value would look like
    // this person's own edit and be pushed.
    Word.apply(state, { o: 'fld', k: key, v: value }, null);
    side.onField(key, value);
  };
  return { L: S.L!, changes, set };
}

// In the second case the empty `contact_name` falls back to "Port" from `to_name`. What opening
// fills in like this must not count as a change.
it.each<Record<string, string> | undefined>([
  undefined,
  { lang: 'ar', subject: 'Pumps', template_id: '5', contact_id: '', contact_name: '', to_name: 'Port' },
  { project_label: 'P-1 — Jetty', project_id: '118', lang: '' },
])('opening a letter with the details %j changes none of them', async (fd) => {
  const { L, changes } = await joined(fd);
  expect(changes()).toEqual([]);
  L.f.subject = 'Valves';
  expect(changes()).toEqual([['subject', 'Valves']]);
});

it('takes what others change without sending it back, in whatever order it comes', async () => {
  const { L, changes, set } = await joined({ template_id: '5', sign_title: 'Manager' });
  set('project_label', 'P-1 — Jetty');
  set('project_id', '118');
  set('contact_id', '1084');
  set('contact_name', 'Port');
  set('lang', 'ar');
  // The letter keeps template 5 although "0" is now shared. `onField` notes that pair, so `fields`
  // answers "0" and nothing is pushed back.
  set('template_id', '0');
  set('attn', 'Stores');
  // A cleared detail comes as null and empties the field.
  set('attn', null);
  expect(L).toMatchObject({
    ...{ project_id: 118, projLabel: 'P-1 — Jetty', contact_id: 1084, contactName: 'Port' },
    ...{ lang: 'ar', tplId: 5, f: { attn: '', sign_title: 'Manager' } },
  });
  expect([changes(), S.dirty]).toEqual([[], false]);
});
