// The menu for borders: where they go, and the style and colour of their line.
import { html } from '../../../../kit/markup.ts';
import { t } from '../../../base/texts.ts';
import type { BorderLine, BorderType } from '../../model/borders.ts';
import { setBorders } from '../../model/commands/borders.ts';
import { perform } from '../input/actions.ts';
import type { Grid } from '../state.ts';
import { colourEntries, colourPatch } from './colours.ts';
import { type Entries, LINE } from './menu.ts';

/**
 * Offers the places where a border can go, with the style and colour its line gets. The one shared
 * state is `line`, held in the closure of `createBorderMenu`: the two submenus replace it, and a
 * tap on a place hands it to `setBorders` with that place's type. Choosing a style or a colour
 * therefore changes no cell. The entries are built anew at every call, so their pictures and ticks
 * follow the line as it is then.
 */
const [OUTSIDE, ACROSS, DOWN] = ['M3 3h18v18H3z', 'M3 12h18', 'M12 3v18'];

/** With the lines of each one's picture. */
const TYPES: [BorderType, label: string, path: string][] = [
  ['border-all', 'All borders', OUTSIDE + ACROSS + DOWN],
  ['border-outside', 'Outside borders', OUTSIDE],
  ['border-inside', 'Inside borders', ACROSS + DOWN],
  ['border-horizontal', 'Inside horizontal borders', ACROSS],
  ['border-vertical', 'Inside vertical borders', DOWN],
  ['border-top', 'Top border', 'M3 3h18'],
  ['border-bottom', 'Bottom border', 'M3 21h18'],
  ['border-left', 'Left border', 'M3 3v18'],
  ['border-right', 'Right border', 'M21 3v18'],
  ['border-none', 'No borders', ''],
];

/** Styles 1 to 13, in the order of `OED_BORDER`. */
const STYLES: [label: string, width: number, dashes?: string][] = [
  ['Thin', 1],
  ['Hair', 1, '1 1'],
  ['Dotted', 1, '2 2'],
  ['Dashed', 1, '4 2'],
  ['Dash dot', 1, '8 3 2 3'],
  ['Dash dot dot', 1, '8 3 2 3 2 3'],
  ['Double', 1],
  ['Medium', 2],
  ['Medium dashed', 2, '8 3'],
  ['Medium dash dot', 2, '8 3 3 3'],
  ['Medium dash dot dot', 2, '8 3 3 3 3 3'],
  ['Slanted dash dot', 2, '10 1 5 1'],
  ['Thick', 3],
];

/**
 * The whole grid lies faintly dotted below the chosen lines, so the empty path of "No borders"
 * still gives a picture.
 */
const typePicture = (path: string) =>
  html`<svg class="icon" viewBox="0 0 24 24" aria-hidden="true">
    <path d=${OUTSIDE + ACROSS + DOWN} stroke-width="1" stroke-dasharray="0.5 2.5" opacity=".7"/><path d=${path}/></svg>`;

/**
 * Styles count from 1 and the list from 0: style 8 reads `STYLES[7]`, "Medium", 2 wide and without
 * dashes. "Double" is compared before translation and draws two lines, with a free row between
 * them.
 */
function stylePicture(style: number) {
  const [label, width, dashes = 'none'] = STYLES[style - 1];
  return html`<svg width="44" height="9" aria-hidden="true"><path d=${label === 'Double' ? 'M0 3.5h44M0 5.5h44' : 'M0 4.5h44'}
    stroke="currentColor" stroke-width=${width} stroke-dasharray=${dashes} shape-rendering="crispEdges"/></svg>`;
}

/** The line that was chosen stays for the next time. */
export function createBorderMenu(grid: Grid): Entries {
  let line: BorderLine = { style: 1, color: '#000000' };
  const styles: Entries = () =>
    STYLES.map(([label], i) => ({
      label: t(label),
      picture: stylePicture(i + 1),
      checked: line.style === i + 1,
      after: 'back',
      // A new object takes the place of the old one, so a line already given to `setBorders` is
      // not altered.
      run: () => (line = { ...line, style: i + 1 }),
    }));
  // "Automatic" passes `undefined`, which the default parameter turns into black.
  const colours = () =>
    colourEntries(t('Automatic'), line.color, (color = '#000000') => (line = { ...line, color }), 'back');
  return () => [
    {
      look: 'pictures',
      placed: true,
      keys: TYPES.map(([type, label, path]) => ({
        label: t(label),
        picture: typePicture(path),
        // `line` is read at the tap, not when the entry is built.
        run: () => perform(grid, (target) => setBorders(target, type, line)),
      })),
    },
    LINE,
    { label: t('Line style'), picture: stylePicture(line.style), submenu: styles },
    { label: t('Line colour'), picture: colourPatch(line.color), submenu: colours },
  ];
}
