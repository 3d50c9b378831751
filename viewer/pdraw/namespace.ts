// VaroPanelDraw, the one object at which the tool's scripts meet. The entry files fill it; our own code imports what it
// needs, and reads from here only what may be missing or replaced, at the time of the call.
import type { Host } from './base/host.ts';
import type { LayoutResult, LayoutView } from './base/layout.ts';
import type { PanelModel } from './base/model.ts';
import type { Primitive } from './base/primitive.ts';
import type { Rules } from './base/rules.ts';
import type { SymbolLibrary } from './base/symbol.ts';
import type { MountEditor } from './editor/contract.ts';
import type { MountSizing } from './sizing/contract.ts';

/** What the layout dispatch asks of the V3D-style engine. */
export interface LayoutEngine {
  /** The data file in force. */
  readonly data?: { build?: unknown } | null;
  setData?(file: unknown): void;
  familyFor(model: PanelModel, rules?: Rules): string | null;
  layout(model: PanelModel, rules: Rules, lib: SymbolLibrary, family: string): LayoutResult | null;
}

export interface Namespace {
  /** Missing when its script did not load: the profiles then draw every panel. */
  v3d?: LayoutEngine;
  /** Missing when its script did not load: the window then only shows the drawing. */
  edit?: { mount?: MountEditor; [member: string]: unknown };
  /** Until its script has loaded, a `mount` that does nothing stands here, with `stub` set. */
  sizing?: { mount: MountSizing; stub: boolean; [member: string]: unknown };
  /** Opens the drawing window. */
  open?(host: Host, options: object): unknown;
  /** Whoever replaces it changes every output. */
  viewPrims?: (view: LayoutView, lib: SymbolLibrary) => Primitive[];
  /** Width by height of the logo, once its picture has decoded. */
  logoAr?: number;
  /** The members that are only published, for callers outside. */
  [member: string]: unknown;
}

export const PD: Namespace = {};

declare global {
  interface Window {
    VaroPanelDraw?: Namespace;
  }
}
