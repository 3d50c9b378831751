// Which bytes stand for the Word document in a format.
import type { WordLook } from '../../actions.ts';
import { call, u8 } from '../../base/app.ts';
import { convertedBytes, needServer } from '../../base/converter.ts';
import { edUsed } from '../../base/formats.ts';
import { S } from '../../state.ts';
import { edHtml } from './content.ts';

/** What must go to the server with the editor's HTML. */
export const wordLook = (): WordLook => ({ css: S.css, dir: S.dir, lang: S.lang, page: S.page });

/** The editor's content is taken at the call, before anything is awaited. */
export async function wordBytes(to: string): Promise<Uint8Array> {
  if (edUsed()) {
    const html = u8(edHtml());
    await needServer();
    return convertedBytes(await call('convert', { from: 'html', to, name: S.name, ...wordLook() }, { html }));
  }
  if (to === S.ext) return S.orig!;
  if (to === 'docx' && S.docxBytes) return S.docxBytes;
  await needServer();
  return convertedBytes(await call('convert', { from: S.ext, to, name: S.name }, { file: S.orig! }));
}
