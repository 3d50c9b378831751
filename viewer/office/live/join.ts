// Opens the live document that the app names: asks the server for it, and fills the editor or a grid from the shared state.
import type { Engine } from '../../codoc/engine.ts';
import type { SheetState, WordState } from '../../codoc/records.ts';
import type { CodocQueries, FolderLiveSource, LetterLiveSource } from '../../codoc/service.ts';
import { OED } from '../base/components.ts';
import { setName } from '../base/document.ts';
import { err } from '../base/errors.ts';
import { cdErr, cdGet } from '../base/live-server.ts';
import { say } from '../base/message.ts';
import { extOf } from '../base/names.ts';
import { $ } from '../base/page.ts';
import { paint } from '../events.ts';
import { lsStart } from '../sheet/host.ts';
import { C, type LiveStart, type Mode, S } from '../state.ts';
import { newWord, takeLook } from '../word/edit/opening.ts';
import { coLib } from './engine.ts';
import { coMe } from './person.ts';
import { takePlace } from './place.ts';
import { coStart } from './session.ts';

type Opened = CodocQueries['open']['answer'];

/** Opens a shared letter, whose start is in `S.coInit` too. */
export type LetterOpener = (engine: Engine, start: LiveStart, source: LetterLiveSource) => Promise<void>;

/** How this person sees the document: those who cannot change it follow it. */
export const liveMode = ({ role, info }: LiveStart): Mode =>
  role === 'view' || info.status === 'ended' ? 'view' : 'edit';

const startOf = ({ doc, rev, state, role, owner, me, info }: Opened): LiveStart => ({
  id: doc.id,
  rev,
  state,
  role: role === 'view' ? 'view' : 'edit',
  owner: !!owner,
  name: doc.name,
  me: me ?? coMe(),
  info: info ?? {},
});

function takeDocument({ doc }: Opened, source: FolderLiveSource | null): void {
  const isSheet = doc.kind === 'sheet';
  S.kind = isSheet ? 'sheet' : 'word';
  $('app').classList.toggle('k-sheet', isSheet);
  $('app').classList.toggle('k-word', !isSheet);
  setName(source?.name || doc.name || C.name || (isSheet ? 'Book.xlsx' : 'Document.docx'));
  const ext = extOf(S.name);
  const [usual, known] = isSheet ? ['xlsx', OED.sheet] : ['docx', OED.word];
  S.ext = known.includes(ext) ? ext : usual;
  takePlace(source, doc.saved);
}

async function openWord(engine: Engine, start: LiveStart): Promise<void> {
  const state = start.state as WordState;
  const { css, dir, lang, page } = state;
  takeLook({ css, dir, lang, page: page ?? undefined });
  await newWord(engine.Word.html(state), {}, liveMode(start));
  coStart(engine, start);
}

async function openWorkbook(engine: Engine, start: LiveStart): Promise<void> {
  S.sheets = engine.lsSheets(start.state as SheetState);
  S.mode = liveMode(start);
  say('Loading the spreadsheet…');
  await lsStart(S.sheets, S.mode === 'edit');
  coStart(engine, start);
}

/** Settles when the document is in its editor and its session runs; rejects with the text for the failure view. */
export async function liveJoin(openLetter: LetterOpener): Promise<void> {
  say('Opening the live document…');
  const id = Number.parseInt(String(C.codocId), 10) || 0;
  const [engine, answer] = await Promise.all([coLib(), cdGet('open', { id })]);
  if (!answer.ok) throw err(cdErr(answer, 'This live document was not found, or it is not shared with you.'));
  const start = startOf(answer);
  const source = answer.doc.src;
  S.coInit = start;
  if (source && 'type' in source) return openLetter(engine, start, source);
  takeDocument(answer, source);
  paint();
  await (S.kind === 'sheet' ? openWorkbook : openWord)(engine, start);
}
