// Plays the app's own Notes screen: the notes of an item, a wire or a panel, and a form that adds one. The real one also
// takes pictures and PDFs, and edits and resolves notes.
import '../../viewer/kit/theme.css';
import './notes.css';
import { actionsOf } from '../../viewer/bridge/actions.ts';
import type { InstallActions } from '../../viewer/install/actions.ts';
import type { WorkshopNote } from '../../viewer/install/record.ts';
import { icon } from '../../viewer/kit/icons.ts';
import { html, nothing, render } from '../../viewer/kit/markup.ts';
import { randomText } from '../../viewer/kit/random-text.ts';
import { applyLanguageAndTheme } from '../../viewer/kit/start.ts';
import { createTexts } from '../../viewer/kit/texts.ts';
import type { NotesActions, NotesConfig } from './actions.ts';

/**
 * Joining the two action types lets this one function send both note_list and note, with the
 * arguments and answers of each checked by name.
 */
const call = actionsOf<NotesActions & Pick<InstallActions, 'note'>>();

const texts = createTexts({
  Notes: 'الملاحظات',
  Close: 'إغلاق',
  'Add a note': 'أضف ملاحظة',
  'This is a problem': 'هذه مشكلة',
  Add: 'إضافة',
  'The app’s own Notes screen. The stand-in plays only reading and adding.':
    'شاشة الملاحظات في التطبيق. يقتصر البديل التجريبي على القراءة والإضافة.',
});
const { t } = texts;

/** Names the note that is being written, so that a repeated request stores it once. */
const newId = () => `wsn-${Date.now().toString(36)}-${randomText(12)}`;

/**
 * Shared by read, add and paint. Changing it draws nothing by itself, so each change has to be
 * followed by a paint. The cguid stays the same until a note is stored.
 */
const state = { notes: [] as WorkshopNote[], error: '', cguid: newId() };

/**
 * The Arabic text is used only when the screen speaks Arabic and the answer has one; otherwise
 * error is used, and '' when that is absent too.
 */
const errorOf = (answer: { error?: string; error_ar?: string }) =>
  (texts.language === 'ar' && answer.error_ar) || answer.error || '';

async function read(config: NotesConfig): Promise<void> {
  const answer = await call('note_list', { k: config.k });
  // A failed answer replaces only the error, so the notes that were read before stay on the
  // screen.
  Object.assign(state, answer.ok ? { notes: answer.notes, error: '' } : { error: errorOf(answer) });
  paint(config);
}

async function add(event: SubmitEvent, config: NotesConfig): Promise<void> {
  // Without this the browser would submit the form itself and load the page anew.
  event.preventDefault();
  const form = event.target as HTMLFormElement;
  // An unticked box is absent from the form's data, so has() tells whether it was ticked.
  const fields = new FormData(form);
  const answer = await call('note', {
    k: config.k,
    text: String(fields.get('text')),
    issue: fields.has('issue') ? 1 : 0,
    cguid: state.cguid,
    aid: 0,
    pp: config.pp,
    px: -1,
    py: -1,
  });
  // The cguid and the typed text are both kept here, so pressing Add again repeats the same note
  // under the same name.
  if (!answer.ok) {
    state.error = errorOf(answer);
    return paint(config);
  }
  // Only a stored note uses up its name; without a new one, the next note would be sent as a
  // repeat of this one.
  state.cguid = newId();
  form.reset();
  await read(config);
}

/**
 * The time is cut to minutes: 2024-05-03T14:07:31 shows as 2024-05-03 14:07, and a note without a
 * time shows none.
 */
const notesWithForm = (config: NotesConfig) => html`
  <p class="small sub">${t('The app’s own Notes screen. The stand-in plays only reading and adding.')}</p>
  <form @submit=${(event: SubmitEvent) => add(event, config)}>
    <label class="field">${t('Add a note')}<textarea name="text" rows="2" dir="auto" maxlength="2000"></textarea></label>
    <label class="tick"><input type="checkbox" name="issue" />${t('This is a problem')}</label>
    <button class="key main">${t('Add')}</button>
  </form>
  ${state.error ? html`<p class="alert wait" role="alert">${state.error}</p>` : nothing}
  <ul class="rows">
    ${state.notes.map(
      ({ bn, at = '', issue, text }) => html`<li><div class="what">
        <b>${bn}</b> <bdi class="small sub" dir="ltr">${at.slice(0, 16).replace('T', ' ')}</bdi> ${issue ? '⚠' : ''}
        <p dir="auto">${text}</p>
      </div></li>`,
    )}
  </ul>`;

function paint(config: NotesConfig): void {
  render(
    html`<header class="bar top">
        <button class="key bare icon-only" aria-label=${t('Close')} @click=${() => window.VaroBridge.close()}>${icon('close')}</button>
        <h1>${t('Notes')} — <bdi>${config.name}</bdi></h1>
      </header>
      <main>${config.picture ? html`<img src=${config.picture} alt=${config.name} />` : notesWithForm(config)}</main>`,
    document.getElementById('notes')!,
  );
}

// The language is set before the first paint, because paint looks up its words. The screen then
// appears with an empty list, which read fills; with a picture, no notes are asked for.
window.VaroBridge.onInit((given) => {
  const config = given as NotesConfig;
  texts.speak(applyLanguageAndTheme(config).language);
  paint(config);
  if (!config.picture) void read(config);
});
