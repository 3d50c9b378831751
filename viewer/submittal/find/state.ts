/** The state of find in the document. */
export const F = {
  /** The find bar is shown. */
  open: false,
};
