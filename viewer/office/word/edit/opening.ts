// The ways into the editor and back to the view.
import type { WordHtml } from '../../actions.ts';
import { call } from '../../base/app.ts';
import { needServer } from '../../base/converter.ts';
import { addWarn } from '../../base/document.ts';
import { err, messageOf } from '../../base/errors.ts';
import { edUsed } from '../../base/formats.ts';
import { hideMsg, say } from '../../base/message.ts';
import { toast } from '../../base/page.ts';
import { run } from '../../base/run.ts';
import { errOf, t } from '../../base/texts.ts';
import { paint } from '../../events.ts';
import { type Mode, S } from '../../state.ts';
import { loHtmlFix } from './converter-html.ts';
import { type EditorOptions, tinyShow, tinyStart } from './editor.ts';

const LOSSES =
  'Word features the editor cannot show (tracked changes, comments, hidden text, equations, text boxes, columns, footnotes) are flattened or dropped when you save.';

/** Takes the page, the styles, the direction and the language that came with a document's HTML. */
export function takeLook({ page, css, dir, lang }: Partial<WordHtml>): void {
  if (page?.w) S.page = { ...S.page, ...page };
  S.css = css || S.css;
  S.dir = dir === 'rtl' ? 'rtl' : 'ltr';
  S.lang = lang || S.lang;
}

async function convertAndStart(): Promise<boolean> {
  try {
    await needServer();
  } catch (failure) {
    toast(messageOf(failure), 'warn');
    return false;
  }
  const answer = await call('convert', { from: S.ext, to: 'html', name: S.name }, { file: S.orig! });
  if (!answer.ok || typeof answer.html !== 'string')
    throw err(t('The document could not be prepared: %e', { e: errOf(answer) }));
  takeLook(answer);
  addWarn(t(LOSSES));
  return tinyStart(loHtmlFix(answer.html));
}

/** Opens the file in the editor. False: refused or failed, and the person was told. */
export async function wordEdit(): Promise<boolean> {
  if (!S.ed) return run('Opening the document for editing…', convertAndStart);
  tinyShow(true);
  return true;
}

/** A document that has no file, straight into the editor. Settles when it can be edited, or in the mode "view" read. */
export async function newWord(
  html: string | Promise<string>,
  options?: EditorOptions,
  mode: Mode = 'edit',
): Promise<void> {
  const content = await html;
  say('Loading the document editor…');
  await tinyStart(content, options);
  Object.assign(S, { edChanged: true, mode, ready: true });
  hideMsg();
  tinyShow(mode === 'edit');
}

/** View after Edit: the pages again, or the editor read-only once it holds the document. */
export function wordViewMode(): void {
  tinyShow(false);
  if (!edUsed()) {
    if (S.tframe) S.tframe.hidden = true;
    if (S.dv) S.dv.hidden = false;
  }
  paint();
}
