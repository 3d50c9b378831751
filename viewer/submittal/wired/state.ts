/** The state of the Wired layer. */
export const WS = {
  /** The layer is on. */
  on: false,
};
