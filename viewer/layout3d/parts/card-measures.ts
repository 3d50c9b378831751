// The card's lines for length, section, weight and rods.
import { html, nothing } from '../../kit/markup.ts';
import type { ModelPart } from '../../scene/record.ts';
import { log } from '../base/app.ts';
import { icon, t } from '../base/texts.ts';
import { S } from '../state.ts';
import { knownOf } from './card-info.ts';
import { type Measured, measuredOf, type Sides, volumeOf } from './length-and-weight.ts';
import { num } from './offers.ts';

function block({ metres, copper, rods }: Measured) {
  return html`<dl class="facts">
    <dt>${t('Length')}</dt><dd><bdi dir="ltr">≈ ${num(metres, 2)} m <small>(${num(1000 * metres, 0)} mm)</small></bdi></dd>
    ${
      copper
        ? html`<dt>${t('Section')}</dt><dd><bdi dir="ltr">${num(copper.width, 0)} × ${num(copper.thick, 0)} mm</bdi>${
            copper.fromBox ? html` <small>(${t('measured')})</small>` : nothing
          }</dd><dt>${t('Weight')}</dt><dd><bdi dir="ltr">≈ ${num(copper.kg, 2)} kg</bdi></dd>`
        : nothing
    }
    ${
      rods === undefined
        ? nothing
        : html`<dt>${t('Rods')}</dt><dd><bdi dir="ltr">≈ ${num(rods, 2)} ×</bdi> ${t('rod of 2 m')}</dd>`
    }</dl>`;
}

/** A bar whose shape cannot be read has no volume: its box tells the length. */
function solidOf(part: ModelPart): readonly [volume: number, surface: number] {
  try {
    return volumeOf(part);
  } catch (failure) {
    log(`barLen failed: ${(failure as Error).message}`);
    return [0, 0];
  }
}

/** The lengths that the 3D gives of what is cut from stock. */
export function measuredSection(part: ModelPart) {
  try {
    const millimetres = S.view!.size(part)
      .toArray()
      .map((side) => 1000 * side);
    const sides = millimetres.sort((a, b) => b - a) as unknown as Sides;
    const blocks = measuredOf(part, sides, knownOf(part), () => solidOf(part));
    return blocks.length
      ? html`<h3>${icon('ruler')}${t('Measured on the 3D')}</h3>${blocks.map(block)}`
      : nothing;
  } catch (failure) {
    log(`paintLen failed: ${(failure as Error).message}`);
    return nothing;
  }
}
