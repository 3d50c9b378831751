// The one door to the markup library, and a tag for markup that has to be text.

export type { TemplateResult } from 'lit-html';
export { html, noChange, nothing, render, svg } from 'lit-html';
export { classMap } from 'lit-html/directives/class-map.js';
export { keyed } from 'lit-html/directives/keyed.js';
export { live } from 'lit-html/directives/live.js';
export { repeat } from 'lit-html/directives/repeat.js';

const REFERENCES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** A text made safe inside markup, in an attribute as well as between tags. Null and undefined give ''. */
export function esc(value: unknown): string {
  return String(value ?? '').replace(/[&<>"']/g, (sign) => REFERENCES[sign]);
}

/** Markup that is safe already; only `drawn` makes it. */
export class Drawn {
  readonly #text: string;
  constructor(text: string) {
    this.#text = text;
  }
  toString(): string {
    return this.#text;
  }
}

function part(value: unknown): string {
  if (value instanceof Drawn) return value.toString();
  if (Array.isArray(value)) return value.map(part).join('');
  return value === false ? '' : esc(value);
}

/**
 * A template tag for drawings that are handed on as text, such as an SVG that goes into a picture. Every value is
 * escaped, except what `drawn` itself made; lists are joined; null, undefined and false leave nothing.
 */
export function drawn(strings: TemplateStringsArray, ...values: unknown[]): Drawn {
  return new Drawn(strings.reduce((text, string, i) => text + part(values[i - 1]) + string));
}
