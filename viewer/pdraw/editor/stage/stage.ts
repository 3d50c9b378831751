// Keeps the stage in line with the editor: which event repaints the drawing, the layers of a drag and the overlay.
import { type Editor, isAlive } from '../state.ts';
import { dropLift, paintLift } from './drag-preview.ts';
import { markSelected, render } from './drawing.ts';
import { drawOverlay } from './overlay.ts';
import { followStageSize, m2s, paintSlide } from './viewport.ts';

function paintAbove(editor: Editor): void {
  paintLift(editor);
  drawOverlay(editor);
}

/** However many steps a drag or a pinch makes, it is painted once in a frame. */
function schedule(editor: Editor): void {
  editor.x.raf ||= requestAnimationFrame(() => {
    editor.x.raf = 0;
    paintSlide(editor);
    if (editor.x.drag && editor.x.drag.kind !== 'pan') paintAbove(editor);
  });
}

function watchSize(editor: Editor): void {
  const { x, els } = editor;
  x.ro?.disconnect();
  x.ro = new ResizeObserver(() => isAlive(editor) && followStageSize(editor));
  x.ro.observe(els!.stage);
}

/** The stage has the focus after every press and every closed sheet. It shows a ring only to whoever tabs to it. */
function showFocusAfterTab(stage: HTMLElement): void {
  stage.addEventListener('keyup', ({ key }) => key === 'Tab' && stage.classList.add('pde-tabbed'));
  for (const type of ['blur', 'pointerdown'])
    stage.addEventListener(type, () => stage.classList.remove('pde-tabbed'));
}

export function connectStage(editor: Editor): void {
  const { x, events } = editor;
  events.on('attached', () => {
    x.svg = x.shown = x.page = x.lifted = null;
    watchSize(editor);
    showFocusAfterTab(editor.els!.stage);
  });
  events.on('applied', () => render(editor));
  events.on('cameraApplied', () => {
    if (x.measure?.done) x.tipAt = m2s(editor, x.measure.p2);
    dropLift(editor);
    paintAbove(editor);
  });
  events.on('selected', () => {
    markSelected(editor);
    drawOverlay(editor);
  });
  events.on('overlay', () => drawOverlay(editor));
  events.on('dragged', () => schedule(editor));
  events.on('destroyed', () => {
    x.ro?.disconnect();
    cancelAnimationFrame(x.raf);
    clearTimeout(x.restTimer);
  });
}
