// What is written on a picture beside the dimensions.

/** Fonts that every phone has in both languages: a web font might not have loaded yet. */
const FONT = 'system-ui, Roboto, "Noto Sans Arabic", "Noto Sans", sans-serif';

/** Writes a device's tag on its plate, centred on a place. `k`: picture pixels for each pixel of the stage. */
export function capDrawTag(g: CanvasRenderingContext2D, tag: string, x: number, y: number, k: number): void {
  if (!tag) return;
  g.save();
  g.font = `600 ${11 * k}px ${FONT}`;
  g.direction = 'ltr';
  g.textAlign = 'center';
  g.textBaseline = 'middle';
  const width = g.measureText(tag).width + 12 * k;
  const height = 16 * k;
  const box = [x - width / 2, y - height / 2, width, height] as const;
  g.beginPath();
  // Web views before Chromium 99 have no rounded ones.
  if (g.roundRect) g.roundRect(...box, 5 * k);
  else g.rect(...box);
  g.fillStyle = 'rgb(255 255 255 / .9)';
  g.fill();
  g.lineWidth = k;
  g.strokeStyle = '#2f80ed';
  g.stroke();
  g.fillStyle = '#0b2f5c';
  g.fillText(tag, x, y + 0.5 * k);
  g.restore();
}

const RIGHT_TO_LEFT = /[\u0590-\u08ff]/;

/** Writes the caption on a dark strip along the foot of a W × H picture. */
export function capDrawCaption(g: CanvasRenderingContext2D, text: string, W: number, H: number): void {
  const s = W / 1280;
  const size = Math.round(19 * s);
  const strip = Math.round(size + 18 * s);
  const margin = Math.round(16 * s);
  const rtl = RIGHT_TO_LEFT.test(text);
  g.save();
  g.fillStyle = 'rgb(15 20 26 / .62)';
  g.fillRect(0, H - strip, W, strip);
  g.font = `600 ${size}px ${FONT}`;
  g.fillStyle = '#fff';
  g.textBaseline = 'middle';
  g.direction = rtl ? 'rtl' : 'ltr';
  g.textAlign = rtl ? 'right' : 'left';
  g.fillText(text, rtl ? W - margin : margin, H - strip / 2, W - 2 * margin);
  g.restore();
}
