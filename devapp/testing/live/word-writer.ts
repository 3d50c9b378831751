// Somebody who changes a Word document or letter at random, as an editor lets them.
import type { PageSetup } from '../../../viewer/codoc/records.ts';
import type { Chance } from './chance.ts';
import type { PlainBlock, PlainEditor } from './plain-editor.ts';
import { wordsIn } from './words.ts';

/**
 * `act` draws a key from here by weight. The keys also make up the type of `edit` in `#change`, so
 * a new one needs a case there or a branch in `act`.
 */
const EDITS = {
  type: 50,
  'take back': 6,
  'new paragraph': 12,
  'write anew': 8,
  split: 8,
  join: 8,
  'delete a selection': 4,
  'type over a selection': 4,
  list: 4,
  format: 5,
  delete: 3,
  copy: 2,
  drag: 3,
  compose: 5,
  page: 2,
  detail: 6,
  undo: 8,
  redo: 4,
};

const A4: PageSetup = {
  w: 11906,
  h: 16838,
  top: 1440,
  right: 1440,
  bottom: 1440,
  left: 1440,
  header: 708,
  footer: 708,
};

/**
 * The group is greedy and runs to the last item's end, so the tags between items stay in it: a
 * list of a and b gives a, the two tags, b.
 */
const LIST = /^<ul><li>(.*)<\/li><\/ul>$/s;

/** A block's text; that of a list has tags between its items. */
const inside = (html: string) => LIST.exec(html)?.[1] ?? html.replace(/^<p>|<\/p>$/g, '');
const filled = (html: string, text: string) =>
  LIST.test(html) ? `<ul><li>${text}</li></ul>` : `<p>${text}</p>`;

/**
 * Each call of `act` draws one edit and makes it straight on the editor's blocks, page or fields.
 * A composition goes on after the call, and until it ends `act` does nothing.
 */
export class WordWriter {
  #composing = false;

  constructor(
    private readonly editor: PlainEditor,
    private readonly chance: Chance,
    private readonly word: () => string,
    /** Tells of a sentence that is typed in one go. */
    private readonly typed: (sentence: string) => void,
    /** The session's, since the editor's own is off. */
    private readonly undo: (redo: boolean) => boolean,
    /** Lets the person go on after so many milliseconds. */
    private readonly later: (ms: number, work: () => void) => void,
    /** Lets something happen by itself. */
    private readonly wait: (ms: number, work: () => void) => void,
  ) {}

  /**
   * The page setup is not in it. A field that is null adds nothing but its space.
   */
  text(): string {
    const { list, fields } = this.editor;
    return [...list.blocks.map(({ html }) => html), ...Object.values(fields ?? {})].join(' ');
  }

  /** Makes one change, and tells which. Null when the person could not do it. */
  act(): string | null {
    const { chance, editor } = this;
    if (!editor.editable || this.#composing) return null;
    const edit = chance.weighted(EDITS);
    if (edit === 'undo' || edit === 'redo') return this.undo(edit === 'redo') ? edit : null;
    if (edit === 'page' || edit === 'detail') return this.#fill(edit);
    const { blocks } = editor.list;
    const block = chance.one(blocks);
    // Something gets past the guard now and then: a composed word, or a paragraph that is joined into a held one.
    if (editor.heldBy(block.id) && chance.happens(0.8)) return null;
    // Taken before the edit, because `#change` rewrites the block itself.
    const before = `${block.id} ${block.html}`;
    // Found by object, not by id, since two halves of a split block share one id.
    if (!this.#change(edit, block, blocks.indexOf(block))) return null;
    editor.place = block.id;
    return `${edit} at ${before}: ${block.html}`;
  }

  #fill(edit: 'page' | 'detail'): string | null {
    const { chance, editor } = this;
    if (edit === 'page') {
      editor.page = { ...A4, top: chance.happens(0.1) ? 666 : 1000 + chance.below(500) };
      return `page ${editor.page.top}`;
    }
    if (!editor.fields) return null;
    const key = chance.one(Object.keys(editor.fields));
    // After a null the next word stands alone: null becomes an empty text, and the space before
    // the word is trimmed.
    editor.fields[key] = chance.happens(0.1) ? null : `${editor.fields[key] ?? ''} ${this.word()}`.trim();
    return `detail ${key}: ${editor.fields[key]}`;
  }

  /**
   * Whatever returns false does so before it touches a block, so a refused edit leaves the list as
   * it was.
   */
  #change(
    edit: Exclude<keyof typeof EDITS, 'undo' | 'redo' | 'page' | 'detail'>,
    block: PlainBlock,
    at: number,
  ): boolean {
    const { chance, editor } = this;
    const { list } = editor;
    // Split at spaces only, so a piece may carry tags, even the border between two list items. An
    // empty text still gives one piece, so there is always one to pick.
    const words = inside(block.html).split(' ');
    switch (edit) {
      case 'type':
        words.splice(chance.below(words.length + 1), 0, this.word());
        block.html = filled(block.html, words.join(' '));
        return true;
      case 'take back':
        // Pieces without a numbered word always stay, the others half the time. In a list, a piece
        // like w1, border, w2 goes as a whole, which makes one item of two.
        block.html = filled(
          block.html,
          words.filter((word) => !wordsIn(word).size || chance.happens(0.5)).join(' '),
        );
        return true;
      case 'new paragraph':
        list.blocks.splice(at + 1, 0, { id: '', html: `<p>${this.word()}</p>` });
        return true;
      case 'write anew': {
        if (LIST.test(block.html)) return false;
        // Much of the new sentence is as it was.
        const kept = words.slice(chance.below(words.length)).join(' ');
        const sentence = `${this.word()} ${this.word()} ${kept}`;
        this.typed(sentence);
        list.blocks.splice(at + 1, 0, { id: '', html: `<p>${sentence}</p>` });
        // Either the old block goes, or it keeps its id with one new word while the sentence
        // stands below it without an id.
        if (chance.happens(0.5)) list.blocks.splice(at, 1);
        else block.html = `<p>${this.word()}</p>`;
        return true;
      }
      case 'split': {
        const place = chance.below(words.length + 1);
        const [first, second] = [words.slice(0, place).join(' '), words.slice(place).join(' ')];
        // A list stays one block and gets one more item.
        if (LIST.test(block.html)) block.html = filled(block.html, `${first}</li><li>${second}`);
        else {
          block.html = `<p>${first}</p>`;
          // Enter copies the attributes.
          list.blocks.splice(at + 1, 0, { id: block.id, html: `<p>${second}</p>` });
        }
        return true;
      }
      case 'join': {
        const next = list.blocks[at + 1];
        if (!next || LIST.test(next.html)) return false;
        // A list takes the next paragraph as its last item. The upper block keeps its id, the
        // lower one's is gone.
        const between = LIST.test(block.html) ? '</li><li>' : ' ';
        block.html = filled(block.html, `${inside(block.html)}${between}${inside(next.html)}`);
        list.blocks.splice(at + 1, 1);
        return true;
      }
      case 'delete a selection':
      case 'type over a selection': {
        // One to three blocks after this one, fewer near the end of the list.
        const more = list.blocks.slice(at + 1, at + 2 + chance.below(3));
        if (more.length === 0 || [block, ...more].some(({ html }) => LIST.test(html))) return false;
        const end = inside(more.at(-1)!.html).split(' ');
        // The start of the first block and the end of the last one stay. From "a b c" and "d e",
        // with 1 drawn for both, "a e" is left.
        const left = [
          ...words.slice(0, chance.below(words.length + 1)),
          ...(edit === 'type over a selection' ? [this.word()] : []),
          ...end.slice(chance.below(end.length + 1)),
        ];
        block.html = `<p>${left.join(' ') || '<br>'}</p>`;
        list.blocks.splice(at + 1, more.length);
        return true;
      }
      case 'list': {
        const items = list.blocks.slice(at, at + 1 + chance.below(3));
        if (items.some(({ html }) => LIST.test(html))) return false;
        const text = items.map(({ html }) => inside(html)).join('</li><li>');
        // The blocks that it replaces, with their ids, are gone from the list, this one included.
        list.blocks.splice(at, items.length, { id: '', html: `<ul><li>${text}</li></ul>` });
        return true;
      }
      case 'format': {
        const place = chance.below(words.length);
        const word = words[place]!;
        // A piece with a tag must be one whole element. Half of a longer bold phrase or an item
        // border would leave unpaired tags.
        if (word.includes('<') && !/^<[a-z]+>[^<]*<\/[a-z]+>$/.test(word)) return false;
        words[place] = word.includes('<') ? word.replace(/<[^>]*>/g, '') : list.written(`<b>${word}</b>`);
        block.html = filled(block.html, words.join(' '));
        return true;
      }
      case 'delete':
        if (list.blocks.length < 3) return false;
        list.blocks.splice(at, 1);
        return true;
      case 'copy':
        // The copy has the same id but is an object of its own, so later edits change just one of
        // the two.
        list.blocks.splice(chance.below(list.blocks.length + 1), 0, { ...block });
        return true;
      case 'drag':
        list.blocks.splice(at, 1);
        list.blocks.splice(chance.below(list.blocks.length + 1), 0, block);
        return true;
      case 'compose':
        this.#compose(block);
        return true;
    }
  }

  /** As phones type. What gets into a held paragraph is taken out again, and the person sees why. */
  #compose(block: PlainBlock): void {
    const { editor } = this;
    // Read once, so both additions treat the block alike. "composed" has no number, so `wordsIn`
    // does not find it.
    const isHeld = !!editor.heldBy(block.id);
    const add = () => {
      block.html = filled(block.html, `${inside(block.html)} ${isHeld ? 'composed' : this.word()}`);
    };
    editor.composeStart(block);
    this.#composing = true;
    add();
    const ms = this.chance.below(4000);
    this.later(ms / 2, () => {
      // Within that time the block may have been removed or replaced by another object; then
      // nothing is added.
      if (editor.editable && editor.list.blocks.includes(block)) add();
    });
    // What is taken back then was not taken out by the person.
    this.wait(ms, () => {
      editor.composeEnd();
      this.#composing = false;
    });
  }
}
