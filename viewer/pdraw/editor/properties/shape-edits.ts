// What a field in a shape's Properties writes into the moves document, and typing a text while the drawing follows.
import { normDeg } from '../../base/frames.ts';
import { clamp, head, num, own, r2, str } from '../../base/values.ts';
import { DIMENSION_TEXT_LIMIT, LIMITS, type RectShape, type Shape } from '../../moves/document.ts';
import { mm } from '../../moves/stored-values.ts';
import { editView } from '../commands/elements.ts';
import { setStyleOn } from '../commands/style.ts';
import { apply, commit, documentText } from '../editing.ts';
import { DEFAULT_FILL, DEFAULT_TEXT_SIZE } from '../preferences.ts';
import { curView, lockedNote, shapeIn } from '../selection.ts';
import type { Editor } from '../state.ts';
import type { FieldValue } from './fields.ts';
import { CUSTOM_SIZE } from './shape.ts';

type Members = Record<string, string | number>;

/** `height` is the view's: the user counts y upwards from its bottom edge. */
function geometryMembers(shape: Shape, name: string, value: number, height: number): Members {
  switch (name) {
    case 'y':
    case 'y1':
    case 'y2':
    case 'cy':
      return { [name]: r2(height - value) };
    case 'yb':
      return { y: r2(height - value - mm((shape as RectShape).h)) };
    case 'rot':
      return { rot: normDeg(value) };
    case 'w':
    case 'h':
      return { [name]: r2(Math.max(0.5, value)) };
    case 'rx':
    case 'ry':
      return { [name]: r2(Math.max(shape.t === 'ellipse' ? 0.25 : 0, value)) };
    default:
      return { [name]: r2(value) };
  }
}

/** The value when it is one of the list, else the list's first. */
const oneOf = (value: FieldValue, ...allowed: string[]) => allowed.find((one) => one === value) ?? allowed[0];

const textSize = (value: FieldValue) => ({ ts: clamp(num(value, DEFAULT_TEXT_SIZE), 0.5, 100) });

/** By field key: the members that the shape's record gets. */
const WRITES: Record<string, (value: FieldValue) => Members> = {
  text: (value) => ({ text: head(str(value), LIMITS.text) }),
  ts: textSize,
  tsc: textSize,
  anchor: (value) => ({ anchor: oneOf(value, 'start', 'middle', 'end') }),
  b: (value) => ({ b: value ? 1 : 0 }),
  bg: (value) => ({ bg: value ? 1 : 0 }),
  head: (value) => ({ head: oneOf(value, 'end', 'start', 'both') }),
  dt: (value) => ({ dt: oneOf(value, 'a', 'h', 'v') }),
  off: (value) => ({ off: r2(mm(value)) }),
  dtext: (value) => ({ text: head(str(value), DIMENSION_TEXT_LIMIT) }),
};

export function setShapeField(editor: Editor, shape: Shape, key: string, value: FieldValue): void {
  const { x } = editor;
  const [group, name] = key.split(':');
  if (shape.lock && (group === 'g' || key === 'off' || key === 'dt')) return void lockedNote(editor, 1);
  if (key === 'st:fon') return void setStyleOn(editor, shape, 'f', value ? x.style.fc || DEFAULT_FILL : '');
  if (group === 'st') return void setStyleOn(editor, shape, name, value);
  if (key === 'ts') x.tsCustom = value === CUSTOM_SIZE;
  if (key === 'ts' && x.tsCustom) return;
  editView(editor, 'props', (moves) => {
    const stored = shapeIn(editor, moves, shape.id);
    if (!stored) return false;
    const height = curView(editor)?.h ?? 0;
    return Object.assign(
      stored,
      group === 'g' ? geometryMembers(stored, name, mm(value), height) : own(WRITES, key)?.(value),
    );
  });
}

/** One keystroke in the selected text. It takes no step; the drawing follows in the next frame. */
export function typeText(editor: Editor, text: string): void {
  const { S, x } = editor;
  const stored = shapeIn(editor, S.moves, S.sel[0]);
  if (stored?.t !== 'text') return;
  x.textBefore ??= documentText(editor);
  Object.assign(stored, WRITES.text(text));
  x.textFrame ||= requestAnimationFrame(() => {
    x.textFrame = 0;
    apply(editor);
  });
}

/** Forgets the typing without a step. True when its last keystroke was not drawn yet. */
export function dropTyping({ x }: Editor): boolean {
  const undrawn = x.textFrame !== 0;
  if (undrawn) cancelAnimationFrame(x.textFrame);
  x.textFrame = 0;
  x.textBefore = null;
  return undrawn;
}

/** Ends the typing: all of it is one step. */
export function commitText(editor: Editor): void {
  const before = editor.x.textBefore;
  if (before === null) return;
  const undrawn = dropTyping(editor);
  if (!commit(editor, before, 'props') && undrawn) apply(editor);
}
