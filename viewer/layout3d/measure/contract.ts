// The types by which the measuring tool and the page meet.
import type { Vector3 } from 'three';
import type { PanelView, Projection, SurfacePoint } from '../../scene/contract.ts';
import type { Vec3 } from '../../scene/vectors.ts';
import type { analyze } from './analysis.ts';
import type { AR } from './arabic.ts';
import type { draw, drawLegend, drawPrims, PictureOptions } from './canvas.ts';
import type { layout } from './layout.ts';
import type { legendLines } from './legend.ts';
import type { DEF } from './limits.ts';
import type { Measure, MeasureAnalysis, NominalSize } from './record.ts';
import type { svgOf } from './svg.ts';

/** A snapshot of what the tool shows. */
export interface MeasureState {
  /** Dimensions of the panel; measuring between two points. */
  auto: boolean;
  manual: boolean;
  /** How many distances were measured, and which. */
  measures: number;
  list: Measure[];
  /** A measure waits for its second point. */
  pending: boolean;
  res: MeasureAnalysis | null;
}

/** The live measuring tool on one view of a panel. */
export interface MeasureTool {
  /** Dimension lines on or off. */
  setAuto(on: boolean): void;
  /** Two-point mode; turning it off keeps the measures taken. */
  setManual(on: boolean): void;
  /** Takes back the first point of a measure, else the last measure. */
  undo(): void;
  clear(): void;
  /** Repaints the overlay for the camera's present position; called after every rendered frame. */
  frame(): void;
  /** True when the tool took the tap. */
  consumesTap(event: { clientX: number; clientY: number; pointerType?: string }): boolean;
  /**
   * Paints on a W × H picture of `k` pixels for each pixel of the stage what the stage shows; with `dims` the panel's
   * dimensions in any case.
   */
  draw(
    g: CanvasRenderingContext2D,
    proj: Projection,
    k: number,
    W: number,
    H: number,
    opt?: PictureOptions & { dims?: boolean },
  ): void;
  /** Leads from the world to a picture of the whole stage with `k` pixels for each of its pixels. */
  proj(k: number): (point: Vec3 | Vector3) => SurfacePoint;
  /** The legend's lines now. */
  legend(): string[];
  /** The sizes of the view's model; null without one. */
  analysis(): MeasureAnalysis | null;
  /** Dimensions, two-point mode or measures are there. */
  active(): boolean;
  state(): MeasureState;
  /** Opens the menu under the anchor, or closes it. */
  menu(anchor?: HTMLElement): void;
  closeMenu(): void;
  /** Takes everything off the stage; the tool then does nothing any more. */
  dispose(): void;
}

/** What the measuring tool needs to know of the page that it joins. */
export interface AttachOptions {
  /** The view's 3D library, the view, and the element around its canvas. */
  T: PanelView['L'];
  V: PanelView;
  stage: HTMLElement;
  /** "ar" for Arabic. */
  lang: string;
  /** A button that lights up while the tool shows anything; pages with several light them themselves. */
  chip?: HTMLElement;
  /** Fingers measure here, not a mouse. */
  phone?: boolean;
  /** The ground behind the model is dark. */
  dark?: () => boolean;
  /** The panel's size in the catalogue. */
  nominal?: () => NominalSize | null;
  onChange?: (state: MeasureState) => void;
}

/** Everything that measures panels. All but `attach` works without a page. */
export interface MeasureModule {
  VERSION: string;
  analyze: typeof analyze;
  layout: typeof layout;
  svgOf: typeof svgOf;
  drawPrims: typeof drawPrims;
  drawLegend: typeof drawLegend;
  legendLines: typeof legendLines;
  draw: typeof draw;
  attach(options: AttachOptions): MeasureTool;
  AR: typeof AR;
  DEF: typeof DEF;
}

declare global {
  interface Window {
    /** The measuring module; a page without it has no measuring. */
    VaroL3DMeasure?: MeasureModule;
  }
}
