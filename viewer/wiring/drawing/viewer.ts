// How Wire uses the picture viewer: the wire's label and ends boxed in their colours, and which of them are framed.
import './viewer.css';
import { html, nothing } from '../../kit/markup.ts';
import type { Sizes } from '../../workshop/picture/camera.ts';
import { type PictureBox, paddedBox, type ViewerRules } from '../../workshop/picture/viewer.ts';

/** One box or label of the current wire on its page. */
export interface WireMark extends PictureBox {
  /**
   * "n": its label stack; "weak": a bare match of its number; "f", "t": an end's terminal; "ft", "tt": that end's device
   * tag; "l": the cut length, a point without a box.
   */
  k: 'n' | 'weak' | 'f' | 't' | 'ft' | 'tt' | 'l';
  /** It pulses when first shown. */
  p: boolean;
  /** 1 when it has a label: the word `lw` in the user's language, then the value `lv`. */
  lab: 0 | 1;
  lw: string;
  lv: string;
  /** "n0", "n1" … for the label stacks, "f0" and "t0" for both marks of an end, else ''. */
  g: string;
}

const LOOKS: Record<string, string> = { n: 'number', f: 'from', t: 'to', l: 'length' };

/** The marks of one end, with the label stack that stands near it. */
function endSet(marks: readonly WireMark[], end: string, { W, H }: Pick<Sizes, 'W' | 'H'>): WireMark[] {
  const own = marks.filter(({ g }) => g === `${end}0`);
  if (own.length === 0) return own;
  const away = ({ x, y }: WireMark) => (Math.abs(x - own[0].x) * W + Math.abs(y - own[0].y) * H) / 10000;
  const [nearest] = marks.filter(({ k }) => k === 'n').sort((a, b) => away(a) - away(b));
  return nearest && away(nearest) < Math.max(W, H) / 4 ? [...own, nearest] : own;
}

export const viewerRules: ViewerRules<WireMark> = {
  underId: 'dn',
  tapSlop: 8,
  tapAfterPinch: false,
  doubleTapNear: 40,
  boxPad: { least: 5, share: 0.45 },
  framePad: { least: 60, share: 0.12 },
  covers: '#pg, #fpill > .pill, #xch > .pill, .hgrab',
  shape: ({ k, p }, box, pad) => (k === 'l' ? nothing : paddedBox(box, pad, p ? `${k} p` : k)),

  label({ k, lab, lw, lv }, [left, top, , bottom], pad) {
    if (!lab) return null;
    const place = k === 'n' ? { y: top - pad, dy: -28 } : { y: bottom + pad, dy: 4 };
    return {
      x: left - pad,
      dx: 0,
      ...place,
      look: LOOKS[k[0]],
      content: html`${lw} <bdi dir="ltr">${lv}</bdi>`,
    };
  },

  framing(marks, sizes, end) {
    const sure = marks.filter(({ k }) => k !== 'weak');
    const firstOf = (...ends: string[]) =>
      ends.map((one) => endSet(sure, one, sizes)).find(({ length }) => length);
    return end ? [firstOf(end) ?? sure, []] : [sure, firstOf('f', 't') ?? []];
  },
};
