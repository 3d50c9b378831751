/*
 * Draws two pictures of an earthing result: the electrode in a section through the ground, and the
 * voltage along the surface beside it. drawLayout picks a shape by electrode type, builds it as
 * SVG markup and hands it to writeDrawing, while drawCharts paints straight onto a surface, where
 * later strokes cover earlier ones. Both fetch their colours through tc when they run, so a change
 * of theme shows only after drawing again.
 */
import { colour, smallPalette } from '../frame/colours.ts';
import { verdictText, writeDrawing } from '../frame/drawing.ts';
import { html, type Markup, type Piece } from '../frame/markup.ts';
import { fixed } from '../frame/numbers.ts';
import { label, line, lineAcross, lineDown, openSurface, plotBox } from '../frame/surface.ts';
import type { EarthingResult } from './compute.ts';
import { resistanceBand } from './results.ts';

/** Colours of the current theme that the drawings use; the verdicts are the same in every theme. */
export const tc = () => ({
  ...smallPalette(),
  muted: colour('text-muted'),
  success: '#4ade80',
  danger: '#f87171',
});

/**
 * Looked up by the kind that resistanceBand returns, so a further kind there needs a colour here.
 */
const BANDS = { success: '#4ade80', warning: '#fbbf24', danger: '#f87171' };

// The electrode drawing is a section through the ground, in units of 20 to the metre.
const METRE = 20;
/**
 * Half of the drawing's width of 280; every electrode is centred on it.
 */
const MIDDLE = 140;
/**
 * Height of the ground line. y grows downwards, so buried parts add to it.
 */
const GROUND = 46;
const MOST_RODS = 8;

function rods(r: EarthingResult): Markup {
  const { primary, text, muted } = tc();
  const shown = Math.min(r.numRods, MOST_RODS);
  const gap = r.rodSpacing * METRE;
  // Spreads the rods evenly about the middle: two rods 3 m apart have a gap of 60 and stand at 110
  // and 170, and a single rod stands at 140.
  const x = (i: number) => MIDDLE + (i - (shown - 1) / 2) * gap;
  // Rods are drawn 80 deep whatever their length; only their spacing is to scale.
  const foot = GROUND + 80;
  const bars = Array.from(
    { length: shown },
    (_, i) =>
      html`<path d="M${x(i)} ${GROUND}V${foot}M${x(i) - 4} ${foot}h8" stroke="${primary}" stroke-width="4"/>`,
  );
  // The spacing is written between the first two rods, so it needs at least two. Beyond eight, a
  // line of text gives the true number.
  return html`${bars}${
    shown > 1 &&
    html`<path d="M${x(0)} ${GROUND + 8}H${x(shown - 1)}" stroke="${primary}" stroke-width="1.5" stroke-dasharray="4 3"/><text x="${(x(0) + x(1)) / 2}" y="${GROUND + 34}" fill="${text}">${r.rodSpacing}m</text>`
  }${r.numRods > MOST_RODS && html`<text x="${MIDDLE}" y="${foot + 16}" fill="${muted}">(${r.numRods} rods total)</text>`}`;
}

/**
 * The caller sets the label's height: 116 for a ring alone, but 158 beside rods, whose feet reach
 * 126 and whose count may stand at 142.
 */
function ring(r: EarthingResult, labelY: number): Markup {
  const { primary, text } = tc();
  // To scale up to a radius of 5 m, then held at 100 to stay inside the drawing; the label keeps
  // the true radius.
  const width = Math.min(r.ringRadius * METRE, 100);
  return html`<ellipse cx="${MIDDLE}" cy="${GROUND + 30}" rx="${width}" ry="20" fill="none" stroke="${primary}" stroke-width="2" stroke-dasharray="6 3"/><text x="${MIDDLE}" y="${labelY}" fill="${text}">Ring r=${r.ringRadius}m</text>`;
}

function strip(r: EarthingResult): Markup {
  const { primary, text } = tc();
  // To scale up to 11 m. The cap of 110 leaves 30 free on either side, so a strip of 30 m is drawn
  // 220 wide.
  const half = Math.min((r.stripLength * METRE) / 2, 110);
  const y = GROUND + 34;
  return html`<path d="M${MIDDLE - half} ${y}H${MIDDLE + half}" stroke="${primary}" stroke-width="4"/><path d="M${MIDDLE} ${GROUND}V${y}" stroke="${primary}" stroke-width="2"/><text x="${MIDDLE}" y="${y + 20}" fill="${text}">Strip ${r.stripLength}m, depth ${r.stripDepth}m</text>`;
}

function plate(r: EarthingResult): Markup {
  const { primary, text, bg } = tc();
  // Drawn at twice the scale, as plates are small: 1.2 m gives 48. From 1.8 m the side stays at
  // 72, which keeps the label clear of the verdict.
  const side = Math.min(r.plateSide * METRE * 2, 72);
  const top = GROUND + 18;
  return html`<path d="M${MIDDLE} ${GROUND}V${top}" stroke="${primary}" stroke-width="2"/><rect x="${MIDDLE - side / 2}" y="${top}" width="${side}" height="${side}" fill="${bg}" stroke="${primary}" stroke-width="3"/><text x="${MIDDLE}" y="${top + side + 16}" fill="${text}">Plate ${r.plateSide}m × ${r.plateSide}m</text>`;
}

/**
 * Covers every electrode type, so it needs no default; a new type without a case is reported by
 * the compiler under strict checks.
 */
function electrode(r: EarthingResult): Piece {
  switch (r.electType) {
    case 'rod':
      return rods(r);
    case 'combined':
      return [rods(r), ring(r, GROUND + 112)];
    case 'ring':
      return ring(r, GROUND + 70);
    case 'strip':
      return strip(r);
    case 'plate':
      return plate(r);
  }
}

/** The electrode under the ground line, with the verdict below. */
export function drawLayout(r: EarthingResult): void {
  const { text, muted, bg } = tc();
  const band = BANDS[resistanceBand(r.Rg).kind];
  const verdict = r.touchOK && r.stepOK ? '✓ TOUCH & STEP OK' : '⚠ CHECK TOUCH/STEP';
  writeDrawing(
    'layout',
    { width: 280, height: 260, background: bg, title: 'Electrode layout' },
    html`<path d="M0 ${GROUND}H280" stroke="${muted}" stroke-width="1.5" stroke-dasharray="8 4"/><text x="8" y="${GROUND - 8}" fill="${muted}" text-anchor="start">Ground Surface</text>
${electrode(r)}
${verdictText([MIDDLE, 202], `Rg = ${fixed(r.Rg, 3)} Ω`, { colour: band, size: 13 })}
<text x="${MIDDLE}" y="222" fill="${text}">GPR = ${fixed(r.GPR, 0)} V at ${r.If} A</text>
${verdictText([MIDDLE, 244], verdict, { colour: band, size: 11 })}`,
  );
}

/** Distance in m that the voltage profile covers, and the radius that the electrode is reduced to. */
const REACH = 10;
/**
 * Within this radius the profile is flat at the full potential rise, which also keeps the division
 * by distance away from zero.
 */
const POINT_RADIUS = 0.1;

/** The voltage along the ground, away from the electrode, against the tolerable touch voltage. */
export function drawCharts(r: EarthingResult): void {
  const { GPR, Vt_tol } = r;
  const { bg, primary, text, grid, muted, success, danger } = tc();
  const surface = openSurface('profile', { width: 340, height: 250 }, bg);
  const box = plotBox(surface, { left: 52, right: 16, top: 30, bottom: 40 });
  const { g, width, height } = surface;
  const x = (metres: number) => box.left + (metres / REACH) * box.width;
  // Scaled to the potential rise: 0 V lies on the bottom edge and GPR on the top one.
  const y = (volts: number) => box.bottom - (volts / GPR) * box.height;

  // Shades the range up to the tolerable voltage. A limit at or above GPR would lie on or over the
  // top edge, so it is not drawn.
  if (Vt_tol > 0 && Vt_tol < GPR) {
    const verdict = r.touchOK ? success : danger;
    g.globalAlpha = 0.12;
    g.fillStyle = verdict;
    g.fillRect(box.left, y(Vt_tol), box.width, box.bottom - y(Vt_tol));
    // Set back at once, or the grid, the curve and the labels would come out just as faint.
    g.globalAlpha = 1;
  }
  const small = { colour: muted, size: 9 };
  // Six lines each way: every 2 m across, and every fifth of GPR upwards.
  for (let i = 0; i <= 5; i++) {
    const metres = (i / 5) * REACH;
    const volts = (i / 5) * GPR;
    const vertical = [x(metres), box.top] as const;
    line(surface, [vertical, [x(metres), box.bottom]], { colour: grid, width: 0.5 });
    lineAcross(surface, box, y(volts), { colour: grid, width: 0.5 });
    label(surface, `${metres}m`, [x(metres), box.bottom + 13], { ...small, align: 'center' });
    label(surface, `${fixed(volts, 0)}V`, [box.left - 5, y(volts) + 3], { ...small, align: 'right' });
  }
  g.strokeStyle = grid;
  g.strokeRect(box.left, box.top, box.width, box.height);

  const profile = Array.from({ length: 101 }, (_, i) => {
    const metres = i / 10;
    // Falls with the inverse of the distance: at 1 m a tenth of GPR is left. At 0.1 m both
    // branches give GPR, so the curve has no jump.
    const volts = metres < POINT_RADIUS ? GPR : (GPR * POINT_RADIUS) / metres;
    return [x(metres), y(volts)] as const;
  });
  line(surface, profile, { colour: primary, width: 2.5 });

  const amber = '#f59e0b';
  lineDown(surface, box, x(1), { colour: amber, width: 1.5, dash: [4, 3] });
  label(surface, 'Touch (1m)', [x(1) + 5, box.top + 12], { colour: colour('warning'), size: 9 });
  // The condition of the shading again, but drawn after the curve so that the limit and its label
  // lie on top.
  if (Vt_tol > 0 && Vt_tol < GPR) {
    // The colour follows touchOK, which rests on the estimate of 25% of GPR, not on where the
    // curve crosses the 1 m line.
    const verdict = r.touchOK ? success : danger;
    lineAcross(surface, box, y(Vt_tol), { colour: verdict, width: 1.5, dash: [5, 3] });
    label(surface, `Vt_tol=${fixed(Vt_tol, 0)}V`, [box.right - 4, y(Vt_tol) - 5], {
      colour: colour(r.touchOK ? 'success' : 'danger'),
      size: 9,
      align: 'right',
    });
  }
  label(surface, 'Voltage Profile from Electrode Centre', [width / 2, 17], {
    colour: text,
    size: 11,
    bold: true,
    align: 'center',
  });
  label(surface, 'Distance (m)', [box.left + box.width / 2, height - 8], { colour: text, align: 'center' });
}
