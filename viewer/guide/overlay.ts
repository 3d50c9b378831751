// One step of a guide on the screen: the circled element and its bubble.
import { html, nothing, render, type TemplateResult } from '../kit/markup.ts';
import { changedUnderFinger, guardOpening, letRepeat } from '../kit/second-taps.ts';
import { addLayer, type GuideTheme } from './layer.ts';
import { bubbleWidth, placeBubble, type Spot, spotAround } from './place.ts';
import type { GuideStep } from './record.ts';
import { shield } from './shield.ts';
import { t } from './texts.ts';

export interface BubbleButtons {
  skip: () => void;
  back: () => void;
  next: () => void;
}

export interface OverlayView {
  /** The step on show; none before the first is found. */
  step: GuideStep | null;
  /** Its place in the guide, from 0. */
  index: number;
  count: number;
  replay: boolean;
  /** The card that lies over everything, if any. */
  question: TemplateResult | null;
}

letRepeat('data-vg-step');

/** The dimmed screen with its circled element and the bubble that explains it. */
export interface Overlay {
  paint(view: OverlayView): void;
  /** Glides the spot to an element and puts the bubble beside it. `pop` lets the bubble come in anew. */
  circle(element: Element, pop: boolean): void;
  /** Fades out and goes away. */
  close(): void;
}

export function openOverlay(theme: GuideTheme, buttons: BubbleButtons): Overlay {
  const layer = addLayer('vg-overlay', theme);
  const part = (name: string) => layer.querySelector<HTMLElement>(`.vg-${name}`)!;

  // A press that begins on the dimmed page is stopped but not cancelled; what follows from it is.
  shield(
    layer,
    ({ type, target }) => target === part('dim') && type !== 'pointerdown' && type !== 'mousedown',
  );

  const question = () => layer.querySelector('.vg-scrim');
  function paint(view: OverlayView): void {
    const isAsking = question() !== null;
    render(overlayMarkup(view, buttons), layer);
    if (view.question && !isAsking) guardOpening(question()!);
  }
  paint({ step: null, index: 0, count: 0, replay: false, question: null });
  // From beyond the edges of the window, so that nothing is dimmed yet and the first spot zooms in.
  const around = { left: -40, top: -40, width: innerWidth + 80, height: innerHeight + 80, radius: 0 };
  put(part('cut'), around);
  put(part('ring'), around);

  return {
    paint,
    circle(element, pop) {
      const bubble = part('bubble');
      const width = bubbleWidth(innerWidth);
      bubble.style.width = `${width}px`;
      const height = bubble.offsetHeight;
      const spot = spotAround(element.getBoundingClientRect());
      const sight = { width: innerWidth, height: innerHeight, keyboard: window.__varoKbPx || 0 };
      const { left, top } = placeBubble({ width, height }, spot, sight);

      put(part('cut'), spot);
      put(part('ring'), spot);
      bubble.style.left = `${left}px`;
      bubble.style.top = `${top}px`;
      layer.classList.add('vg-found');
      changedUnderFinger();
      if (!pop) return;
      bubble.scrollTop = 0;
      popIn(bubble);
    },
    close() {
      layer.inert = true;
      layer.classList.add('vg-leaving');
      setTimeout(() => layer.remove(), 220);
    },
  };
}

function put(element: HTMLElement, { left, top, width, height, radius }: Spot): void {
  const box = { left, top, width, height, borderRadius: radius };
  for (const [name, value] of Object.entries(box)) element.style[name as 'left'] = `${value}px`;
}

function popIn(bubble: HTMLElement): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  bubble.animate([{ opacity: 0, transform: 'translateY(6px) scale(.97)' }, {}], {
    duration: 220,
    easing: 'ease-out',
  });
}

function overlayMarkup({ step, index, count, replay, question }: OverlayView, buttons: BubbleButtons) {
  const first = index === 0;
  const last = index === count - 1;
  return html`
    <div class="vg-dim"></div>
    <div class="vg-cut"></div>
    <div class="vg-ring"></div>
    <div class="vg-bubble" role="dialog" aria-modal="true" aria-labelledby="vg-title" aria-describedby="vg-text">
      ${count > 1 ? html`<div class="vg-count">${t('Step {0} of {1}', index + 1, count)}</div>` : nothing}
      <h2 id="vg-title" dir="auto">${step?.title ?? ''}</h2>
      <p id="vg-text" dir="auto">${step?.text ?? ''}</p>
      <div class="vg-buttons">
        <button class="vg-key vg-bare" title=${t(replay ? 'Close' : 'Stop this guide')} @click=${buttons.skip}>
          ${t(replay ? 'Close' : 'Skip')}
        </button>
        <span class="vg-gap"></span>
        <button
          class="vg-key vg-plain"
          title=${t(first ? 'This is the first step' : 'Go back to the previous step')}
          data-vg-step="back"
          ?disabled=${first}
          @click=${buttons.back}
        >${t('Back')}</button>
        <button
          class="vg-key vg-primary"
          title=${t(last ? 'Finish this guide' : 'Go to the next step')}
          data-vg-step=${last ? nothing : 'next'}
          @click=${buttons.next}
        >${t(last ? 'Got it' : 'Next')}</button>
      </div>
    </div>
    ${question ?? nothing}`;
}
