// The other side of the drawing editor's measurements: the plain way to edit an SVG drawing, with the engine's own
// functions. A change applies the whole document and writes the whole SVG, once in a frame; a pinch writes the view box.
// It has no overlay, no snapping, no history and no window to keep up to date, all of which ours pays for.
import type { MountedEditor } from '../viewer/pdraw/editor/mount.ts';
import type * as camera from '../viewer/pdraw/editor/stage/camera.ts';
import type { applyMovesV2 } from '../viewer/pdraw/moves/apply-moves.ts';
import type { refreshDimEnds } from '../viewer/pdraw/moves/dimensions.ts';
import type * as ops from '../viewer/pdraw/moves/operations.ts';
import type { renderSVG } from '../viewer/pdraw/output/svg.ts';
import type { viewPage } from '../viewer/pdraw/pages/page.ts';

export interface Engine {
  applyMovesV2: typeof applyMovesV2;
  viewPage: typeof viewPage;
  renderSVG: typeof renderSVG;
  edit: { ops: typeof ops; camera: typeof camera; refreshDimEnds: typeof refreshDimEnds };
}

declare global {
  /** One edit by the editor that is in place: moves the measured part by so many millimetres. */
  var nudge: (dx: number) => void;
}

/** Runs in the page. Takes the place of the editor's stage, at its size and with its camera. */
export function usePlainEditor(pid: string): void {
  const PD = window.VaroPanelDraw as unknown as Engine;
  const ours = drawing.ed as MountedEditor;
  const { idx, cw, ch } = ours._x;
  const { auto, lib } = drawing;
  const part = drawing.view!.views.inside.items.find((pl) => pl.pid === pid)!;
  const before = JSON.stringify(drawing.moves);
  const cam0 = ours.cam()!;
  const stage = document.createElement('div');
  stage.style.cssText = `flex: none; height: ${ch}px; overflow: hidden; touch-action: none`;
  ours.destroy();
  document.querySelector('.pde-stage')!.replaceWith(stage);

  let view = drawing.view!;
  let frame = 0;
  const look = ({ x, y, k }: camera.Camera) =>
    stage.firstElementChild!.setAttribute('viewBox', `${x} ${y} ${cw / k} ${ch / k}`);
  const write = () => {
    frame = 0;
    stage.innerHTML = PD.renderSVG(PD.viewPage(view.views.inside, lib), { width: cw, height: ch });
    look(cam0);
  };
  const move = (dx: number, dy: number) => {
    const moves = JSON.parse(before);
    PD.edit.ops.setItemGeom(moves, idx, 'inside', part, { x: part.x + dx, y: part.y + dy });
    view = PD.applyMovesV2(auto, moves);
    PD.edit.refreshDimEnds(moves, view);
  };
  window.nudge = (dx) => {
    move(dx, 0);
    write();
  };

  const fingers = new Map<number, { down: PointerEvent; now: PointerEvent }>();
  const span = (one: PointerEvent, other: PointerEvent) => Math.hypot(one.x - other.x, one.y - other.y);
  stage.onpointerdown = (down) => {
    stage.setPointerCapture(down.pointerId);
    fingers.set(down.pointerId, { down, now: down });
  };
  stage.onpointermove = (now) => {
    fingers.get(now.pointerId)!.now = now;
    const [one, other] = fingers.values();
    if (other) {
      const factor = span(one.now, other.now) / span(one.down, other.down);
      look(PD.edit.camera.zoomAt(cam0, cw / 2, ch / 2, factor));
    } else {
      move((now.x - one.down.x) / cam0.k, (now.y - one.down.y) / cam0.k);
      if (!frame) frame = requestAnimationFrame(write);
    }
  };
  write();
}
