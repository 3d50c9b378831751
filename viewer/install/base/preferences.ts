// The switches and the filter that this device remembers.
import { recallJson, rememberJson } from '../../kit/storage.ts';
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

/** Reads them all into the state. The configuration has to be there: it is part of the keys. */
export function recallPreferences(): void {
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
