// The sheet of paper on which the editor shows the document.
import { t } from '../../base/texts.ts';
import { S } from '../../state.ts';

const TWIPS_PER_PX = 15;

/** A page rule may hold rules for its margins. */
const PAGE_RULE = /@page[^{}]*\{(?:[^{}]|\{[^{}]*\})*\}/gi;

const px = (twips: number) => Math.round(twips / TWIPS_PER_PX);

const label = (zone: string) => `"${t(zone).replaceAll('"', '')}"`;

/** The page with its margins and zones, then the document's own styles. On a narrow screen the text runs across. */
function paperCss(): string {
  const { w, h, top, right, bottom, left } = S.page;
  return `
html { background: #e3e6ea; }
body {
  box-sizing: border-box; width: ${px(w)}px; min-height: ${px(h)}px; margin: 18px auto;
  padding: ${px(top)}px ${px(right)}px ${px(bottom)}px ${px(left)}px;
  background: #fff; color: #000; box-shadow: 0 1px 6px rgb(0 0 0 / .25);
  font: 11pt/1.15 Calibri, Carlito, Arial, sans-serif;
}
div[title="header"] { min-height: 1.15em; margin: -${px(top * 0.55)}px 0 14px; border-bottom: 1px dashed #9aa4ae; }
div[title="footer"] { clear: both; min-height: 1.15em; margin-top: 24px; border-top: 1px dashed #9aa4ae; }
div[title="header"]::before, div[title="footer"]::before { display: block; color: #66707a; font: 11px/1.6 system-ui, sans-serif; }
div[title="header"]::before { content: ${label('Header')}; }
div[title="footer"]::before { content: ${label('Footer')}; }
sdfield { background: #dce9f7; }
[style*="page-break-before: always"], img.mce-pagebreak { border: 0; border-top: 2px dashed #d0453a; }
img { max-width: 100%; height: auto; }
table { border-collapse: collapse; }
${S.css.replace(PAGE_RULE, '')}
@media (max-width: ${px(w) + 60}px) {
  html { background: #fff; }
  body { width: auto; min-height: 0; margin: 0; padding: 14px 12px 48px; box-shadow: none; }
  /* On iPhones max-width does not hold a table that has a width. */
  table:not([width$="%"]) { width: auto; }
  table { max-width: 100%; }
  div[title="header"] { margin-top: 0; }
}`;
}

/** The style of the editor's content. */
export const wordCss = (): string => S.edCss?.(paperCss()) ?? paperCss();

/** Shows the open editor's content on the page as it is now. */
export function applyPage(): void {
  const page = S.ed?.getDoc();
  if (!page) return;
  const style =
    page.getElementById('oed-page') ??
    page.head.appendChild(Object.assign(page.createElement('style'), { id: 'oed-page' }));
  style.textContent = wordCss();
}
