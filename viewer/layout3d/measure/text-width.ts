// How wide texts are in the letters of the measuring overlay.
import { FONT, guessWidth, type TextWidth } from './primitives.ts';

/** Measures texts as the overlay writes them on that surface. */
export function widthOn(surface: CanvasRenderingContext2D): TextWidth {
  return (text, size) => {
    surface.save();
    surface.font = `700 ${size}px ${FONT}`;
    const { width } = surface.measureText(text);
    surface.restore();
    return width;
  };
}

let width: TextWidth | undefined;

/** The width of a text on the screen. */
export const screenTextW: TextWidth = (text, size) => {
  if (!width) {
    const surface = document.createElement('canvas').getContext('2d');
    width = surface ? widthOn(surface) : guessWidth;
  }
  return width(text, size);
};
