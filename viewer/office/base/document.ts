// What the screen knows of its document: its name, its place, whether it is saved, and the notes about it.
import { isolated } from '../../kit/texts.ts';
import { paint } from '../events.ts';
import { type FolderSource, type LiveDoc, S } from '../state.ts';
import { extOf } from './names.ts';
import { t } from './texts.ts';

/** Gives the document its name; the extension follows when the name has one. */
export function setName(name: string): void {
  S.name = name;
  S.ext = extOf(name) || S.ext;
  document.title = name;
}

/**
 * A live document lies on the server, all but what was not sent yet or is still being typed into a cell. What the server
 * did not take is only in Not kept.
 */
const isOnlyHere = ({ S: session, unread }: LiveDoc) =>
  unread || (!session.stopped && (session.pending() || !!S.grid?.typed()));

/** Tells the app whether leaving would lose work. */
export const bridgeDirty = (): void => window.VaroBridge.setDirty(S.co ? isOnlyHere(S.co) : S.dirty);

/** Call it with true at every change that the person makes, also when the document is changed already. */
export function setDirty(on: boolean): void {
  if (on) {
    S.edits++;
    // The page and a letter's details lie outside the editor, whose changes the session sees by itself.
    if (S.kind === 'word') S.co?.S.changed();
  }
  if (S.dirty === on) return;
  S.dirty = on;
  if (on) {
    S.savedAt = '';
    if (S.ed) S.edChanged = true;
  }
  bridgeDirty();
  paint();
}

/** Adds a note, in the screen's language, to those shown while editing. */
export function addWarn(text: string): void {
  if (!S.warn.includes(text)) S.warn.push(text);
  paint();
}

/** It is shared live, or is to be joined. */
export const isLive = (): boolean => S.co !== null || ('live' in S.src && S.src.live === true);

/** The phone holds no file of it that another app could open. */
export const hasNoFile = (): boolean =>
  S.src.kind === 'new' || S.src.kind === 'letter' || (S.co !== null && !S.orig);

const folderPath = ({ pid, plabel, dir }: FolderSource) => [
  plabel || `#${pid}`,
  ...dir.split('/').filter(Boolean),
];

/** The short place under the document's name, with its sign. */
export function locText(): { sign: string; text: string } {
  switch (S.src.kind) {
    case 'folder':
      return { sign: '📁', text: folderPath(S.src).join(' › ') };
    case 'mail':
      return { sign: '✉', text: t('E-mail attachment') };
    case 'new':
      return {
        sign: '🆕',
        text: t(S.src.live ? 'Live document — not in a project folder yet' : 'New — not saved yet'),
      };
    case 'letter':
      return { sign: '✉', text: `${t('Varo letter')} ${S.src.ref}`.trim() };
    case 'local':
      return { sign: '📱', text: t('On this phone') };
  }
}

/** The document's whole path. */
export const pathText = (): string =>
  S.src.kind === 'folder'
    ? [...folderPath(S.src), isolated(S.name)].join(' › ')
    : `${S.name} — ${locText().text}`;
