// What happens in a mounted editor. Commands change the state and emit; the stage, the tool strip, the status line,
// the Properties and the menu listen.

export interface EditorEvents {
  /** The editor's elements were built anew: listeners on the stage, the host and the side panel are added now. */
  attached(): void;
  /** Another panel was taken up. */
  loaded(): void;
  /** A tab is about to be shown, perhaps the same one: whatever floats over the stage closes. */
  shown(): void;
  /** The drawn layout or the tab may be another: the stage renders. Comes before `changed` and `refreshed`. */
  applied(): void;
  /** An undo step was recorded, undone or redone. */
  changed(kind: string): void;
  /** What the tool strip and the Properties show may have changed, without a step. */
  refreshed(): void;
  selected(): void;
  /** Another tool is active. */
  tool(): void;
  /** Something that the overlay or the pointer tip shows has changed. */
  overlay(): void;
  /** A drag, a pinch or the wheel made a step: the stage shows it with the next animation frame. */
  dragged(): void;
  /** The camera moved, also at each step of a pan or a pinch. */
  camera(): void;
  /** The camera came to rest, and the drawing is shown through it. */
  cameraApplied(): void;
  /** The pointer moved over the stage or left it, or the tool's hint is another. */
  status(): void;
  /** The wheel turned or a second finger came down: an open menu closes. */
  navigating(): void;
  /** The one selected shape is a text, and the user wants to type it. */
  editText(): void;
  /** The app goes to the background, where it may be ended: what is being typed counts now. */
  hiding(): void;
  /** The drawing was saved, and its draft is gone, but for one that is still offered. */
  saved(): void;
  destroyed(): void;
}
