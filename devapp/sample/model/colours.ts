/**
 * Surfaces of the models: sRGB colour, and what else than plain paint or plastic they are. Lighter than in a colour
 * chart, since the viewer's lamps leave about two thirds of a colour.
 */
export const COLOURS = {
  /** Light grey powder coat of enclosures. */
  sheet: ['#e3e7e1'],
  frame: ['#d3d8d2'],
  plinth: ['#6b7073'],
  galvanised: ['#d5dbde', { metal: 0.35 }],
  zinc: ['#ebe2c8', { metal: 0.2 }],
  steel: ['#c3c9cc', { metal: 0.5 }],
  darkSteel: ['#7d858a', { metal: 0.4 }],
  copper: ['#eba277', { metal: 0.45 }],
  tinned: ['#eceeed', { metal: 0.5 }],
  brass: ['#eccb78', { metal: 0.4 }],
  /** Moulded plastics. */
  ductGrey: ['#c9cfd1'],
  lightGrey: ['#eceeea'],
  midGrey: ['#a6adb1'],
  charcoal: ['#565d62'],
  black: ['#2b3033'],
  white: ['#ffffff'],
  ivory: ['#e6dfca'],
  support: ['#c9705a'],
  petrol: ['#2f6673'],
  orange: ['#e57f22'],
  red: ['#c8281f'],
  green: ['#2c9a48'],
  yellow: ['#f0bf1b'],
  blue: ['#2b67b2'],
  earth: ['#a7c13a'],
  display: ['#9fb59a'],
  /** Clear covers. */
  clear: ['#e9efe9', { alpha: 0.35 }],
} as const satisfies Record<string, readonly [string, { metal?: number; alpha?: number }?]>;

export type Colour = keyof typeof COLOURS;

/** A colour as a glTF material. */
export function material(colour: Colour): object {
  const [hex, { metal = 0, alpha = 1 } = {}] = COLOURS[colour] as readonly [
    string,
    { metal?: number; alpha?: number }?,
  ];
  const linear = [1, 3, 5].map((at) => {
    const value = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    return Number((value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4).toFixed(4));
  });
  return {
    name: colour,
    pbrMetallicRoughness: {
      baseColorFactor: [...linear, alpha],
      metallicFactor: metal,
      roughnessFactor: metal ? 0.5 : 0.75,
    },
    ...(alpha < 1 ? { alphaMode: 'BLEND' } : {}),
  };
}
