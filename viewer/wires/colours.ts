/** The colour in which a wire's colour code is shown. */
export const WS_COLOR: Readonly<Record<string, string>> = {
  RD: '#d32f2f',
  BU: '#1565c0',
  BK: '#212121',
  BN: '#795548',
  YE: '#f9a825',
  WH: '#fafafa',
  GY: '#9e9e9e',
  OG: '#ef6c00',
  GN: '#2e7d32',
  GNYE: '#7cb342',
  VT: '#7b1fa2',
  PK: '#ec407a',
  TQ: '#00897b',
};

/** A colour code as it is compared and printed: "gnye " is GNYE. */
export const colourCode = (code: string | undefined): string => (code ?? '').trim().toUpperCase();

/** What fills the swatch of a colour code, as CSS: green and yellow in stripes, an unknown code unseen. */
export function swatchFill(code: string | undefined): string {
  const known = colourCode(code);
  if (known === 'GNYE') return 'repeating-linear-gradient(45deg, #2e7d32 0 3px, #f9a825 3px 6px)';
  return Object.hasOwn(WS_COLOR, known) ? WS_COLOR[known] : 'transparent';
}
