// The line under the Position drawing that gives every distance in words.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { leftToRight } from '../base/controls.ts';
import { tagOf } from '../base/names.ts';
import { mmC } from '../base/numbers.ts';
import { t, texts } from '../base/texts.ts';
import type { Punch } from '../record.ts';
import { F } from '../state.ts';
import { railAxis, type Side } from './geometry.ts';
import type { FittedRow } from './plate-fit.ts';
import { distanceText, roughly, type Scene } from './scene.ts';

/** One statement of the line; anything else is left out. */
type Fact = TemplateResult | false | undefined;

const value = (text: string) => html`<b dir="ltr">${text}</b>`;

/** A text that is looked up, with markup in its placeholders. */
function sentence(english: string, fillings: Record<string, TemplateResult> = {}, look = ''): TemplateResult {
  const parts = t(english)
    .split(/%([a-z])/)
    .map((part, i) => (i % 2 ? fillings[part] : part));
  return html`<span class=${look}>${parts}</span>`;
}

const SIDES: Record<Side, [toEdge: string, toCentre: string]> = {
  l: ['Left', 'Left to centre'],
  r: ['Right', 'Right to centre'],
  t: ['Top', 'Top to centre'],
  b: ['Bottom', 'Bottom to centre'],
};

function distances({ G }: Scene): Fact {
  const sides = G.dims.flatMap(({ k, v, c }) =>
    k === 'a'
      ? []
      : html`<span class="side" data-side=${k}>${t(SIDES[k][c ? 1 : 0])} ${value(distanceText(v, c))}</span> `,
  );
  return sides.length > 0 && html`${sides}${t('mm')}`;
}

const size = ({ size = [] }: FittedRow): Fact =>
  size.length > 0 &&
  html`<span class="size">${t('Size')} ${value(roughly(size.map(Math.round).join(' × ')))}</span>`;

const standoff = ({ so = 0 }: FittedRow): Fact =>
  so > 0 && sentence('Standoff %s mm', { s: value(distanceText(so)) });

function offset({ row: { along }, carrier, mir }: Scene): Fact {
  if (!carrier || along === undefined) return false;
  return sentence(
    mir ? '%a mm from the right end of rail %t (seen from the inside)' : '%a mm from the left end of rail %t',
    { a: value(distanceText(along)), t: leftToRight(tagOf(carrier)) },
  );
}

function fitting({ fit, cut, over }: FittedRow): Fact[] {
  if (!fit) return [];
  const difference = (english: string, mm: number) =>
    mm === 0 ? [] : [t(english, { n: ltr(`${mm > 0 ? '+' : '−'}${mmC(Math.abs(mm))}`) })];
  const differences = [...difference('%n mm height', fit.h), ...difference('%n mm width', fit.w)];
  return [
    sentence('Fitted to the actual plate (%s)', { s: html`${texts.listed(differences)}` }, 'fitted'),
    cut &&
      sentence(
        'Cut it to %n mm (the drawing has %m mm: longer than the actual plate)',
        { n: value(distanceText(cut.len)), m: value(distanceText(cut.was)) },
        'fitted',
      ),
    over && sentence('This item is bigger than the actual plate — check with the engineer.', {}, 'warning'),
  ];
}

function hole({ shape, w, h, d = w }: Punch): Fact {
  const mm = (length: number) => ltr(mmC(length));
  const text =
    shape === 'circle' ? t('Punch Ø%d mm', { d: mm(d) }) : t('Cut-out %w × %h mm', { w: mm(w), h: mm(h) });
  return html`<b dir="auto">${text}</b>`;
}

function neighbour({ neighbours }: Scene, side: 'l' | 'r'): Fact {
  const next = neighbours[side];
  const english = side === 'l' ? 'Centre to centre — left %t: %n mm' : 'Centre to centre — right %t: %n mm';
  return next && sentence(english, { t: leftToRight(tagOf(next.row)), n: value(distanceText(next.v, true)) });
}

function facts(scene: Scene): Fact[] {
  const { row } = scene;
  const { punch } = row;
  if (!punch) {
    const rail = railAxis(row) !== '' && sentence('DIN rail: measured to its centre line');
    return [distances(scene), size(row), offset(scene), standoff(row), rail, ...fitting(row)];
  }
  return [
    hole(punch),
    distances(scene),
    neighbour(scene, 'l'),
    neighbour(scene, 'r'),
    size(row),
    standoff(row),
    sentence('Measured to the centre of the hole: the punch machine punches from the centre'),
    punch.src === 'size' &&
      sentence('The hole was chosen from the 3D size — check the datasheet', {}, 'warning'),
    ...fitting(row),
  ];
}

/** For the current item; `scene` is null when its surface is not known. */
export function dimTxt(scene: Scene | null): TemplateResult {
  if (!scene?.row.box) return sentence('The position of this item is not known.');
  const approximate =
    F.approx && sentence('≈ measured on a simplified 3D — check with the tape', {}, 'warning');
  const all = [...facts(scene), approximate].filter(Boolean);
  return html`${all.map((fact, i) => html`${i > 0 ? ' · ' : nothing}${fact}`)}`;
}
