// The action bar: what can be done with the submittal as a whole, the main button last.
import type { IconName } from '../../kit/icons.ts';
import { html, nothing, repeat } from '../../kit/markup.ts';
import { ic, t } from '../base/texts.ts';
import { bars, S } from '../state.ts';
import { type Act, actsOf, type Offering } from './available-commands.ts';

const LOOKS: Record<Act, [label: string, icon: IconName, look: string]> = {
  markup: ['Markup', 'pen', 'markup'],
  decline: ['Decline', 'xcircle', 'stop'],
  approve: ['Approve', 'check', 'go'],
  reject: ['Marks for the rejection', 'xcircle', 'stop'],
  rework: ['Request changes', 'send', 'outline'],
  save: ['Save', 'save', 'main'],
  whatsapp: ['WhatsApp', 'whatsapp', 'go'],
  share: ['Share', 'share', 'main'],
};

function disabled(act: Act): boolean {
  // WhatsApp keeps its look; a tap while something runs does nothing.
  if (act === 'whatsapp') return false;
  return S.busy || (act === 'save' && S.marks.length === 0);
}

export function acts(offering: Offering) {
  const shown = actsOf(offering);
  return html`<footer class="bar acts ${bars.acts}" ?hidden=${shown.length === 0}>${repeat(
    shown,
    (act) => act,
    (act) => {
      const [label, icon, look] = LOOKS[act];
      return html`<button class="key ${look}" data-do=${act} aria-label=${t(label)} ?disabled=${disabled(act)}
        aria-pressed=${act === 'markup' ? S.markup : nothing}>${ic(icon, 20)}<span class="word">${t(label)}</span></button>`;
    },
  )}</footer>`;
}
