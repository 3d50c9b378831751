/** Surfaces of the models: sRGB colour, and what else than plain paint or plastic they are. */
export const COLOURS = {
  /** Light grey powder coat of enclosures. */
  sheet: ['#c9cdc7'],
  frame: ['#b7bcb6'],
  plinth: ['#54585a'],
  galvanised: ['#b4bbc0', { metal: 0.35 }],
  zinc: ['#cfc6ab', { metal: 0.2 }],
  steel: ['#9aa1a6', { metal: 0.5 }],
  darkSteel: ['#5f666b', { metal: 0.4 }],
  copper: ['#cc7f4b', { metal: 0.45 }],
  tinned: ['#d0d3d2', { metal: 0.5 }],
  brass: ['#d2ad57', { metal: 0.4 }],
  /** Moulded plastics. */
  ductGrey: ['#a9b0b3'],
  lightGrey: ['#d9dbd8'],
  midGrey: ['#8b9296'],
  charcoal: ['#3b4145'],
  black: ['#1e2224'],
  white: ['#f3f4f1'],
  ivory: ['#e6dfca'],
  support: ['#b5533a'],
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
