// What is known of one open drawing, in slices with one owner each. The window's state and the headless save both hold
// them flat; a function takes the narrowest slice that serves it.
import type { SymbolsAnswer } from '../actions.ts';
import type { Host } from '../base/host.ts';
import type { Layout, LayoutView } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Rules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import type { DrawnLayout, Engine, MovesDocument } from '../moves/document.ts';
import type { Basis } from './basis.ts';
import type { Description } from './description.ts';
import type { PanelAnswer } from './record.ts';

/** Which panel is asked for, of whom and for what. Written by the window, or by the headless save. */
export interface Origin {
  host: Host;
  /** The panel's id in Orvel. */
  orvelId(): number;
  /** The offer that is worked for, and its item; 0 for none. */
  webProjectId: number;
  webOfferItemId: number;
  /**
   * Every load puts a new function here, and the one before it answers false from then on. Take it before an `await`
   * and ask it after: `const { current } = S; await …; if (!current()) return;`
   */
  current(): boolean;
}

/** What the server said, and which drawing is open. Written by this folder. */
export interface Loaded {
  data: PanelAnswer;
  symAns: SymbolsAnswer;
  /** The title block's logo as a data URL. */
  logo: string | null;
  /** By variant key: the server's label. */
  vkLabels: Record<string, string>;
  /** The variant's key; empty for the panel as priced. */
  variant: string;
  /** 0 until it is saved. */
  drawingId: number;
  /** The edits are to become a further drawing of the variant. */
  asNew: boolean;
  /** 0 to 9; −1 when the variant has no place left. */
  slot: number;
  title: string;
  isDefault: boolean;
  /** Both as they were last read or stored. One that the user has touched differs, or is missing here. */
  described: Partial<Description>;
  /** The stored drawing that the moves were made on. The editor changes it when it restores a draft. */
  basis: Basis;
}

/** The drawing's choices, and what follows from them and the panel. Written by this folder. */
export interface Computed {
  engine: Engine;
  /** Of an SMDB: "varo3d", "drovik", or empty to let the profile decide. */
  layoutMode: string;
  /** Null follows the project's specification. */
  deadFront: boolean | null;
  rules: Rules;
  lib: SymbolLibrary;
  model: PanelModel;
  /** The automatic layout, without the user's moves. */
  auto: Layout;
  sld: LayoutView;
}

/** What a change of the panel's lines has done to the edits since the drawing was opened. Written by this folder. */
export interface Followed {
  /** Tags of parts whose edits were lost, since the panel no longer has them. */
  lostEdits: string[];
  /** The edits have followed their parts to a changed layout. */
  hasFollowed: boolean;
  /** How parts lay on each other before, as patterns. */
  meantOverlaps: string[];
}

/** The user's work. Written by the editor, and by the window between the editor's steps. */
export interface Edited {
  moves: MovesDocument;
  /** The layout as drawn; null while loading and after a failure. */
  view: DrawnLayout<Layout> | null;
  /** Pids of placements and ids of shapes. */
  sel: string[];
  /** "front", "inside", "inside_cov", "sld", "sheets" or "sizing". */
  tab: string;
  /** There are unsaved changes. */
  dirty: boolean;
}
