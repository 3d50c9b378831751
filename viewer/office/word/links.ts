// The links of a drawn or edited document: a tap on one only shows where it leads.
import { isWebAddress, showAddress } from '../base/links.ts';

/** The link that was tapped, if any. */
export const tappedLink = (event: Event): Element | null => (event.target as Element).closest('a, area');

/** Takes the tap on a link, and shows a web or e-mail address in a toast. */
export function showLink(event: Event): void {
  const link = tappedLink(event);
  if (!link) return;
  event.preventDefault();
  event.stopPropagation();
  showAddress(link.getAttribute('href') ?? '');
}

/** Takes active content out of a drawn document, and every address that is not of the web or of e-mail. */
export function safeLinks(root: ParentNode & EventTarget): void {
  for (const link of root.querySelectorAll('a[href]'))
    if (!isWebAddress(link.getAttribute('href')!)) link.removeAttribute('href');
  for (const active of root.querySelectorAll('iframe, script, object, embed')) active.remove();
  root.addEventListener('click', showLink);
  root.addEventListener('auxclick', showLink);
}
