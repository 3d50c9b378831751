// The links of the PDF: outlined and tappable while they are switched on.

import { recallSwitch, rememberSwitch } from '../../kit/storage.ts';
import { rectToVp } from '../../marks/geometry.ts';
import { call } from '../base/app.ts';
import { ui } from '../base/elements.ts';
import { toast } from '../base/messages.ts';
import { t } from '../base/texts.ts';
import { type PageLink, pages, S, type ViewerPage } from '../state.ts';
import { linkUnder } from './link-rule.ts';
import { scrollToPage } from './navigation.ts';
import { ptOf } from './view.ts';

/** Where the device remembers whether links are on. */
const KEY = 'varo_sbv_links';
/** How far beside a link a tap may land, in px. */
const REACH = 14;

/** The choice this device remembers; off until links were switched on. */
export const linksPref = (): boolean => recallSwitch(KEY, false);

/** Switches the links on or off, and tells so unless quiet. */
export function setLinks(links: boolean, quiet: boolean): void {
  S.links = links;
  rememberSwitch(KEY, links);
  ui.pages.classList.toggle('with-links', links);
  if (links) pages.forEach(paintLinks);
  if (!quiet) toast(t(links ? 'Links on: tap a link to open it' : 'Links off'), '', 2200);
}

/** The links of a page; none while the page has not been read. */
function linksOf(page: ViewerPage): Promise<PageLink[]> {
  if (!page.pdf || !page.vp) return Promise.resolve([]);
  page.links ??= readLinks(page).catch(() => []);
  return page.links;
}

async function readLinks({ pdf, vp }: ViewerPage): Promise<PageLink[]> {
  const annotations = await pdf!.getAnnotations({ intent: 'display' });
  return annotations
    .filter(({ subtype, rect, url, dest }) => subtype === 'Link' && rect && (url || dest))
    .map(({ rect, url, dest }) => ({ r: rectToVp(vp!, rect), url: url || '', dest: dest ?? null }));
}

/** Outlines the links of a page while links are on. */
export async function paintLinks(page: ViewerPage): Promise<void> {
  if (!S.links || !page.vp) return;
  const links = await linksOf(page);
  if (!S.links || !page.el.isConnected) return;
  page.el.querySelector(':scope > .links')?.remove();
  if (!links.length) return;
  const layer = document.createElement('div');
  layer.className = 'links';
  const percent = (part: number, whole: number) => `${((part / whole) * 100).toFixed(3)}%`;
  for (const { r } of links) {
    const { style } = layer.appendChild(document.createElement('i'));
    style.left = percent(r[0], page.w1);
    style.top = percent(r[1], page.h1);
    style.width = percent(r[2] - r[0], page.w1);
    style.height = percent(r[3] - r[1], page.h1);
  }
  page.el.insertBefore(layer, page.svg);
}

/** The link under a tap, or null. Never fails. */
export async function linkAt(
  page: ViewerPage,
  event: { clientX: number; clientY: number },
): Promise<PageLink | null> {
  // Taken before the wait: the view may move meanwhile.
  const point = ptOf(page, event);
  const reach = REACH / page.scale;
  return point && linkUnder(await linksOf(page), point, reach);
}

/** Goes to the link's page, or asks the app to open its address outside. */
export async function followLink({ url, dest }: PageLink): Promise<void> {
  if (url) return void call('openUrl', { url });
  const { doc } = S;
  if (!doc) return;
  const index = await pageIndexOf(doc, dest).catch(() => -1);
  if (S.doc !== doc) return;
  if (index >= 0) scrollToPage(index + 1);
  else toast(t('The link target was not found.'), 'err');
}

async function pageIndexOf(doc: NonNullable<typeof S.doc>, dest: PageLink['dest']): Promise<number> {
  const [target] = (typeof dest === 'string' ? await doc.getDestination(dest) : dest) ?? [];
  if (typeof target === 'number') return target;
  return target ? doc.getPageIndex(target as Parameters<typeof doc.getPageIndex>[0]) : -1;
}
