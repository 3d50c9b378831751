// What the controls of the tool strip, its popovers and the draft banner do, and when these are painted.
import { letRepeat } from '../../../kit/second-taps.ts';
import { num, own } from '../../base/values.ts';
import { showAll, showItem } from '../commands/removal.ts';
import { setStyle } from '../commands/style.ts';
import { redo, undo } from '../editing.ts';
import { DEFAULT_GRID, type SnapPreferences, storePrefs } from '../preferences.ts';
import { type Control, controlValue, focusedControl, revert } from '../properties/fields.ts';
import { fitCam, zoom100, zoomBy } from '../stage/viewport.ts';
import { type Editor, guarded, isAlive, type Tool } from '../state.ts';
import { setTool } from '../tools.ts';
import { askAboutDraft, discardDraft, offerDraft, restoreDraft } from './draft-banner.ts';
import {
  changeDimensions,
  changeStyle,
  closePopover,
  type PopoverKind,
  paintPopover,
  togglePopover,
} from './popovers.ts';
import { paintStatus, paintZoom } from './status-line.ts';
import { maximiseButton, paintTools } from './strip.ts';

/** The window has taken its new size by then. */
const ENLARGE_MS = 60;

/**
 * The window's own button is preferred, and the `maximize` callback is used only where there is
 * none. The drawing is fitted afterwards, against the new size.
 */
function enlarge(editor: Editor): void {
  const button = maximiseButton(editor);
  if (button) button.click();
  else guarded(() => editor.opts.maximize?.());
  // The editor may have been closed during the wait, so it is asked again before the camera is
  // touched.
  setTimeout(() => isAlive(editor) && fitCam(editor), ENLARGE_MS);
}

/** By what stands in `data-ed` before the first colon. The rest is the argument. */
const COMMANDS: Record<string, (editor: Editor, argument: string) => unknown> = {
  tool: (editor, tool) => setTool(editor, tool as Tool),
  menu: (editor, kind) => togglePopover(editor, kind as PopoverKind),
  stc: (editor, colour) => setStyle(editor, 'c', colour),
  // The popover that offered the hidden part closes first, then the part is shown by its `skey`.
  show(editor, skey) {
    closePopover(editor);
    showItem(editor, skey);
  },
  showall(editor) {
    closePopover(editor);
    showAll(editor);
  },
  undo,
  redo,
  zin: (editor) => zoomBy(editor, 1.25),
  zout: (editor) => zoomBy(editor, 0.8),
  fit: fitCam,
  z100: zoom100,
  enlarge,
  // Any answer other than "restore" discards the draft.
  draft: (editor, answer) => (answer === 'restore' ? restoreDraft(editor) : discardDraft(editor)),
};

letRepeat('data-ed', 'undo', 'redo', 'zin', 'zout');

/**
 * One listener serves a whole region. The click may land on an icon inside the button, so the
 * button is searched for upwards from the target.
 */
function onClick(editor: Editor, { target }: Event): void {
  const button = (target as Element).closest<HTMLButtonElement>('button[data-ed]');
  if (!button || button.disabled) return;
  // Only the first colon separates. "show:add:inside:1" gives the name "show" and, joined again,
  // the argument "add:inside:1".
  const [name, ...argument] = button.dataset.ed!.split(':');
  own(COMMANDS, name)?.(editor, argument.join(':'));
}

/**
 * The preferences are changed in place and stored at once. The current snap mark was found under
 * the old settings, so it is dropped before the overlay is told to redraw.
 */
function setSnapping(editor: Editor, change: Partial<SnapPreferences>): void {
  const { x } = editor;
  Object.assign(x.prefs, change);
  storePrefs(x);
  x.mark = null;
  editor.events.emit('overlay');
}

/**
 * The data attribute of the control tells which setting it belongs to. A grid value that is no
 * number falls back to `DEFAULT_GRID`.
 */
function onChange(editor: Editor, { target }: Event): void {
  const control = target as Control;
  const { ed, dm, sty } = control.dataset;
  if (ed === 'snap') setSnapping(editor, { snap: control.value as SnapPreferences['snap'] });
  else if (ed === 'grid') setSnapping(editor, { grid: num(control.value, DEFAULT_GRID) });
  else if (dm) changeDimensions(editor, dm, !!controlValue(control));
  else if (sty) changeStyle(editor, sty, controlValue(control));
  paintPopover(editor);
  revert(control);
}

/** A press on a popover's button is left to the button's click, which closes the popover or opens another. */
function onPressAnywhere(editor: Editor, { target }: Event): void {
  const pop = editor.els?.pop;
  if (!editor.x.popFor || pop?.contains(target as Node)) return;
  // What was typed counts before the field goes.
  focusedControl(pop)?.blur();
  // If the popover were closed here for such a button, the click that follows would find it closed
  // and open it again.
  if (!(target instanceof Element && target.closest('[data-ed^="menu:"]'))) closePopover(editor);
}

function paint(editor: Editor): void {
  paintTools(editor);
  paintStatus(editor);
  paintPopover(editor);
}

/**
 * Ties the strip to the editor's events. The page listeners hang on the signal of `life`, so they
 * all end together with it.
 */
export function connectStrip(editor: Editor): void {
  const { events, life } = editor;
  events.on('attached', () => {
    editor.x.popFor = null;
    // The elements exist from this event on, so the regions cannot be bound any earlier. Listening
    // on the regions rather than on the buttons lets their content be painted anew without binding
    // again.
    const { tools, banner, pop } = editor.els!;
    for (const region of [tools, banner, pop]) {
      region.addEventListener('click', (event) => onClick(editor, event), { signal: life.signal });
      region.addEventListener('change', (event) => onChange(editor, event), { signal: life.signal });
    }
  });
  events.on('loaded', () => {
    closePopover(editor);
    offerDraft(editor);
  });
  events.on('shown', () => closePopover(editor));
  // A save changes what a draft is compared with, so the offer is worked out again.
  events.on('saved', () => offerDraft(editor));
  events.on('changed', () => askAboutDraft(editor));
  for (const event of ['changed', 'refreshed', 'tool'] as const) events.on(event, () => paint(editor));
  // These events repaint only the texts of the status line, not the whole strip and its popover.
  for (const event of ['applied', 'status', 'camera'] as const) events.on(event, () => paintStatus(editor));
  events.on('camera', () => paintZoom(editor));
  events.on('cameraApplied', () => paintPopover(editor));
  // Listens in the capture phase, so a press closes the popover even if an element further in
  // stops the event. The document outlives the editor, which makes the signal essential here.
  document.addEventListener('pointerdown', (event) => onPressAnywhere(editor, event), {
    capture: true,
    signal: life.signal,
  });
}
