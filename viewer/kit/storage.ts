// What a screen remembers on this device. A web view may block the store, or it may be full: then nothing is
// remembered and the screen works all the same. Values are raw texts, or JSON.

/** The text kept under the key, or null. */
export function recall(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Keeps the text under the key, null forgets it. False when the store refused. */
export function remember(key: string, text: string | null): boolean {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

/** Whether this device keeps anything at all. */
export const canRemember = () => remember('varo_probe', '1') && remember('varo_probe', null);

/** A remembered switch. One that starts on is on unless "0" is kept; one that starts off is on only with "1". */
export function recallSwitch(key: string, startsOn: boolean): boolean {
  const kept = recall(key);
  return startsOn ? kept !== '0' : kept === '1';
}

/** Keeps a switch for `recallSwitch`. */
export function rememberSwitch(key: string, on: boolean): boolean {
  return remember(key, on ? '1' : '0');
}

/** The value kept under the key as JSON; null when there is none or it cannot be read. */
export function recallJson(key: string): unknown {
  try {
    return JSON.parse(recall(key) ?? 'null');
  } catch {
    return null;
  }
}

/** Keeps a value for `recallJson`. */
export function rememberJson(key: string, value: unknown): boolean {
  return remember(key, JSON.stringify(value));
}
