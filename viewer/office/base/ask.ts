// The question sheet.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { S } from '../state.ts';
import { $ } from './page.ts';
import { closeSheet, openSheet } from './sheet.ts';
import { t } from './texts.ts';

/** The body's fields by their `data-f`: a check box gives whether it is ticked, any other its text. */
export type Values = Record<string, string | boolean>;

export interface Question<Answer extends Values> {
  /** In the screen's language, as the body and what `check` answers; the buttons' texts are English. */
  title: string;
  body: TemplateResult;
  yes?: string;
  no?: string;
  yesTip?: string;
  noTip?: string;
  danger?: boolean;
  /** A reason keeps the sheet open. */
  check?(values: Answer): string;
  /** Runs after the No button, not after a dismissal. */
  onNo?(): void;
}

const FOCUS_MS = 80;

function valuesOf(sheet: HTMLElement): Values {
  const fields = [...sheet.querySelectorAll<HTMLInputElement>('[data-f]')];
  return Object.fromEntries(
    fields.map((field) => [field.dataset.f, field.type === 'checkbox' ? field.checked : field.value]),
  );
}

/** Answers the form's values for Yes, false for No or a dismissal. The busy layer steps aside meanwhile. */
export function ask<Answer extends Values = Values>(question: Question<Answer>): Promise<Answer | false> {
  const { title, body, yes = 'OK', no = 'Cancel', yesTip = yes, noTip = no, danger, check, onNo } = question;
  return new Promise((resolve) => {
    let reason = '';

    function end(answer: Answer | false) {
      closeSheet(true);
      $('busy').hidden = !S.busy;
      resolve(answer);
    }

    function onYes() {
      const values = valuesOf($('sheet')) as Answer;
      reason = check?.(values) ?? '';
      if (!reason) return end(values);
      sheet.paint();
      $('sheet').querySelector('[data-er]')?.scrollIntoView({ block: 'nearest' });
    }

    function onNoButton() {
      end(false);
      onNo?.();
    }

    $('busy').hidden = true;
    const sheet = openSheet(
      () => html`<div class="sh"><h2 class="tt">${title}</h2></div>
        <div class="sb2 form">${body}</div>
        ${reason ? html`<p class="alert stop" role="alert" data-er>⚠ <span>${reason}</span></p>` : nothing}
        <div class="dacts">
          <button class="key" data-no title=${t(noTip)} @click=${onNoButton}>${t(no)}</button>
          <button class="key ${danger ? 'stop' : 'main'}" data-yes title=${t(yesTip)} @click=${onYes}>${t(yes)}</button>
        </div>`,
      'dlg',
      () => end(false),
    );
    setTimeout(() => {
      const box =
        sheet.isOpen && $('sheet').querySelector<HTMLInputElement>('input:not([type]), input[type="text"]');
      if (!box) return;
      box.focus();
      box.select();
    }, FOCUS_MS);
  });
}

/** A question of one sentence; title and text are in the screen's language. */
export const confirmBox = async (
  title: string,
  text: string,
  yes?: string,
  danger?: boolean,
): Promise<boolean> => (await ask({ title, body: html`<p>${text}</p>`, yes, danger })) !== false;
