import type { PanelView } from '../../scene/contract.ts';

/** The live measuring tool on one view of a panel. */
export interface MeasureTool {
  /** Dimension lines on or off. */
  setAuto(on: boolean): void;
  /** Two-point mode; turning it off keeps the measures taken. */
  setManual(on: boolean): void;
  undo(): void;
  clear(): void;
  /** Repaints the overlay for the camera's present position; called after every rendered frame. */
  frame(): void;
  /** True when the tool took the tap. */
  consumesTap(event: { clientX: number; clientY: number }): boolean;
  active(): boolean;
  state(): { auto: boolean; manual: boolean; measures: number; pending: boolean };
  menu(anchor?: HTMLElement): void;
  closeMenu(): void;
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
  /** The panel's size in the catalogue, mm. */
  nominal?: () => { w: number; h: number; d: number } | null;
  onChange?: (state: ReturnType<MeasureTool['state']>) => void;
}

declare global {
  interface Window {
    /** The measuring module; a page without it has no measuring. */
    VaroL3DMeasure?: { attach(options: AttachOptions): MeasureTool };
  }
}
