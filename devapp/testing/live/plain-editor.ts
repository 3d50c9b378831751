// An editor that is a plain list of blocks, with the screen's page setup and letter details beside it.
import type { WordAdapterOptions } from '../../../viewer/codoc/engine.ts';
import type { CaretRecord, PageSetup } from '../../../viewer/codoc/records.ts';
import type { WordEditorAdapter } from '../../../viewer/codoc/sync/word-editor.ts';
import type { BlockList } from '../../../viewer/codoc/word/blocks.ts';
import { SharedBlocks } from '../../../viewer/codoc/word/shared-blocks.ts';

export interface PlainBlock {
  id: string;
  html: string;
}

/** Each browser writes the same content in its own way. */
const DIALECTS = [
  (markup: string) => markup.replaceAll('<b>', '<strong>').replaceAll('</b>', '</strong>'),
  (markup: string) => markup.replaceAll('<strong>', '<b>').replaceAll('</strong>', '</b>'),
];

export class PlainList implements BlockList<PlainBlock> {
  blocks: PlainBlock[] = [];
  /** So many changes still succeed before one throws. */
  breaksAfter = Number.POSITIVE_INFINITY;
  /** Only then. */
  mayBreak = (): boolean => true;
  readonly written: (markup: string) => string;

  constructor(dialect: number) {
    this.written = DIALECTS[dialect % DIALECTS.length]!;
  }

  all = (): PlainBlock[] => [...this.blocks];
  find = (id: string): PlainBlock | undefined => this.blocks.find((block) => id && block.id === id);
  id = (block: PlainBlock): string => block.id;
  html = (block: PlainBlock): string => block.html;
  needsMaking = (): boolean => false;
  madeFrom = (): void => {};
  keepCaret = (work: () => void): void => work();

  /** Somebody else deleted a block in which the person wrote: it comes back as a new one. */
  cameBack = (_html: string): void => {};

  setId(block: PlainBlock, id: string): void {
    if (block.id && block.id !== id && !this.blocks.some((one) => one !== block && one.id === block.id))
      this.cameBack(block.html);
    block.id = id;
  }

  make(markup: string, id: string): PlainBlock {
    this.#change();
    return { id, html: this.written(markup) };
  }

  replace(old: PlainBlock, fresh: PlainBlock): void {
    this.#change();
    this.blocks = this.blocks.map((block) => (block === old ? fresh : block));
  }

  place(block: PlainBlock, before: PlainBlock | null): void {
    this.#change();
    const others = this.blocks.filter((one) => one !== block);
    others.splice(before ? others.indexOf(before) + 1 : 0, 0, block);
    this.blocks = others;
  }

  remove(block: PlainBlock): void {
    this.#change();
    this.fill(this.blocks.filter((one) => one !== block));
  }

  fill(blocks: readonly PlainBlock[]): void {
    this.blocks = blocks.length > 0 ? [...blocks] : [{ id: '', html: '<p><br></p>' }];
  }

  #change(): void {
    if (!this.mayBreak() || this.breaksAfter-- > 0) return;
    this.breaksAfter = Number.POSITIVE_INFINITY;
    throw new Error('The editor broke.');
  }
}

export class PlainEditor extends SharedBlocks<PlainBlock> implements WordEditorAdapter {
  readonly list: PlainList;
  page: PageSetup | null = null;
  /** Null for a document that is no letter. */
  fields: Record<string, string | null> | null = null;
  editable = true;
  /** The block that the caret is in. */
  place = '';

  constructor(uid: string, dialect: number) {
    const list = new PlainList(dialect);
    const options: WordAdapterOptions = {
      uid,
      page: () => this.page,
      onPage: (page) => {
        if (page) this.page = page;
      },
      fields: () => this.fields,
      onField: (key, value) => {
        if (this.fields) this.fields[key] = value;
      },
    };
    super(list, options);
    this.list = list;
  }

  caret(): CaretRecord | null {
    const point = { b: this.place, o: 0 };
    return this.list.blocks.some(({ id }) => id && id === this.place) ? { k: 'w', a: point, f: point } : null;
  }

  readOnly(on: boolean): void {
    this.editable = !on;
  }

  detach(): void {}
  presence(): void {}
  setAuthors(): void {}
  jump(): void {}
}
