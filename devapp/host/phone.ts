// The phone around a page: what the app does outside its web view. The start page plays it for the pages in its
// frames; a page opened in a window of its own has the plain one below.

import type { Trouble } from '../server/troubles.ts';

export interface Phone {
  /** What goes wrong between the page and the app now; a name of `troubles`, or empty. */
  trouble: Trouble | '';
  /** Leaves the screen. */
  close(): void;
  /** Whether leaving would lose unsent work. */
  setDirty(dirty: boolean): void;
  /** Settles when the person comes back from the other screen. */
  openScreen(what: { screen: string; query?: Record<string, string | number> }): Promise<void>;
  /** False when the person cancels. */
  share(what: { name: string; file: Blob }): Promise<boolean>;
  /** Null when the person cancels. */
  pickFile(what: { accept?: string }): Promise<File | null>;
  openUrl(what: { url: string }): Promise<void>;
  minimize(what: { query: Record<string, string | number> }): Promise<void>;
  haptic(what: { kind?: string }): Promise<void>;
}

declare global {
  interface Window {
    /** On the start page: the phone that holds this frame's window. */
    phoneOf?: (page: Window) => Phone;
    /** In a page: its phone. */
    phone?: Phone;
  }
}

/** Where a screen's page is. Notes and the PDF viewer are the app's own, so the stand-in plays them. */
export const pathOf = (screen: string) =>
  `/${['notes', 'pdf'].includes(screen) ? 'devapp' : 'viewer'}/${screen}/index.html`;

/** Addresses come from documents and from other people: only those that lead out of the app are opened. */
const outside = /^(https?|mailto|tel):/i;

/** What every phone does the same way: files, addresses, buzzing. */
export const basics = {
  async share({ name, file }: { name: string; file: Blob }) {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file);
    link.download = name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
    return true;
  },
  pickFile({ accept = '' }: { accept?: string }) {
    const box = document.createElement('input');
    box.type = 'file';
    box.accept = accept;
    return new Promise<File | null>((settle) => {
      box.onchange = () => settle(box.files?.[0] ?? null);
      box.oncancel = () => settle(null);
      box.click();
    });
  },
  async openUrl({ url }: { url: string }) {
    if (outside.test(url)) window.open(url, '_blank', 'noopener');
  },
  async haptic() {
    // Before the first tap a browser refuses, with an error in the console.
    if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(15);
  },
};

/** The phone of a page that has the whole window: other screens open in windows of their own. */
export const plainPhone: Phone = {
  ...basics,
  trouble: '',
  close: () => (window.opener ? window.close() : history.back()),
  setDirty(dirty) {
    window.onbeforeunload = dirty ? (event) => event.preventDefault() : null;
  },
  openScreen({ screen, query = {} }) {
    const address = new URL(pathOf(screen), location.href);
    for (const name of ['room', 'role', 'who', 'lang', 'theme', 'guides', 'colleague']) {
      const value = new URLSearchParams(location.search).get(name);
      if (value) address.searchParams.set(name, value);
    }
    for (const [name, value] of Object.entries(query)) address.searchParams.set(name, String(value));
    const other = window.open(address);
    return new Promise((settle) => {
      const timer = setInterval(() => {
        if (other && !other.closed) return;
        clearInterval(timer);
        settle();
      }, 300);
    });
  },
  async minimize() {},
};
