// The explanation in a window of its own, for a host page to open after its automatic generation of a panel. It is
// always that of the panel as priced, under the built-in rules.
import { html, render } from '../../../kit/markup.ts';
import { addStyles } from '../../../kit/styles.ts';
import type { DocWindow, Host } from '../../base/host.ts';
import { mkT } from '../../base/texts.ts';
import { int, type Numeric } from '../../base/values.ts';
import css from '../popup.css?inline';
import { askExplanation, showExplanation } from './explanation.ts';
import { prefCheckbox } from './preference.ts';

export interface PopupOptions {
  orvel_id: Numeric;
  name?: string;
  onOpenDrawing?(orvelId: number): void;
}

/** The tool's own page has the theme. */
const hasTheme = () => getComputedStyle(document.documentElement).getPropertyValue('--card') !== '';

export function popup(host: Host, { orvel_id, name, onOpenDrawing }: PopupOptions): DocWindow | undefined {
  const T = mkT(host);
  const id = int(orvel_id);
  const win = host.docWindow?.({
    icon: 'panelboard',
    title: T('How it was sized') + (name ? ` — ${name}` : ''),
    width: Math.min(760, Math.round(0.96 * innerWidth)),
    height: Math.min(560, Math.round(0.9 * innerHeight)),
    body: '<div class="varo-orvel-pdz-pop"></div>',
    footer: '<div class="pdz-pop-foot"></div>',
  });
  if (!win) return undefined;
  if (!hasTheme()) addStyles('varo-orvel-pdz', css);

  const close = () => win.close();
  const openDrawing = () => {
    close();
    onOpenDrawing?.(id);
  };
  const footer = html`${prefCheckbox(T)}<i class="pdz-sp"></i>
    <button class="key slim plain" data-pdz-pop="open" title=${T('Open this panel in the drawing window')}
      @click=${openDrawing}>${T('Open in drawing window')}</button>
    <button class="key slim" data-pdz-pop="close" title=${T('Close this window')} @click=${close}>${T('Close')}</button>`;
  render(footer, win.el.querySelector<HTMLElement>('.pdz-pop-foot')!);

  const screen = { el: win.el.querySelector<HTMLElement>('.varo-orvel-pdz-pop')!, host, T };
  showExplanation(screen, { busy: true });
  void askExplanation(host, id, '', {}).then((explanation) => showExplanation(screen, explanation));
  return win;
}
