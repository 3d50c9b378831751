/** Markup that may go into a page as it is: made by `html`, every value in it escaped. */
export class Markup {
  constructor(readonly text: string) {}
  toString(): string {
    return this.text;
  }
}

export type Piece = string | number | Markup | false | null | undefined | readonly Piece[];

const escapes: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

function pieceText(piece: Piece): string {
  if (piece === false || piece === null || piece === undefined) return '';
  if (piece instanceof Markup) return piece.text;
  if (typeof piece === 'object') return piece.map(pieceText).join('');
  return String(piece).replace(/[&<>"']/g, (sign) => escapes[sign]);
}

/** Markup from a template. Texts and numbers are escaped, markup and lists go in as they are, false and null vanish. */
export function html(strings: TemplateStringsArray, ...pieces: Piece[]): Markup {
  return new Markup(strings.reduce((text, part, i) => text + pieceText(pieces[i - 1]) + part));
}
