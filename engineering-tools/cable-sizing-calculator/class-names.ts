import { Markup } from '../frame/markup.ts';

/** This page's blocks also go by short class names. */
const SHORT: Record<string, string> = {
  'input-group': 'ig',
  'radio-group': 'rg',
  'radio-btn': 'rb',
  'slider-row': 'sr',
  'slider-val': 'sv',
  'results-header': 'rh',
  'metrics-grid': 'mgrid',
  'metric-card': 'mc',
  'comp-table': 'ctable',
  'alert-warning': 'aw',
  'alert-danger': 'ad',
  'alert-success': 'as',
  'alert-info': 'ai',
};

/** The same markup with the short class names beside the frame's. */
export function shortNames(markup: Markup): Markup {
  const both = (names: string) =>
    names.replace(/\S+/g, (name) => (SHORT[name] ? `${name} ${SHORT[name]}` : name));
  return new Markup(markup.text.replace(/class="([^"]*)"/g, (_, names) => `class="${both(names)}"`));
}
