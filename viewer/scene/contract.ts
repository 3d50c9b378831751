// The types through which screens use the 3D view.
import type * as Three from 'three';
import type { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import type { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import type { ModelPart } from './record.ts';

/** The 3D library as the view uses it; loaded on first use, so everybody gets it handed over. */
export type SceneLibrary = typeof Three & {
  OrbitControls: typeof OrbitControls;
  GLTFLoader: typeof GLTFLoader;
};

/**
 * How a screen wants the model drawn. The view asks for every part on each repaint; the screen keeps its switches to
 * itself.
 */
export interface PaintRule {
  /** The part is drawn, tapped, fitted and labelled. */
  shown: (part: ModelPart) => boolean;
  /** Opacity of enclosure and doors in percent; 100 = solid, and taps stop at them. */
  opacity: () => number;
  /** The user prefers reduced motion: flights land at once. */
  still: boolean;
}

/** What the screen wants to hear of. */
export interface ViewHooks {
  /** After every rendered frame. */
  frame?: () => void;
  /** The user moves the camera. */
  move?: () => void;
  /** The graphics context was lost, or came back. */
  lost?: () => void;
  restored?: () => void;
  /** A line for the app's log. */
  log?: (text: string) => void;
}

/** Anything that can be framed. */
export type Framed = Pick<ModelPart, 'meshes'>;

export type DirectionName = 'front' | 'back' | 'side' | 'top' | 'iso';

/** Frame of the capture mode, in pixels of the stage. */
export interface StageFrame {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A place on a surface in its pixels; `behind` when the camera cannot see it. */
export interface SurfacePoint {
  x: number;
  y: number;
  behind: boolean;
}

/** Where a world point lies on a surface. */
export type Projection = (point: Three.Vector3) => SurfacePoint;

/** Something about each side of a frame or a picture, pixels. */
export interface Sides {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** How the visible model is fitted into a frame over the stage; sizes in stage pixels. */
export interface FrameFit {
  /** The frame's size and the stage's height. */
  fw?: number;
  fh?: number;
  H?: number;
  /** The view shift that brings the camera's target to the middle of the frame. */
  shift?: number;
  /** A standard direction; the present angle without one. */
  dir?: string;
  /** Share of the frame that stays free on each side: 0.06 unless given, at most 0.3. */
  margin?: number;
  /**
   * How wide a strip at each side is needed for something else. Told by the camera that sees the model alone, and where
   * its outermost points are then drawn on the stage.
   */
  beside?: (camera: Three.PerspectiveCamera, model: Sides) => Sides;
  animate?: boolean;
}

/**
 * One panel's model on the stage. Other modules wrap `paint` and the renderer's `render`: always call them through
 * the object.
 */
export interface PanelView {
  L: SceneLibrary;
  renderer: Three.WebGLRenderer;
  scene: Three.Scene;
  cam: Three.PerspectiveCamera;
  ctl: OrbitControls;
  model: Three.Object3D | null;
  objs: Map<string, ModelPart>;
  list: ModelPart[];
  /** Every mesh in traversal order; a new array on every load or clear. */
  meshes: Three.Mesh[];
  sel: string | null;
  selSet: Record<string, 1> | null;
  dead: boolean;
  lost: boolean;
  edgesOn: boolean;
  /** Parts with meshes per display group, and `doorDevs`. */
  counts: Record<string, number>;
  /** Half the diagonal of the model's box, metres. */
  radius: number;
  dir: string;
  edgeGen: number;
  /** Taps reach through enclosure and doors whatever the see-through setting. */
  seeAll: boolean;

  render(): void;
  setBg(mode: string): void;
  paint(): void;
  isVisible(part: ModelPart | null | undefined): boolean;
  load(bytes: ArrayBuffer, done: (problem: { stale: true } | Error | null) => void): void;
  setEdges(on: boolean): void;
  size(part: Framed): Three.Vector3;
  box(part?: Framed | null, all?: boolean): Three.Box3;
  setShift(px: number, animate?: boolean): void;
  view(name?: string | null, part?: Framed | null, animate?: boolean, cover?: number): void;
  clear(): void;
  fit(animate?: boolean): void;
  flyCam(position: Three.Vector3, target: Three.Vector3, animate?: boolean): void;
  focus(part: ModelPart, cover?: number): void;
  select(id: string | null): ModelPart | null;
  selectSet(ids: readonly string[]): number;
  pick(x: number, y: number): ModelPart | null;
  screen(part: ModelPart, width: number, height: number): SurfacePoint;
  /**
   * Hands over the view as it is now as a PNG, or null when that fails. `draw` paints on it; `k` is its pixels for
   * each pixel of the stage.
   */
  shot(
    callback: (png: Blob | null) => void,
    draw?: (surface: CanvasRenderingContext2D, k: number) => void,
  ): void;
  /** Brings the camera as near as the frame allows; false when there is nothing to fit. */
  fitFrame(options?: FrameFit): boolean;
  /**
   * What a frame on a stage of `width` × `height` shows, as a picture of its own size. `draw` paints on it while the
   * projection leads into the picture.
   */
  renderCrop(
    pictureWidth: number,
    pictureHeight: number,
    frame: StageFrame,
    width: number,
    height: number,
    background?: string,
    draw?: (surface: CanvasRenderingContext2D, project: Projection) => void,
  ): HTMLCanvasElement;
  dispose(): void;
}
