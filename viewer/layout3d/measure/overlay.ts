// The measuring overlay's elements.
import { html, render } from '../../kit/markup.ts';
import { addStyles } from '../../kit/styles.ts';
import { LTR, LTR_END, unbrokenSizes } from './legend.ts';
import css from './measure.css?inline';

/** The tool's elements over the stage: dimension lines, the sizes in words, and what to do next. */
export class StageOverlay {
  private readonly svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  private readonly legend: HTMLElement;
  private readonly hint: HTMLElement;

  constructor(stage: HTMLElement, lang: string) {
    addStyles('vl3m-css', css);
    const region = (name: string) => {
      const element = document.createElement('div');
      element.className = name;
      element.setAttribute('role', 'status');
      element.dir = lang === 'ar' ? 'rtl' : 'ltr';
      element.hidden = true;
      return element;
    };
    this.svg.classList.add('vl3m-svg');
    this.svg.ariaHidden = 'true';
    this.svg.toggleAttribute('hidden', true);
    this.legend = region('vl3m-legend');
    this.hint = region('vl3m-hint');
    stage.append(this.svg, this.legend, this.hint);
  }

  /** Shows drawing and legend over a canvas of that size. */
  show(drawing: string, lines: readonly string[], [width, height]: readonly number[], dark: boolean): void {
    this.svg.toggleAttribute('hidden', false);
    this.svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
    this.svg.innerHTML = drawing;
    this.legend.hidden = lines.length === 0;
    this.legend.classList.toggle('vl3m-dark-legend', dark);
    render(
      lines.map((line) => html`<div>${isolated(unbrokenSizes(line))}</div>`),
      this.legend,
    );
  }

  hide(): void {
    if (this.svg.hasAttribute('hidden')) return;
    this.svg.toggleAttribute('hidden', true);
    this.svg.replaceChildren();
    this.legend.hidden = true;
  }

  /** Tells what to do next; '' takes the hint away. */
  tell(text: string): void {
    this.hint.hidden = text === '';
    this.hint.textContent = text;
  }

  remove(): void {
    for (const element of [this.svg, this.legend, this.hint]) element.remove();
  }
}

/** A legend line whose numbers run from left to right. */
const isolated = (line: string) =>
  line.split(LTR).map((part, i) => {
    if (i === 0) return part;
    const [numbers, rest] = part.split(LTR_END);
    return html`<bdi dir="ltr">${numbers}</bdi>${rest}`;
  });
