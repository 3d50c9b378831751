/** Puts the styles of a module that brings its own into the page, once for each id. */
export function addStyles(id: string, css: string): void {
  if (document.getElementById(id)) return;
  document.head.append(Object.assign(document.createElement('style'), { id, textContent: css }));
}
