// The page elements: a box per page with its label, on which every layer of the page is placed.
import './pages.css';
import type { PDFPageProxy } from 'pdfjs-dist';
import { ui } from '../base/elements.ts';
import { emit } from '../events.ts';
import { cfg, pages, S, type ViewerPage } from '../state.ts';
import { evidence } from './evidence.ts';
import { layout } from './navigation.ts';

const SVG = 'http://www.w3.org/2000/svg';

/** A vector layer stretched over the whole page element. */
function layer(className: string, width: number, height: number): SVGSVGElement {
  const svg = document.createElementNS(SVG, 'svg');
  svg.setAttribute('class', className);
  svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
  svg.setAttribute('preserveAspectRatio', 'none');
  return svg;
}

/**
 * Makes and lays out a box for every page of the open document, with the size of page 1 until its own is known. The
 * boxes come into the page with `showPages`.
 */
export function buildPages(first: PDFPageProxy): DocumentFragment {
  const vp = first.getViewport({ scale: 1 });
  const { width: w1, height: h1 } = vp;
  const marks = layer('marks', w1, h1);
  const all = document.createDocumentFragment();
  for (let idx = 0; idx < S.numPages; idx++) {
    const n = idx + 1;
    const el = document.createElement('div');
    el.className = 'pdf-page';
    el.dataset.n = String(n);
    const svg = marks.cloneNode() as SVGSVGElement;
    el.append(svg);
    all.append(el);
    pages.push({ ...blank, idx, n, el, svg, w1, h1 });
  }
  Object.assign(pages[0], { pdf: first, vp });
  layout();
  return all;
}

/** Puts the boxes into the page, with all that stands on them from the start. */
export function showPages(boxes: DocumentFragment): void {
  paintEvMarks();
  ui.pages.append(boxes);
  emit('built');
}

const blank: Omit<ViewerPage, 'n' | 'idx' | 'el' | 'svg' | 'w1' | 'h1'> = {
  pdf: null,
  vp: null,
  dimsChanged: false,
  w: 0,
  h: 0,
  scale: 0,
  bw: 0,
  bh: 0,
  left: 0,
  top: 0,
  cv: null,
  rs: 0,
  quick: false,
  failRs: 0,
  failQuickRs: 0,
  lo: null,
  thumbFail: false,
  tile: null,
  tileFail: 0,
  busy: false,
  jobKind: null,
  task: null,
  paused: false,
  held: false,
  html: null,
  links: null,
};

/** Draws the lines that the server's automatic reading marked, read-only. */
function paintEvMarks(): void {
  for (const [n, boxes] of evidence(cfg.evMarks, pages.length)) {
    const svg = layer('evidence', 1000, 1000);
    for (const [x1, y1, x2, y2] of boxes) {
      const rect = document.createElementNS(SVG, 'rect');
      const size = { x: x1, y: y1, width: x2 - x1, height: y2 - y1 };
      for (const [name, value] of Object.entries(size)) rect.setAttribute(name, String(value));
      svg.append(rect);
    }
    const page = pages[n - 1];
    page.el.insertBefore(svg, page.svg);
  }
}
