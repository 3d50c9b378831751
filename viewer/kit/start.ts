// What every page does first with the app's configuration.
import type { InitConfig } from '../bridge/contract.ts';
import type { Language } from './texts.ts';

export type Theme = 'light' | 'dark';

/** Gives the page its language, direction and colours as the app's configuration asks, and tells what it took. */
export function applyLanguageAndTheme(config: InitConfig): { language: Language; theme: Theme } {
  const language = config.lang === 'ar' ? 'ar' : 'en';
  const theme = config.theme === 'dark' ? 'dark' : 'light';
  const root = document.documentElement;
  root.lang = language;
  root.dir = language === 'ar' ? 'rtl' : 'ltr';
  root.dataset.theme = theme;
  return { language, theme };
}
