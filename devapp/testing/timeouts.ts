/**
 * How long a browser test waits for any one thing, in ms. Only a failing test waits it out, so it is long enough for a
 * busy machine that draws 3D without a graphics card, and no test needs a limit of its own.
 */
export const PATIENCE = 60_000;

/** For tests that start LibreOffice, which takes a busy machine a minute each time. */
export const CONVERTER_PATIENCE = 20 * PATIENCE;
