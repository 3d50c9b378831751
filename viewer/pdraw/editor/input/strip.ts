// The tool strip above the stage: tools, undo and redo, zoom, snapping, and the buttons of the popovers.
import { html, nothing, render, type TemplateResult } from '../../../kit/markup.ts';
import { ltr } from '../../../kit/texts.ts';
import { counts } from '../editing.ts';
import { icon } from '../icons.ts';
import { type Choices, numberChoices, optionList } from '../properties/fields.ts';
import { editable, hiddenList } from '../selection.ts';
import type { Editor, Tool } from '../state.ts';
import { paintZoom } from './status-line.ts';

/**
 * The first member of a row does three jobs: it completes the command `tool:…`, picks the icon and
 * is compared with `x.tool`. Name and tip are English here and go through `T` when the strip is
 * drawn.
 */
const TOOLS: readonly (readonly [tool: Tool, name: string, letter: string, tip: string])[] = [
  ['select', 'Select', 'V', 'Pick parts and shapes to move or change them'],
  ['line', 'Line', 'L', 'Draw a straight line'],
  ['arrow', 'Arrow', 'A', 'Draw an arrow'],
  ['rect', 'Box', 'B', 'Draw a box'],
  ['ellipse', 'Circle / ellipse', 'C', 'Draw a circle or an ellipse'],
  ['text', 'Text', 'T', 'Place a text'],
  ['dim', 'Dimension', 'D', 'Add a dimension between two points'],
  ['measure', 'Measure', 'M', 'Measure the distance between two points'],
];

/** Millimetres. */
const GRID_STEPS = [1, 5, 10, 25, 50];

interface StripButton {
  /**
   * Ends up in `data-ed`. The prefix `menu:` also makes the button report whether its popover is
   * open.
   */
  command: string;
  face: unknown;
  /** Translated already: it may end in a key or a count. */
  label: string;
  /**
   * English still, unlike `label`: `button` translates it, and the reason too.
   */
  tip?: string;
  /** Why it is greyed. */
  reason?: string | false;
  /**
   * Leave it out for a button that is no toggle. False is different: it is kept and says that the
   * toggle is off.
   */
  pressed?: boolean;
}

function button(
  { T, x }: Editor,
  { command, face, label, tip, reason, pressed }: StripButton,
): TemplateResult {
  // With nothing to undo, the title reads "Undo the last change — Undo (Ctrl+Z) · 0", and the
  // reason follows on a second line.
  const title = (tip ? `${T(tip)} — ${label}` : label) + (reason ? `\n${T(reason)}` : '');
  // With `popFor` at 'dims', `menu:dims` gets true and `menu:style` false. Other commands get no
  // such attribute, as they open nothing.
  const expanded = command.startsWith('menu:') ? command === `menu:${x.popFor}` : nothing;
  return html`<button data-ed=${command} title=${title} aria-label=${label} aria-pressed=${pressed ?? nothing}
    aria-expanded=${expanded} ?disabled=${!!reason}>${face}</button>`;
}

function toolButtons(editor: Editor) {
  return TOOLS.map(([tool, name, letter, tip]) =>
    button(editor, {
      command: `tool:${tool}`,
      face: icon(tool),
      label: `${editor.T(name)} (${letter})`,
      tip,
      pressed: tool === editor.x.tool,
    }),
  );
}

/**
 * A count of 0 turns `!undo && …` into the reason, which both greys the button and explains it.
 * Any other count gives false, and the button stays enabled.
 */
function historyButtons(editor: Editor) {
  const { T } = editor;
  const { undo, redo } = counts(editor);
  return [
    button(editor, {
      command: 'undo',
      face: icon('undo'),
      label: `${T('Undo')} (Ctrl+Z) · ${undo}`,
      tip: 'Undo the last change',
      reason: !undo && 'Nothing to undo yet.',
    }),
    button(editor, {
      command: 'redo',
      face: icon('redo'),
      label: `${T('Redo')} (Ctrl+Y) · ${redo}`,
      tip: 'Redo the change you undid',
      reason: !redo && 'Nothing to redo.',
    }),
  ];
}

/** The drawing window's own. */
export const maximiseButton = ({ S }: Editor) => S.win?.el.querySelector<HTMLElement>('.dw-max');

/**
 * The percentage element is left empty here, because `paintTools` calls `paintZoom` once the strip
 * stands. Enlarge appears when the window has a maximise button or the options bring a `maximize`.
 */
function zoomControls(editor: Editor) {
  const { T, opts } = editor;
  const make = (command: string, face: unknown, label: string, tip?: string) =>
    button(editor, { command, face, label, tip });
  return [
    make('zout', '−', `${T('Zoom out')} (−)`),
    html`<bdi class="pde-pct" dir="ltr"></bdi>`,
    make('zin', '+', `${T('Zoom in')} (+)`),
    make('fit', icon('fit'), `${T('Fit')} (F)`, 'Fit the whole drawing in the window'),
    make('z100', '1:1', `${T('100 %')} (0)`, 'Show the drawing at 100 %'),
    maximiseButton(editor) || opts.maximize
      ? make('enlarge', icon('enlarge'), T('Enlarge'), 'Make the drawing window larger')
      : nothing,
  ];
}

function snapControls({ T, x: { prefs } }: Editor) {
  const modes: Choices = [
    ['both', T('grid + objects')],
    ['grid', T('grid')],
    ['objects', T('objects')],
    ['off', T('off')],
  ];
  // The current step goes in with the five, since a remembered grid may be any positive number, 7
  // for instance. The labels that come back are dropped for ones with the unit, such as "5 mm",
  // kept left to right.
  const steps: Choices = numberChoices(GRID_STEPS, prefs.grid).map(([step]) => [step, ltr(`${step} mm`)]);
  return html`<label>${T('Snap')}<select data-ed="snap">${optionList(modes, prefs.snap)}</select></label>
    <label>${T('Grid')}<select data-ed="grid">${optionList(steps, prefs.grid)}</select></label>`;
}

function popoverButtons(editor: Editor) {
  const { T, x } = editor;
  // The count decides whether the third button exists at all, and is shown in its face and its
  // label.
  const hidden = hiddenList(editor).length;
  return [
    button(editor, {
      command: 'menu:dims',
      face: html`${icon('dim')}<span>${T('Dimensions')}</span> ▾`,
      label: T('Dimensions'),
      tip: 'Choose which automatic dimensions are drawn and their style',
    }),
    button(editor, {
      command: 'menu:style',
      face: html`<i class="swatch" style="--c: ${x.style.c}"></i><span>${T('Style')}</span> ▾`,
      label: T('Style'),
      tip: 'Choose the colour, line and text style of new shapes',
    }),
    hidden
      ? button(editor, {
          command: 'menu:hidden',
          face: html`${icon('eye')}<span>${T('Hidden (%1)', hidden)}</span>`,
          label: T('Show hidden (%1)', hidden),
          tip: 'Show the list of hidden items to bring them back',
        })
      : nothing,
  ];
}

/**
 * A view that cannot be edited keeps the zoom group alone. Otherwise the order of the functions is
 * the order of the groups on the strip.
 */
export function stripContent(editor: Editor): TemplateResult[] {
  const groups = editable(editor)
    ? [toolButtons, historyButtons, zoomControls, snapControls, popoverButtons]
    : [zoomControls];
  return groups.map((controls) => html`<div class="tools">${controls(editor)}</div>`);
}

/**
 * Does nothing until `attach` has built the elements.
 */
export function paintTools(editor: Editor): void {
  const { els, x } = editor;
  if (!els) return;
  render(stripContent(editor), els.tools);
  // Must follow the render, which is what puts the percentage element into the strip.
  paintZoom(editor);
  // The chosen tool stays in `x.tool` while a view is read-only; the stage is merely marked 'view'
  // for that time.
  els.stage.dataset.tool = editable(editor) ? x.tool : 'view';
}
