// A live document in the rich-text editor: what the session and the screen ask of it.
import type { Editor } from 'hugerte';
import type { WordAdapter, WordAdapterOptions } from '../engine.ts';
import type { CaretRecord, Leases, PresenceEntry, TextPoint, WordState } from '../records.ts';
import type { WordEditorAdapter, WordSession } from '../sync/word-editor.ts';
import { textOffset } from './caret.ts';
import { EditorBlocks } from './editor-blocks.ts';
import { Guard } from './guard.ts';
import { Presence } from './presence.ts';
import { SharedBlocks } from './shared-blocks.ts';

export { pointAt, textOffset } from './caret.ts';

/** A tap moves the pointer too. The tip goes when the person writes. */
const TIP_EVENTS = ['mousemove', 'input'] as const;

class EditorAdapter extends SharedBlocks<HTMLElement> implements WordEditorAdapter {
  readonly #editor: Editor;
  readonly #blocks: EditorBlocks;
  readonly #marks: Presence;
  #guard: Guard | null = null;
  /** Who wrote what is shown. */
  #authors = false;

  constructor(editor: Editor, options: WordAdapterOptions) {
    const blocks = new EditorBlocks(editor, options.kit);
    super(blocks, options);
    this.#editor = editor;
    this.#blocks = blocks;
    this.#marks = new Presence(editor, blocks);
  }

  override attach(session: WordSession): void {
    super.attach(session);
    this.#guard = new Guard(this.#editor, this.#blocks, this, this.#marks, session);
    if (session.role !== 'edit') this.readOnly(true);
    this.#marks.layer();
    for (const type of TIP_EVENTS) this.#editor.getDoc().addEventListener(type, this.#tip);
  }

  detach(): void {
    this.#guard?.end();
    for (const type of TIP_EVENTS) this.#editor.getDoc()?.removeEventListener(type, this.#tip);
    this.#marks.remove();
  }

  readOnly(on: boolean): void {
    this.#editor.mode.set(on ? 'readonly' : 'design');
  }

  override paint(base: WordState, mine: Readonly<Record<string, 1>>): void {
    super.paint(base, mine);
    this.#paintAuthors(base);
  }

  override full(base: WordState, then: () => void): void {
    super.full(base, then);
    this.#paintAuthors(base);
  }

  setAuthors(on: boolean, session: WordSession): void {
    this.#authors = on;
    this.#paintAuthors(session.base);
  }

  #paintAuthors(base: WordState): void {
    this.#marks.paintAuthors(this.#authors ? base : null);
  }

  readonly #tip = (event: Event): void => {
    if (this.#authors && this.S) this.#marks.authorTip(event as MouseEvent, this.S.base.a);
  };

  caret(): CaretRecord | null {
    const range = this.#editor.selection.getRng();
    const a = this.#pointOf(range.startContainer, range.startOffset);
    const f = this.#pointOf(range.endContainer, range.endOffset);
    return a && f && { k: 'w', a, f };
  }

  #pointOf(node: Node, offset: number): TextPoint | null {
    const block = this.#blocks.of(node);
    const b = block && this.#blocks.id(block);
    return b ? { b, o: textOffset(block, node, offset) } : null;
  }

  presence(others: PresenceEntry[], leases: Leases): void {
    const held = Object.entries(leases).filter(([id]) => this.heldBy(id));
    this.#marks.draw(others, held, this.S?.t('%n is typing…') ?? '');
  }

  jump(id: string): void {
    const block = this.#blocks.find(id);
    if (!block) return;
    block.scrollIntoView({ block: 'center' });
    this.#editor.selection.select(block);
    this.#editor.selection.collapse(true);
  }
}

export const wordAdapter = (editor: Editor, options: WordAdapterOptions): WordAdapter =>
  new EditorAdapter(editor, options);
