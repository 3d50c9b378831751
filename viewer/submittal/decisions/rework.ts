// The request to the engineer to change the drawing.

import { within } from '../../bridge/time-limit.ts';
import { type Failure, noVerdict, unanswered } from '../../kit/failure.ts';
import { html, nothing } from '../../kit/markup.ts';
import type { SubmittalActions } from '../actions.ts';
import { call } from '../base/app.ts';
import { titleOf } from '../base/config.ts';
import { sheet } from '../base/sheet.ts';
import { changeErrText, errText, t } from '../base/texts.ts';
import { backup } from '../marking/changes.ts';
import { markedPages } from '../marking/marks.ts';
import { setMarkup } from '../marking/tools.ts';
import { noteText } from '../output/request-text.ts';
import { isOpen } from '../pages/document.ts';
import { labelOf } from '../pages/pdf-pages.ts';
import { cfg, S, type Scope } from '../state.ts';
import {
  begin,
  buttons,
  end,
  logFailure,
  onProgress,
  sent,
  summary,
  textField,
  toMarkup,
} from './decision-sheet.ts';
import { sendPictures } from './page-pictures.ts';

type Question = 'rvcaps' | 'wsn_count';
const QUESTIONS: readonly Question[] = ['rvcaps', 'wsn_count'];

/** What the server said about a new revision and about open workshop notes; none until it has answered. */
const answers: { [Name in Question]?: SubmittalActions[Name]['answer'] } = {};
/** The questions that are on their way. */
const asking = new Map<Question, Promise<Failure>>();

/** The workshop-notes box: as the user ticks it now, and as it was when a request was last tried. */
const notesBox: { now?: boolean; tried?: boolean } = {};

/** Asks the EPLAN engineer to change the drawing. */
export function openRework(): void {
  if (S.busy || !cfg.can.rework) return;
  notesBox.now = undefined;
  sheet.open({
    kind: 'rework',
    tall: true,
    focus: S.marks.length ? undefined : 'textarea',
    view: () => ({
      title: t('Request a change to the drawing'),
      sub: titleOf(cfg),
      // Marking stands beside writing, which it replaces: below the boxes a phone would not show it.
      body: html`${summary()}${textField(
        'note',
        S.marks.length
          ? 'What should change? (optional — the marks go with it)'
          : 'What should change? (page, item, what to do)',
        4000,
      )}${toMarkup('Markup')}${scopes()}${revision()}${notes()}`,
      foot: buttons({ label: 'Send to the EPLAN engineer', icon: 'send', look: 'main', run: doRework }),
    }),
    onOpen: () => void askAll(),
  });
}

/** Asks what is not known yet. Not `ok` when a question got no answer; one that is refused has got one. */
async function askAll(): Promise<Failure> {
  const given = await Promise.all(QUESTIONS.filter((name) => !answers[name]).map(ask));
  return given.find(unanswered) ?? { ok: true };
}

function ask<Name extends Question>(name: Name): Promise<Failure> {
  const asked =
    asking.get(name) ??
    call(name, {}).then((answer) => {
      asking.delete(name);
      if (answer.ok) answers[name] = answer;
      if (sheet.now?.kind === 'rework') sheet.paint();
      return answer;
    });
  asking.set(name, asked);
  return asked;
}

/** A request may have gone through: what the server told before it no longer holds, nor does a tick that went by it. */
function forgetAnswers(): void {
  for (const name of QUESTIONS) delete answers[name];
  notesBox.now = undefined;
  if (notesBox.tried) notesBox.tried = undefined;
}

const SCOPES: [scope: Scope, label: string][] = [
  ['panel', 'Only this panel'],
  ['pages', 'Only the marked pages'],
  ['project', 'The whole submittal'],
];

function scopes() {
  const choose = (scope: Scope) => () => {
    S.scope = scope;
    backup();
  };
  return html`<fieldset class="choices"><legend>${t('Scope')}</legend>${SCOPES.map(
    ([
      scope,
      label,
    ]) => html`<label class="tick"><input type="radio" name="scope" .checked=${S.scope === scope}
      @change=${choose(scope)}><span>${t(label)}</span></label>`,
  )}</fieldset>`;
}

function box(
  label: string,
  about: string | undefined,
  ticked: boolean,
  tick: ((on: boolean) => void) | null,
) {
  return html`<div class="choices"><label class="tick ${tick ? '' : 'locked'}"><input type="checkbox" .checked=${ticked} ?disabled=${!tick}
      ?data-lock=${!tick} @change=${(event: Event) => tick?.((event.target as HTMLInputElement).checked)}><span>${label}</span></label>
    ${about ? html`<p>${about}</p>` : nothing}</div>`;
}

const revise = () => S.rvOn ?? !!answers.rvcaps?.base_issued;

/** Whether a new revision is made first; while that is not possible the server tells why. */
function revision() {
  const { ready, label, hint, why } = answers.rvcaps ?? {};
  if (!label) return nothing;
  if (!ready) return box(label, why, false, null);
  return box(label, hint, revise(), (on) => {
    S.rvOn = on;
  });
}

const withNotes = () => notesBox.now ?? notesBox.tried ?? Number(answers.wsn_count?.unsent) > 0;

function notes() {
  const { open: given, unsent, sent_open } = answers.wsn_count ?? {};
  const open = Number(given) || 0;
  if (open <= 0) return nothing;
  const counts = { o: open, u: Number(unsent) || 0, s: Number(sent_open) || 0 };
  const about = [
    t('%o open — %u not sent yet, %s already sent with an earlier change', counts),
    t(
      'The open workshop notes of Install / Wire one by one (their text, pictures, PDFs and a notes PDF of the noted pages) go with this request; they are resolved when the change is approved.',
    ),
  ].join(' ');
  return box(t('Include workshop notes (%n)', { n: open }), about, withNotes(), (on) => {
    notesBox.now = on;
  });
}

/** How long a request waits for what the sheet still has to ask. */
const ANSWERS_MS = 30_000;

async function doRework(): Promise<void> {
  if (S.busy) return;
  const notesShown = () => Number(answers.wsn_count?.open) > 0;
  if (notesShown()) notesBox.tried = withNotes();
  backup();
  const marked = S.marks.length > 0;
  if (!marked && !S.note.trim()) return sheet.error(t('Mark the drawing or write what should change.'));
  if (marked && !isOpen()) return sheet.error(t('The drawing is still loading — try again in a moment.'));
  try {
    begin(t('Preparing the pages…'));
    const boxes = () => [!!answers.rvcaps?.label, notesShown()].join();
    const seen = boxes();
    const told = await within({ ms: ANSWERS_MS }, askAll);
    // Silence must not decide about the revision and the notes.
    if (!told?.ok) return end(errText(told));
    if (boxes() !== seen) return end(t('The last choices above have only just come. Check them, then send.'));
    const yes = (on: boolean) => (on ? '1' : '0');
    const revise_first = answers.rvcaps?.ready && answers.rvcaps.label ? yes(revise()) : '';
    const ws_notes = notesShown() ? yes(withNotes()) : '';
    const pages = S.scope === 'pages' ? markedPages().map(labelOf).join(',') : '';
    const request = { text: noteText(), scope: S.scope, pages, revise_first, ws_notes } as const;
    const answer = await sendPictures(0, ({ slots, ...pictures }) =>
      call('rework', { ...request, ...pictures }, slots, onProgress),
    );
    if (answer.ok || noVerdict(answer)) forgetAnswers();
    if (!answer.ok) {
      end(changeErrText(answer));
      return void askAll();
    }
    sent();
    if (S.markup) setMarkup(false);
  } catch (failure) {
    logFailure('Rework', failure);
    end(t('The marked pages could not be prepared. Try again.'));
  }
}
