/**
 * The elements that painting and gestures reach directly. The shell builds them once at start, before anything else
 * of the screen runs; regions that nobody else touches keep their elements to themselves.
 */
export interface Ui {
  /** The scrolled reading area; always laid out left to right. */
  viewer: HTMLElement;
  /** Sized to the whole content. */
  sizer: HTMLElement;
  /** Holds the page elements; a running pinch moves and scales it. */
  pages: HTMLElement;
}

export const ui = {} as Ui;
