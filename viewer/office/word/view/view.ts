// The Word view: the DOCX drawn as pages or for reading, in a root of its own.

import type JSZip from 'jszip';
import { call, log } from '../../base/app.ts';
import { withZip64Marked } from '../../base/archive.ts';
import { OED } from '../../base/components.ts';
import { convertedBytes, needView } from '../../base/converter.ts';
import { err } from '../../base/errors.ts';
import { hideMsg, say } from '../../base/message.ts';
import { $ } from '../../base/page.ts';
import { loadScript } from '../../base/scripts.ts';
import { t } from '../../base/texts.ts';
import { S } from '../../state.ts';
import { safeLinks } from '../links.ts';
import SHADOW_CSS from './pages.css?inline';
import READ_CSS from './reading.css?inline';
import { drawDocument, type Renderer } from './renderer.ts';
import { fvdBidiFix, fvdBidiPrep } from './repair.ts';
import { checkUnpackedSize } from './unpacked-size.ts';
import { docPinch, fitDocx, zoomDocx } from './zoom.ts';

/** Word's bullets are private characters of the fonts Symbol and Wingdings, which no phone has. */
const BULLETS: Record<string, string> = {
  '\uf0b7': '•',
  '\uf0a7': '▪',
  '\uf06e': '■',
  '\uf076': '❖',
  '\uf0a8': '□',
  '\uf0d8': '➢',
  '\uf0fc': '✓',
};

async function libraries() {
  const Zip = await loadScript<JSZip>(OED.zipLib, 'JSZip');
  return { Zip, renderer: await loadScript<Renderer>(OED.docxLib, 'docx') };
}

async function toDocx(file: Uint8Array): Promise<Uint8Array> {
  await needView();
  say('Converting the file…');
  return convertedBytes(await call('convert', { from: S.ext, to: 'docx', name: S.name }, { file }));
}

const div = (className: string) => Object.assign(document.createElement('div'), { className });

/** Puts an empty view in place of the one before. */
function newView(reading: boolean) {
  const [view, host, styles, pages] = ['dv', 'dvz', 'fvd-sty', 'fvd-in'].map(div);
  const root = host.attachShadow({ mode: 'open' });
  const textContent = SHADOW_CSS + (reading ? READ_CSS : '');
  root.append(Object.assign(document.createElement('style'), { textContent }), styles, pages);
  host.dir = 'ltr';
  view.append(host);
  view.hidden = !!S.tframe && !S.tframe.hidden;
  docPinch(view);
  S.dv?.remove();
  $('stage').append(view);
  Object.assign(S, { dv: view, dhost: host, droot: root, fx: [], fi: -1 });
  return { root, styles, pages };
}

function showBullets(styles: HTMLElement): void {
  for (const style of styles.querySelectorAll('style')) {
    const css = style.textContent.replace(/[\uf020-\uf0ff]/g, (bullet) => BULLETS[bullet] ?? '•');
    if (css !== style.textContent) style.textContent = css;
  }
}

/** Narrows the tables to their place, and marks those whose words must break for that. */
function tightenTables(pages: HTMLElement): void {
  const tables = [...pages.querySelectorAll('table')];
  // On iPhones `max-width` does not hold a table that has a width.
  for (const { style } of tables) if (style.width) style.width = `min(${style.width}, 100%)`;
  const wide = tables.filter((table) => table.offsetWidth > table.parentElement!.clientWidth + 2);
  for (const table of wide) table.classList.add('fvd-tight');
}

/** Draws the view anew, in the chosen layout. */
export async function renderDocx(): Promise<void> {
  const { Zip, renderer } = await libraries();
  const reading = S.wv === 'read';
  const { root, styles, pages } = newView(reading);
  try {
    const bytes = withZip64Marked(S.docxBytes!);
    await checkUnpackedSize(Zip, bytes);
    for (const node of await drawDocument(renderer, await fvdBidiPrep(Zip, bytes), reading))
      (node.nodeName === 'STYLE' ? styles : pages).append(node);
  } catch (failure) {
    log(`drawing failed: ${failure}`);
    throw err(t('This document could not be read here.'), 'read');
  }
  safeLinks(root);
  showBullets(styles);
  fvdBidiFix(root);
  if (reading) tightenTables(pages);
  S.ready = true;
  hideMsg();
  S.fitZ = 1;
  if (reading) zoomDocx(1);
  else fitDocx();
}

/** Shows the opened file; any other format than DOCX is converted first. */
export async function wordView(): Promise<void> {
  [S.docxBytes] = await Promise.all([S.ext === 'docx' ? S.orig : toDocx(S.orig!), libraries()]);
  await renderDocx();
}
