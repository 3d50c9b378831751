// How much memory the submittal's page takes at its peak while 40 marked pages of a set of 60 colour scans are sent, and
// while they are saved, beside what a phone's web view gives a page. Reads /proc, so it needs Linux.
import { readFileSync } from 'node:fs';
import { PDFDocument } from '@cantoo/pdf-lib';
import { createCanvas } from '@napi-rs/canvas';
import { packet } from '../devapp/packet.ts';
import { launch } from '../devapp/testing/browser.ts';
import type { Measurement } from './measure.ts';

const PAGES = 60;
const MARKED = 40;
/** MB */
const PHONE = 500;

/** A3 at 200 dpi, each page one JPEG of about 850 kB, as a scanner writes them. */
async function scans(): Promise<Uint8Array> {
  const [width, height] = [3307, 2339];
  const grain = createCanvas(512, 512);
  const noise = grain.getContext('2d').createImageData(512, 512);
  for (let i = 0; i < noise.data.length; i++) noise.data[i] = i % 4 === 3 ? 41 : Math.random() * 255;
  grain.getContext('2d').putImageData(noise, 0, 0);

  const pdf = await PDFDocument.create();
  const sheet = createCanvas(width, height);
  const surface = sheet.getContext('2d');
  for (let n = 1; n <= PAGES; n++) {
    const light = surface.createLinearGradient(0, 0, width, height);
    light.addColorStop(0, `hsl(${n * 6} 60% 80%)`);
    light.addColorStop(1, `hsl(${n * 6 + 180} 60% 50%)`);
    surface.fillStyle = light;
    surface.fillRect(0, 0, width, height);
    for (let x = 0; x < width; x += 512) for (let y = 0; y < height; y += 512) surface.drawImage(grain, x, y);
    const picture = await pdf.embedJpg(await sheet.encode('jpeg', 70));
    pdf.addPage([1191, 842]).drawImage(picture, { width: 1191, height: 842 });
  }
  return pdf.save();
}

const marks = Array.from({ length: MARKED }, (_, i) => ({
  id: `mark${i}`,
  page: i + 1,
  page_label: `${i + 1}`,
  tool: 'box',
  kind: 'highlight',
  color: '#1e88e5',
  width: 2,
  text: '',
  rect: [100, 100, 400, 300],
  points: [],
  created: '2026-12-27T08:00:00',
}));

let file: Promise<Uint8Array> | undefined;

/** The peak in MB from opening the set to the answer of a decision. */
async function peakOf(decision: 'rework' | 'save', origin: string): Promise<number> {
  const person = { room: `bench-scans-${decision}`, role: 'manager', guides: 'off', screen: 'submittal' };
  const ask = async (action: string, what: object, files?: Map<string, string[]>) => {
    const address = `${origin}/app/call?${new URLSearchParams({ ...person, action })}`;
    await (await fetch(address, { method: 'POST', body: packet(what, files) })).text();
  };
  file ??= scans();
  const base64 = Buffer.from(await file).toString('base64');
  await ask('save', { file_name: 'scans.pdf', shared: '' }, new Map([['pdf', [base64]]]));
  await ask('gm_put', { marks });

  // Otherwise the browser keeps decoded pictures that no phone has room for.
  const browser = await launch(['--enable-low-end-device-mode']);
  try {
    const devtools = await browser.newBrowserCDPSession();
    const context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      deviceScaleFactor: 2.75,
      hasTouch: true,
      isMobile: true,
    });
    context.setDefaultTimeout(600_000);
    const page = await context.newPage();
    await page.goto(`${origin}/viewer/submittal/index.html?${new URLSearchParams(person)}`);
    const { processInfo } = await devtools.send('SystemInfo.getProcessInfo');
    const pages = processInfo.filter(({ type }) => type === 'renderer');
    const memory = () =>
      pages.map(
        ({ id }) => Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${id}/status`, 'utf8'))![1]) / 1024,
      );
    let peak = 0;
    const watch = setInterval(() => {
      peak = Math.max(peak, ...memory());
    }, 50);
    try {
      await page.locator('.pdf-page.drawn').first().waitFor();
      await page.locator('.pill .badge').waitFor();
      await page.locator(`[data-do="${decision}"]`).tap();
      await page.locator('.sheet footer .main').tap();
      await page.locator('.sheet').waitFor({ state: 'detached' });
      return peak;
    } finally {
      clearInterval(watch);
    }
  } finally {
    await browser.close();
  }
}

function memory(name: string, decision: 'rework' | 'save'): Measurement {
  // Takes minutes, and depends neither on the speed nor on the run.
  let peak: Promise<number> | undefined;
  return {
    name,
    unit: 'MB',
    path: '/bench/bridge.html',
    async run(page) {
      peak ??= peakOf(decision, new URL(page.url()).origin);
      return { ours: await peak, other: PHONE };
    },
  };
}

export const sent = memory('scans-memory-sent', 'rework');
export const saved = memory('scans-memory-saved', 'save');
