// A letter that four people write, each in an editor of their own.
import { Word } from '../../../viewer/codoc/model/word.ts';
import type { WordState } from '../../../viewer/codoc/records.ts';
import type { Meeting } from './meeting.ts';
import type { Hands, Screen } from './person.ts';
import { PlainEditor } from './plain-editor.ts';
import { WordWriter } from './word-writer.ts';

const FIELDS = { subject: 'An offer', recipient: '', date_text: null };

function letter(): WordState {
  const state = Word.empty();
  const texts = [
    'An <b>offer</b> for panels',
    'Dear Sir',
    'We offer',
    '<strong>Prices</strong> hold',
    'Regards',
  ];
  texts.forEach((text, i) => {
    state.order.push(`b${i}`);
    state.b[`b${i}`] = `<p>${text}</p>`;
  });
  state.fd = { subject: FIELDS.subject, recipient: '' };
  return state;
}

function screen(state: WordState, index: number, hands: Hands): Screen {
  const editor = new PlainEditor(`u${index}`, index);
  const { list } = editor;
  const { chance, word, typed, undo, later, wait } = hands;
  const writer = new WordWriter(editor, chance, word, typed, undo, later, wait);
  editor.fields = { ...FIELDS };
  list.cameBack = hands.copied;
  list.fill(Word.live(state).map((id) => list.make(state.b[id]!, '')));
  return {
    adapter: editor,
    open(session) {
      editor.bind(state, session as unknown as Parameters<PlainEditor['bind']>[1]);
      list.mayBreak = () => session.applying;
    },
    act: () => writer.act(),
    text: () => writer.text(),
    units() {
      const units = new Map<string, string>();
      // Two blocks of one id are the halves of a split one.
      for (const { id, html } of list.blocks) units.set(id, `${units.get(id) ?? ''}${html}`);
      return units;
    },
    // A new paragraph gets its id only when it is read.
    unitOf: (op) => (op.o === 'set' || op.o === 'del' ? op.id : ''),
    breakPainting() {
      list.breaksAfter = hands.chance.below(4);
    },
    differences(shared) {
      const { order: _, ...now } = shared as WordState;
      const wanted = Word.live(shared as WordState).map((id) => `${id} ${list.written(now.b[id]!)}`);
      const shown = list.blocks.map(({ id, html }) => `${id} ${html}`);
      const found: string[] = [];
      if (wanted.length > 0 && wanted.join('\n') !== shown.join('\n'))
        found.push(`${JSON.stringify(shown)} in place of ${JSON.stringify(wanted)}`);
      if (now.page && now.page.top !== editor.page?.top) found.push('another page');
      for (const [key, value] of Object.entries(editor.fields ?? {}))
        if ((value || '') !== (now.fd?.[key] ?? '')) found.push(`${key} is ${value}, not ${now.fd?.[key]}`);
      return found;
    },
  };
}

/** Without `moves` the server takes what was typed without knowing of others' text: then only the screens must agree with it. */
export const wordMeeting = (moves = true): Meeting => ({
  state: letter(),
  screen: (state, index, hands) => screen(state as WordState, index, hands),
  moves,
});
