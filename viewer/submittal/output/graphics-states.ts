// A page should restore every drawing state that it saves. One that does not leaves its scale and clipping in force,
// and whatever is drawn after it lands somewhere else.
import type { PDFPage } from '@cantoo/pdf-lib';
import type { PdfWriter } from '../../kit/pdf-writer.ts';

/** How many states a page's instructions save (`q`) and never restore (`Q`). */
export function openStates(instructions: string): number {
  // A comment, a picture's own bytes, a name, the start of a text, or a word. Numbers are passed over.
  const token = /%[^\r\n]*|ID\s[\s\S]*?\sEI(?=\s|$)|\/[^\s()<>[\]/%]*|\(|[A-Za-z][^\s()<>[\]/%]*/g;
  let open = 0;
  for (let found = token.exec(instructions); found; found = token.exec(instructions)) {
    if (found[0] === 'q') open++;
    else if (found[0] === 'Q') open = Math.max(0, open - 1);
    else if (found[0] === '(') token.lastIndex = textEnd(instructions, token.lastIndex);
  }
  return open;
}

/** Where the text that begins at `from` ends. Brackets inside it come in pairs or behind a backslash. */
function textEnd(instructions: string, from: number): number {
  let at = from;
  for (let depth = 1; depth > 0 && at < instructions.length; at++) {
    const sign = instructions[at];
    if (sign === '\\') at++;
    else if (sign === '(') depth++;
    else if (sign === ')') depth--;
  }
  return at;
}

/** The page's instructions; '' when they are packed in a way that the writer cannot undo. */
function instructionsOf({ PDFArray, PDFRawStream, decodePDFRawStream }: PdfWriter, page: PDFPage): string {
  const contents = page.node.Contents();
  const streams = contents instanceof PDFArray ? contents.asArray() : [contents];
  const letters = new TextDecoder('latin1');
  try {
    return streams
      .map((stream) => page.doc.context.lookup(stream))
      .map((stream) =>
        stream instanceof PDFRawStream ? letters.decode(decodePDFRawStream(stream).decode()) : '',
      )
      .join('\n');
  } catch {
    return '';
  }
}

/** Restores what the page left open. Called before the first thing is drawn on it. */
export function closeStates(writer: PdfWriter, page: PDFPage): void {
  const open = openStates(instructionsOf(writer, page));
  const { context } = page.doc;
  if (open) page.node.addContentStream(context.register(context.flateStream('Q\n'.repeat(open))));
}
