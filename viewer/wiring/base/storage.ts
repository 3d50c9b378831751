// What the screen remembers on this device. A view-only screen reads it and writes nothing.
import { recallJson, rememberJson } from '../../kit/storage.ts';
import { C, F } from '../state.ts';

export const lsGet = recallJson;

export function lsSet(key: string, value: unknown): void {
  if (!C.view) rememberJson(key, value);
}

export const fltKey = () => `wsf_flt_${C.projectId ?? 0}`;
export const grpKey = () => `wsf_grp_${C.projectId ?? 0}_${F.loc}`;
export const tapsKey = () => `wsf_taps_${C.projectId ?? 0}_${C.eid || 0}_${F.loc}`;
export const seqKey = () => `varo_orvel_wsf_seq_${C.eid || 0}`;

/** The remembered switches of the state, with their keys. */
const SWITCHES = {
  dn: 'wsf_dn',
  dnlab: 'wsf_dnlab',
  detOpen: 'wsf_det',
  d3Open: 'wsf_d3',
  toolsOpen: 'wsf_tools',
  focus: 'wsf_focus',
} as const;

export type Switch = keyof typeof SWITCHES;

/** Takes the stored switches. One without a stored 1 or 0 stays as it starts. */
export function recallSwitches(): void {
  for (const name of Object.keys(SWITCHES) as Switch[]) {
    const stored = lsGet(SWITCHES[name]);
    if (stored === 0 || stored === 1) F[name] = stored === 1;
  }
}

export function setSwitch(name: Switch, on: boolean): void {
  F[name] = on;
  lsSet(SWITCHES[name], on ? 1 : 0);
}

/** Hints of this visit: where nothing can be stored, each still shows only once. */
const hinted = new Set<string>();

/** True the first time that a hint is due on this device. */
export function firstTime(key: 'wsf_fhint' | 'wsf_tophint'): boolean {
  if (hinted.has(key) || lsGet(key)) return false;
  hinted.add(key);
  lsSet(key, 1);
  return true;
}
