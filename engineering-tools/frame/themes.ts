// The three colour themes. The style sheet and the drawings take their colours from this one list.

export const THEME_NAMES = ['light', 'dark', 'engineer'] as const;
export type ThemeName = (typeof THEME_NAMES)[number];

/** Colour by name: light, dark, engineer. */
const COLOURS = {
  bg: ['#eef2f7', '#0f1923', '#050a05'],
  card: ['#ffffff', '#1a2535', '#0a150a'],
  text: ['#1c2b3a', '#e2e8f0', '#00e676'],
  'text-muted': ['#5a6a7a', '#8496aa', '#66bb6a'],
  primary: ['#1a6fc4', '#4da3ff', '#00e5ff'],
  'primary-hover': ['#155aa0', '#3d93ef', '#00ccee'],
  accent: ['#e85d04', '#ff7849', '#ffea00'],
  border: ['#d1dbe8', '#2a3a4a', '#1a3a1a'],
  'input-bg': ['#f7f9fc', '#111e2e', '#071007'],
  'result-bg': ['#f0f5fb', '#111e2e', '#071007'],
  success: ['#1a7a45', '#4ade80', '#00e676'],
  warning: ['#b45309', '#fbbf24', '#ffea00'],
  danger: ['#c0392b', '#f87171', '#ff1744'],
  'tag-bg': ['#e8f0fa', '#1e3050', '#0a200a'],
  'header-bg': ['#1a3a5c', '#0a1525', '#020802'],
  'header-text': ['#ffffff', '#e2e8f0', '#00e676'],
  'diagram-bg': ['#f7f9fc', '#111e2e', '#071007'],
  'chart-grid': ['#d1dbe8', '#2a3a4a', '#1a3a1a'],
} as const;

export type ColourName = keyof typeof COLOURS;

/** A theme's value of a named colour; a name that is no theme gives the light value. */
export function themeColour(theme: string, colour: ColourName): string {
  return COLOURS[colour][Math.max(0, THEME_NAMES.indexOf(theme as ThemeName))];
}

const SHADOWS = ['rgba(26, 111, 196, 0.1)', 'rgba(0, 0, 0, 0.4)', 'rgba(0, 230, 118, 0.15)'];

/** The themes as custom properties (`--primary` …) of the root. Light also holds where no theme is named. */
export function themeStyles(): string {
  return THEME_NAMES.map((theme, i) => {
    const selector = i === 0 ? ':root' : `:root[data-theme="${theme}"]`;
    const colours = Object.entries(COLOURS).map(([name, values]) => `--${name}:${values[i]}`);
    const scheme = i === 0 ? 'light' : 'dark';
    return `${selector}{color-scheme:${scheme};--shadow:0 2px 12px ${SHADOWS[i]};${colours.join(';')}}`;
  }).join('\n');
}
