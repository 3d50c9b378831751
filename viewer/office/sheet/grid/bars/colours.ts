// The palette for text, fills, borders and tabs.
import { html, type TemplateResult } from '../../../../kit/markup.ts';
import { t } from '../../../base/texts.ts';
import { oedNormHex } from '../../model/style.ts';
import type { Entry, Item } from './menu.ts';

/** Each hue from light to dark. */
const HUES = {
  red: ['#fbd9d7', '#f08a84', '#ff0000', '#c00000'],
  orange: ['#fce4d6', '#f4b084', '#ed7d31', '#a84a0c'],
  yellow: ['#fff2cc', '#ffe066', '#ffff00', '#bf8f00'],
  green: ['#e2efda', '#92d050', '#00b050', '#1b6030'],
  teal: ['#d5f3f1', '#7fd6d0', '#00a9a0', '#0b5f5a'],
  blue: ['#ddebf7', '#9bc2e6', '#0070c0', '#17365d'],
  purple: ['#e8dcf3', '#b995d8', '#7030a0', '#451c63'],
};
/**
 * The order must match the colours within each hue: the fourth shade, "Dark %c", names the fourth
 * colour, which for red is #c00000.
 */
const SHADES = ['Pale %c', 'Light %c', 'Bright %c', 'Dark %c'];
const GREYS = ['#f2f2f2', '#d9d9d9', '#a6a6a6', '#7f7f7f', '#404040'];

/**
 * Gives 35 colours in groups of seven: white, five greys and black, then the seven hues in each of
 * the four shades.
 */
const palette = (): [name: string, colour: string][] => [
  [t('White'), '#ffffff'],
  ...GREYS.map((grey, i): [string, string] => [t('Grey %n', { n: i + 1 }), grey]),
  [t('Black'), '#000000'],
  ...SHADES.flatMap((shade, i) =>
    Object.entries(HUES).map(([hue, colours]): [string, string] => [t(shade, { c: t(hue) }), colours[i]]),
  ),
];

/**
 * Without a colour the background is `none`, which leaves the patch empty.
 */
export const colourPatch = (colour: string | undefined): TemplateResult =>
  html`<i class="colour-patch" style="background:${oedNormHex(colour) || 'none'}"></i>`;

/** `none` is the label of the entry that takes the colour away. */
export function colourEntries(
  none: string,
  current: string | undefined,
  take: (colour: string | undefined) => void,
  after?: Item['after'],
): Entry[] {
  // The palette is compared with the normalised colour, so its entries must be written in the form
  // `oedNormHex` gives or they are not ticked. A colour from outside the palette ticks no entry.
  const now = oedNormHex(current);
  const keys = palette().map(([label, colour]) => ({
    label,
    picture: colourPatch(colour),
    checked: colour === now,
    run: () => take(colour),
    after,
  }));
  return [
    { label: none, checked: !now, run: () => take(undefined), after },
    { keys, look: 'palette' },
  ];
}
