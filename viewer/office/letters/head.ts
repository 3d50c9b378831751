// A letter's own head, and under it the strip that leads to its details and its preview.
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { button, sign } from '../base/buttons.ts';
import { $ } from '../base/page.ts';
import { liveWhy, waitWhy } from '../base/reasons.ts';
import { t } from '../base/texts.ts';
import { unreadState } from '../live/strip.ts';
import { type LetterState, S } from '../state.ts';
import { DETAILS_TIP } from './details.ts';
import { ltrOff, ltrUnsaved } from './gate.ts';
import { withSubject } from './letter.ts';

/**
 * Paints a letter's head and the strip under it from the state found at that moment. saveState
 * gives one state, and its order decides: what unreadState reports comes before a pending send,
 * then a released number, unsaved changes, saved and never saved. A saved letter with a new change
 * therefore reads “Unsaved changes”. The reasons that block save and preview come from ltrOff, so
 * a change of state shows here only after another paint.
 */
function saveState(L: LetterState): [look: string, sign: string, text: string] {
  const unread = unreadState();
  if (unread) return unread;
  if (S.coPend && !liveWhy()) return ['changed', '⇅', t('Sending…')];
  if (L.cancelled) return ['gone', '✕', t('Letter number released')];
  if (ltrUnsaved(L)) return ['changed', '●', t('Unsaved changes')];
  if (L.saved) return ['saved', '✓', S.savedAt ? t('Saved %t', { t: S.savedAt }) : t('Saved')];
  return ['', '○', t('Not saved yet')];
}

function head(L: LetterState): TemplateResult {
  const title = t('Letter %s', { s: ltr(L.letter.ref) });
  const [state, character, text] = saveState(L);
  const look = 'key bare icon-only';
  // The tip speaks of releasing the number only where that can still be offered: ltrOff refuses it
  // for a saved or cancelled letter, and for the doubt 'saved'.
  const closing =
    L.saved || L.cancelled || L.doubt
      ? 'Close (asks first when something is not saved)'
      : 'Close — a letter never saved asks whether to release its number';
  return html`${button({ command: 'close', sign: '✕', tip: closing, look })}
    <i class="stripe"></i>
    <h1 class="name" title=${withSubject(title, L)}>${title}</h1>
    <p class="where"><span class="is ${state}">${character} <span>${text}</span></span><span class="cut" dir="auto">${L.f.subject.trim() || t('Varo letter')}</span></p>
    <div class="keys">
      ${button({ command: 'lsave', sign: '💾', tip: 'Save the letter in Orvel (the Letters folder and the register)', why: ltrOff('save'), look: 'key main icon-only' })}
      ${button({ command: 'menu', sign: '⋮', tip: 'File: save, preview, PDF, e-mail, WhatsApp, share live, release the number', why: waitWhy(), look })}
    </div>`;
}

/**
 * The caller must have a letter to pass; ltrPaintStrip reads S.L itself and copes with null.
 */
export const ltrPaintHead = (L: LetterState): void => void render(head(L), $('head'));

function strip(L: LetterState): TemplateResult {
  // ltrApplyContact fills to_name in 'letter' mode only, so other letters, and a blank name, show
  // contactName.
  const recipient = (L.mode === 'letter' && L.f.to_name.trim()) || L.contactName;
  // Empty parts are dropped before joining, so a subject without a recipient has no dot before it.
  const summary = [recipient, L.f.subject.trim()].filter(Boolean).join(' · ');
  return html`<button class="key bare summary" data-a="ldetails" title=${t(DETAILS_TIP)} aria-label=${t('Letter details')}>
      ${sign('✎')}<span class="word">${t('Letter details')}</span>
      <span class="cut" dir="auto">${summary || t('Recipient, subject, references, template')}</span>
    </button>
    ${button({ command: 'lpreview', sign: '🔍', word: 'Preview', tip: 'Preview the letter as a PDF', why: ltrOff('preview'), look: 'key bare' })}`;
}

export function ltrPaintStrip(): void {
  // Without a letter, or before S.ready, the strip is hidden and also emptied, so no old buttons
  // stay in the page.
  const content = S.L && S.ready ? strip(S.L) : null;
  $('ltr').hidden = !content;
  render(content ?? nothing, $('ltr'));
}
