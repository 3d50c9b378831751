// What the keys of a keyboard mean to live editing.

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

const NAV_KEYS = new Set([
  ...['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End', 'PageUp', 'PageDown'],
  ...['Shift', 'Control', 'Alt', 'Meta', 'Escape', 'Tab', 'CapsLock'],
  ...Array.from({ length: 12 }, (_, i) => `F${i + 1}`),
]);

/** The Latin letter of the key, also where the keyboard writes Arabic. */
function letterOf({ key, code }: Key): string {
  const letter = /^[a-z]$/i.test(key) ? key : (/^Key([A-Z])$/.exec(code)?.[1] ?? '');
  return letter.toLowerCase();
}

const isCommand = ({ ctrlKey, metaKey }: Key) => ctrlKey || metaKey;

/** It changes nothing: moving about, selecting all, copying, finding and printing. */
export const navKey = (event: Key): boolean =>
  NAV_KEYS.has(event.key) || (isCommand(event) && ['a', 'c', 'f', 'p'].includes(letterOf(event)));

/** Which way a key press or an input event deletes. A phone's keyboard tells it only by the latter. */
export function deletion(event: { key?: string; inputType?: string }): 'back' | 'forward' | null {
  const { key = '', inputType = '' } = event;
  if (key === 'Backspace' || /^delete.*Backward/.test(inputType)) return 'back';
  return key === 'Delete' || /^delete.*Forward/.test(inputType) ? 'forward' : null;
}

/** What a key press or an input event would write. */
export function written(event: Partial<KeyboardEvent & InputEvent>): string {
  const { key = '', ctrlKey, metaKey, inputType, data } = event;
  if (key === 'Enter') return '\n';
  // Other keys without a text have Latin names. One key of an Arabic keyboard writes two letters: لا.
  if (key && !/^\w\w/.test(key) && !ctrlKey && !metaKey) return key;
  return (inputType === 'insertText' && data) || '';
}

export function undoKey(event: Key): 'undo' | 'redo' | null {
  const letter = letterOf(event);
  if (!isCommand(event) || event.altKey || (letter !== 'z' && letter !== 'y')) return null;
  return letter === 'y' || event.shiftKey ? 'redo' : 'undo';
}
