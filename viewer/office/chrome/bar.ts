// The tool bar at the bottom: zoom, layout and Find for a Word document; zoom and the tools for a workbook.
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { button } from '../base/buttons.ts';
import { $ } from '../base/page.ts';
import { WHY_WAIT } from '../base/reasons.ts';
import { t } from '../base/texts.ts';
import { S } from '../state.ts';
import { onFindInput, onFindKey } from '../word/view/find-box.ts';

/** What the bar tells of the matches: nothing, "1 / 2" or "None". */
function findCount(): string {
  if (!S.fq.trim()) return '';
  return S.fx.length > 0 ? `${S.fi + 1} / ${S.fx.length}` : t('None');
}

function findBar(): TemplateResult {
  const label = t('Find in the document');
  return html`<input id="fq" class="search" dir="auto" value=${S.fq} placeholder=${label} aria-label=${label} enterkeyhint="search" autocomplete="off" @input=${onFindInput} @keydown=${onFindKey}>
    <span id="fcnt" dir="ltr" role="status">${findCount()}</span>
    ${button({ command: 'fprev', sign: '▲', tip: 'Previous match' })}
    ${button({ command: 'fnext', sign: '▼', tip: 'Next match' })}
    ${button({ command: 'fclose', sign: '✕', tip: 'Close Find', look: 'key bare icon-only' })}`;
}

const zoomBlock = (zoom: number, commands: [string, string], tipIn: string) =>
  html`<div class="tools" dir="ltr">
    ${button({ command: commands[0], sign: '−', tip: 'Zoom out (or pinch)', look: 'plain' })}
    <span id="pct">${Math.round(zoom * 100)}%</span>
    ${button({ command: commands[1], sign: '+', tip: tipIn, look: 'plain' })}
  </div>`;

function wordBar(): TemplateResult {
  const reading = S.wv === 'read';
  const other = reading
    ? { sign: '📄', word: 'Pages', tip: 'Show the pages as they print' }
    : { sign: '📖', word: 'Reading', tip: 'Reading layout: the text fitted to the screen' };
  const why = reading ? 'The Reading layout always fits the screen.' : '';
  return html`${zoomBlock(S.z, ['zout', 'zin'], 'Zoom in (or pinch, double-tap)')}
    ${button({ command: 'fit', sign: '⤢', tip: 'Fit the page to the screen width', why })}
    <i class="gap"></i>
    ${button({ command: 'layout', look: 'key', ...other })}
    ${button({ command: 'find', sign: '🔍', tip: 'Find text in the document' })}`;
}

function workbookBar(): TemplateResult {
  const tools = button({
    command: 'xtools',
    sign: '🧰',
    word: 'Tools',
    tip: 'Sheet tools: rows, columns, formats, merge, sort, filter, freeze',
    why: S.lsReady ? '' : WHY_WAIT,
    look: 'key main',
  });
  return html`${zoomBlock(S.lsZoom, ['lzout', 'lzin'], 'Zoom in (or pinch)')}
    ${button({ command: 'lz100', word: '100%', tip: 'Show the sheet at its normal size', look: 'key full-size' })}
    <i class="gap"></i>${S.mode === 'edit' ? tools : nothing}`;
}

function bar(): TemplateResult | null {
  if (!S.ready) return null;
  if (S.kind === 'sheet') return workbookBar();
  if (S.tframe && !S.tframe.hidden) return null;
  return S.findOn ? findBar() : wordBar();
}

export function paintBar(): void {
  const content = bar();
  $('bar').hidden = !content;
  render(content ?? nothing, $('bar'));
}
