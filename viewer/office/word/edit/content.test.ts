/*
 * Fires editor events at watchChanges through a small fake editor and reads S.edits to see which
 * count as the person's change. The steps share S.edTaken, which edHtml sets and a counted change
 * clears, so their order matters.
 */
import type { Editor } from 'hugerte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { S } from '../../state.ts';
import { edHtml, watchChanges } from './content.ts';

test('while a save runs every change counts, but not the end of typing, nor what the converter may not get', () => {
  vi.stubGlobal('window', { VaroBridge: { setDirty() {} } });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const handlers: [string[], () => void][] = [];
  let html = '';
  S.ed = {
    on: (events: string, handler: () => void) => handlers.push([events.split(' '), handler]),
    getContent: () => html,
    isDirty: () => true,
    mode: { isReadOnly: () => false },
  } as unknown as Editor;
  watchChanges(S.ed);
  function counts(event: string, content: string): boolean {
    const before = S.edits;
    html = content;
    for (const [events, handler] of handlers) if (events.includes(event)) handler();
    // ExecCommand and undo are judged in a setTimeout, which must run before S.edits is read.
    vi.runAllTimers();
    return S.edits > before;
  }

  expect(counts('input', 'a')).toBe(true);
  edHtml();
  expect(['compositionend', 'dirty', 'change'].filter((event) => counts(event, 'a'))).toEqual([]);
  expect(counts('ExecCommand', '<b>a</b>')).toBe(true);
  edHtml();
  expect(counts('undo', 'a')).toBe(true);

  // S.edTaken keeps the text with its control characters, so the same raw content compares equal
  // afterwards.
  html = '\u0007\u0003<b>a</b>\u0008\tb\r\n';
  expect(edHtml()).toBe('<b>a</b>\tb\r\n');
  expect(counts('dirty', html)).toBe(false);
});
