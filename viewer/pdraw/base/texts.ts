// The tool's texts. They are written in English where they are used, with %1 to %4 for values, and looked up whole.
import type { BridgeFailure } from '../../bridge/contract.ts';
import { CHECK_FIRST, readable } from '../../kit/failure.ts';
import { drawn } from '../../kit/markup.ts';
import { isolated } from '../../kit/texts.ts';
import type { ApiResult, Host } from './host.ts';
import { own, str } from './values.ts';

export type Dictionary = Readonly<Record<string, string>>;

/** From English to Arabic, for the whole page. Each script adds its rows as it loads. */
export const AR: Record<string, string> = {};

/** Adds the rows whose English text has none yet. */
export function addArabic(rows: Dictionary): void {
  for (const [english, arabic] of Object.entries(rows)) AR[english] ??= arabic;
}

export type Translate = (english: string, ...values: unknown[]) => string;

/** A placeholder without a value stays. One pass, so that a "%2" or "$&" inside a value stays as it was typed. */
export function fill(template: string, values: readonly unknown[]): string {
  return str(template).replace(/%([1-9])/g, (placeholder, n) => str(values[n - 1] ?? placeholder));
}

export type Speaker = Partial<Pick<Host, 'lang' | 't'>> | null | undefined;

export const isArabic = (host: Speaker) => host?.lang === 'ar';

/** The direction of a host's windows. Drawings always run left to right. */
export const directionOf = (host: Speaker) => (isArabic(host) ? 'rtl' : 'ltr');

/** A size, a name or a tag for a sentence: in an Arabic one it keeps its own direction. */
export const inSentence = (host: Speaker, value: unknown) =>
  isArabic(host) && str(value) ? isolated(str(value)) : str(value);

/** The translate function for a host's language. */
export function mkT(host: Speaker): Translate {
  const lookUp = (english: string) => (isArabic(host) && (own(AR, english) || host?.t?.(english))) || english;
  return (english, ...values) => fill(lookUp(english), values);
}

export const EN_T = mkT({ lang: 'en' });

/** A control's tip: what it does and, on a second line, why it is greyed. The phone layer reads the reason there. */
export function tip(T: Translate, what: string, why?: string | null): string {
  return why ? `${T(what)}\n${T(why)}` : T(what);
}

/** The tip as an attribute, for markup that is handed on as text. */
export const tipA = (T: Translate, what: string, why?: string | null) => drawn` title="${tip(T, what, why)}"`;

/** What to show for a failed answer. The fallback is taken as it is. */
export function errText(host: Speaker, answer: object | null | undefined, fallback = ''): string {
  const { error, error_ar } = (answer ?? {}) as BridgeFailure;
  return [isArabic(host) && error_ar, error].find(readable) ?? str(fallback);
}

/** The same for a request that changes something: without a verdict it asks to check first. */
export function changeErrText(host: Speaker, answer?: object | null, fallback?: string): string {
  return !answer || (answer as ApiResult).noAnswer ? mkT(host)(CHECK_FIRST) : errText(host, answer, fallback);
}
