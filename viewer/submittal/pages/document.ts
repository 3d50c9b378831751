// Opening and closing the submittal's PDF.
import { ui } from '../base/elements.ts';
import { emit, on } from '../events.ts';
import { readerStarted } from '../renderer/workers.ts';
import { cfg, pages, S } from '../state.ts';
import { dropTile, scrap } from './canvases.ts';
import { PAD } from './column.ts';
import { paintLinks } from './links.ts';
import { follow, layOutAt, onScrollEvent, onViewerResize, relayoutKeep } from './navigation.ts';
import { buildPages, showPages } from './page-elements.ts';
import { getPdfPage } from './pdf-pages.ts';
import { stopPreviews } from './previews.ts';
import { yieldTask } from './rendering.ts';
import { cancelRender, drawFirst, schedPump } from './scheduler.ts';
import { anchorAt, curPage, visRange } from './view.ts';

/** The other pages' sizes are read this much later, so that they do not hold up the first drawing. */
const REST_MS = 700;

/** Null when it does not load; the next document tries again. */
const loadLibrary = () => import('../renderer/pdf.ts').catch(() => null);
/** On its way with the screen, while the app still hands over the configuration. */
let library = loadLibrary();

const log = (text: string) => window.VaroBridge.log(text);

/**
 * Opens a document at a page (from 1; 0 = the top); `fetched` is the file of one that is opened in place. What was open
 * before is closed first.
 */
export async function load(url: string, keepPage: number, fetched?: Uint8Array): Promise<void> {
  const seq = ++S.loadSeq;
  const stale = () => seq !== S.loadSeq;
  S.url = url;
  const closed = teardownDoc();
  emit('loading');
  const unavailable = (text: string) => {
    log(text);
    emit('unavailable');
  };

  try {
    const bytes = fetched ?? (await fetchBytes(url));
    const pdf = (await library) ?? (await (library = loadLibrary()));
    // The workers serve one document after the other.
    await closed;
    await readerStarted();
    if (stale()) return;
    if (!pdf) return unavailable('PDF renderer missing');
    S.bytes = bytes;
    S.size = bytes.length;

    S.loadTask = pdf.openPdf(bytes);
    const { loadTask } = S;
    const doc = await loadTask.promise;
    if (stale()) return void loadTask.destroy().catch(() => {});
    S.doc = doc;
    // The renderer's worker has its own copy, and a phone has no room for a scanned set twice.
    S.bytes = null;
    S.numPages = doc.numPages;
    const [labels, first] = await Promise.all([doc.getPageLabels().catch(() => null), doc.getPage(1)]);
    if (stale()) return;
    S.labels = labels?.length === S.numPages ? labels : null;
    S.zoom = 1;
    const boxes = buildPages(first);
    drawFirst(pages[keepPage - 1] ?? pages[0]);
    // The workers are at it while the web view takes in hundreds of boxes.
    await new Promise<void>(yieldTask);
    if (stale()) return;
    showPages(boxes);
    ui.viewer.scrollTo(0, keepPage > 1 && keepPage <= pages.length ? pages[keepPage - 1].top - PAD : 0);
    fitSeenPages();
  } catch (error) {
    if (stale()) return;
    const { name, message } = error as Error;
    return unavailable(`Load failed: ${name}: ${message}`);
  }
  emit('shown', keepPage, fetched !== undefined);
  follow();
  schedPump(0);
  setTimeout(loadRestViewports, REST_MS, seq);
}

/** The pages are there. The file's bytes come a moment sooner, and no mark can be written with them alone. */
export const isOpen = (): boolean => pages.length > 0;

function newestUrl(): string {
  const url = cfg.docUrl ?? '';
  return `${url}${url.includes('?') ? '&' : '?'}v=${Date.now()}`;
}

/** Opens the submittal's newest file at the page being read. */
export const loadNewest = (): Promise<void> => load(newestUrl(), curPage());

/** Fetches the newest file while the open one stays on the screen; null when it does not come. */
export function fetchNewest(): Promise<Uint8Array | null> {
  return fetchBytes(newestUrl()).catch(({ name, message }: Error) => {
    log(`Load failed: ${name}: ${message}`);
    return null;
  });
}

/** Opens the newest file right where the reader is: somebody else has saved, and the drawing must not jump away. */
export async function openInPlace(newest: Uint8Array): Promise<void> {
  const { zoom } = S;
  const place = anchorAt(0, 0);
  const opened = load(newestUrl(), curPage(), newest);
  const seq = S.loadSeq;
  await opened;
  if (seq !== S.loadSeq || !pages[place.idx]) return;
  layOutAt(zoom, place);
}

async function fetchBytes(url: string): Promise<Uint8Array> {
  const answer = await fetch(url, { cache: 'no-store', credentials: 'same-origin' });
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  const bytes = new Uint8Array(await answer.arrayBuffer());
  if (bytes.length < 8) throw new Error('Empty document');
  return bytes;
}

/** Forgets the open document and frees its memory. The promise tells when the workers are free again. */
function teardownDoc(): Promise<void> | undefined {
  cancelRender();
  stopPreviews();
  Object.assign(S, { jobs: 0, active: [], thumbsDone: false, loPx: 0 });
  for (const page of pages) {
    scrap(page.cv);
    scrap(page.lo?.el);
    dropTile(page);
  }
  pages.length = 0;
  ui.pages.replaceChildren();
  const closed = S.loadTask?.destroy().catch(() => {});
  Object.assign(S, { doc: null, loadTask: null, bytes: null, labels: null, numPages: 0 });
  emit('closed');
  return closed;
}

/** A page in view is not shown stretched to the size of page 1 until the others have been read. */
function fitSeenPages(): void {
  const seen = visRange();
  if (seen && pages.slice(seen[0], seen[1] + 1).some((page) => page.dimsChanged)) relayoutKeep();
}

/** Reads the pages one after the other for their sizes, and lays the column out again now and then. */
async function loadRestViewports(seq: number): Promise<void> {
  const resized = () => pages.some((page) => page.dimsChanged);
  for (let n = 2; n <= pages.length; n++) {
    if (seq !== S.loadSeq || !S.doc) return;
    // A page that cannot be read keeps the assumed size.
    await getPdfPage(pages[n - 1]).catch(() => {});
    if (seq !== S.loadSeq) return;
    if ((n + 1) % 8 === 0 && resized()) relayoutKeep();
  }
  if (resized()) relayoutKeep();
}

/** Follows the scrolling and the size of the reading area. Called once, when the screen has been built. */
export function bindPages(): void {
  ui.viewer.addEventListener('scroll', onScrollEvent, { passive: true });
  new ResizeObserver(onViewerResize).observe(ui.viewer);
  on('built', () => paintLinks(pages[0]));
  on('pageRead', paintLinks);
  on('pageRead', fitSeenPages);
}
