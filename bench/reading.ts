// One person reads a set of 300 pages: opens it, throws it through to the end, looks at details.
import { createReadStream } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { type PDFArray, PDFDocument } from '@cantoo/pdf-lib';
import type { CDPSession, Page } from 'playwright-core';
import { drawingSet, project } from '../devapp/sample/index.ts';
import { clamp } from '../viewer/kit/geometry.ts';

export interface Figures {
  sharp: number;
  white: number;
  memory: number;
  block: number;
}

const sides = {
  ours: { path: '/viewer/submittal/index.html', scrolled: '.viewer' },
  other: { path: '/bench/ready-viewer.html', scrolled: '#viewer' },
};

let server: Promise<string> | undefined;

/** Serves both viewers as plain files, which is how they are shipped, and tells its address. */
async function serveFiles(): Promise<string> {
  const types: Record<string, string> = {
    html: 'text/html',
    js: 'text/javascript',
    mjs: 'text/javascript',
    css: 'text/css',
  };
  const files = createServer((request, response) => {
    const { pathname } = new URL(request.url!, 'http://bench');
    const file = pathname.startsWith('/viewer/') ? `dist${pathname}` : `.${pathname}`;
    response.setHeader('content-type', types[file.split('.').at(-1)!] ?? 'application/octet-stream');
    createReadStream(file)
      .on('error', () => response.writeHead(404).end())
      .pipe(response);
  });
  await new Promise<void>((listening) => files.listen(0, '127.0.0.1', listening));
  files.unref();
  return `http://127.0.0.1:${(files.address() as AddressInfo).port}`;
}

const ADDRESS = '/set-of-300.pdf';

let set: Promise<Buffer> | undefined;

/**
 * The sample's cover and 299 of its A3 drawings, on orange paper, which tells a drawn page from one that is still blank.
 * Pages of other sizes would be of different heights in the two viewers.
 */
async function orangeSet(): Promise<Buffer> {
  const pdf = await PDFDocument.load(await drawingSet(project, { pages: 330 }));
  const isA3 = (i: number) => pdf.getPage(i).getWidth() > 1000;
  const others = pdf.getPageIndices().filter((i) => i > 0 && !isA3(i));
  for (const i of others.toReversed()) pdf.removePage(i);
  while (pdf.getPageCount() > 300) pdf.removePage(300);
  const paper = pdf.context.register(pdf.context.stream('q 1 .85 .6 rg -10 -10 5000 5000 re f Q'));
  for (const { node } of pdf.getPages()) {
    node.normalize();
    (node.Contents() as PDFArray).insert(0, paper);
  }
  return Buffer.from(await pdf.save());
}

declare global {
  interface Window {
    /** Pixels of all canvases and previews at their peak, and the longest task. */
    peak: number;
    block: number;
    /** When the first page was sharp, in ms since the page was asked for. */
    sharpAt?: number;
    readyViewer: { currentScale: number };
  }
}

/** Watches a page from its very beginning. */
function watch(): void {
  const canvases: WeakRef<HTMLCanvasElement>[] = [];
  const create = document.createElement;
  Document.prototype.createElement = function (this: Document, ...args: [string]) {
    const element = create.apply(this, args);
    if (element instanceof HTMLCanvasElement) canvases.push(new WeakRef(element));
    return element;
  } as typeof create;
  // Every preview counts with its bytes, four to a pixel; one that stands on its page also with all its pixels.
  let packed = 0;
  window.Worker = class extends Worker {
    constructor(...args: ConstructorParameters<typeof Worker>) {
      super(...args);
      if (String(args[0]).includes('preview'))
        this.addEventListener('message', ({ data }) => (packed += (data.url?.length ?? 0) / 4));
    }
  };
  window.peak = 0;
  setInterval(() => {
    const pixels = canvases.reduce((sum, ref) => {
      const canvas = ref.deref();
      // One that is not shown yet is being drawn, which may take the same again in a worker.
      return canvas ? sum + canvas.width * canvas.height * (canvas.isConnected ? 1 : 2) : sum;
    }, 0);
    const unpacked = [...document.images].reduce(
      (sum, image) => sum + image.naturalWidth * image.naturalHeight,
      0,
    );
    window.peak = Math.max(window.peak, pixels + packed + unpacked);
  }, 50);

  window.block = 0;
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) window.block = Math.max(window.block, duration);
  }).observe({ type: 'longtask', buffered: true });

  // The ready-made viewer tells by itself when a page is drawn; ours shows a page canvas only when it is complete.
  const look = () => {
    for (const canvas of document.querySelectorAll<HTMLCanvasElement>('.pdf-page > canvas')) {
      const { width } = canvas.getBoundingClientRect();
      if (width && canvas.width > 0.95 * width * Math.min(2, devicePixelRatio))
        window.sharpAt ??= performance.now();
    }
    if (!window.sharpAt) requestAnimationFrame(look);
  };
  look();
}

const watched = new WeakSet<Page>();

export async function read(page: Page, side: keyof typeof sides): Promise<Figures> {
  const { path, scrolled } = sides[side];
  const devtools = await page.context().newCDPSession(page);
  if (!watched.has(page)) {
    watched.add(page);
    set ??= orangeSet();
    const body = await set;
    await page.route(
      ({ pathname }) => pathname === ADDRESS,
      (route) => route.fulfill({ contentType: 'application/pdf', body }),
    );
    await page.addInitScript(watch);
  }
  await devtools.send('Emulation.setDeviceMetricsOverride', {
    width: 390,
    height: 844,
    deviceScaleFactor: 2.75,
    mobile: true,
  });
  server ??= serveFiles();
  await page.goto(`${await server}${path}?doc=${ADDRESS}`);
  await page.waitForFunction(() => window.sharpAt, null, { timeout: 120_000 });
  // The ready-made viewer has fitted the cover's width; a drawing is twice as wide. Ours fits every page.
  if (side === 'other')
    await page.evaluate(() => (window.readyViewer.currentScale = 374 / ((420 / 25.4) * 96)));
  // A look at the first page.
  await wait(10_000);
  const white = await whiteWhile(page, devtools, () => fling(devtools));
  const reached = await page.locator(scrolled).evaluate((element) => element.scrollTop);
  if (reached < (FLING_SPEED * FLING_SECONDS) / 2) throw new Error(`The fling did not scroll "${side}"`);
  await page.locator(scrolled).evaluate((element) => element.scrollTo(0, element.scrollHeight / 2));
  await wait(1000);
  if (side === 'ours') await pinch(devtools);
  else await page.evaluate(() => (window.readyViewer.currentScale *= 4));
  for (let i = 0; i < 4; i++) {
    await wait(1500);
    await swipe(devtools, 5, 16);
  }
  await wait(1500);
  const { sharpAt, peak, block } = await page.evaluate(() => ({
    sharpAt: window.sharpAt!,
    peak: window.peak,
    block: window.block,
  }));
  await devtools.detach();
  return { sharp: sharpAt, white: white * 100, memory: peak / 1e6, block };
}

const touch = (devtools: CDPSession, type: string, ...places: [x: number, y: number][]) =>
  devtools.send('Input.dispatchTouchEvent', {
    type: type as 'touchStart',
    touchPoints: places.map(([x, y], id) => ({ x, y, id })),
  });

async function swipe(devtools: CDPSession, steps: number, ms: number): Promise<void> {
  // Not awaited: a finger does not wait for a busy page.
  const sent = [touch(devtools, 'touchStart', [200, 780])];
  for (let i = 1; i <= steps; i++) {
    sent.push(touch(devtools, 'touchMove', [200, 780 - (i * 660) / steps]));
    await wait(ms);
  }
  sent.push(touch(devtools, 'touchEnd'));
  await Promise.all(sent);
}

/** Px a second, and seconds: about 230 pages. */
const FLING_SPEED = 8000;
const FLING_SECONDS = 8;

/** One touch that runs on beyond the screen, by the clock: both viewers move equally fast, however busy they are. */
async function fling(devtools: CDPSession): Promise<void> {
  const sent = [touch(devtools, 'touchStart', [200, 700])];
  const begin = performance.now();
  for (let seconds = 0; seconds < FLING_SECONDS; ) {
    await wait(16);
    seconds = Math.min(FLING_SECONDS, (performance.now() - begin) / 1000);
    sent.push(touch(devtools, 'touchMove', [200, 700 - seconds * FLING_SPEED]));
  }
  await Promise.all(sent);
  // The finger rests before it lifts, so that nothing glides on.
  await wait(300);
  await touch(devtools, 'touchEnd');
}

async function pinch(devtools: CDPSession): Promise<void> {
  await touch(devtools, 'touchStart', [155, 400], [235, 400]);
  for (let i = 1; i <= 8; i++) {
    await touch(devtools, 'touchMove', [155 - i * 15, 400], [235 + i * 15, 400]);
    await wait(16);
  }
  await touch(devtools, 'touchEnd');
}

/** The share of the screen that shows neither paper nor drawing while the pages move, over time. */
async function whiteWhile(page: Page, devtools: CDPSession, act: () => Promise<void>): Promise<number> {
  const frames: { at: number; data: string }[] = [];
  devtools.on('Page.screencastFrame', ({ data, sessionId, metadata }) => {
    frames.push({ at: metadata.timestamp!, data });
    devtools.send('Page.screencastFrameAck', { sessionId }).catch(() => {});
  });
  await devtools.send('Page.startScreencast', { format: 'jpeg', quality: 80, maxWidth: 195, maxHeight: 422 });
  const begin = Date.now() / 1000;
  await act();
  await devtools.send('Page.stopScreencast');

  const counter = await page.context().newPage();
  const shares = await counter.evaluate(
    async (pictures) => {
      const found = [];
      for (const picture of pictures) {
        const image = new Image();
        image.src = `data:image/jpeg;base64,${picture}`;
        await image.decode();
        const canvas = new OffscreenCanvas(image.width, image.height);
        const surface = canvas.getContext('2d')!;
        surface.drawImage(image, 0, 0);
        // Without the margins and the bars at the top and bottom.
        const { data } = surface.getImageData(8, 40, image.width - 16, image.height - 80);
        let blank = 0;
        for (let i = 0; i < data.length; i += 4)
          if (data[i] > 200 && Math.abs(data[i] - data[i + 2]) < 14) blank++;
        found.push((blank * 4) / data.length);
      }
      return found;
    },
    frames.map(({ data }) => data),
  );
  await counter.close();
  // A frame counts for as long as it is on the screen within the fling's time.
  const within = (i: number) => clamp((frames[i]?.at ?? Number.POSITIVE_INFINITY) - begin, 0, FLING_SECONDS);
  const white = shares.reduce((sum, share, i) => sum + share * (within(i + 1) - within(i)), 0);
  return white / (FLING_SECONDS - within(0));
}
