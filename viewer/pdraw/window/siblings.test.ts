/*
 * Checks that the editor script and the logo are found from the engine script's address, and that
 * companion scripts load one after another with a retry after a failure. Each case sets the engine
 * address first, since the lookups start from it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { defaultLogoUrl, partUrl, setEngineUrl } from '../base/scripts.ts';
import { PD } from '../namespace.ts';
import { registerProfiles } from '../profiles/register.ts';
import { ensureParts } from './sibling-scripts.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  [
    'https://a/js/paneldraw.js?ver=7#x',
    'https://a/js/paneldraw-edit.js?ver=7',
    'https://a/img/varo-logo-drawing.jpg',
  ],
  ['https://a/tool/paneldraw.js', 'https://a/tool/paneldraw-edit.js', ''],
  ['https://a/js/all.js?from=/js/paneldraw.js', '', ''],
])('beside %s lie the editor and the logo', (engine, editor, logo) => {
  setEngineUrl(engine);
  expect([partUrl('paneldraw-edit'), defaultLogoUrl()]).toEqual([editor, logo]);
});

test('missing scripts load in order, and one that failed is tried again by the next window', async () => {
  setEngineUrl('https://a/js/paneldraw.js');
  const asked: string[] = [];
  const arrivals = [registerProfiles, null, () => (PD.edit = {})];
  // Each request takes the next entry of `arrivals`: a function plays the script's effect and then
  // `onload`, null means `onerror`.
  function append(script: { src: string; onload(): void; onerror(): void }) {
    asked.push(script.src.replace('https://a/js/paneldraw-', ''));
    const run = arrivals.shift();
    run?.();
    queueMicrotask(run ? script.onload : script.onerror);
  }
  vi.stubGlobal('document', { createElement: () => ({}), head: { append } });

  await Promise.all([ensureParts(), ensureParts()]);
  expect(asked).toEqual(['profiles.js#0', 'edit.js#0']);
  await ensureParts();
  await ensureParts();
  // The third call asks for the failed script alone, with #1 for the second try; the fourth finds
  // `PD.edit` set and asks for nothing.
  expect(asked.slice(2)).toEqual(['edit.js#1']);
});
