// The top bar's overflow menu.
import type { IconName } from '../../kit/icons.ts';
import { html, nothing } from '../../kit/markup.ts';
import { ic, t } from '../base/texts.ts';
import { S } from '../state.ts';
import { type MenuEntry, menuOf, type Offering } from './available-commands.ts';

const LOOKS: Record<MenuEntry, [label: string, icon: IconName]> = {
  share: ['Share', 'share'],
  whatsapp: ['Send via WhatsApp', 'whatsapp'],
  open: ['Open in another app', 'external'],
  page: ['Go to page', 'page'],
  fit: ['Fit width', 'fit'],
  rotl: ['Rotate left', 'rotl'],
  rotr: ['Rotate right', 'rotr'],
  links: ['Enable links', 'link'],
  info: ['Document info', 'info'],
  marks: ['Marks', 'list'],
  clear: ['Clear marks', 'trash'],
};

/** Entries that send or remove something wait until the running action has ended. */
const WAITING = new Set<MenuEntry>(['share', 'whatsapp', 'open', 'clear']);

const SHORTCUTS: Partial<Record<MenuEntry, string>> = { rotl: ' (Shift+R)', rotr: ' (R)' };

export function menu(offering: Offering) {
  return html`<div class="menu" role="menu" aria-label=${t('More')}>${menuOf(
    offering,
    S.marks.length > 0,
  ).map((entry) => {
    const [label, icon] = LOOKS[entry];
    const shortcut = SHORTCUTS[entry];
    return html`<button role="menuitem" data-do=${entry} data-menu ?disabled=${S.busy && WAITING.has(entry)}
        title=${shortcut ? t('Rotate the view only — the file is not changed') + shortcut : nothing}>
        ${ic(icon, 20)}<span>${t(entry === 'links' && S.links ? 'Disable links' : label)}</span>
      </button>`;
  })}</div>`;
}
