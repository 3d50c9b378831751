// The column of tools that floats on the drawing.
import './tools.css';
import { html, nothing, render } from '../../kit/markup.ts';
import { $ } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { cur } from '../list/rows.ts';
import { marking } from '../marking/layer.ts';
import { F } from '../state.ts';

/**
 * The tip is both the title and the aria-label, since the sign alone tells a screen reader little.
 * An empty look passes `nothing` in place of a class name.
 */
const viewTool = (name: string, sign: string, tip: string, look = '') =>
  html`<button class=${look || nothing} data-t=${name} title=${t(tip)} aria-label=${t(tip)}>${sign}</button>`;

/**
 * The labels depend on the done wires being shown. While F.dn is off the button is never shown as
 * pressed, even if F.dnlab is still set, and its tip says what to turn on first.
 */
function dnlBtn() {
  const tip = F.dn
    ? t('Show or hide who marked each done wire and when, beside its number — this device remembers it')
    : t('Turn on “Show done wires” first');
  return html`<button class="green" data-t="dnlab" title=${tip} aria-label=${t('Show who did each wire and when')}
    aria-pressed=${F.dn && F.dnlab} aria-disabled=${!F.dn}>🏷</button>`;
}

/**
 * Built at each paint, so the pressed states are current; paintTools calls it only while the
 * column is open.
 */
const moreTools = () => [
  viewTool('in', '+', 'Zoom in', 'plain'),
  viewTool('out', '−', 'Zoom out', 'plain'),
  viewTool('fit', '⤢', 'Show the whole page'),
  html`<button class="green" data-t="dn" aria-pressed=${F.dn} aria-label=${t('Show done wires')}
    title=${t('Show or hide the done wires in green (who marked each one and when) — this device remembers it')}>✓</button>`,
  dnlBtn(),
  marking.mvBtn(),
  marking.mkBtn(),
];

export function paintTools(): void {
  const full = F.focus
    ? t('Leave full screen: bring back the head and the buttons under the drawing')
    : t('Full screen: the drawing takes the whole screen — tap the drawing once to hide or show the buttons');
  const more = F.toolsOpen
    ? t('Fewer tools')
    : t('More tools: zoom in / out, whole page, done wires, labels, mark up');
  // Without a current wire the column is hidden but still rendered, so it is up to date when a
  // wire appears. The zoom, full screen and more/fewer buttons stay in the column whether it is
  // open or not.
  $('tools').hidden = !cur();
  render(
    html`${viewTool('focus', '🎯', "Zoom to this wire's marks again")}
      <button data-a="fs" title=${full} aria-label=${full} aria-pressed=${F.focus}>${F.focus ? '🗗' : '⛶'}</button>
      ${F.toolsOpen ? moreTools() : nothing}
      <button data-a="tools" title=${more} aria-label=${more} aria-expanded=${F.toolsOpen}>${F.toolsOpen ? '✕' : '⋯'}</button>`,
    $('tools'),
  );
}
