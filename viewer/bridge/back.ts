/**
 * Puts a handler of the Android Back key in front of the page's own. The answer takes it away again; a handler
 * that the page has set meanwhile stays. Whoever kept the handler reaches the page's through it afterwards.
 */
export function takeBack(handle: () => void): () => void {
  const before = window.__varoBack;
  let over = false;
  const back = () => {
    if (over) return before?.() ?? false;
    handle();
    return true;
  };
  window.__varoBack = back;
  return () => {
    over = true;
    if (window.__varoBack === back) window.__varoBack = before;
  };
}
