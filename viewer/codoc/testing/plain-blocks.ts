// A Word editor without a page: its blocks are a plain list, and the adapter's own decisions run over it.
import type { CaretRecord } from '../records.ts';
import type { WordEditorAdapter } from '../sync/word-editor.ts';
import type { BlockList } from '../word/blocks.ts';
import { SharedBlocks } from '../word/shared-blocks.ts';

/** One block as an editor holds it. The person types by changing `html`. */
export interface PlainBlock {
  id: string;
  html: string;
}

/** Like an editor's parser, it writes some markup in its own way. */
const rewritten = (markup: string) => markup.replace(/<(\/?)b>/g, '<$1strong>').trim();

export class PlainBlocks implements BlockList<PlainBlock> {
  list: PlainBlock[] = [];
  /** How often a block was made or moved. */
  made = 0;
  moved = 0;

  all = (): PlainBlock[] => [...this.list];
  id = (block: PlainBlock): string => block.id;
  html = (block: PlainBlock): string => block.html;
  needsMaking = (): boolean => false;

  setId(block: PlainBlock, id: string): void {
    block.id = id;
  }

  make(markup: string, id: string): PlainBlock {
    this.made++;
    return { id, html: rewritten(markup) };
  }

  replace(old: PlainBlock, fresh: PlainBlock): void {
    this.list.splice(this.list.indexOf(old), 1, fresh);
  }

  place(block: PlainBlock, before: PlainBlock | null): void {
    const place = this.list.indexOf(block);
    if (place >= 0) {
      this.list.splice(place, 1);
      this.moved++;
    }
    this.list.splice(before ? this.list.indexOf(before) + 1 : 0, 0, block);
  }

  remove(block: PlainBlock): void {
    this.fill(this.list.filter((other) => other !== block));
  }

  fill(blocks: readonly PlainBlock[]): void {
    this.list = blocks.length ? [...blocks] : [{ id: '', html: '<p> </p>' }];
  }

  keepCaret(work: () => void): void {
    work();
  }
}

export class PlainWordEditor extends SharedBlocks<PlainBlock> implements WordEditorAdapter {
  locked = false;
  /** Where the person's caret is. */
  at: CaretRecord | null = null;

  get list(): PlainBlock[] {
    return (this.blocks as PlainBlocks).list;
  }

  caret(): CaretRecord | null {
    return this.at;
  }

  readOnly(on: boolean): void {
    this.locked = on;
  }

  detach(): void {}
  presence(): void {}
  setAuthors(): void {}
  jump(): void {}
}
