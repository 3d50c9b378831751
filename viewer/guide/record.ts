// A feature guide as the app sends it.
import type { InitConfig } from '../bridge/contract.ts';

export interface GuideStep {
  /** CSS selector of the page element to circle. */
  target: string;
  title?: string;
  text?: string;
}

/** One guide as the app and the server send it: a short series of steps over one screen. */
export interface GuideRecord {
  /** What the server remembers as done or skipped. */
  id: string;
  steps: GuideStep[];
}

/** What the runner reads from every configuration that the app hands a page. */
export interface GuideConfig extends InitConfig {
  /** Colours of the overlay when they are to differ from the page's `theme`. */
  guide_theme?: string;
  /** All guides of the screen: what the ❓ button plays again. Without them the runner shows nothing at all. */
  guides_all?: GuideRecord[] | null;
  /** The guides due now. Null or absent when the app does not know yet; the runner then asks. */
  guides?: GuideRecord[] | null;
  /** True keeps the ❓ button away. */
  guide_fab_hidden?: boolean;
  /** The screen's name. The runner does not read it. */
  guide_screen?: string;
}

/** The runner's calls to the app. */
export interface GuideActions {
  guide_list: { ask: object; answer: { guides: GuideRecord[] } };
  guide_done: { ask: { id: string; result: 'done' | 'skipped' }; answer: object };
  guide_fab_hide: { ask: { hide: true }; answer: object };
}

/**
 * How a guide ended: watched to its end, skipped, '' when none of its steps could be shown, null when a replay was
 * closed.
 */
export type GuideResult = 'done' | 'skipped' | '' | null;

/** The guides of a list from outside that have an id and something to show. */
export function readGuides(list: unknown): GuideRecord[] {
  if (!Array.isArray(list)) return [];
  return (list as (GuideRecord | null)[]).flatMap((record) => {
    const steps = Array.isArray(record?.steps) ? record.steps.filter(Boolean) : [];
    return record?.id && steps.length > 0 ? [{ id: record.id, steps }] : [];
  });
}
