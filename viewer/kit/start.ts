import type { Language } from './texts.ts';

export type Theme = 'light' | 'dark';

/** What the configuration of every screen may hold, whatever else its own screen reads from it. */
export interface CommonConfig {
  /** "ar" is Arabic, anything else English. */
  lang?: string;
  /** "dark" is dark, anything else light. */
  theme?: string;
}

/** Gives the page its language, direction and colours as the app's configuration asks, and tells what it took. */
export function dressPage(config: CommonConfig): { language: Language; theme: Theme } {
  const language = config.lang === 'ar' ? 'ar' : 'en';
  const theme = config.theme === 'dark' ? 'dark' : 'light';
  const root = document.documentElement;
  root.lang = language;
  root.dir = language === 'ar' ? 'rtl' : 'ltr';
  root.dataset.theme = theme;
  return { language, theme };
}
