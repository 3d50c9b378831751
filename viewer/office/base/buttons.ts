// The buttons of head, bar and menus. One that cannot be used stays in sight and says why.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { t } from './texts.ts';

/** All texts are English. */
export interface Button {
  /** What a tap runs; see `chrome/commands.ts`. */
  command: string;
  sign?: string;
  /** Beside the sign; hidden on a narrow screen. */
  word?: string;
  tip: string;
  /** Why it cannot be used now: a tap shows this instead of acting. */
  why?: string;
  /** Its classes. */
  look?: string;
  pressed?: boolean;
}

/** A control's title: what it does, and after a dash why it cannot now. */
export const tip = (what: string, why = ''): string => (why ? `${t(what)} — ${t(why)}` : t(what));

export const sign = (character: string): TemplateResult =>
  html`<i class="sign" aria-hidden="true">${character}</i>`;

export function button({
  command,
  sign: character,
  word,
  tip: what,
  why = '',
  look = 'key icon-only',
  pressed,
}: Button): TemplateResult {
  return html`<button
    class="${look} ${why ? 'off' : ''}" data-a=${command} title=${tip(what, why)} aria-label=${t(what)}
    aria-pressed=${pressed ?? nothing} aria-disabled=${why ? 'true' : nothing} data-why=${why ? t(why) : nothing}
  >${character ? sign(character) : nothing}${word ? html`<span class=${character ? 'word' : nothing}>${t(word)}</span>` : nothing}</button>`;
}
