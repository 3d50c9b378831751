// Mounts the editor, and lists what its handle offers. The editor's folders, top floor first:
//   input/       pointer, keys, tool strip, context menu
//   properties/  the Properties of what is selected
//   commands/    what acts on the selection
//   gestures/    pan, pinch, band, move, resize, rotate, and the tools that draw and measure
//   stage/       camera, drawing, overlay, snapping, hit test
// Below them stand the files of this folder: the record (state.ts), its events, the selection, and editing.ts, through
// which every change of the document goes.
import type { Host } from '../base/host.ts';
import type { Point } from '../base/primitive.ts';
import { clone } from '../base/values.ts';
import { keepDraft, saved, writeDraft } from './autosave.ts';
import { clipCount, copySel, paste } from './commands/clipboard.ts';
import { setLockSel } from './commands/locks.ts';
import { deleteSel } from './commands/removal.ts';
import { addSymbol } from './commands/symbols.ts';
import { resetItem, swap } from './commands/transform.ts';
import type { EditedDrawing, EditorHandle, EditorOptions } from './contract.ts';
import {
  clearHistory,
  counts,
  edit,
  followHistory,
  markDirty,
  pushStep,
  redo,
  refresh,
  resetMoves,
  undo,
} from './editing.ts';
import { connectKeys } from './input/keys.ts';
import { runAct } from './input/menu/actions.ts';
import { placeAt } from './input/menu/list.ts';
import { ctxClose, ctxOpen, ctxRefresh, ctxState } from './input/menu/menu.ts';
import { connectMenu } from './input/menu/opening.ts';
import { menuEntries } from './input/menu/subject.ts';
import { connectPointer } from './input/pointer.ts';
import { connectStrip } from './input/strip-commands.ts';
import { attach, destroy, load, setOpts, show, startAutosave } from './lifecycle.ts';
import { connectProperties, paintProps } from './properties/panel.ts';
import { select } from './selection.ts';
import { render } from './stage/drawing.ts';
import { reveal } from './stage/overlay.ts';
import { connectStage } from './stage/stage.ts';
import { cam, fitCam, m2s, s2m, zoom100, zoomBy } from './stage/viewport.ts';
import { createEditor, type Editor, isAlive } from './state.ts';
import { setTool } from './tools.ts';

function connect(editor: Editor): void {
  connectStage(editor);
  connectPointer(editor);
  connectMenu(editor);
  connectKeys(editor);
  connectStrip(editor);
  connectProperties(editor);
}

function handleOf(editor: Editor) {
  const { S, x } = editor;
  const bound =
    <Args extends unknown[], Result>(operation: (editor: Editor, ...args: Args) => Result) =>
    (...args: Args) =>
      operation(editor, ...args);
  return {
    get alive() {
      return isAlive(editor);
    },
    get keepsDrafts() {
      return x.keepsDrafts;
    },
    state: S,
    /** For inspection only. */
    _x: x,
    counts: bound(counts),
    clearHistory: bound(clearHistory),
    followHistory: bound(followHistory),
    pushStep: bound(pushStep),
    undo: bound(undo),
    redo: bound(redo),
    edit: bound(edit),
    attach: bound(attach),
    setOpts: bound(setOpts),
    render: bound(render),
    fit: bound(fitCam),
    zoomBy: bound(zoomBy),
    zoom100: bound(zoom100),
    cam: bound(cam),
    m2s: (p: Point) => m2s(editor, p),
    s2m: bound(s2m),
    select: bound(select),
    setTool: bound(setTool),
    measureState: () => x.measure && clone(x.measure),
    deleteSel: bound(deleteSel),
    copy: () => void copySel(editor),
    paste: bound(paste),
    clipCount,
    resetItem: bound(resetItem),
    lock: (on?: boolean) => setLockSel(editor, on !== false),
    swap: bound(swap),
    addSymbol: bound(addSymbol),
    resetMoves: bound(resetMoves),
    paintProps: bound(paintProps),
    writeDraft: bound(writeDraft),
    keepDraft: bound(keepDraft),
    menuEntries: bound(menuEntries),
    placeAt: bound(placeAt),
    ctxOpen: bound(ctxOpen),
    ctxClose: bound(ctxClose),
    ctxState: bound(ctxState),
    ctxRefresh: bound(ctxRefresh),
    runAct: bound(runAct),
    reveal: bound(reveal),
    load: bound(load),
    show: bound(show),
    refresh: bound(refresh),
    markDirty: bound(markDirty),
    saved: bound(saved),
    sceneExtras: () => ({ scene_ver: 2 as const, shapes: clone(S.moves.shapes ?? {}) }),
    destroy: bound(destroy),
  };
}

/** The whole handle, of which the window knows a part. */
export type MountedEditor = ReturnType<typeof handleOf>;

/** A state that has a live editor gets no second one: that one takes the options, and loads again. */
export function mount(
  S: EditedDrawing,
  host?: Partial<Host> | null,
  options?: EditorOptions | null,
): EditorHandle {
  if (S._edit?.alive) {
    S._edit.setOpts(options);
    S._edit.load();
    return S._edit;
  }
  const editor = createEditor(S, host ?? {}, options ?? {});
  const handle = handleOf(editor);
  S._edit = handle;
  try {
    connect(editor);
    attach(editor, editor.opts.canvas, editor.opts.side);
    startAutosave(editor);
    if (S.auto) load(editor);
  } catch (failure) {
    // The window goes on without an editor, and no listener of this one may stay behind.
    destroy(editor);
    throw failure;
  }
  return handle;
}
