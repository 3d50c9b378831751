// What happens in a drawing window. Lower modules emit these on `S.events`; open.ts connects the listeners.

export interface WindowEvents {
  /** Another panel, variant or drawing is being loaded: what belongs to the one before must close. */
  loading(): void;
  /** The panel is drawn and shown. */
  loaded(): void;
  /** The layout or the tab changed: everything is painted, the canvas too. */
  drawingChanged(): void;
  /** Something that bar, popover, chips, alert line, details, side head or foot show changed. The canvas stays. */
  statusChanged(): void;
  busyChanged(): void;
  closed(): void;
}
