/*
 * Checks the markup of the source strip and of its choices sheet as plain strings, without a page.
 * The tests draw from small records, then `read` or a regular expression picks out what a person
 * would see. Most cases spread a change over the shared `calm` and `sub`, so the expected text
 * shows what that change alone brings. The last test holds the Arabic dictionary against the
 * source files of this directory, then draws in Arabic and looks for Latin words left over. The
 * language lives in the shared `texts`, so it has to go back to English after a test.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { afterEach, describe, expect, test } from 'vitest';
import { dictionaryFaults } from '../../devapp/testing/dictionary.ts';
import { CHECK_FIRST } from '../kit/failure.ts';
import { arabic } from './arabic.ts';
import { band } from './band.ts';
import { choices } from './picker.ts';
import type { SourceBlock, Submittal } from './record.ts';
import { texts } from './texts.ts';

/**
 * Approved by both sides and without `varo_only`, so it brings no warning of its own.
 */
const sub: Submittal = {
  archiver_id: 41,
  rev: 'Rev B',
  at: '2026-10-02T14:40:00',
  varo: 'approved',
  client: 'approved',
};
/**
 * The block for which the strip has nothing to tell. `orvel` must be true here: left out, it
 * counts as no answer and adds a line to every case built on this.
 */
const calm: SourceBlock = {
  sub,
  run: { at: '2026-10-05T08:00:00' },
  why: 'client_approved',
  orvel: true,
  lost: 0,
};

/** What can be read, one line for each element of a block, a chip or a button in brackets. */
function read(markup: unknown): string {
  // The order matters: the last replacement takes away whatever tags remain, so chips, buttons and
  // divs must be turned into signs before it. Only a button gets a closing bracket, because a chip
  // ends in a plain `</span>`; hence the unpaired "[" in the expected texts.
  return String(markup)
    .replace(/<(?:span class="wsrc-chip|button)[^>]*>/g, '[')
    .replace(/<\/button>/g, ']')
    .replace(/<div[^>]*>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .trim();
}

/**
 * The lines below the facts. The facts come first once `read` has trimmed the leading line break,
 * so `slice(1)` drops them and a calm block leaves an empty list.
 */
const lines = (block: SourceBlock, mayApprove = true) =>
  read(band(block, mayApprove))
    .split('\n')
    .slice(1)
    .map((line) => line.trim());

// The last test switches the shared texts to Arabic, which would otherwise stay on for whatever
// runs after it.
afterEach(() => texts.speak('en'));

describe('the band', () => {
  test('names the submittal, the run and why', () => {
    expect(read(band(calm, true))).toBe(
      '📄Submittal in useRev B · 2026-10-02[Latest approved (VARO + customer)🧊3D layout2026-10-05[✎ Change…]',
    );
    expect(read(band({ ...calm, scr: 'wire' }, true))).toContain('🧊Wire list');
    // With neither a name nor a day the number stands alone, without the " · " between them; the
    // "[" is the chip that follows.
    expect(read(band({ ...calm, sub: { archiver_id: 7 } }, true))).toContain('#7[');
    expect(read(band({ ...calm, sub: null, why: '' }, true))).toContain('in use[No submittal');
  });

  // Each case brings one line at most. Two would be wrapped in a section with one more button,
  // whose "[" and "]" would show up in the result. A newer submittal needs both `newer` and `def`,
  // as the case without a name shows.
  test.each<[string, Partial<SourceBlock>, string[]]>([
    ['nothing to know', {}, []],
    [
      'no word from the pricing system',
      { orvel: undefined },
      ['Orvel did not answer — the newest submittal and 3D layout are shown.'],
    ],
    [
      'a newer one',
      { newer: true, def: { ...sub, rev: 'Rev C' } },
      ['⚠Newer approved: Rev C · 2026-10-02[✓ Switch to the latest]'],
    ],
    ['a newer one that nobody names', { newer: true }, []],
    ['an unapproved one', { why: 'newest' }, ['⚠Not approved yet — check with the engineer.']],
    ['an older run', { run: { why: 'before', older: true } }, ['⚠3D layout older than the submittal']],
    ['an older wire list', { scr: 'wire', run: { older: true } }, ['⚠Wire list older than the submittal']],
    ['lost marks', { lost: 3 }, ['3 marks not in this 3D (kept)[ Match by tag]']],
    ['lost wires', { lost: 3, scr: 'wire' }, ['3 done wires not in this list (kept)']],
  ])('tells of %s', (_, change, expected) => expect(lines({ ...calm, ...change })).toEqual(expected));

  test('a chosen submittal that the maker has not approved says so three times', () => {
    // For a chosen submittal the warning hangs on `varo`, not on `why`: the empty decision brings
    // both the "Pending" chip and the line below.
    const block = { ...calm, why: 'chosen', pinned: { by: 'Samir' }, sub: { ...sub, varo: '', client: '' } };
    expect(read(band(block, true))).toContain('[Chosen by Samir[Pending');
    expect(lines(block)).toEqual(['⚠Not approved yet — check with the engineer.']);
  });

  test.each([
    ['may be approved', {}, true, ''],
    [
      'not without the right',
      {},
      false,
      'Only holders of the Approve for the customer security can do this.',
    ],
    [
      'not before the maker',
      { varo: '' },
      true,
      'VARO has not approved this submittal yet — approve it first.',
    ],
    ['not twice', { client: 'declined' }, true, 'The customer has already decided on this submittal.'],
  ])('a VARO-only submittal: %s', (_, change, right, reason) => {
    const block = { ...calm, sub: { ...sub, varo_only: 1, client: '', ...change } };
    // Takes just the opening tag of the approve button, so that `disabled` and `title` cannot come
    // from another control.
    const button = String(band(block, right)).match(/<button[^>]*data-wsrc="approve"[^>]*>/)![0];
    expect(button.includes(' disabled')).toBe(reason !== '');
    // A refusal takes the place of the tip. The closing quote is left out of the comparison
    // because the tip goes on after these words; its apostrophe arrives escaped.
    expect(button).toContain(`title="${reason || 'Record the customer&#39;s approval'}`);
  });

  test('names from outside stay text', () => {
    // Besides markup, the name holds `$&`, which a string replacement would expand, and `%n`,
    // which a second round of filling in would replace.
    const evil = '"><img src=x onerror=alert(1)>$&%n';
    const block: SourceBlock = {
      ...calm,
      sub: { ...sub, rev: evil },
      def: { ...sub, rev: evil },
      newer: true,
      why: 'chosen',
      pinned: { by: evil },
    };
    const markup = String(band(block, true));
    expect(markup).not.toContain('<img');
    // The name must appear three times, in the facts, in the "Chosen by" chip and in the line
    // about the newer submittal, so the split gives four pieces.
    expect(markup.split('&quot;&gt;&lt;img src=x onerror=alert(1)&gt;$&amp;%n')).toHaveLength(4);
  });
});

describe('the choices', () => {
  // Here only a 3D run is pinned, not a submittal (`aid: 0`). Run 9 was made for submittal 99,
  // which is not in the list, and has no panels.
  const answer = {
    can_pin: true,
    use: { aid: 41 },
    pinned: { aid: 0, r3: 8 },
    subs: [
      { ...sub, def: true, inuse: true },
      { archiver_id: 42, name: 'Issue 2', varo: 'approved', varo_only: 1 },
    ],
    runs3d: [
      { task_id: 8, at: '2026-10-05', sub: 42, panels: [1, 2] },
      { task_id: 9, at: '2026-11-01', sub: 99 },
    ],
  };

  test('show what is in use, or pinned, as chosen', () => {
    // A pinned `aid` of 0 falls through to the submittal in use, 41. In the next check the pinned
    // 42 wins over it.
    expect(String(choices(answer, true)).match(/<input[^>]*value="41"[^>]* checked/)).toBeTruthy();
    const pinned = String(choices({ ...answer, pinned: { aid: 42 } }, true));
    expect(pinned.match(/value="(\d+)"[^>]* checked/)![1]).toBe('42');
    // The direction marks around names and days are taken out before the comparison. Run 9 shows
    // no "for submittal", as 99 is unknown, and counts 0 panels.
    expect(read(choices(answer, true)).replace(/[\u2066\u2069]/g, '')).toContain(
      '2026-10-05 — for submittal Issue 2 (2 panels)2026-11-01 (0 panels)',
    );
  });

  test('are closed to those who may not choose, but for the way back to the default', () => {
    const markup = String(choices({ ...answer, can_pin: false }, false));
    // The five are two radio buttons, two selects and the "Use the chosen" button.
    expect(markup.match(/<(input|select|button)[^>]* disabled/g)).toHaveLength(5);
    expect(markup).not.toMatch(/data-wsrc="default"[^>]* disabled/);
    expect(markup).not.toContain('data-wsrc="approve"');
  });
});

test('every text has its Arabic, and every Arabic its text', () => {
  expect(dictionaryFaults(arabic, ['VARO'])).toEqual([]);
  // Leaves out the dictionary itself, which would contain each of its own keys, and the tests.
  const source = readdirSync(import.meta.dirname)
    .filter((name) => name.endsWith('.ts') && !/arabic|test/.test(name))
    .map((name) => readFileSync(`${import.meta.dirname}/${name}`, 'utf8'))
    .join();
  // A key has to stand word for word in a source file, so a text put together from pieces would be
  // reported here. CHECK_FIRST is exempt because it comes from the kit, outside this directory.
  expect(Object.keys(arabic).filter((text) => !source.includes(text) && text !== CHECK_FIRST)).toEqual([]);

  texts.speak('ar');
  // Four reasons for the submittal times three for the run give twelve strips; the sheet is added
  // to them.
  const shown = [
    ...['chosen', 'client_approved', 'varo_approved', ''].flatMap((why) =>
      ['before', 'after', 'chosen'].map((run) =>
        band(
          { ...calm, why, run: { why: run, older: true }, orvel: false, lost: 2, newer: true, def: sub },
          true,
        ),
      ),
    ),
    choices({ subs: [sub], others_count: 2, runs3d: [{ task_id: 1, sub: 41 }] }, true),
  ].join();
  // Names that stay Latin are removed first. What then still has three Latin letters in a row, in
  // a text or a title, has not been translated.
  const said = shown.replace(/Rev B|VARO|Orvel|3D/g, '').matchAll(/(?:>|title=")([^<>"]*[a-z]{3}[^<>"]*)/gi);
  expect([...said].map((match) => match[1])).toEqual([]);
});
