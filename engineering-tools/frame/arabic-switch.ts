// Turns a page Arabic when its address says `lang=ar`. Runs once, after the calculator has started: what a
// calculation writes later stays English.

/** A page's dictionary: whole English texts as the page shows them, with their Arabic. */
export type Dictionary = Readonly<Record<string, string>>;

/** Looks up a whole text, white space around it aside. Nothing is translated in part. */
function lookUp(dictionary: Dictionary, text: string | null): string | undefined {
  const key = text?.trim() ?? '';
  return Object.hasOwn(dictionary, key) ? dictionary[key] : undefined;
}

/** A text that begins in Latin letters would be laid out from the left; an invisible mark makes it begin on the right. */
const fromTheRight = (text: string): string =>
  /^\P{L}*\p{Script=Latin}.*\p{Script=Arabic}/u.test(text) ? `\u200f${text}` : text;

function translateTexts(node: Node, dictionary: Dictionary): void {
  if (node instanceof Text) {
    const arabic = lookUp(dictionary, node.data);
    if (arabic !== undefined) node.data = node.data.replace(node.data.trim(), () => fromTheRight(arabic));
    return;
  }
  if (!(node instanceof Element) || node.matches('script, style')) return;
  for (const child of node.childNodes) translateTexts(child, dictionary);
}

export function switchToArabic(dictionary: Dictionary): void {
  if (new URLSearchParams(location.search).get('lang') !== 'ar') return;
  const root = document.documentElement;
  root.dir = 'rtl';
  root.lang = 'ar';
  for (const name of ['placeholder', 'title']) {
    for (const element of document.querySelectorAll(`[${name}]`)) {
      const arabic = lookUp(dictionary, element.getAttribute(name));
      if (arabic !== undefined) element.setAttribute(name, arabic);
    }
  }
  translateTexts(document.body, dictionary);
  document.title = lookUp(dictionary, document.title) ?? document.title;
}
