// The card's lines for length, section, weight and rods.
import { html, nothing } from '../../kit/markup.ts';
import type { ModelPart } from '../../scene/record.ts';
import { log } from '../base/app.ts';
import { icon, t } from '../base/texts.ts';
import { S } from '../state.ts';
import { knownOf } from './card-info.ts';
import { num } from './card-permissions.ts';
import { type Measured, measuredOf, type Sides } from './length-and-weight.ts';
import { type Solid, volumeOf } from './solid.ts';

/**
 * Gives the length twice, so 1.234 metres reads "≈ 1.23 m (1234 mm)". A weight or rod count that
 * is undefined loses its line, while one that is NaN keeps it and shows "?" through `num`.
 */
function block({ metres, section, kg, rods }: Measured) {
  return html`<dl class="facts">
    <dt>${t('Length')}</dt><dd>≈ ${t('%n m', { n: num(metres, 2) })} <small>(${t('%n mm', { n: num(1000 * metres, 0) })})</small></dd>
    ${
      section
        ? html`<dt>${t('Section')}</dt><dd>${t('%w × %t mm', { w: num(section.width, 0), t: num(section.thick, 0) })}${
            section.fromBox ? html` <small>(${t('measured')})</small>` : nothing
          }</dd>`
        : nothing
    }
    ${kg === undefined ? nothing : html`<dt>${t('Weight')}</dt><dd>≈ ${t('%n kg', { n: num(kg, 2) })}</dd>`}
    ${rods === undefined ? nothing : html`<dt>${t('Rods')}</dt><dd>≈ ${num(rods, 2)} × ${t('rod of 2 m')}</dd>`}</dl>`;
}

/** A bar whose shape cannot be read has no volume: its box tells the length. */
function solidOf(part: ModelPart): Solid {
  try {
    return volumeOf(part);
  } catch (failure) {
    // Caught here and not left to `measuredSection`, whose own catch gives up the whole section.
    log(`barLen failed: ${(failure as Error).message}`);
    return [0, 0];
  }
}

/** The lengths that the 3D gives of what is cut from stock. */
export function measuredSection(part: ModelPart) {
  try {
    // The model's sizes are in metres, the sides below in millimetres. Without a view this throws,
    // and the catch leaves the section out.
    const millimetres = S.view!.size(part)
      .toArray()
      .map((side) => 1000 * side);
    // Longest side first, whatever way the part lies: 40, 1200 and 10 become 1200, 40, 10. The
    // comparison is needed, as a plain sort would order the numbers as text.
    const sides = millimetres.sort((a, b) => b - a) as unknown as Sides;
    // The volume goes in as a function, so it is worked out only if `measuredOf` asks for it.
    const blocks = measuredOf(part, sides, knownOf(part), () => solidOf(part));
    return blocks.length
      ? html`<h3>${icon('ruler')}${t('Measured on the 3D')}</h3>${blocks.map(block)}`
      : nothing;
  } catch (failure) {
    log(`paintLen failed: ${(failure as Error).message}`);
    return nothing;
  }
}
