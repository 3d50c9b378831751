// A colleague who works on a live document while somebody looks. She types a sentence at the end of a paragraph, stays
// there for some seconds and takes it back; beside the lines of a workbook she writes remarks. She always does the same.
import { entry } from '../../../../viewer/codoc/model/entries.ts';
import { Sheet } from '../../../../viewer/codoc/model/sheet.ts';
import { Word } from '../../../../viewer/codoc/model/word.ts';
import type { CaretRecord, SheetState, WordState } from '../../../../viewer/codoc/records.ts';
import type { Person } from '../../../../viewer/codoc/service.ts';
import { LIVE_TEXTS } from '../../../sample/office/live.ts';
import type { LiveDocument, LiveOp } from './document.ts';
import { askService } from './paths.ts';
import type { CodocService } from './service.ts';

const STEP_MS = 800;

interface Step {
  caret: CaretRecord | null;
  op?: LiveOp;
}

/** The paragraphs of plain text, long enough to be read. */
export const proseOf = (state: WordState): string[] =>
  Word.live(state).filter((id) => /^<p>[^<]{40,}<\/p>$/.test(state.b[id]));

/** A paragraph that nobody else's caret is in, another one each round. */
function freeParagraph({ state, windows }: LiveDocument, round: number, me: Person): string | undefined {
  const taken = [...windows.values()].flatMap(({ eid, caret }) =>
    eid !== me.eid && caret?.k === 'w' ? [caret.f.b] : [],
  );
  const free = proseOf(state as WordState).filter((id) => !taken.includes(id));
  return free[round % free.length];
}

function* writing(doc: LiveDocument, me: Person): Generator<Step, never> {
  const state = doc.state as WordState;
  for (let round = 0; ; round++) {
    const id = freeParagraph(doc, round, me);
    if (!id) {
      yield { caret: null };
      continue;
    }
    const { typed } = LIVE_TEXTS[state.dir];
    const sentence = typed[round % typed.length];
    const at = (markup = ''): Step => {
      const end = { b: id, o: Word.text(markup).trimEnd().length };
      return { caret: { k: 'w', a: end, f: end } };
    };
    const stay = () => at(state.b[id]);
    const change = (how: (markup: string) => string): Step => {
      const h = how(state.b[id] ?? '');
      return h === (state.b[id] ?? '') ? stay() : { ...at(h), op: { o: 'set', id, h } };
    };
    for (const word of sentence.split(' '))
      yield change((markup) => markup.replace(/(?=<\/p>$)/, ` ${word}`));
    for (let i = 0; i < 5; i++) yield stay();
    yield change((markup) => markup.replace(` ${sentence}`, ''));
    // Until nobody is kept out of this paragraph any more.
    for (let i = 0; i < 8; i++) yield stay();
  }
}

/** A remark beside a line of the price list, in the looks of the line's text. */
export function remark({ s }: SheetState, sheet: string, row: number, text: string): LiveOp {
  const looks = entry(s, Sheet.sk(sheet))?.c[`${row},1`];
  return { o: 'cell', s: sheet, k: `${row},6`, v: { ...looks, v: text, m: text } };
}

function* remarking({ state }: LiveDocument): Generator<Step, never> {
  const { remarks } = LIVE_TEXTS.ltr;
  for (let round = 0; ; round++) {
    const [sheet] = Sheet.sids(state as SheetState);
    const row = 2 + ((3 * round) % 10);
    const caret: CaretRecord = { k: 's', s: sheet, r: [row, row], c: [6, 6] };
    yield { caret };
    yield { caret };
    yield { caret, op: remark(state as SheetState, sheet, row, remarks[1 + (round % (remarks.length - 1))]) };
    yield { caret };
  }
}

/** Makes her next step each time that it is called, when the last one is some time ago. */
export function writerIn(service: CodocService, doc: LiveDocument, me: Person) {
  const steps = doc.state.k === 'word' ? writing(doc, me) : remarking(doc);
  const client = `writer-${doc.id}`;
  let [last, count] = [0, 0];
  return (now: number) => {
    if (now - last < STEP_MS) return;
    last = now;
    const { op, caret } = steps.next().value;
    const ops = op ? [{ ...op, c: `c${++count}` }] : [];
    const ask = { id: doc.id, client, rev: doc.rev, ops: JSON.stringify(ops), caret: JSON.stringify(caret) };
    askService(service, me, 'sync', ask, now);
  };
}
