// The types by which route mode and the page meet.
import type { VaroBridge } from '../../bridge/contract.ts';
import type { Layout3dState, RouteRequest } from '../state.ts';
import type { guard, outside } from './fit.ts';
import type { tube } from './tube.ts';
import type { isDoor } from './wire.ts';

/** What route mode needs of the page that it joins. */
export interface RouteOptions {
  /** The page's live state. */
  S: Pick<Layout3dState, 'view' | 'cur' | 'opacity' | 'doors'>;
  /** The wires to step through; keeps the route document for the next route mode. */
  cfg: RouteRequest;
  bridge: Pick<VaroBridge, 'call'>;
  toast(text: string, tone?: 'warn'): void;
  /** The element around the view's canvas. */
  stage: HTMLElement;
  /** How many pixels of the stage's width the page's own tools cover at the right side; below 0 at the left. */
  aside?: () => number;
  /** "ar" for Arabic. */
  lang: string;
  /** Closes the page. */
  leave(): void;
}

/** Route mode on one view. */
export interface RouteSession {
  /** The view was painted, or has drawn a frame. */
  fx(): void;
  frame(): void;
  /** It was not stopped and its view still lives. */
  alive(): boolean;
  /** True when a duct was touched, whose wires are then listed. Client pixels. */
  tap(x: number, y: number): boolean;
  /** Closes the list of a duct's wires. False when none was open. */
  back(): boolean;
  /** Takes everything off the stage. */
  stop(): void;
}

/** Draws the ways of a panel's wires through its ducts. */
export interface RouteModule {
  open(options: RouteOptions): RouteSession;
  guard: typeof guard;
  outside: typeof outside;
  tube: typeof tube;
  isDoor: typeof isDoor;
}

declare global {
  interface Window {
    /** The route overlay; a page without it shows no routes. */
    VaroRoute3d?: RouteModule;
  }
}
