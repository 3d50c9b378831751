// The panel as the server has it now, read right before something is stored or sent: colleagues may have changed its
// lines, or saved the same drawing, since the window last read it.
import type { ApiResult } from '../../base/host.ts';
import { errText } from '../../base/texts.ts';
import { hasOtherLines, messageOf, NOT_MADE, panelNow } from '../../drawing/fetch.ts';
import type { PanelAnswer } from '../../drawing/record.ts';
import type { Loaded } from '../../drawing/state.ts';
import { computeDisc } from '../redraw.ts';
import { panelName, type ShellState } from '../state.ts';
import { PANEL_CHANGED } from '../status/items.ts';
import { followPanel } from './rekeying.ts';

type PanelNow = ApiResult<PanelAnswer>;

/** The panel that a piece of work was started for. */
export interface OpenPanel {
  orvelId: number;
  name: string;
  /** That drawing is still the open one. */
  current(): boolean;
  /** Reads it again, also when another one is open by now. Never rejects. */
  read(place?: Partial<Pick<Loaded, 'drawingId' | 'variant' | 'asNew'>>): Promise<PanelNow>;
}

export function openPanel(S: ShellState): OpenPanel {
  const { current } = S;
  const orvelId = S.orvelId();
  const asked = { ...S, orvelId: () => orvelId };
  const read: OpenPanel['read'] = (place) => panelNow({ ...asked, ...place });
  return { orvelId, name: panelName(S), current, read };
}

/** An error, with the panel's name when another one is open by now. */
export function showError({ host }: ShellState, { current, name }: OpenPanel, text: string): void {
  host.toast(current() ? text : `${name}: ${text}`, 'err');
}

/** Tells why a step towards Orvel was not taken. */
export function showNotSent(S: ShellState, panel: OpenPanel, why: string): void {
  showError(S, panel, `${S.T('Nothing was sent to Orvel')}: ${why}`);
}

export const whyUnread = ({ host, T }: ShellState, now: PanelNow) =>
  errText(host, now, T('the panel could not be read'));

/**
 * Draws the panel with the lines that somebody has changed, for the user to decide on. Answers what is still to be told: a
 * panel that shows them already, or is no longer open, has no notice of them.
 */
export async function showNewLines(S: ShellState, panel: OpenPanel, now: PanelAnswer): Promise<string> {
  const { orvelId, current } = panel;
  if (S.qstat[orvelId]) S.qstat[orvelId].stale = true;
  // A half-done change in Orvel has an alert of its own, and its next step carries the moves over.
  if (!current() || S.pre || !hasOtherLines(now, S.data)) return S.T(PANEL_CHANGED);
  let problem = '';
  const followed = await followPanel(S).catch((failure) => void (problem = messageOf(failure)));
  if (!followed) return current() ? problem || S.T(NOT_MADE) : S.T(PANEL_CHANGED);
  S.data.stale = true;
  S.keepStale = false;
  delete S.alertHidden.stale;
  computeDisc(S);
  S.events.emit('drawingChanged');
  return '';
}
