// The rich-text editor: starting it, showing it writable or read-only, and closing its menus and dialogs.
import type { Editor } from 'hugerte';
import { guardOpening, guardSecondTaps, letRepeat } from '../../../kit/second-taps.ts';
import { log, prog } from '../../base/app.ts';
import { OED } from '../../base/components.ts';
import { OwnError } from '../../base/errors.ts';
import { notLoaded } from '../../base/scripts.ts';
import { t } from '../../base/texts.ts';
import { emit, paint } from '../../events.ts';
import { S } from '../../state.ts';
import { showLink, tappedLink } from '../links.ts';
import { hideBlockIds, watchChanges } from './content.ts';
import { type EditorWindow, frame, frameLoaded, tinyFrameHtml } from './frame.ts';
import { keepTextAtBreaks } from './page-breaks.ts';
import { applyPage } from './paper.ts';
import { editorSettings, type FontMenu } from './settings.ts';
import { addZoneItems } from './zones.ts';

/** What a letter's editor has of its own. */
export interface EditorOptions {
  /** The content's style, given that of a document on its paper. Asked anew at each `applyPage`. */
  css?(paper: string): string;
  fonts?: FontMenu;
  /** False: the Insert menu offers no header, footer or page number. */
  zones?: boolean;
  /** Runs for each block that the Enter key makes. */
  onNewBlock?(block: Element): void;
}

letRepeat('data-mce-name', 'undo', 'redo', 'outdent', 'indent');

/** The editor's last work on the content's pictures is over after this. */
const SETTLE_MS = 50;
const BELOW_CARET_PX = 24;

function create({ hugerte }: EditorWindow, { fonts, zones, onNewBlock }: EditorOptions): Promise<Editor> {
  let timer: ReturnType<typeof setTimeout>;
  return new Promise<Editor>((resolve, reject) => {
    timer = setTimeout(() => reject(notLoaded()), OED.loadMs);
    function setup(editor: Editor) {
      S.ed = editor;
      addZoneItems(editor);
      watchChanges(editor);
      keepTextAtBreaks(editor);
      editor.addShortcut('meta+s', 'Save', () => emit('saveKey'));
      editor.on('NewBlock', ({ newBlock }) => onNewBlock?.(newBlock));
      editor.on('ThemeLoadError ModelLoadError SkinLoadError PluginLoadError', () => reject(notLoaded()));
      editor.on('init', () => resolve(editor));
    }
    hugerte.init({ ...editorSettings(fonts, zones), setup }).catch(reject);
  }).finally(() => clearTimeout(timer));
}

/**
 * Comes before the editor's own handlers, which open a link when read-only or with Ctrl. By its menus and keys the editor
 * clicks a link of its own in the page around it.
 */
function guardLinks(editor: Editor, win: Window): void {
  function onClick(event: MouseEvent) {
    if (editor.mode.isReadOnly() || event.ctrlKey || event.metaKey) showLink(event);
    else if (tappedLink(event)) event.preventDefault();
  }
  editor.getWin().addEventListener('click', onClick, true);
  editor.getWin().addEventListener('auxclick', showLink, true);
  win.addEventListener('click', showLink, true);
}

/** The editor's dialogs are sheets like those of the screen, and its keys lie over the text. */
function guardTaps(editor: Editor, win: Window): void {
  guardSecondTaps(editor.getWin());
  editor.on('OpenWindow', () => {
    const dialog = [...win.document.querySelectorAll('.tox-dialog-wrap')].at(-1);
    if (dialog) guardOpening(dialog);
  });
}

/** The keyboard takes its room after the tap: the caret, or a dialog's field, must stay in sight. */
function followKeyboard(editor: Editor, win: Window): void {
  win.addEventListener('resize', () => {
    const field = win.document.activeElement;
    if (field?.matches('input, textarea')) field.scrollIntoView({ block: 'nearest' });
  });
  editor.getWin().addEventListener('resize', () => {
    if (!editor.hasFocus() || editor.mode.isReadOnly()) return;
    const view = editor.getWin();
    const [caret = editor.selection.getNode().getBoundingClientRect()] = editor.selection
      .getRng()
      .getClientRects();
    const hidden = caret.bottom + BELOW_CARET_PX - view.innerHeight;
    if (window.__varoKbPx > 0 && hidden > 0) view.scrollBy(0, Math.min(hidden, caret.top));
  });
}

async function fill(editor: Editor, html: string): Promise<void> {
  applyPage();
  editor.setContent(html || '<p></p>');
  editor.getBody().lang = (S.lang || (S.dir === 'rtl' ? 'ar' : 'en')).slice(0, 12);
  await editor.editorUpload.scanForImages().catch((failure) => log(`pictures: ${failure}`));
  await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  editor.undoManager.reset();
  editor.setDirty(false);
}

function discard(): void {
  try {
    S.ed?.remove();
  } catch {
    // Half made; it goes with its frame.
  }
  S.tframe?.remove();
  Object.assign(S, { ed: null, tfw: null, tframe: null });
}

/** Opens the editor on this HTML, writable and clean. A failure leaves nothing behind. */
export async function tinyStart(html: string, options: EditorOptions = {}): Promise<true> {
  prog(t('Loading the document editor…'));
  S.edCss = options.css ?? null;
  S.loadingEd = true;
  try {
    const inner = await frame(tinyFrameHtml(), frameLoaded);
    S.tframe = inner.frame;
    S.tfw = inner.win;
    guardSecondTaps(inner.win);
    const editor = await create(inner.win as EditorWindow, options);
    guardTaps(editor, inner.win);
    hideBlockIds(editor);
    guardLinks(editor, inner.win);
    followKeyboard(editor, inner.win);
    await fill(editor, html);
    inner.frame.style.visibility = '';
  } catch (failure) {
    log(`the editor did not start: ${failure}`);
    discard();
    throw failure instanceof OwnError ? failure : notLoaded();
  } finally {
    S.loadingEd = false;
  }
  tinyShow(true);
  return true;
}

/** Shows the editor in place of the pages: writable, or read-only without its bars. */
export function tinyShow(edit: boolean): void {
  if (!S.ed || !S.tframe) return;
  S.tframe.hidden = false;
  if (S.dv) S.dv.hidden = true;
  try {
    if (!edit) while (closeEditorPopup());
    S.ed.mode.set(edit ? 'design' : 'readonly');
    S.tfw?.document.body.classList.toggle('oed-ro', !edit);
  } catch (failure) {
    log(`the editor's mode did not change: ${failure}`);
  }
  paint();
}

/** Closes the editor's open menu, or else its dialog. False when neither was open. */
export function closeEditorPopup(): boolean {
  const page = S.tframe?.hidden ? null : S.tfw?.document;
  if (!page) return false;
  const count = () => page.querySelectorAll('.tox-menu, .tox-dialog').length;
  const before = count();
  // The editor has no call for this: menus close at a press beside them, dialogs by their own buttons.
  const dialog = [...page.querySelectorAll('.tox-dialog')].at(-1);
  if (page.querySelector('.tox-menu'))
    page.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  else dialog?.querySelector<HTMLElement>('.tox-dialog__header button, .tox-dialog__footer button')?.click();
  return count() < before;
}
