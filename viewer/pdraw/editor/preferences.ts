// What the editor remembers on this device: how it snaps, and the style of new shapes.
import { recallJson, rememberJson } from '../../kit/storage.ts';
import { clamp, num } from '../base/values.ts';
import type { ShapeStyle } from '../moves/document.ts';
import { colourOf, styleOf } from '../moves/shape-style.ts';
import { recordOf } from '../moves/stored-values.ts';

const PREFS_KEY = 'varo_orvel_pdraw_prefs';
const STYLE_KEY = 'varo_orvel_pdraw_style';

const SNAP_MODES = ['both', 'grid', 'objects', 'off'] as const;
export const DEFAULT_GRID = 5;
export const DEFAULT_FILL = '#fff59d';
export const DEFAULT_TEXT_SIZE = 3.5;

export interface SnapPreferences {
  snap: (typeof SNAP_MODES)[number];
  /** The grid's step in millimetres. */
  grid: number;
}

export interface NewShapeStyle extends ShapeStyle {
  /** Text size in paper millimetres. */
  ts: number;
  /** The last fill colour, offered when Fill is switched on. */
  fc: string;
}

export interface Preferences {
  prefs: SnapPreferences;
  style: NewShapeStyle;
}

/** A field that is missing or makes no sense gets its default. */
export function loadPreferences(): Preferences {
  const { snap, grid } = recordOf(recallJson(PREFS_KEY));
  const style = recordOf(recallJson(STYLE_KEY));
  return {
    prefs: {
      snap: SNAP_MODES.find((mode) => mode === snap) ?? 'both',
      grid: num(grid) > 0 ? num(grid) : DEFAULT_GRID,
    },
    style: {
      ...styleOf({ t: 'rect', st: style }),
      ts: clamp(num(style.ts, DEFAULT_TEXT_SIZE), 0.5, 100),
      fc: colourOf(style.fc) || DEFAULT_FILL,
    },
  };
}

export const storePrefs = ({ prefs }: Preferences) => rememberJson(PREFS_KEY, prefs);
export const storeStyle = ({ style }: Preferences) => rememberJson(STYLE_KEY, style);

export const snapsToGrid = ({ snap }: SnapPreferences) => snap === 'both' || snap === 'grid';
export const snapsToObjects = ({ snap }: SnapPreferences) => snap === 'both' || snap === 'objects';
