// The elements that several folders use.
/**
 * The elements that several parts of the screen reach. The shell builds them once at start, before anything else
 * runs; regions that nobody else touches keep their elements to themselves.
 */
interface Ui {
  /** The scrolling reading area; always laid out left to right. */
  viewer: HTMLElement;
  /** Sized to the whole content. */
  sizer: HTMLElement;
  /** Holds the page elements; a running pinch moves and scales it. */
  pages: HTMLElement;
  /** Where the find bar and the Wired bar are painted, under the top bar. Hidden until they have something to show. */
  find: HTMLElement;
  wired: HTMLElement;
  /** Where the marks visibility button is painted, over the top end corner of the drawing. */
  eye: HTMLElement;
}

export const ui = {} as Ui;
