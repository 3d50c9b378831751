// How Install uses the picture viewer: the tag's hits boxed yellow and circled red, installed devices in green.
import './viewer.css';
import type { Box } from '../../kit/geometry.ts';
import { svg } from '../../kit/markup.ts';
import {
  inPixels,
  type PictureBox,
  type PictureViewer,
  paddedBox,
  type ViewerRules,
} from '../../workshop/picture/viewer.ts';

/** Where the current item's tag is printed: "n" is the biggest print and carries the label `lv`. */
export interface HitBox extends PictureBox {
  k: 'n' | 'hn';
  lv?: string;
}

/** Where an installed device's tag is printed, in 1/10000 of the picture. */
export interface InstalledBox extends Omit<PictureBox, 'k'> {
  /** The server has not confirmed the tap yet. */
  p: boolean;
  /** Who installed it and when; '' for no label. */
  lab: string;
}

function ring([x1, y1, x2, y2]: Box, look: string) {
  const pad = Math.max(6, 0.6 * (y2 - y1));
  const [cx, cy, rx, ry] = [(x1 + x2) / 2, (y1 + y2) / 2, (x2 - x1) / 2 + 1.4 * pad, (y2 - y1) / 2 + pad].map(
    (value) => Math.abs(value).toFixed(1),
  );
  return svg`<ellipse class=${look} cx=${cx} cy=${cy} rx=${rx} ry=${ry}/>`;
}

export const viewerRules: ViewerRules<HitBox> = {
  underId: 'dgreen',
  tapSlop: 10,
  tapAfterPinch: true,
  doubleTapNear: 44,
  boxPad: { least: 3, share: 0.25 },
  framePad: { least: 70, share: 0.14 },
  shape: ({ k }, box, pad) => svg`${paddedBox(box, pad, k)}${ring(box, k)}`,
  label: ({ lv }, [x, y], pad) =>
    lv ? { x: x - pad, y: y - pad, dx: 0, dy: -30, look: 'hit', content: lv } : null,
  framing: (hits) => [hits, hits.slice(0, 1)],
};

const GREEN_PAD = 4;

/** Replaces the green boxes, with or without their labels. */
export function greens(V: PictureViewer<HitBox>, list: readonly InstalledBox[], labelled: boolean): void {
  const placed = list.map((green) => ({ ...green, box: inPixels(green, ...V.size()) }));
  V.under(
    placed.map(({ box, p }) => paddedBox(box, GREEN_PAD, p ? 'waits' : '', 3)),
    placed
      .filter(({ lab }) => labelled && lab)
      .map(({ box: [, top, right, bottom], lab }) => ({
        x: right + GREEN_PAD,
        y: (top + bottom) / 2,
        dx: 6,
        dy: -12,
        look: 'installed',
        content: lab,
      })),
  );
}
