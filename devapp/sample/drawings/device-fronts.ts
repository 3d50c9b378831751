/*
 * Draws a simplified front for a device, chosen by its look. Each face is a function that fits
 * itself into the box it is given, mostly from shares of width and height, so one entry serves
 * devices of any size. Small makers build the common faces: a plate with inner boxes, or a circle
 * with something in it.
 */
import type { Device, Look } from '../description.ts';
import { LINE, type Pen, type Rect } from './pen.ts';

/** How devices look from the front on layout drawings. */

const FINE = { width: LINE.hair };
/**
 * The white fill hides what was drawn behind the device, so a face has to be drawn before its
 * details.
 */
const FACE = { width: LINE.thin, fill: '#fff' };

type Face = (pen: Pen, box: Rect, device: Device) => void;

/** A share of a box, all numbers from 0 to 1. */
const part = ([x, y, w, h]: Rect, px: number, py: number, pw: number, ph: number): Rect => [
  x + px * w,
  y + py * h,
  pw * w,
  ph * h,
];

const plain: Face = (pen, box) => pen.rect(...box, FACE);

/**
 * In a box 20 by 40 at the origin, the share [0.15, 0.25, 0.7, 0.5] becomes a box at 3, 10 of 14
 * by 20.
 */
const withParts =
  (...parts: Rect[]): Face =>
  (pen, box) => {
    pen.rect(...box, FACE);
    for (const p of parts) pen.rect(...part(box, ...p), FINE);
  };

/** Poles side by side, each with its lever. */
const levers: Face = (pen, box, { poles }) => {
  pen.rect(...box, FACE);
  for (let i = 0; i < poles; i++) {
    const pole = part(box, i / poles, 0, 1 / poles, 1);
    // The first pole needs no line, as the outline is already there; three poles get two lines.
    if (i)
      pen.line(
        [
          [pole[0], pole[1]],
          [pole[0], pole[1] + pole[3]],
        ],
        FINE,
      );
    pen.rect(...part(pole, 0.25, 0.4, 0.5, 0.2), FINE);
  }
};

/**
 * The shorter side sets the diameter, so the circle stays centred and inside a box that is not
 * square.
 */
const round =
  (inner: (pen: Pen, x: number, y: number, r: number) => void): Face =>
  (pen, [x, y, w, h]) => {
    const r = Math.min(w, h) / 2;
    pen.circle(x + w / 2, y + h / 2, r, FACE);
    inner(pen, x + w / 2, y + h / 2, r);
  };

const knob = round((pen, x, y, r) => pen.rect(x - r * 0.2, y - r * 0.8, r * 0.4, r * 1.6, FINE));

/**
 * Keyed by `Look`, so the type checker asks for a face when a look is added.
 */
const FACES: Record<Look, Face> = {
  acb: withParts(
    [0.08, 0.2, 0.84, 0.6],
    [0.16, 0.3, 0.3, 0.18],
    [0.55, 0.3, 0.12, 0.12],
    [0.72, 0.3, 0.12, 0.12],
    [0.16, 0.58, 0.68, 0.14],
  ),
  mccb: withParts([0, 0.14, 1, 0.72], [0.35, 0.36, 0.3, 0.28]),
  mcb: levers,
  fuse: levers,
  spd: levers,
  motorbreaker: withParts([0, 0.22, 1, 0.56], [0.3, 0.36, 0.4, 0.22]),
  contactor: withParts([0, 0.2, 1, 0.6], [0.25, 0.32, 0.5, 0.16]),
  relay: withParts([0.15, 0.25, 0.7, 0.5]),
  module: withParts([0, 0.16, 1, 0.1], [0, 0.74, 1, 0.1]),
  psu: withParts([0.1, 0.1, 0.8, 0.12], [0.1, 0.78, 0.8, 0.12]),
  ct: (pen, box) => {
    pen.rect(...box, FACE);
    pen.rect(...part(box, 0.2, 0.4, 0.6, 0.2), FINE);
  },
  ring: (pen, box) => {
    pen.rect(...box, FACE);
    pen.rect(...part(box, 0.06, 0.2, 0.88, 0.6), FINE);
  },
  // One line more than there are pins, to close the last one. Four pins in a width of 100 give
  // lines at 3, 26.5, 50, 73.5 and 97.
  terminals: (pen, box, { pins }) => {
    pen.rect(...box, FACE);
    for (let i = 0; i <= pins.length; i++) {
      const x = box[0] + box[2] * (0.03 + (0.94 * i) / pins.length);
      pen.line(
        [
          [x, box[1]],
          [x, box[1] + box[3]],
        ],
        { width: 0.08 },
      );
    }
  },
  holder: (pen, box) => pen.rect(...box, { width: LINE.thin, fill: '#e4e4e4' }),
  // The radius follows the width only, unlike in the round faces.
  socket: (pen, box) => {
    pen.rect(...box, FACE);
    pen.circle(box[0] + box[2] / 2, box[1] + box[3] / 2, box[2] * 0.36, FINE);
  },
  heater: withParts([0.2, 0.05, 0.12, 0.9], [0.44, 0.05, 0.12, 0.9], [0.68, 0.05, 0.12, 0.9]),
  thermostat: (pen, box) => {
    pen.rect(...box, FACE);
    pen.circle(box[0] + box[2] / 2, box[1] + box[3] * 0.35, box[2] * 0.28, FINE);
  },
  light: plain,
  lamp: round((pen, x, y, r) => pen.circle(x, y, r * 0.65, FINE)),
  button: round((pen, x, y, r) => pen.circle(x, y, r * 0.75, FINE)),
  selector: knob,
  estop: round((pen, x, y, r) => pen.circle(x, y, r * 0.5, { width: LINE.normal })),
  handle: knob,
  meter: withParts([0.12, 0.12, 0.76, 0.52], [0.12, 0.74, 0.76, 0.12]),
  fan: withParts(...[0.14, 0.28, 0.42, 0.56, 0.7].map((y): Rect => [0.1, y, 0.8, 0.08])),
};

/** Draws a device into its box on the page. */
export const drawLook = (pen: Pen, box: Rect, device: Device) => FACES[device.look](pen, box, device);
