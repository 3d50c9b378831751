// People as the live screens show them: their badge, and when they did something.
import type { Person } from '../../codoc/service.ts';
import { localDate, localTime } from '../../kit/local-time.ts';
import { html, type TemplateResult } from '../../kit/markup.ts';
import { isolated } from '../../kit/texts.ts';
import { texts } from '../base/texts.ts';
import { C, S } from '../state.ts';

/** White letters cannot be read on these two of the people's colours. */
const LIGHT = ['#bf8700', '#0e8a92'];

/** The person at this screen; id 0 when unknown. */
export function coMe(): Person {
  const { eid, name } = S.coInit?.me ?? C.me ?? { eid: 0, name: '' };
  return { eid: Number.parseInt(String(eid), 10) || 0, name: String(name ?? '') };
}

const coColor = (eid: number): string => window.VaroCodoc?.color(eid) ?? '#1f6feb';

/** Seconds as the local DD-MM-YYYY HH:MM; empty for 0 or none. */
export function coTime(seconds: number | undefined): string {
  if (!seconds) return '';
  const at = new Date(seconds * 1000);
  return `${localDate(at).split('-').reverse().join('-')} ${localTime(at)}`;
}

/** A person's badge. The title is in the screen's language. */
export function coAvatar(eid: number, name: string, title = name): TemplateResult {
  const color = coColor(eid);
  const [initial = '?'] = name.trim();
  return html`<span class="avatar ${LIGHT.includes(color) ? 'light' : ''}" style="--c: ${color}" role="img" title=${title} aria-label=${title}>${initial.toUpperCase()}</span>`;
}

/** Several people's names in a sentence or a list. */
export const namesOf = (names: readonly string[]): string => texts.listed(names.map(isolated));
