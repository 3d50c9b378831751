// The blocks of a document, wherever they are kept: the children of the editor's body, or a plain list in tests.

/** It is never empty: the last block that goes leaves an empty paragraph without an id. */
export interface BlockList<Block> {
  /** In document order. */
  all(): Block[];
  /** The first with that id; none has the empty one. */
  find(id: string): Block | undefined;
  /** Empty without one. */
  id(block: Block): string;
  setId(block: Block, id: string): void;
  /** The markup as it travels: the very same text for as long as the block does not change. */
  html(block: Block): string;
  /** The editor was filled with this markup, and has the block from it. */
  madeFrom(block: Block, markup: string): void;
  /** A block from anybody's markup, not yet in the list. */
  make(markup: string, id: string): Block;
  /** The editor shows this markup by something else, which only `make` puts in. */
  needsMaking(markup: string): boolean;
  replace(old: Block, fresh: Block): void;
  /** Puts a new block, or moves one, right behind that one; first without one. */
  place(block: Block, before: Block | null): void;
  remove(block: Block): void;
  /** Puts these in the place of all. */
  fill(blocks: readonly Block[]): void;
  /** Runs work that changes the list. The caret is set again only when its own block was replaced or moved. */
  keepCaret(work: () => void): void;
}
