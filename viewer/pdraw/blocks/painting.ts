// Paints the block editor's window, region by region: a field that is being typed in is not painted over, and a drag
// repaints only the canvas.
import { html, live, nothing, render, repeat } from '../../kit/markup.ts';
import { failedHtml } from '../base/failed.ts';
import { isArabic, type Translate, tip } from '../base/texts.ts';
import { DEFAULT_RULES } from '../rules/defaults.ts';
import { type Button, button, choice, NO_RIGHT, numberInput, type Option, translated } from './controls.ts';
import { rightPane } from './fields.ts';
import { canvasScale, symbolPicture } from './picture.ts';
import { type EditedSymbol, KINDS, matching } from './records.ts';
import { type BlockEditor, type RulesTab, TOOLS } from './state.ts';
import { firstTestSize, testPicture } from './test-view.ts';

/**
 * Value and label are the same text. The choice is matched against `String(state.snap)`, so a step
 * has to be written as a number prints: "1", not "1.0".
 */
const SNAP_STEPS = ['0.5', '1', '2', '5'].map((step): Option => [step, step]);
/**
 * The reason given on the foot's buttons while `editor.writing` is set. `writeAlone` drops a
 * second write without a word, so this text is what explains the wait.
 */
const WAIT = 'Please wait — the drawing is still working.';

/** Null for a region of the tab that does not show. */
export const elementOf = ({ win }: BlockEditor, selector: string) =>
  win.el.querySelector<HTMLElement>(selector);

/**
 * Looks the region up afresh each time and calls `content` only when it is there, so a painter may
 * run whichever tab is open. The region is handed over for content that depends on its size, as
 * the canvas does.
 */
function paint(editor: BlockEditor, selector: string, content: (region: HTMLElement) => unknown): void {
  const region = elementOf(editor, selector);
  if (region) render(content(region), region);
}

function bar({ T, state }: BlockEditor) {
  const tab = (name: string, label: string, what: string) =>
    html`<button role="tab" data-pb="tab:${name}" aria-selected=${state.tab === name} title=${tip(T, what)}>${T(label)}</button>`;
  // The rules tab gets no such note: there the text area turns read-only and the foot keeps only
  // Validate.
  const readOnly = state.tab === 'symbols' && !state.canEdit;
  return html`<div class="pdr-bar">
    <div class="tabs" role="tablist">
      ${tab('symbols', 'Symbols', 'Show the symbol library')}${tab('rules', 'Rules & layout', 'Show the layout rules')}
    </div>
    ${readOnly ? html`<p class="pdb-readonly">${T('Read only')} — ${T(NO_RIGHT)}</p>` : nothing}
  </div>`;
}

/**
 * Lays out the frame and leaves the list, tools, canvas, sample and right pane empty. The painters
 * find these by class and render into them separately, so a class renamed here must be renamed in
 * its painter too, or that region silently stays blank.
 */
function symbolsTab({ T, state, testSize }: BlockEditor) {
  const testField = (side: 'w' | 'h', label: string) =>
    html`<label class="field">${numberInput(`test.${side}`, testSize[side], 1, 1, T(label))}</label>`;
  return html`<div class="pdb">
    <div class="pdb-left">
      <div class="pdb-find">
        <input class="search" data-field="find.q" placeholder=${T('Search symbols')} aria-label=${T('Search symbols')}
          autocapitalize="off" autocomplete="off" .value=${live(state.q)}>
        <label class="field">${choice('find.kind', [['', '—'], ...translated(T, KINDS)], state.kind, T('Kind'))}</label>
      </div>
      <div class="pdr-list"></div>
    </div>
    <div class="pdb-centre">
      <div class="pde-tools" role="toolbar" dir="ltr"></div>
      <div class="pdb-canvas" dir="ltr" tabindex="-1"></div>
      <p class="pdb-hint">${T('Click on the canvas to place the point. Double-click (or Enter) finishes a polyline; Esc cancels.')}</p>
      <div class="pdb-test" dir="ltr">
        <p><b>${T('Test at size')}</b>${testField('w', 'Width (mm)')}×${testField('h', 'Height (mm)')}mm</p>
        <div class="pdb-sample"></div>
      </div>
    </div>
    <div class="pdb-right"></div>
  </div>`;
}

export const indented = (rules: unknown) => JSON.stringify(rules, null, 2);

/**
 * Shows the working text held in `editor.rulesTab`, not `state.rules`. The message paragraph is
 * there even without a message, so that a later text appears inside an existing status region,
 * which screen readers announce.
 */
function rulesTab({ T, state }: BlockEditor, { text, message }: RulesTab) {
  return html`<div class="pdb-rules">
    <label class="field">${T('Stored overrides (JSON) — merged over the built-in defaults; {} = the defaults.')}
      <textarea data-field="rules.text" dir="ltr" spellcheck="false" autocapitalize="off" autocorrect="off"
        ?readonly=${!state.canEdit} .value=${live(text)}></textarea>
    </label>
    <p class="pdb-message ${message?.ok ? 'ok' : 'err'}" role="status">${message?.text}</p>
    <details><summary>${T('Show the defaults')}</summary><pre dir="ltr">${indented(DEFAULT_RULES)}</pre></details>
  </div>`;
}

function listEntry({ T, host, state }: BlockEditor, entry: EditedSymbol) {
  // Deleted wins over edited: an entry that is both is marked "deleted" only. With neither, the
  // mark is falsy and its separator is left out too.
  const mark = entry.deleted ? T('deleted') : entry.edited && T('edited');
  // `revealEntry` finds the open symbol by this `aria-current`. It goes by id, so a working copy
  // whose id is not in the list leaves no entry marked.
  return html`<button class=${entry.deleted ? 'gone' : ''} data-pb="open:${entry.id}" aria-current=${entry.id === state.cur?.id}
    title=${tip(T, 'Open this symbol in the editor')}><span class="what">
    <span><b><bdi dir="ltr">${entry.key}</bdi></b>${entry.brand ? html`<span class="chip">${entry.brand}</span>` : nothing}</span>
    <small><bdi>${(isArabic(host) && entry.name_ar) || entry.name}</bdi>${mark ? ` · ${mark}` : nothing}</small>
  </span></button>`;
}

export function paintList(editor: BlockEditor): void {
  const { list, q, kind } = editor.state;
  // Keyed by id, so that a button stays with its symbol when the search adds or removes entries
  // around it. This needs ids to be unique in the list.
  paint(editor, '.pdr-list', () =>
    repeat(
      matching(list, q, kind),
      (entry) => entry.id,
      (entry) => listEntry(editor, entry),
    ),
  );
}

export function paintTools(editor: BlockEditor): void {
  const { T, state } = editor;
  // Without the right to edit, the drawing tools are disabled and their tip gets the reason. Snap
  // and zoom stay usable, as they do not look at `canEdit`.
  const toolTip = tip(T, 'Use this drawing tool on the symbol', state.canEdit ? null : NO_RIGHT);
  const tool = ([name, label]: Option) =>
    html`<button data-pb="tool:${name}" aria-pressed=${state.tool === name} title=${toolTip} ?disabled=${!state.canEdit}>${label}</button>`;
  const zoom = (command: string, label: string, what: string) =>
    html`<button data-pb=${command} title=${tip(T, what)}>${label}</button>`;
  paint(
    editor,
    '.pde-tools',
    () => html`<div class="tools">${translated(T, TOOLS).map(tool)}</div>
      <div class="tools">
        <label>${T('Snap')}${choice('canvas.snap', SNAP_STEPS, String(state.snap))}</label>
        ${zoom('zout', '−', 'Zoom out')}${zoom('fit', T('Fit'), 'Fit the symbol in the canvas')}${zoom('zin', '+', 'Zoom in')}
      </div>`,
  );
}

export function paintCanvas(editor: BlockEditor): void {
  const { cur, zoom, sel, draft } = editor.state;
  // The pane is measured at the moment of painting, because the scale is worked out from its size.
  // Whatever alters the room for the canvas must therefore be painted before it. Without an open
  // symbol the canvas is emptied.
  paint(editor, '.pdb-canvas', (pane) => {
    // With its scroll bars, which come and go with the zoom.
    const size = { w: pane.offsetWidth, h: pane.offsetHeight };
    return cur ? symbolPicture(cur, canvasScale(cur, size, zoom), sel, draft) : nothing;
  });
}

export function paintTest(editor: BlockEditor): void {
  const { cur } = editor.state;
  // The test picture comes as text and is parsed as an SVG document, which gives elements in the
  // SVG namespace. Faulty markup does not throw here: the parser returns a document that describes
  // the error, and that is what would show.
  const markup = cur && new DOMParser().parseFromString(testPicture(cur, editor.testSize), 'image/svg+xml');
  paint(editor, '.pdb-sample', () => markup?.documentElement ?? nothing);
}

export function paintFields(editor: BlockEditor): void {
  paint(editor, '.pdb-right', () => rightPane(editor));
}

/**
 * A false entry still takes its place in the list, so the buttons after it keep their position
 * when it comes or goes.
 */
const buttons = (T: Translate, list: (Button | false)[]) =>
  list.map((entry) => (entry ? button(T, entry) : nothing));

function symbolsFoot({ T, state: { cur, dirty }, writing }: BlockEditor) {
  const none = cur ? null : 'Select a symbol first.';
  const why = writing ? WAIT : null;
  // An id of 0 counts as not stored, so a symbol that was never saved offers neither Delete nor
  // Restore.
  const stored = Boolean(cur?.id);
  // New and Duplicate carry no wait reason, since they only open a working copy. For Save, a
  // missing symbol comes before a running write: with both, the reason is "Select a symbol first."
  return html`${buttons(T, [
    { command: 'new', label: 'New', what: 'Start a new symbol', icon: 'plus' },
    { command: 'dup', label: 'Duplicate', what: 'Make a copy of this symbol', why: none },
    stored &&
      (cur?.deleted
        ? { command: 'restore', label: 'Restore', what: 'Bring this deleted symbol back', why }
        : {
            command: 'del',
            label: 'Delete',
            what: 'Delete this symbol',
            why,
            icon: 'trash',
            look: 'plain stop-word',
          }),
    Boolean(cur?.can_undo) && {
      command: 'undo',
      label: 'Undo last save',
      what: 'Put back the symbol as it was before the last save',
      why,
    },
    Boolean(cur?.seed_ver) && {
      command: 'seed',
      label: 'Reset to the original',
      what: 'Put this symbol back as it was in the original set',
      why,
    },
  ])}
    <span class="stay">
      ${dirty ? html`<span class="pdr-unsaved">${T('Unsaved changes')}</span>` : nothing}
      ${button(T, { command: 'save', label: 'Save', what: 'Save this symbol', why: none ?? why, look: 'main' })}
    </span>`;
}

function rulesFoot({ T, state: { canEdit }, writing }: BlockEditor) {
  const validate = button(T, {
    command: 'rvalid',
    label: 'Validate',
    what: 'Check that the rules are valid JSON',
  });
  // Validate is offered without the right to edit, and during a write as well; the two buttons
  // that change the rules are not.
  if (!canEdit) return validate;
  const why = writing ? WAIT : null;
  return html`${validate}
    ${button(T, { command: 'rreset', label: 'Reset to the defaults', what: 'Replace the rules with the built-in defaults', why })}
    <span class="stay">${button(T, { command: 'rsave', label: 'Save', what: 'Save the rules', why, look: 'main' })}</span>`;
}

export function paintFoot(editor: BlockEditor): void {
  const { tab, canEdit } = editor.state;
  // `writeAlone` calls this before and after each write, which is how the wait reasons appear and
  // go away again.
  paint(editor, '.pdb-foot', () => {
    if (tab === 'rules') return rulesFoot(editor);
    return canEdit ? symbolsFoot(editor) : nothing;
  });
}

/** Everything, as the records have it. The foot comes before the canvas, which takes the room that is left. */
export function paintAll(editor: BlockEditor): void {
  // The body goes by `editor.rulesTab`, while the bar and the foot go by `state.tab`, so the two
  // have to change together.
  const tab = editor.rulesTab ? rulesTab(editor, editor.rulesTab) : symbolsTab(editor);
  // The root has to come first, as it creates the regions that the painters below look for. On the
  // rules tab most of those are absent and get skipped.
  paint(editor, '.pdb-root', () => html`${bar(editor)}${tab}`);
  for (const painter of [paintFoot, paintList, paintTools, paintFields, paintTest, paintCanvas])
    painter(editor);
}

/** Paints everything, with the test view back at its first size. */
export function buildTab(editor: BlockEditor): void {
  // Set before painting, because both the size fields and the sample read it. `showChange` does
  // not come through here, so a size typed by the user survives edits to the symbol.
  editor.testSize = firstTestSize(editor.state.cur);
  paintAll(editor);
}

/** On a phone the body is one column: scrolls it so that this region is at its top. */
export function scrollToRegion(editor: BlockEditor, selector: string): void {
  const [column, region] = [elementOf(editor, '.pdb-root'), elementOf(editor, selector)];
  // With the region's top at 420 and the column's at 60, this scrolls down by 360; a region above
  // the column's top gives a negative distance and scrolls up.
  if (column && region)
    column.scrollBy(0, region.getBoundingClientRect().top - column.getBoundingClientRect().top);
}

/** Where the fields scroll apart from the canvas, brings those of the selected primitive into sight. */
export function revealShapeFields(editor: BlockEditor): void {
  const pane = elementOf(editor, '.pdb-right');
  const shape = elementOf(editor, '.pdb-shape')?.getBoundingClientRect();
  if (!pane || !shape) return;
  const { top, bottom } = pane.getBoundingClientRect();
  // Moves no further than needed, and the top wins when not all fits. In a pane from 100 to 500,
  // fields from 450 to 600 scroll by 100, but fields from 450 to 1000 by 350, which puts their top
  // at the pane's. Fields from 40 scroll back by 60, and those fully in sight stay put.
  pane.scrollBy(0, Math.min(shape.top - top, Math.max(0, shape.bottom - bottom)));
}

/** These two stand in place of the whole body. */
export const paintLoading = (editor: BlockEditor) =>
  paint(
    editor,
    '.pdb-root',
    () => html`<p class="state" role="status">${editor.T('Loading the panel…')}</p>`,
  );

/**
 * Takes the place of the whole body, unsaved fields included, so `readLibrary` uses it only when
 * nothing is unsaved and the rules tab is closed. `again` is the action for another try.
 */
export const paintFailure = (editor: BlockEditor, text: string, again: () => void) =>
  paint(editor, '.pdb-root', () => failedHtml(editor.T, text, again));

/** Marks the working copy unsaved and shows it, but leaves the fields alone. */
export function showChange(editor: BlockEditor): void {
  // Set before painting, as the foot reads it to show the unsaved note.
  editor.state.dirty = true;
  for (const painter of [paintFoot, paintTest, paintCanvas]) painter(editor);
}
