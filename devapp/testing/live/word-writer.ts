// Somebody who changes a Word document or letter at random, as an editor lets them.
import type { PageSetup } from '../../../viewer/codoc/records.ts';
import type { Chance } from './chance.ts';
import type { PlainBlock, PlainEditor } from './plain-editor.ts';
import { wordsIn } from './words.ts';

const EDITS = {
  type: 50,
  'take back': 6,
  'new paragraph': 12,
  split: 8,
  join: 6,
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

const inside = (html: string) => html.replace(/^<p>|<\/p>$/g, '');

export class WordWriter {
  #composing = false;

  constructor(
    private readonly editor: PlainEditor,
    private readonly chance: Chance,
    private readonly word: () => string,
    /** The session's, since the editor's own is off. */
    private readonly undo: (redo: boolean) => boolean,
    /** Lets the person go on after so many milliseconds. */
    private readonly later: (ms: number, work: () => void) => void,
  ) {}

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
    const before = `${block.id} ${block.html}`;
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
    editor.fields[key] = chance.happens(0.1) ? null : `${editor.fields[key] ?? ''} ${this.word()}`.trim();
    return `detail ${key}: ${editor.fields[key]}`;
  }

  #change(
    edit: Exclude<keyof typeof EDITS, 'undo' | 'redo' | 'page' | 'detail'>,
    block: PlainBlock,
    at: number,
  ): boolean {
    const { chance, editor } = this;
    const { list } = editor;
    const words = inside(block.html).split(' ');
    switch (edit) {
      case 'type':
        words.splice(chance.below(words.length + 1), 0, this.word());
        block.html = `<p>${words.join(' ')}</p>`;
        return true;
      case 'take back':
        block.html = `<p>${words.filter((word) => !wordsIn(word).size || chance.happens(0.5)).join(' ')}</p>`;
        return true;
      case 'new paragraph':
        list.blocks.splice(at + 1, 0, { id: '', html: `<p>${this.word()}</p>` });
        return true;
      case 'split': {
        const place = chance.below(words.length + 1);
        block.html = `<p>${words.slice(0, place).join(' ')}</p>`;
        // Enter copies the attributes.
        list.blocks.splice(at + 1, 0, { id: block.id, html: `<p>${words.slice(place).join(' ')}</p>` });
        return true;
      }
      case 'join': {
        const next = list.blocks[at + 1];
        if (!next) return false;
        block.html = `<p>${inside(block.html)} ${inside(next.html)}</p>`;
        list.blocks.splice(at + 1, 1);
        return true;
      }
      case 'delete':
        if (list.blocks.length < 3) return false;
        list.blocks.splice(at, 1);
        return true;
      case 'copy':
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
    const isHeld = !!editor.heldBy(block.id);
    const add = () => {
      block.html = `<p>${inside(block.html)} ${isHeld ? 'composed' : this.word()}</p>`;
    };
    editor.composeStart(block);
    this.#composing = true;
    add();
    this.later(this.chance.below(3000), () => {
      if (editor.editable && editor.list.blocks.includes(block)) add();
      editor.composeEnd();
      this.#composing = false;
    });
  }
}
