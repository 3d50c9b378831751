// About how wide a text comes out in Helvetica or Arial, without a browser to measure it. Widths are in text sizes.

/** Of a character in mixed text, and of any that the table lacks. */
export const MEAN_WIDTH = 0.52;

const LETTERS: [width: number, characters: string][] = [
  [0.222, "ijl'|"],
  [0.278, ' !,./:;I[\\]ft'],
  [0.333, '()-r"'],
  [0.5, 'Jcksvxyz'],
  [0.556, '0123456789abdeghnopquL#$?_–'],
  [0.611, 'FTZ+<=>×'],
  [0.667, 'ABEKPSVXY&'],
  [0.722, 'CDHNRUw'],
  [0.778, 'GOQ'],
  [0.833, 'Mm'],
  [1, 'W%@—…'],
];

const WIDTHS = new Map(
  LETTERS.flatMap(([width, characters]) => [...characters].map((sign) => [sign, width] as const)),
);

export function widthOf(text: string): number {
  let width = 0;
  for (const sign of text) width += WIDTHS.get(sign) ?? MEAN_WIDTH;
  return width;
}
