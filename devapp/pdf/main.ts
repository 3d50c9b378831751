// The app's PDF viewer, which the stand-in plays: the pages of the file at the address's `url`, and a way to keep it.
import '../../viewer/kit/theme.css';
import './pdf.css';
import { GlobalWorkerOptions, getDocument } from 'pdfjs-dist';
import workerAddress from 'pdfjs-dist/build/pdf.worker.min.mjs?url';
import { html, render } from '../../viewer/kit/markup.ts';
import { applyLanguageAndTheme } from '../../viewer/kit/start.ts';
import { plainPhone } from '../host/phone.ts';

const WORDS = {
  en: { close: 'Close', save: 'Download', failed: 'The PDF could not be shown.' },
  ar: { close: 'إغلاق', save: 'تنزيل', failed: 'تعذّر عرض ملف PDF.' },
};

/** Of a page's picture, px. */
const WIDTH = Math.round((Math.min(innerWidth, 916) - 16) * Math.max(2, devicePixelRatio));

const { url = '', name = '', ...choices } = Object.fromEntries(new URLSearchParams(location.search));
const words = WORDS[applyLanguageAndTheme(choices).language];
const phone = (window.parent !== window && window.parent.phoneOf?.(window)) || plainPhone;
const address = url.startsWith('/doc/') ? url : '';

async function showPages(place: HTMLElement) {
  GlobalWorkerOptions.workerSrc = workerAddress;
  const pdf = await getDocument({ url: address }).promise;
  for (let n = 1; n <= pdf.numPages; n++) {
    const page = await pdf.getPage(n);
    const viewport = page.getViewport({ scale: WIDTH / page.getViewport({ scale: 1 }).width });
    const canvas = Object.assign(document.createElement('canvas'), {
      width: WIDTH,
      height: viewport.height,
      dir: 'ltr',
    });
    place.append(canvas);
    // A workbook may have hundreds of pages: the next is drawn when this one has come into sight.
    await page.render({ canvas, viewport }).promise;
    await inSight(canvas);
  }
}

const inSight = (element: Element) =>
  new Promise<void>((seen) => {
    const watcher = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      watcher.disconnect();
      seen();
    });
    watcher.observe(element);
  });

document.title = name;
render(
  html`<header>
      <button class="key slim" @click=${() => phone.close()}>${words.close}</button>
      <b dir="auto">${name}</b>
      <a class="key slim" href=${address} download=${name}>${words.save}</a>
    </header>
    <main></main>`,
  document.body,
);
const place = document.querySelector('main')!;
showPages(place).catch(() => render(html`<p class="alert">${words.failed}</p>`, place));
