// What each key does in the editor, as rules that are tried in order. Whose key it is, `keys.ts` decides.
import type { Point } from '../../base/primitive.ts';
import { own } from '../../base/values.ts';
import { copySel, duplicate, paste } from '../commands/clipboard.ts';
import { toggleLock } from '../commands/locks.ts';
import { deleteSel } from '../commands/removal.ts';
import { mirrorSel, nudge, rotateSel } from '../commands/transform.ts';
import { dragCancel, redo, undo } from '../editing.ts';
import { editable, select, selectAll } from '../selection.ts';
import { fitCam, zoom100, zoomBy } from '../stage/viewport.ts';
import { type Editor, guarded, type Tool } from '../state.ts';
import { dropDrafts, dropMeasurement, setTool } from '../tools.ts';
import { runAct, shortcut } from './menu/actions.ts';
import { openFromKeys } from './menu/opening.ts';
import { describeSubject, orvelHooks } from './menu/subject.ts';

/**
 * One press as the commands see it. A flag that is missing counts as not held.
 */
export interface Keystroke {
  /** A letter in lower case, a sign, or a key's name such as "Escape". */
  key: string;
  /** Ctrl or Command. */
  ctrl?: boolean;
  shift?: boolean;
  alt?: boolean;
  repeat?: boolean;
}

/**
 * `pressKey` passes the stroke to every command and ignores what comes back, so functions that
 * take only the editor fit as they are.
 */
type Command = (editor: Editor, stroke: Keystroke) => unknown;

/** An M that is held for longer measures once; a shorter one leaves the tool on. */
const HELD_MS = 450;

const TOOL_KEY: Record<string, Tool> = {
  v: 'select',
  l: 'line',
  a: 'arrow',
  b: 'rect',
  c: 'ellipse',
  t: 'text',
  d: 'dim',
};
const ARROWS: Record<string, Point> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
/**
 * Read as a ring: h, v, a, and h again.
 */
const NEXT_DIMENSION_TYPE = { h: 'v', v: 'a', a: 'h' } as const;

/**
 * 1.25 and 0.8 are reciprocals, so one step in and one step out cancel each other.
 */
const zoomIn: Command = (editor) => zoomBy(editor, 1.25);
const zoomOut: Command = (editor) => zoomBy(editor, 0.8);
const CAMERA_KEYS: Record<string, Command> = {
  f: fitCam,
  0: zoom100,
  '+': zoomIn,
  '=': zoomIn,
  '-': zoomOut,
  _: zoomOut,
};

const CTRL_KEYS: Record<string, Command> = {
  z: (editor, { shift }) => (shift ? redo(editor) : undo(editor)),
  y: redo,
  // The key counts as taken even when no `onSave` was given, because a command was found.
  s: ({ opts }) => guarded(() => opts.onSave?.()),
  a: selectAll,
  c: copySel,
  // Wrapped so that the stroke does not reach `paste` as a second argument.
  v: (editor) => paste(editor),
  d: duplicate,
  l: toggleLock,
};

export function setPanMode({ x, els }: Editor, on: boolean): void {
  x.space = on;
  els?.stage.classList.toggle('pde-pan', on);
}

/** Each Escape ends one thing, the most recent first. */
function stepOut(editor: Editor): void {
  const { S, x } = editor;
  if (x.drag) dragCancel(editor);
  else if (x.draft || x.dim) dropDrafts(editor);
  else if (x.measure) dropMeasurement(editor);
  else if (x.tool !== 'select') setTool(editor, 'select');
  else if (S.sel.length) select(editor, []);
}

function cycleDimensionType({ x: { dim }, events }: Editor): void {
  // A dimension without a type counts as "h", so its first Tab gives "v". It is changed in place,
  // hence the event below.
  if (dim) Object.assign(dim, { dt: NEXT_DIMENSION_TYPE[dim.dt ?? 'h'], lock: true });
  events.emit('overlay');
}

function leaveMeasureTool(editor: Editor): void {
  // Going back to "measure" would not leave it, so that case, like a missing earlier tool, ends in
  // "select".
  const { prevTool } = editor.x;
  setTool(editor, prevTool && prevTool !== 'measure' ? prevTool : 'select');
}

/**
 * M mirrors only with the select tool and a selection; otherwise it switches measuring on or off.
 * Repeats are dropped after the mirror case, so a held M goes on mirroring but cannot flip the
 * tool back and forth.
 */
function mirrorOrMeasure(editor: Editor, { shift, repeat }: Keystroke): void {
  const { S, x } = editor;
  if (S.sel.length && x.tool === 'select') mirrorSel(editor, shift ? 'y' : 'x');
  else if (repeat) return;
  else if (x.tool === 'measure') leaveMeasureTool(editor);
  else {
    // The current tool has to be noted before `setTool` replaces it. `mDown` is what `releaseKey`
    // measures the hold from.
    Object.assign(x, { prevTool: x.tool, mDown: Date.now() });
    setTool(editor, 'measure');
  }
}

/**
 * One such part is enough, also in a mixed selection.
 */
const hasOrvelPart = (editor: Editor) =>
  !!orvelHooks(editor) && describeSubject(editor).some(({ kind }) => kind === 'orvel');

/** The keys that work in a read-only view too. */
function viewCommand({ opts }: Editor, { key, ctrl, shift, alt }: Keystroke): Command | undefined {
  if (key === 'ContextMenu' || (key === 'F10' && shift && !ctrl)) return openFromKeys;
  // Left undefined so that `editCommand` can look the key up among the Ctrl keys.
  if (ctrl) return undefined;
  if (key === ' ') return (editor) => setPanMode(editor, true);
  if (alt) return undefined;
  // Without the callback "i" finds nothing in the camera table either, and the key goes to the
  // page.
  if (key === 'i' && !shift && opts.onInfoKey) return () => guarded(() => opts.onInfoKey?.());
  return own(CAMERA_KEYS, key);
}

/**
 * The first rule that fits wins, so the order carries meaning: Ctrl before all else, and the
 * arrows before the Alt check, which is why Alt with an arrow still nudges.
 */
function editCommand(editor: Editor, { key, ctrl, shift, alt }: Keystroke): Command | undefined {
  const { tool, dim, draft } = editor.x;
  const hasSelection = editor.S.sel.length > 0;
  const [arrow, toolOfKey] = [own(ARROWS, key), own(TOOL_KEY, key)];
  const step = shift ? 10 : 1;
  if (ctrl) return own(CTRL_KEYS, key);
  // Must stand before the plain delete below, which would otherwise take Shift+Delete and remove
  // the parts from the drawing.
  if (key === 'Delete' && shift && hasOrvelPart(editor)) return () => shortcut(editor, 'orveldel');
  if (key === 'Enter' && hasSelection && tool === 'select' && !dim && !draft)
    return () => runAct(editor, 'props');
  if (key === 'Escape') return stepOut;
  if (key === 'Tab' && dim?.st === 2) return cycleDimensionType;
  if ((key === 'Delete' || key === 'Backspace') && hasSelection) return deleteSel;
  // Shift+ArrowDown gives [0, 1] times 10, a move of 10 downwards.
  if (arrow) return () => nudge(editor, arrow[0] * step, arrow[1] * step);
  if (alt) return undefined;
  if (key === 'r') return () => rotateSel(editor, shift ? -90 : 90);
  if (key === 'm') return mirrorOrMeasure;
  return toolOfKey && !shift ? () => setTool(editor, toolOfKey) : undefined;
}

/** Runs what the key means. False when it means nothing here, and is left to the page. */
export function pressKey(editor: Editor, stroke: Keystroke): boolean {
  // The view's keys come first and need no permission; the editing keys are not even looked at
  // unless the editor is editable.
  const command = viewCommand(editor, stroke) ?? (editable(editor) ? editCommand(editor, stroke) : undefined);
  command?.(editor, stroke);
  return !!command;
}

/**
 * Ends what a held key began: panning for the space bar, and measuring for an M held long enough
 * to finish a measurement.
 */
export function releaseKey(editor: Editor, key: string): void {
  const { x } = editor;
  if (key === ' ') setPanMode(editor, false);
  if (key !== 'm' || !x.mDown) return;
  const wasHeld = Date.now() - x.mDown > HELD_MS;
  // Cleared whatever the outcome, so a later release cannot count the same press again.
  x.mDown = 0;
  if (wasHeld && x.tool === 'measure' && x.measure?.done) leaveMeasureTool(editor);
}
