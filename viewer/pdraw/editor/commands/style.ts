// The style of the selected shapes and of those that are drawn next, set from the tool strip or from the Properties.
import { clamp, num, str } from '../../base/values.ts';
import type { Shape } from '../../moves/document.ts';
import { colourOf, DEFAULT_STYLE } from '../../moves/shape-style.ts';
import { recordOf } from '../../moves/stored-values.ts';
import { DEFAULT_TEXT_SIZE, storeStyle } from '../preferences.ts';
import { selectedShapes, shapeIn } from '../selection.ts';
import type { Editor } from '../state.ts';
import { editView } from './elements.ts';

type StyleValue = string | number;

/** The value within its field's limits. Null for an invalid colour or an unknown field. */
function acceptedValue(field: string, value: unknown): StyleValue | null {
  switch (field) {
    case 'c':
    case 'f':
    case 'fc':
      return value === '' ? '' : colourOf(value) || null;
    case 'fo':
      return clamp(Math.round(num(value, DEFAULT_STYLE.fo)), 0, 100);
    case 'lw':
      return clamp(num(value, DEFAULT_STYLE.lw), 0.05, 5);
    case 'ts':
      return clamp(num(value, DEFAULT_TEXT_SIZE), 0.5, 100);
    case 'dash':
      return str(value);
    default:
      return null;
  }
}

function rememberForNewShapes({ x }: Editor, field: string, value: StyleValue): void {
  Object.assign(x.style, { [field]: value }, field === 'f' && value ? { fc: value } : {});
  storeStyle(x);
}

/** One step over the stored records. Without a step the strip and the Properties still show the new style. */
function restyle(editor: Editor, shapes: readonly Pick<Shape, 'id'>[], write: (stored: Shape) => void): void {
  const changed =
    shapes.length > 0 &&
    editView(editor, 'style', (moves) => {
      for (const stored of shapes.flatMap(({ id }) => shapeIn(editor, moves, id) ?? [])) write(stored);
    });
  if (!changed) editor.events.emit('refreshed');
}

function writeField(shape: Shape, field: string, value: StyleValue): void {
  shape.st = { ...recordOf(shape.st), [field]: value };
}

/** From the tool strip. Each kind of shape takes only the fields that it draws with. */
export function setStyle(editor: Editor, field: string, given: unknown): void {
  const value = acceptedValue(field, given);
  if (value === null) return;
  rememberForNewShapes(editor, field, value);
  restyle(editor, selectedShapes(editor), (shape) => {
    if (field === 'ts') {
      if (shape.t === 'text' || shape.t === 'dim') shape.ts = num(value);
    } else if (field === 'c' || field === 'lw' || (field !== 'fc' && shape.t !== 'dim'))
      writeField(shape, field, value);
  });
}

/**
 * From the Properties: of one shape, which also sets the style for new ones, or with null of all that are selected.
 * An empty line width or line style is the choice that leaves them as they are.
 */
export function setStyleOn(
  editor: Editor,
  one: Pick<Shape, 'id'> | null,
  field: string,
  given: unknown,
): void {
  const value = acceptedValue(field, given);
  if (value === null || (given === '' && (field === 'lw' || field === 'dash'))) return;
  if (one) rememberForNewShapes(editor, field, value);
  restyle(editor, one ? [one] : selectedShapes(editor), (shape) => {
    if (field === 'f' && !value) delete recordOf(shape.st).f;
    else writeField(shape, field, value);
  });
}
