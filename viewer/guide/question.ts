// The card in which a guide asks a question.
import { html, nothing, type TemplateResult } from '../kit/markup.ts';

export interface Answer {
  label: string;
  tip: string;
  look: 'plain' | 'primary' | 'danger';
  choose: () => void;
}

export interface Question {
  title: string;
  text: string;
  /** A second, smaller line. */
  hint?: string;
  /** The answer at the start side and the one at the end side. */
  answers: [Answer, Answer];
  /** What a tap beside the card does. */
  beside?: () => void;
}

/** A card over a scrim with a question and its two answers. */
export function questionCard({ title, text, hint, answers, beside }: Question): TemplateResult {
  const button = ({ label, tip, look, choose }: Answer) =>
    html`<button class="vg-key vg-${look}" title=${tip} @click=${choose}>${label}</button>`;
  return html`
    <div class="vg-scrim" @click=${(event: Event) => event.target === event.currentTarget && beside?.()}>
      <div class="vg-card" role="alertdialog" aria-modal="true" aria-labelledby="vg-ask" aria-describedby="vg-why">
        <h2 id="vg-ask">${title}</h2>
        <p id="vg-why">${text}</p>
        ${hint ? html`<p class="vg-hint">${hint}</p>` : nothing}
        <div class="vg-keys">${button(answers[0])}<span class="vg-gap"></span>${button(answers[1])}</div>
      </div>
    </div>`;
}
