// Draws the measuring tool's lines and labels as SVG.
import { drawn } from '../../kit/markup.ts';
import { COL, FONT, labelBox, type OverlayPrimitive } from './primitives.ts';

/**
 * One decimal is a tenth of a pixel: 12.34 becomes "12.3".
 */
const n = (value: number) => value.toFixed(1);

/** The primitives as the inside of an SVG element whose units are the surface's pixels. */
export const svgOf = (prims: readonly OverlayPrimitive[]): string => String(drawn`${prims.map(element)}`);

function element(prim: OverlayPrimitive) {
  switch (prim.t) {
    case 'line': {
      const { a, b, c, w, o } = prim;
      // Compares with undefined, so that an opacity of 0 is still written.
      const faint = o === undefined ? '' : drawn` stroke-opacity="${o}"`;
      return drawn`<line x1="${n(a[0])}" y1="${n(a[1])}" x2="${n(b[0])}" y2="${n(b[1])}" stroke="${c}" stroke-width="${n(w)}"${faint} stroke-linecap="round"/>`;
    }
    case 'poly':
      return drawn`<polygon points="${prim.pts.map(([x, y]) => `${n(x)},${n(y)}`).join(' ')}" fill="${prim.c}"/>`;
    case 'dot': {
      const { x, y, r, c, ring } = prim;
      // A ring swaps fill and rim colours and gets the thicker rim.
      const [fill, rim, width] = ring ? ['#fff', c, 2.5] : [c, '#fff', 1.5];
      return drawn`<circle cx="${n(x)}" cy="${n(y)}" r="${n(r)}" fill="${fill}" stroke="${rim}" stroke-width="${n(width)}"/>`;
    }
    case 'label': {
      const { x, s, s2, fs, c, bc } = prim;
      // Margins are unscaled. One line with fs 12 and tw 40 gets a box of 50 × 19, its baseline
      // 4.3 below y.
      const box = labelBox(prim, 1);
      // Each line is centred on x, so only its baseline, size and weight differ.
      const line = (text: string, y: number, size: number, weight: number) =>
        drawn`<text x="${n(x)}" y="${n(y)}" font-size="${n(size)}" font-weight="${weight}" font-family="${FONT}" text-anchor="middle" fill="${c}">${text}</text>`;
      // The frame comes first because SVG paints in order and would otherwise cover the text.
      // Weight 700 for the first line is also what widthOn measures with.
      return drawn`<g class="vl3m-lb"><rect x="${n(box.left)}" y="${n(box.top)}" width="${n(box.width)}" height="${n(box.height)}" rx="${n(box.radius)}" fill="${COL.bg}" stroke="${bc}" stroke-width="1.0"/>${line(s, box.first, fs, 700)}${s2 === undefined ? '' : line(s2, box.second, box.smaller, 600)}</g>`;
    }
  }
}
