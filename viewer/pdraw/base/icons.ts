// The small icons of the tool's windows and buttons.
import { SHAPES } from '../../kit/icons.ts';
import { html, type TemplateResult } from '../../kit/markup.ts';
import { own } from './values.ts';

const { panelboard, refresh, plus, trash, pen, image, doc, send, info, help, warn } = SHAPES;
const ICONS = { panelboard, refresh, plus, trash, edit: pen, image, doc, send, info, help, warning: warn };

export type IconName = keyof typeof ICONS;

/** An unknown name leaves an empty space of the same size. */
export function smallIcon(name: IconName): TemplateResult {
  return html`<svg class="varo-ic" viewBox="0 0 24 24" aria-hidden="true">${own(ICONS, name)}</svg>`;
}
