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
