// What the screen starts with: the app's configuration, and the switches and the filter that this device remembers.

import { numberOf } from '../../kit/json-values.ts';
import { recallJson, rememberJson } from '../../kit/storage.ts';
import type { InstallConfig } from '../actions.ts';
import { C, F } from '../state.ts';

const keys = () => ({
  flt: `inst_flt_${C.projectId ?? ''}`,
  who: `inst_who_${C.eid}`,
  inc: `inst_inc_${C.eid}`,
  detOpen: 'inst_det',
  focus: 'inst_focus',
  inside: 'inst_inside',
});

type Preference = keyof ReturnType<typeof keys>;

/** Keeps the configuration, and reads what is remembered for its user and project. */
export function takeConfig(config: InstallConfig): void {
  const { me, eid, tech, view, pending } = config;
  Object.assign(C, config, { me: String(me ?? ''), eid: numberOf(eid), tech: !!tech, view: !!view });
  F.pending = numberOf(pending);

  const stored = (name: Preference) => recallJson(keys()[name]);
  const filter = stored('flt');
  F.flt = filter === 'open' || filter === 'done' ? filter : 'all';
  for (const name of ['who', 'inc', 'detOpen', 'focus'] as const) F[name] = stored(name) === true;
  F.inside = Boolean(stored('inside'));
}

/** Sets one in the state and stores it: `setPreference('inside', true)`. */
export function setPreference<Name extends Preference>(name: Name, value: (typeof F)[Name]): void {
  F[name] = value;
  rememberJson(keys()[name], value);
}
