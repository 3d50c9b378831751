// The source strip's own bottom sheet.
import { takeBack } from '../bridge/back.ts';
import { type Drawn, drawn } from '../kit/markup.ts';
import { guardOpening } from '../kit/second-taps.ts';
import { button, onDeed, sign } from './controls.ts';
import { t } from './texts.ts';

/** A card at the bottom of the screen. */
export interface Sheet {
  readonly element: HTMLElement;
  isOpen(): boolean;
  fill(body: Drawn): void;
  close(): void;
}

export interface SheetContent {
  icon: string;
  title: string;
  /** A close button beside the title. */
  cross?: boolean;
  body: Drawn;
  /** Called for each tapped control but those that close the sheet. */
  act: (command: string, control: HTMLButtonElement, aid: number) => void;
}

/** Opens a sheet over the page. A control whose command is "close", the scrim and the Back key close it. */
export function openSheet({ icon, title, cross, body, act }: SheetContent): Sheet {
  const scrim = document.createElement('div');
  scrim.className = 'wsrc-scrim';
  const head = drawn`<h2>${sign(icon)} <span>${t(title)}</span></h2>${
    cross &&
    drawn`<button type="button" class="wsrc-key wsrc-cross" data-wsrc="close" title="${t(CLOSE)}" aria-label="${t(CLOSE)}">✕</button>`
  }`;
  scrim.innerHTML = String(
    drawn`<div class="wsrc-sheet" role="dialog" aria-modal="true" aria-label="${t(title)}"><header>${head}</header><div class="wsrc-body">${body}</div></div>`,
  );
  const releaseBack = takeBack(close);

  function close(): void {
    releaseBack();
    scrim.remove();
  }

  scrim.addEventListener('click', (event) => {
    if (event.target === scrim) close();
  });
  onDeed(scrim, (command, control, aid) => (command === 'close' ? close() : act(command, control, aid)));
  document.body.append(scrim);
  guardOpening(scrim);

  return {
    element: scrim,
    isOpen: () => scrim.isConnected,
    fill(next) {
      scrim.querySelector('.wsrc-body')!.innerHTML = String(next);
    },
    close,
  };
}

const CLOSE = 'Close without changing anything';

/** Asks before something that concerns everyone; `done` runs when the user agrees. */
export function ask(title: string, text: string, tip: string, done: () => void): void {
  const sheet = openSheet({
    icon: '✓',
    title,
    body: drawn`<p>${t(text)}</p><div class="wsrc-keys">${button({ command: 'close', label: 'Cancel', tip: CLOSE })}${button(
      { command: 'agree', label: title, icon: '✓', tip, go: true },
    )}</div>`,
    act() {
      sheet.close();
      done();
    },
  });
}
