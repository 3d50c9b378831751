// What the Properties are made of besides fields: headings, facts, notes, warnings and the buttons with their tips.
import { html, nothing, type TemplateResult } from '../../../kit/markup.ts';
import type { Dimensions } from '../../base/record.ts';
import type { Translate } from '../../base/texts.ts';
import { num, own } from '../../base/values.ts';
import { icon } from '../icons.ts';

/** By action, or by what stands before its colon. */
const TIPS: Record<string, string> = {
  'align:h': 'Spread the selected items evenly across',
  'align:v': 'Spread the selected items evenly down',
  align: 'Line up the selected items by this edge or centre',
  back: 'Send the shape behind the others',
  front: 'Bring the shape in front of the others',
  delete: 'Delete the selection',
  dropall: 'Drop every edit that no longer matches a part',
  drop: 'Drop this edit — it no longer matches a part',
  dup: 'Make a copy of the selection',
  hide: 'Hide the selection in this view (it can be shown again)',
  lock: 'Lock this part so it cannot be moved',
  unlock: 'Unlock this part so it can be moved',
  lockall: 'Lock every selected part',
  unlockall: 'Unlock every selected part',
  'reset-pos': 'Put the part back where the layout placed it',
  'reset-rot': 'Turn the part back to its original angle',
  'reset-size': 'Give the part its original size',
  'reset-size-used': 'Give the part its original size',
  rot90: 'Turn the selection by 90°',
  rotm90: 'Turn the selection by −90°',
  showall: 'Show all hidden items again',
  show: 'Show this item again',
};

/** In English; empty for an action without one. */
const paTip = (action: string) => own(TIPS, action) ?? own(TIPS, action.split(':')[0]) ?? '';

/** A translated label whose angle keeps its sign and its degree mark in place in Arabic. */
export const withAngles = (label: string) =>
  label.split(/(−?\d+°)/).map((piece, i) => (i % 2 ? leftToRight(piece) : piece));

/** `label` is in English. */
export function actionButton(T: Translate, action: string, label: string): TemplateResult {
  const look = action === 'delete' ? 'stop-word' : '';
  const face = withAngles(T(label));
  return html`<button class="key slim ${look}" data-pa=${action} title=${T(paTip(action))}><span>${face}</span></button>`;
}

export type Action = readonly [action: string, label: string];

/** Those that are false are left out. */
export function buttons(T: Translate, actions: readonly (Action | false)[]): TemplateResult {
  return html`<div class="pde-btns">${actions.map((entry) => (entry ? actionButton(T, ...entry) : nothing))}</div>`;
}

export const leftToRight = (value: unknown) => html`<bdi dir="ltr">${value}</bdi>`;

/** A translated sentence with markup in the place of its %1. */
export function withElement(sentence: string, element: TemplateResult): TemplateResult {
  const [before, after] = sentence.split('%1');
  return html`${before}${element}${after}`;
}

export const heading = (content: unknown) => html`<h3>${content}</h3>`;
export const note = (content: unknown) => html`<p class="sub">${content}</p>`;
export const warning = (text: string, button: unknown = nothing) =>
  html`<p class="alert wait"><span>${text}</span>${button}</p>`;

/** A name or a number, which reads left to right. */
export const fact = (label: string, value: unknown, remark: unknown = nothing) =>
  html`<dt>${label}</dt><dd>${leftToRight(value)}${remark}</dd>`;

/** Words in the interface's language. */
export const proseFact = (label: string, content: unknown) =>
  html`<dt>${label}</dt><dd class="prose">${content}</dd>`;

/** In small type behind a value. */
export const remark = (content: unknown) => html` <small class="sub">(${content})</small>`;

export const warningWords = (text: string) => html` <span class="pde-warn">${text}</span>`;

/** Those that are missing are left out. */
export const facts = (...rows: unknown[]) =>
  html`<dl class="facts">${rows.map((entry) => entry || nothing)}</dl>`;

export function lockRow(T: Translate, withButton = true): TemplateResult {
  const unlock = withButton ? actionButton(T, 'unlock', 'Unlock position') : nothing;
  return html`<p class="pde-lockrow">${icon('lock', 'pde-i pde-lk')}<b>${T('Locked')}</b>${unlock}</p>`;
}

const whole = (length: unknown) => Math.round(num(length));

/** "600×800×250 mm"; the depth only when there is one. */
export function sizeText({ w, h, d }: Partial<Dimensions>): string {
  return `${[w, h, ...(num(d) > 0 ? [d] : [])].map(whole).join('×')} mm`;
}

/** "45 × 85". */
export const faceText = ({ w, h }: Pick<Dimensions, 'w' | 'h'>) => `${whole(w)} × ${whole(h)}`;
