// A letter in live editing: its details are shared one by one beside its text, and one person at a time saves it.
import type { Engine, WordAdapter } from '../../codoc/engine.ts';
import type { WordState } from '../../codoc/records.ts';
import type { LetterLiveSource } from '../../codoc/service.ts';
import { noVerdict } from '../../kit/failure.ts';
import { isolated } from '../../kit/texts.ts';
import type { LetterField, LetterIdentity, LetterQueries } from '../actions.ts';
import { call } from '../base/app.ts';
import { confirmBox } from '../base/ask.ts';
import { setDirty } from '../base/document.ts';
import { err } from '../base/errors.ts';
import { cdPost } from '../base/live-server.ts';
import { toast } from '../base/page.ts';
import { run } from '../base/run.ts';
import { t } from '../base/texts.ts';
import { paint } from '../events.ts';
import { coLib } from '../live/engine.ts';
import { coPeople } from '../live/people.ts';
import { refusal } from '../live/requests.ts';
import { coAdapter, coStart, type LetterSide } from '../live/session.ts';
import { type CreateStep, coCreate, startShared } from '../live/share.ts';
import { allSent, seeOwnSave } from '../saving/live.ts';
import { C, type LetterState, type LiveDoc, type LiveStart, S } from '../state.ts';
import { ltrSetLang, ltrSetTemplate } from './changes.ts';
import { SIGNATURE_GOES } from './choices.ts';
import { idOf, LTR_FIELDS, ltrTitle, mapFields, textOf } from './letter.ts';
import { ltrOpen } from './opening.ts';
import { lGet } from './server.ts';

type LetterFields = Record<string, string>;

const idText = (id: number) => (id ? String(id) : '');

/** The letter's details as they are shared. Whether it is signed is each person's own choice. */
const ltrCoFields = (L: LetterState): LetterFields => ({
  ...mapFields((key) => L.f[key]),
  lang: L.lang,
  template_id: idText(L.tplId),
  contact_id: idText(L.contact_id),
  contact_name: L.contactName,
  project_id: idText(L.project_id),
  project_label: L.projLabel,
});

/** Takes another person's detail into the letter. */
function ltrCoSet(L: LetterState, key: string, value: string | null): void {
  const text = value ?? '';
  const field = LTR_FIELDS.find((one) => one === key);
  if (field) L.f[field] = text;
  else if (key === 'lang') ltrSetLang(L, text === 'ar' ? 'ar' : 'en', false);
  else if (key === 'template_id' && idOf(text) && idOf(text) !== L.tplId) ltrSetTemplate(L, idOf(text));
  else if (key === 'contact_id') L.contact_id = idOf(text);
  else if (key === 'contact_name') L.contactName = text;
  else if (key === 'project_id') L.project_id = idOf(text);
  else if (key === 'project_label') L.projLabel = text;
  paint();
}

/**
 * The letter's side of the live document; `joined` holds the details that were shared when this screen joined. What the
 * letter makes of another person's detail, or of one that nobody has set, is no change of this person's.
 */
function letterSide(L: LetterState, joined: LetterFields = {}): LetterSide {
  const taken = new Map<string, { shared: string | undefined; shown: string }>();
  const take = (key: string, shared: string | undefined) =>
    taken.set(key, { shared, shown: ltrCoFields(L)[key] });
  for (const key in ltrCoFields(L)) take(key, joined[key]);

  function detail([key, value]: [string, string]) {
    const { shared, shown } = taken.get(key)!;
    const now = (S.co?.S.base as WordState | undefined)?.fd?.[key];
    return [key, S.co && value === shown && now === shared ? (shared ?? null) : value];
  }
  return {
    fields: () => Object.fromEntries(Object.entries(ltrCoFields(L)).map(detail)),
    onField(key, value) {
      ltrCoSet(L, key, value);
      take(key, value ?? undefined);
    },
  };
}

const ltrCoCreate =
  (L: LetterState): CreateStep =>
  async (engine, members, note) => {
    const name = ltrTitle(L);
    const adapter = coAdapter(engine, letterSide(L)) as WordAdapter;
    const state = adapter.initial({ dir: S.dir, lang: S.lang });
    const source: LetterLiveSource = { type: 'letter', ...L.letter };
    const answer = await cdPost('create', {
      kind: 'word',
      name,
      state: JSON.stringify(state),
      src: JSON.stringify(source),
      members: JSON.stringify(members),
      note,
      link_only: 0,
    });
    const { letter_id, ref } = L.letter;
    if (answer.ok) {
      S.src = { kind: 'letter', ref, live: true };
      startShared(engine, answer, state, name);
    } else if (answer.code === 'exists' || answer.code === 'live_exists') {
      const n = isolated(answer.by ?? '');
      toast(t('%n is already sharing this letter live — it opens now.', { n }), 'warn');
      void call('open_live', { letter_id, ref, how: 'exists' });
    } else throw refusal(answer);
  };

function engineOrReason(): Promise<Engine> {
  return coLib().catch(() => {
    throw err(t('The live editing could not be loaded.'));
  });
}

/** Asks with whom the letter is to be shared, and shares it. */
export async function ltrShare(L: LetterState): Promise<void> {
  if (!(await run('Loading…', engineOrReason))) return;
  await coPeople({
    name: ltrTitle(L),
    owner: true,
    create: (members, note) => coCreate(members, note, ltrCoCreate(L)),
  });
}

/** What the letter's file holds; nothing when nobody can tell. */
async function fileOf({ letter_id }: LetterIdentity): Promise<Partial<LetterQueries['get']['answer']>> {
  const answer = C.canLetters ? await lGet('get', { letter_id }) : null;
  return answer?.ok ? answer : {};
}

/** All that a letter says. Blanks do not count, nor how the server writes a character. */
function wordsOf(body: string, details: Partial<Record<LetterField, string>>): string {
  const { textContent } = new DOMParser().parseFromString(body, 'text/html').body;
  return [textContent, ...LTR_FIELDS.map((key) => textOf(details[key]))].join('|').replace(/\s/g, '');
}

/** Opens a shared letter. Settles when its session runs. */
export async function ltrJoinLive(engine: Engine, start: LiveStart, source: LetterLiveSource): Promise<void> {
  const state = start.state as WordState;
  const shared = { ...state.fd };
  const project_id = idOf(shared.project_id);
  const file = await fileOf(source);
  const body = engine.Word.html(state);
  await ltrOpen({
    letter: source,
    mode: 'letter',
    isNew: false,
    fields: {
      ...mapFields((key) => shared[key] ?? ''),
      lang: shared.lang,
      template_id: idOf(shared.template_id),
      sign: file.fields?.sign,
    },
    project: project_id ? { id: project_id, name: shared.project_label } : undefined,
    contact: { cid: idOf(shared.contact_id), name: shared.contact_name || shared.to_name },
    body_html: body || '<p></p>',
  });
  coStart(engine, start, letterSide(S.L!, shared));
  // It was shared with words that nobody had saved, nor has since.
  const { body_html, fields } = file;
  if (
    !start.info.saved &&
    body_html !== undefined &&
    fields &&
    wordsOf(body_html, fields) !== wordsOf(body, shared)
  )
    setDirty(true);
}

/** Who joins a signed letter is warned then, but its signer may also have signed it since. */
async function mayUnsign({ letter, sign, signOk, signWarned }: LetterState): Promise<boolean> {
  if (sign || signOk || signWarned) return true;
  const { fields } = await fileOf(letter);
  return !(Number(fields?.sign) > 0) || confirmBox(t('Save'), t(SIGNATURE_GOES), 'Save', true);
}

/** Runs a letter's save while nobody else saves it. `save` answers the revision that it wrote. */
export async function ltrCoSave(L: LetterState, co: LiveDoc, save: () => Promise<number>): Promise<void> {
  const { id } = co;
  const { client } = co.S;
  const end = (ok: 0 | 1, rev: number) => cdPost('saved', { id, client, rev, ok, stamp: '{}', src: '' });
  await allSent(co);
  if (!(await mayUnsign(L))) return;
  const begun = await cdPost('save-begin', { id, client });
  if (!begun.ok) {
    const busy = '%n is saving this document right now — try again in a moment.';
    if (begun.code === 'busy') throw err(t(busy, { n: isolated(begun.by ?? '') }));
    // Else nobody could save it for a while, if the server did hear of it.
    if (noVerdict(begun)) void end(0, co.S.rev);
    throw refusal(begun);
  }
  let rev: number;
  try {
    rev = await save();
  } catch (failure) {
    void end(0, co.S.rev);
    throw failure;
  }
  const told = await end(1, rev);
  if (told.ok && told.saved) seeOwnSave(co, told.saved);
}
