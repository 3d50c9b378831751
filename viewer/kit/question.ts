// A yes-or-no question in the bottom sheet.
import { type IconName, icon } from './icons.ts';
import { html, nothing } from './markup.ts';
import type { Sheet } from './sheet.ts';

export interface Question {
  title: string;
  /** What happens then, in a sentence. */
  text?: string;
  /** The words on the buttons: the action by its name, and the way back. */
  yes: string;
  no: string;
  icon?: IconName;
  /** The action takes something away. */
  stop?: boolean;
}

/** Asks in the sheet. True after a tap on the action, false when the sheet is closed in any other way. */
export function ask(sheet: Sheet, question: Question): Promise<boolean> {
  return new Promise((resolve) => {
    let answer = false;
    const reply = (yes: boolean) => () => {
      answer = yes;
      sheet.close();
    };
    sheet.open({
      kind: 'question',
      view: () => ({
        title: question.title,
        body: question.text ? html`<p>${question.text}</p>` : nothing,
        foot: html`<button class="key" @click=${reply(false)}><span class="word">${question.no}</span></button>
          <button class="key grow ${question.stop ? 'stop' : 'main'}" @click=${reply(true)}>
            ${question.icon ? icon(question.icon) : nothing}<span class="word">${question.yes}</span>
          </button>`,
      }),
      onClose: () => resolve(answer),
    });
  });
}
