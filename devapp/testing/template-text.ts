// Reads a lit template in Node.js, where nothing can render it.
import { nothing, type TemplateResult } from '../../viewer/kit/markup.ts';

/** The markup, with the values escaped and in their places. */
export function markupOf(value: unknown): string {
  if (value === nothing || value == null) return '';
  if (Array.isArray(value)) return value.map(markupOf).join('');
  if (typeof value !== 'object') return String(value).replaceAll('<', '&lt;').replaceAll('>', '&gt;');
  // A directive, such as `live`, has values but no strings.
  const { strings, values } = value as TemplateResult;
  if (!strings) return markupOf(values.at(-1));
  return strings.reduce((text, string, i) => {
    const quote = text.endsWith('=') ? '"' : '';
    return text + quote + markupOf(values[i - 1]) + quote + string;
  });
}

/** What a reader sees, with single blanks and without direction marks. */
export function textOf(template: unknown): string {
  return markupOf(template)
    .replace(/<\/?(bdi|span)[^>]*>|[\u2066-\u2069]/g, '')
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}

/** The values of an attribute, in the order of the markup. */
export function attributesOf(template: unknown, name: string): string[] {
  return [...markupOf(template).matchAll(new RegExp(`\\s${name}="([^"]+)"`, 'g'))].map(([, value]) => value);
}
