import { expect, test } from 'vitest';
import { deletion, navKey, undoKey, written } from './keys.ts';

const plain = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false };
const ctrl = { ...plain, ctrlKey: true };

test.each([
  [{ ...ctrl, key: 'z', code: 'KeyZ' }, false, 'undo'],
  [{ ...ctrl, key: 'Z', code: 'KeyZ', shiftKey: true }, false, 'redo'],
  [{ ...plain, metaKey: true, key: 'y', code: 'KeyY' }, false, 'redo'],
  // On an Arabic keyboard, and on a French one, where Z lies elsewhere.
  [{ ...ctrl, key: 'ئ', code: 'KeyZ' }, false, 'undo'],
  [{ ...ctrl, key: 'z', code: 'KeyW' }, false, 'undo'],
  [{ ...ctrl, altKey: true, key: 'z', code: 'KeyZ' }, false, null],
  [{ ...plain, key: 'z', code: 'KeyZ' }, false, null],
  [{ ...plain, key: 'ArrowLeft', code: 'ArrowLeft' }, true, null],
  [{ ...plain, key: 'F12', code: 'F12' }, true, null],
  [{ ...ctrl, key: 'ؤ', code: 'KeyC' }, true, null],
  [{ ...ctrl, key: 'v', code: 'KeyV' }, false, null],
  [{ ...plain, key: 'Unidentified', code: '' }, false, null],
] as const)('%o', (event, moves, step) => {
  expect([navKey(event), undoKey(event)]).toEqual([moves, step]);
});

test('a deletion has a direction, with a key and without one', () => {
  const events = [
    ...[{ key: 'Backspace' }, { inputType: 'deleteWordBackward' }],
    ...[{ key: 'Delete' }, { inputType: 'deleteContentForward' }],
    ...[{ key: 'Unidentified' }, { inputType: 'insertText' }],
  ];
  expect(events.map(deletion)).toEqual(['back', 'back', 'forward', 'forward', null, null]);
});

test('a key or an input event writes its letters, and an Arabic one also two', () => {
  const events = [
    ...[{ key: 'a' }, { key: 'لا' }, { key: 'Enter' }, { inputType: 'insertText', data: ' ' }],
    ...[{ key: 'Backspace' }, { key: 'Unidentified' }, { key: 'v', ctrlKey: true }],
  ];
  expect(events.map(written)).toEqual(['a', 'لا', '\n', ' ', '', '', '']);
});
