// Other people in the grid: a box with a name around what each has selected, and a mark on each cell in its author's colour.
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import type { LayerBox, SheetGrid } from '../grid.ts';
import { fmtTime } from '../model/compare.ts';
import { placeOf } from '../model/grid-sheets.ts';
import { color } from '../model/stable.ts';
import type { AuthorStamp, PresenceEntry } from '../records.ts';
import type { LineLog } from '../sync/line-log.ts';
import type { SheetSession } from '../sync/sheet-editor.ts';
import { movedKey } from '../sync/sheet-ops.ts';
import css from './boxes.css?inline';

const FLAG_HEIGHT = 16;
/** So far a name may reach out before its box, where there is no room behind it. */
const FLAG_WIDTH = 160;
const MOST_AUTHORS = 2000;
/** Opacity, in hexadecimal. */
const TINT = '1f';

/** Carets come from other people's screens. */
const isSpan = (lines: unknown): lines is [number, number] =>
  Array.isArray(lines) && lines.length === 2 && lines.every(Number.isInteger);

function boxView({ eid }: PresenceEntry, { left, top, width, height }: LayerBox): TemplateResult {
  const colour = color(eid);
  return html`<div class="varo-co-box" style="left:${left}px;top:${top}px;width:${Math.max(2, width)}px;height:${Math.max(2, height)}px;border-color:${colour};background:${colour}${TINT}"></div>`;
}

/** Above the box; where a header or frozen rows would cover it, in the box's first row. */
function flagView({ eid, name }: PresenceEntry, { left, top, width }: LayerBox): TemplateResult {
  const before = Math.min(FLAG_WIDTH, Math.max(0, left));
  return html`<div class="varo-co-way" style="left:${left - before}px;top:${Math.max(0, top - FLAG_HEIGHT)}px;min-width:${before + width}px"><i style="width:${before}px"></i><b style="background:${color(eid)}">${name}</b></div>`;
}

function authorView({ e, n, t }: AuthorStamp, { left, top, width }: LayerBox): TemplateResult {
  return html`<div class="varo-co-author" title="${n} · ${fmtTime(t)}" style="left:${left + width - 8}px;top:${top}px;background:${color(e)}"></div>`;
}

export class Boxes {
  #session: SheetSession | null = null;
  #authors = false;
  #isDue = false;
  /** The layers that hold something now. */
  #filled = new Set<HTMLElement>();
  #stops: (() => void)[] = [];

  constructor(
    private readonly grid: SheetGrid,
    private readonly log: LineLog,
  ) {}

  attach(session: SheetSession): void {
    this.#session = session;
    const paint = () => this.paint();
    this.#stops = [this.grid.onLayout(paint), this.grid.listen(paint)];
  }

  detach(): void {
    for (const stop of this.#stops) stop();
    this.#session = null;
    this.paint();
  }

  setAuthors(on: boolean): void {
    this.#authors = on;
    this.paint();
  }

  /** Once for all that happens in one go. */
  paint(): void {
    if (this.#isDue) return;
    this.#isDue = true;
    queueMicrotask(() => {
      this.#isDue = false;
      this.#paint();
    });
  }

  #paint(): void {
    const layers = new Map<HTMLElement, TemplateResult[]>();
    const add = ({ layer }: LayerBox, view: TemplateResult) => {
      const views = layers.get(layer);
      if (views) views.push(view);
      else layers.set(layer, [view]);
    };
    if (this.#session) {
      const { sheet } = this.grid.selection();
      if (this.#authors) this.#eachAuthor(this.#session, sheet, add);
      for (const person of this.#session.others()) this.#box(person, sheet, add);
    }
    for (const layer of this.#filled) if (!layers.has(layer)) render(nothing, layer);
    for (const [layer, views] of layers)
      render(
        html`<div class="varo-co-sheet-layer" aria-hidden="true"><style>${css}</style>${views}</div>`,
        layer,
      );
    this.#filled = new Set(layers.keys());
  }

  #box(person: PresenceEntry, sheet: string, add: (box: LayerBox, view: TemplateResult) => void): void {
    const { caret } = person;
    if (caret?.k !== 's' || caret.s !== sheet || !isSpan(caret.r) || !isSpan(caret.c)) return;
    const boxes = this.grid.boxesOf({ row: caret.r, column: caret.c });
    for (const box of boxes) add(box, boxView(person, box));
    if (boxes[0]) add(boxes[0], flagView(person, boxes[0]));
  }

  #eachAuthor(
    { base }: SheetSession,
    sheet: string,
    add: (box: LayerBox, view: TemplateResult) => void,
  ): void {
    const cells = new Map<string, AuthorStamp>();
    for (const [unit, stamp] of Object.entries(base.a)) {
      if (!unit.startsWith(`${sheet}|`) || !placeOf(unit.slice(sheet.length + 1))) continue;
      // The state's stamps stay where they are when lines move.
      const key = movedKey(unit.slice(sheet.length + 1), this.log.since(stamp.t, sheet));
      if (!key || (cells.get(key)?.t ?? 0) > stamp.t) continue;
      cells.set(key, stamp);
      if (cells.size > MOST_AUTHORS) break;
    }
    for (const [key, stamp] of cells) {
      const [r, c] = placeOf(key)!;
      for (const box of this.grid.boxesOf({ row: [r, r], column: [c, c] }))
        if (box.width > 0 && box.height > 0) add(box, authorView(stamp, box));
    }
  }
}
