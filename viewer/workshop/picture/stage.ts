// The elements of a picture viewer. The stage carries the picture and three vector layers and moves by one transform,
// so nothing is laid out or drawn again while fingers move. Labels stand beside it and keep their size.
import './stage.css';
import type { Box, Point } from '../../kit/geometry.ts';
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import type { Camera } from './camera.ts';
import { placeLabels } from './label-places.ts';

/** A label whose top-left corner stands `dx`, `dy` screen px from a point of the picture. */
export interface PictureLabel extends Point {
  dx: number;
  dy: number;
  /** Classes beside `label`. */
  look: string;
  content: TemplateResult | string;
}

/** In screen px: the pane's size, and the column of tools that floats in it. */
export interface Pane {
  width: number;
  height: number;
  tools: Box | null;
}

/** A set of labels over the picture. */
export interface Labels {
  readonly count: number;
  set(labels: readonly PictureLabel[]): void;
  place(camera: Camera, shown?: boolean): void;
  /** Moves labels aside that would cover a box or each other, or be hidden, under this camera. `owners`: each label's own box. */
  arrange(camera: Camera, owners: readonly Box[], boxes: readonly Box[], pane: Pane): void;
}

export interface Stage {
  readonly element: HTMLElement;
  /** The vector layers, bottom to top, in the picture's px: what is done, the boxes, the team marks. */
  readonly under: SVGSVGElement;
  readonly boxes: SVGSVGElement;
  readonly marks: SVGSVGElement;
  readonly underLabels: Labels;
  readonly boxLabels: Labels;
  /** Takes a new picture, which fades in. */
  open(url: string, w: number, h: number): void;
  /** Puts a decoded picture in the place of the present one. */
  swap(picture: HTMLImageElement): void;
  hide(): void;
  move(camera: Camera): void;
  /** Has the stage drawn anew at its present scale, or it would stay as blurred as the zoom left it. */
  rasterise(): void;
  /** Gives the layers' lines their width on the screen for this scale. It repaints them: not for every frame. */
  scaleLines(scale: number): void;
}

const element = (id: string, className: string) =>
  Object.assign(document.createElement('div'), { id, className });

function layer(id: string): SVGSVGElement {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  svg.id = id;
  return svg;
}

function createLabels(holder: HTMLElement): Labels {
  let list: readonly PictureLabel[] = [];
  let wanted = list;
  return {
    get count() {
      return list.length;
    },
    set(labels) {
      list = wanted = labels;
      render(
        labels.map(({ look, content }) => html`<span class="label ${look}">${content}</span>`),
        holder,
      );
    },
    arrange({ s, x, y }, owners, boxes, pane) {
      const onScreen = ([x1, y1, x2, y2]: Box): Box => [x + x1 * s, y + y1 * s, x + x2 * s, y + y2 * s];
      const anchors = wanted.map((label) => ({ x: x + label.x * s, y: y + label.y * s }));
      const labels = wanted.map(({ dx, dy }, i) => {
        const { offsetWidth: width, offsetHeight: height } = holder.children[i] as HTMLElement;
        const corner = { x: anchors[i].x + dx, y: anchors[i].y + dy };
        return { wanted: corner, width, height, of: onScreen(owners[i]) };
      });
      const taken = [...boxes.map(onScreen), ...(pane.tools ? [pane.tools] : [])];
      list = placeLabels(labels, taken, [0, 0, pane.width, pane.height]).map((corner, i) => ({
        ...wanted[i],
        dx: corner.x - anchors[i].x,
        dy: corner.y - anchors[i].y,
      }));
    },
    place({ s, x, y }, shown = true) {
      if (holder.hidden === shown) holder.hidden = !shown;
      if (!shown) return;
      for (const [i, label] of list.entries()) {
        const left = Math.round(x + label.x * s + label.dx);
        const top = Math.round(y + label.y * s + label.dy);
        (holder.children[i] as HTMLElement).style.transform = `translate(${left}px,${top}px)`;
      }
    },
  };
}

/** Where these elements are in the pane `view`, in its px. */
export function boxesIn(view: HTMLElement, elements: Iterable<Element>): Box[] {
  const { x, y } = view.getBoundingClientRect();
  return [...elements]
    .map((element) => element.getBoundingClientRect())
    .filter(({ width }) => width > 0)
    .map(({ left, top, right, bottom }): Box => [left - x, top - y, right - x, bottom - y]);
}

/** The column of tools that floats in the pane. */
export const toolsBox = (view: HTMLElement): Box | null =>
  boxesIn(view, view.querySelectorAll(':scope > .tools'))[0] ?? null;

/** Builds the stage as the first child of `view`, below whatever floats there. */
export function createStage(view: HTMLElement, underId: string): Stage {
  const stage = element('stage', 'picture-stage');
  const [under, boxes, marks] = [layer(underId), layer('svg'), layer('mkl')];
  const holders = [element('dnl', 'picture-labels'), element('labs', 'picture-labels')];
  const [underLabels, boxLabels] = holders.map(createLabels);
  let picture = new Image();
  let fadeIn = 0;

  stage.append(picture, under, boxes, marks);
  view.classList.add('picture-view');
  view.prepend(stage, ...holders);

  function swap(next: HTMLImageElement) {
    picture.replaceWith(Object.assign(next, { id: 'img', alt: '', draggable: false }));
    picture = next;
  }

  function hide() {
    cancelAnimationFrame(fadeIn);
    stage.classList.remove('shown');
    for (const svg of [under, boxes]) render(nothing, svg);
    underLabels.set([]);
    boxLabels.set([]);
  }

  function rasterise() {
    stage.style.willChange = 'auto';
    requestAnimationFrame(() => requestAnimationFrame(() => stage.style.removeProperty('will-change')));
  }

  return {
    element: stage,
    under,
    boxes,
    marks,
    underLabels,
    boxLabels,
    swap,
    hide,
    rasterise,
    open(url, w, h) {
      hide();
      // A new element: the old one would go on showing the last page until this one has loaded.
      swap(Object.assign(new Image(), { src: url }));
      stage.style.width = `${w}px`;
      stage.style.height = `${h}px`;
      for (const svg of [under, boxes, marks]) svg.setAttribute('viewBox', `0 0 ${w} ${h}`);
      fadeIn = requestAnimationFrame(() => stage.classList.add('shown'));
    },
    move({ s, x, y }) {
      stage.style.transform = `translate3d(${x}px,${y}px,0) scale(${s})`;
    },
    scaleLines(scale) {
      // Not on the stage: a variable there would make each of its moves a whole style calculation.
      for (const svg of [under, boxes, marks]) svg.style.setProperty('--px', `${(1 / scale).toFixed(3)}px`);
    },
  };
}
