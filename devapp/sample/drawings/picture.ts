// A page of the drawing set as a PNG, as the app renders it for the workshop screens.
import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';
import { createCanvas, GlobalFonts, type SKRSContext2D } from '@napi-rs/canvas';
import { LINE, type Mark, type Page, type TextMark } from './pen.ts';

// Liberation Sans has the widths of Helvetica, so words stand where the PDF has them, whatever fonts a machine has.
const standardFont = (name: string) =>
  createRequire(import.meta.url).resolve(`pdfjs-dist/standard_fonts/LiberationSans-${name}.ttf`);
const FONTS = {
  plain: standardFont('Regular'),
  bold: standardFont('Bold'),
  arabic: fileURLToPath(new URL('./font/NotoSansArabic-Drawings.ttf', import.meta.url)),
};
for (const [name, path] of Object.entries(FONTS)) GlobalFonts.registerFromPath(path, `sample-${name}`);

/** The page as it is read, `w` × `h` px. */
export function pagePicture(page: Page, w: number, h: number): Promise<Uint8Array> {
  const canvas = createCanvas(w, h);
  const pen = canvas.getContext('2d');
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, w, h);
  pen.scale(w / page.w, h / page.h);
  pen.lineCap = pen.lineJoin = 'round';
  for (const mark of page.marks) {
    if (mark.is === 'text') write(pen, mark);
    else draw(pen, mark);
  }
  return canvas.encode('png');
}

function draw(pen: SKRSContext2D, mark: Exclude<Mark, TextMark>): void {
  const { width = LINE.normal, colour = '#000', dash = [], fill } = mark;
  pen.beginPath();
  if (mark.is === 'path') {
    for (const [x, y] of mark.points) pen.lineTo(x, y);
    if (mark.closed) pen.closePath();
  } else {
    const [from, to] = mark.is === 'arc' ? [mark.from, mark.to] : [0, 360];
    pen.arc(mark.x, mark.y, mark.r, (from * Math.PI) / 180, (to * Math.PI) / 180);
  }
  if (fill) {
    pen.fillStyle = fill;
    pen.fill();
  }
  if (!width) return;
  pen.lineWidth = width;
  pen.strokeStyle = colour;
  pen.setLineDash([...dash]);
  pen.stroke();
}

/** Text is set at this size and scaled down: at a few px the letters' widths would be rounded. */
const EM = 100;

function write(pen: SKRSContext2D, { x, y, size, turn, colour = '#000', text, bold, line }: TextMark): void {
  pen.save();
  pen.translate(x, y);
  if (turn) pen.rotate(-Math.PI / 2);
  pen.scale(size / EM, size / EM);
  pen.font = `${EM}px sample-${bold ? 'bold' : 'plain'}, sample-arabic`;
  pen.fontKerning = 'none';
  pen.fillStyle = colour;
  // The library takes neither half a surrogate pair nor a null.
  pen.fillText(text.replace(/[\p{Cc}\p{Cs}]/gu, ' '), 0, 0, (line.width * EM) / 1000);
  pen.restore();
}
