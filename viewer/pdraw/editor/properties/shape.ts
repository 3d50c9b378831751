// The Properties of one of the user's shapes: its geometry, its style and its buttons.
import { html, live, nothing, type TemplateResult } from '../../../kit/markup.ts';
import { signedDeg } from '../../base/frames.ts';
import type { Translate } from '../../base/texts.ts';
import { num, own, r2, str } from '../../base/values.ts';
import { labelOf } from '../../moves/application.ts';
import { fmtLen, measure, placementsByTie, tieOf } from '../../moves/dimensions.ts';
import {
  DIMENSION_TEXT_LIMIT,
  type DimensionEnd,
  type EllipseShape,
  LIMITS,
  type LineShape,
  type RectShape,
  type ResolvedDimension,
  type ResolvedShape,
  type Shape,
  type TextShape,
} from '../../moves/document.ts';
import { LWS, styleOf, TEXT_SIZES } from '../../moves/shape-style.ts';
import { lineEnds } from '../../moves/shapes.ts';
import { bit, mm } from '../../moves/stored-values.ts';
import { DEFAULT_TEXT_SIZE } from '../preferences.ts';
import { curView, shapeIn } from '../selection.ts';
import type { Editor } from '../state.ts';
import { type Choices, choice, dashChoices, fld, numberChoices, row, swatches, tick } from './fields.ts';
import {
  buttons,
  fact,
  facts,
  heading,
  leftToRight,
  lockRow,
  note,
  proseFact,
  warningWords,
  withElement,
} from './rows.ts';

/** The choice of text size that shows a field for any other. */
export const CUSTOM_SIZE = 'c';

/**
 * A text has no entry here: `shapeTitle` falls back to its title for any kind that is not listed.
 */
const TITLES: Record<string, string> = {
  line: 'Line %1',
  arrow: 'Arrow %1',
  rect: 'Box %1',
  ellipse: 'Ellipse %1',
  dim: 'Dimension %1',
};

/** The title's sentence, and the shape's number for its %1. */
export const shapeTitle = ({ t, id }: Shape) =>
  [own(TITLES, t) ?? 'Text %1', `#${str(id).replace(/^s/, '')}`] as const;

/**
 * The `g:` before the key sends the value to `geometryMembers` when it is written, and makes a
 * locked shape refuse it. `min` only guides the input; the write applies its own lower limit.
 */
const length = (label: string, key: string, value: unknown, min?: number) =>
  fld(label, `g:${key}`, r2(mm(value)), 'number', { min });

/**
 * Shown with a sign, while the write brings whatever was typed through `normDeg`, so the stored
 * number can differ from the one in the field.
 */
const rotation = (T: Translate, { rot }: Shape) =>
  fld(T('Rotation (°)'), 'g:rot', signedDeg(rot), 'number', { step: 15 });

const measured = (T: Translate, value: number) => facts(fact(T('Measured'), `${fmtLen(value, 1)} mm`));

/** Choices whose values are their own English labels. */
const words = (T: Translate, ...values: string[]): Choices => values.map((value) => [value, T(value)]);

// `height` is the view's: the user counts y upwards from its bottom edge.

function lineFields(T: Translate, shape: LineShape, height: number) {
  // Stored y runs downwards from the top. In a view 2000 high a y1 of 300 is shown as 1700, and
  // typing 1700 stores 2000 − 1700 = 300 again.
  const [from, to] = lineEnds(shape);
  return [
    row(length('X1', 'x1', from[0]), length('Y1', 'y1', height - from[1])),
    row(length('X2', 'x2', to[0]), length('Y2', 'y2', height - to[1])),
    measured(T, measure(from, to).len),
    shape.t === 'arrow'
      ? choice(T('Arrow head'), 'head', shape.head ?? 'end', words(T, 'end', 'start', 'both'))
      : nothing,
  ];
}

/**
 * Y is that of the box's bottom edge, hence its own key `yb`. With a view of 2000, a y of 300 and
 * an h of 500 it shows 1200, and the write takes the same height off again: 2000 − 1200 − 500 =
 * 300. A new H keeps the stored top edge, so the Y shown changes with it: an h of 600 gives 1100.
 */
function boxFields(T: Translate, shape: RectShape, height: number) {
  return [
    row(length('X', 'x', shape.x), length('Y', 'yb', height - mm(shape.y) - mm(shape.h))),
    row(length('W', 'w', shape.w, 0.5), length('H', 'h', shape.h, 0.5)),
    row(length(T('Corner radius'), 'rx', shape.rx, 0), rotation(T, shape)),
  ];
}

/**
 * The position is that of the centre, so no height is taken off as for a box. The radii are
 * halves: their least value of 0.25 makes an ellipse 0.5 across, the same as the smallest box.
 */
function ellipseFields(T: Translate, shape: EllipseShape, height: number) {
  return [
    row(length('CX', 'cx', shape.cx), length('CY', 'cy', height - mm(shape.cy))),
    row(length('RX', 'rx', shape.rx, 0.25), length('RY', 'ry', shape.ry, 0.25)),
    rotation(T, shape),
  ];
}

function textFields(editor: Editor, shape: TextShape, height: number) {
  const { S, T, x } = editor;
  // While the user types, the document is up to a frame ahead of the drawn shape.
  const { text } = (shapeIn(editor, S.moves, shape.id) ?? shape) as TextShape;
  // A text without a size of its own is treated as having the default one, in the list as well as
  // in the custom field.
  const size = num(shape.ts, DEFAULT_TEXT_SIZE);
  // Custom shows either because the user chose it or because the size is not in the list. Choosing
  // it writes nothing, it only sets `tsCustom`; without that flag a size from the list would make
  // the choice jump back and the extra field would never appear.
  const custom = x.tsCustom || !TEXT_SIZES.some((offered) => offered === size);
  const sizes: Choices = [...numberChoices(TEXT_SIZES), [CUSTOM_SIZE, T('custom')]];
  return [
    html`<label class="field">${T('Text')}<textarea data-f="text" rows="3" dir="auto" maxlength=${LIMITS.text} .value=${live(str(text))}></textarea></label>`,
    row(length('X', 'x', shape.x), length('Y', 'y', height - mm(shape.y)), rotation(T, shape)),
    row(
      choice(T('Text size (mm)'), 'ts', custom ? CUSTOM_SIZE : size, sizes),
      custom ? fld(T('custom'), 'tsc', size, 'number', { min: 0.5, step: 0.5 }) : nothing,
      choice(T('Anchor'), 'anchor', shape.anchor ?? 'start', words(T, 'start', 'middle', 'end')),
    ),
    row(tick(T('Bold'), 'b', !!bit(shape.b)), tick(T('Box behind'), 'bg', !!bit(shape.bg))),
  ];
}

/**
 * An end without a tie is a free point. A tied end is looked up among the placements of the
 * current view only, so one whose holder is not there reads as detached.
 */
function endState(editor: Editor, end: DimensionEnd) {
  const { T } = editor;
  if (!tieOf(end)) return T('free point');
  const holder = placementsByTie(curView(editor)?.items ?? []).get(tieOf(end));
  return holder ? withElement(T('held to %1'), leftToRight(labelOf(holder))) : warningWords(T('detached ⚠'));
}

/**
 * The length and the type come from `_g`, the resolved geometry, while the offset and the text are
 * the stored ones. The offset's key has no `g:`, as it goes through `WRITES`; `setShapeField`
 * therefore names `off` and `dt` one by one when it refuses a locked shape.
 */
function dimensionFields(editor: Editor, shape: ResolvedDimension) {
  const { T } = editor;
  const types: Choices = [
    ['h', T('horizontal')],
    ['v', T('vertical')],
    ['a', T('aligned')],
  ];
  return [
    measured(T, shape._g.val),
    row(choice(T('Type'), 'dt', shape._g.dt, types), fld(T('Offset (mm)'), 'off', r2(mm(shape.off)))),
    fld(T('Text (<> = the value)'), 'dtext', str(shape.text), 'text', { maxLength: DIMENSION_TEXT_LIMIT }),
    facts(...[shape.a, shape.b].map((end, i) => proseFact(T('End %1', i + 1), endState(editor, end)))),
  ];
}

/**
 * Without a current view the height counts as 0, here and in `setShapeField` alike. Each kind of
 * shape needs its case, since there is no default to fall back on.
 */
function geometryFields(editor: Editor, shape: ResolvedShape): unknown[] {
  const height = curView(editor)?.h ?? 0;
  switch (shape.t) {
    case 'line':
    case 'arrow':
      return lineFields(editor.T, shape, height);
    case 'rect':
      return boxFields(editor.T, shape, height);
    case 'ellipse':
      return ellipseFields(editor.T, shape, height);
    case 'text':
      return textFields(editor, shape, height);
    case 'dim':
      return dimensionFields(editor, shape);
  }
}

/**
 * A line, a text and a dimension have no fill, a text has no line settings, and a dimension has a
 * width but no dash. The fill's tick stands for a colour that is not empty: clearing it stores an
 * empty `f`, which also takes away the colour and opacity fields; setting it stores the last fill
 * colour or the default.
 */
function styleBlock(T: Translate, shape: Shape): TemplateResult {
  const { c, f, fo, lw, dash } = styleOf(shape);
  const fills = shape.t === 'arrow' || shape.t === 'rect' || shape.t === 'ellipse';
  const lines = () =>
    row(
      choice(T('Line width (mm)'), 'st:lw', lw, numberChoices(LWS, lw)),
      shape.t === 'dim' ? nothing : choice(T('Line style'), 'st:dash', dash, dashChoices(T)),
    );
  const fill = () =>
    row(
      fld(T('Fill'), 'st:f', f, 'color'),
      fld(T('Opacity %'), 'st:fo', fo, 'number', { min: 0, max: 100, step: 5 }),
    );
  return html`${heading(T('Style'))} ${swatches(T, c, 'properties')}
    ${row(fld(T('Custom colour'), 'st:c', c, 'color'), fills ? tick(T('Fill'), 'st:fon', !!f) : nothing)}
    ${fills && f ? fill() : nothing} ${shape.t === 'text' ? nothing : lines()}`;
}

/** The fields of a locked shape stay enabled: the writes refuse what the lock guards. */
export function propsShape(editor: Editor, shape: ResolvedShape): TemplateResult {
  // A lock takes away the buttons for turning and locking, and the lock row offers the unlocking
  // instead. Order, copy and delete stay. Entries that come out false are dropped by `buttons`.
  const { T } = editor;
  const [title, number] = shapeTitle(shape);
  const turns = shape.t === 'rect' || shape.t === 'ellipse' || shape.t === 'text';
  return html`<p class="pde-title pde-name">${withElement(T(title), leftToRight(number))}</p>
    ${shape.lock ? lockRow(T) : nothing} ${heading(T('Geometry'))} ${note(T('from the panel’s bottom-left'))}
    ${geometryFields(editor, shape)} ${styleBlock(T, shape)}
    ${buttons(T, [
      ['front', 'Bring to front'],
      ['back', 'Send to back'],
      ['dup', 'Duplicate'],
      turns && !shape.lock && ['rot90', 'Rotate 90°'],
      !shape.lock && ['lock', 'Lock position'],
      ['delete', 'Delete'],
    ])}`;
}
