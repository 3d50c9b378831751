// A yes-or-no question in the bottom sheet.
import { type IconName, icon } from './icons.ts';
import { html, nothing } from './markup.ts';
import type { Sheet, SheetRecord } from './sheet.ts';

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

/** Opens a sheet whose buttons `reply` with yes or no. False when it is closed in any other way. */
export function askIn(
  sheet: Pick<Sheet, 'open' | 'close'>,
  recordWith: (reply: (yes: boolean) => () => void) => Omit<SheetRecord, 'onClose'>,
): Promise<boolean> {
  return new Promise((resolve) => {
    let answer = false;
    const reply = (yes: boolean) => () => {
      answer = yes;
      sheet.close();
    };
    sheet.open({ ...recordWith(reply), onClose: () => resolve(answer) });
  });
}

/** Asks in the sheet. True after a tap on the action. */
export const ask = (sheet: Sheet, question: Question): Promise<boolean> =>
  askIn(sheet, (reply) => ({
    kind: 'question',
    view: () => ({
      title: question.title,
      body: question.text ? html`<p>${question.text}</p>` : nothing,
      foot: html`<button class="key" @click=${reply(false)}><span class="word">${question.no}</span></button>
        <button class="key grow ${question.stop ? 'stop' : 'main'}" @click=${reply(true)}>
          ${question.icon ? icon(question.icon) : nothing}<span class="word">${question.yes}</span>
        </button>`,
    }),
  }));
