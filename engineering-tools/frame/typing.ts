/** What results may take of a frame without delaying the character that was typed, ms. */
const SHARE = 8;

/**
 * Makes results follow the typing: at once where that is quick. Where it has become slow, as on an old phone, the
 * typed character is painted first and the results come right after it, once for all that was typed meanwhile.
 */
export function followTyping(work: () => void): () => void {
  let waiting = false;
  /** Time that the last two runs took. One slow run may be chance. */
  let times = [0, 0];
  const run = () => {
    const start = performance.now();
    waiting = false;
    work();
    document.body.getBoundingClientRect(); // The page has to be laid out anyway; done here, it counts.
    times = [times[1], performance.now() - start];
  };
  return () => {
    if (Math.min(...times) < SHARE) {
      run();
    } else if (!waiting) {
      waiting = true;
      requestAnimationFrame(() => setTimeout(run));
    }
  };
}
