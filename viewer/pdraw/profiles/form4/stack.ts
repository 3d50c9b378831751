// The compartments of one section: the order of its parts from the cable entry on, and the height at which each stands.
import { r2 } from '../../base/values.ts';
import type { F4Constants } from './constants.ts';
import { takeFrom } from './fill.ts';
import type { CableEntry } from './order.ts';
import { type F4Function, type F4Part, f4IsIncomer } from './parts.ts';
import type { Compartment, F4RunSection } from './sections.ts';

/** Reorders the section's parts and answers them; the first is the one at the cable entry. */
export function f4OrderParts(section: F4RunSection, entry: CableEntry, P: F4Constants): F4Part[] {
  const parts = [...section.parts];
  const take = (wanted: F4Function) => takeFrom(parts, ({ fn }) => fn === wanted);
  const apfc = take('APFC');
  const starters = take('Starter').sort((a, b) => a.current - b.current || a.kw - b.kw);
  const feeders = take('Feeder').sort((a, b) => a.current - b.current);
  const spaces = take('Space');

  for (const part of [...feeders, ...starters]) parts.splice(entry === 'top' ? 0 : parts.length, 0, part);
  for (const door of spaces) parts.splice(parts.length && f4IsIncomer(parts[0]) ? 1 : 0, 0, door);
  for (const part of apfc) parts.splice(entry === 'top' ? parts.length : 0, 0, part);
  const trimAt = parts.findIndex(({ space, h }) => space && h === P.space_trim);
  if (trimAt > 0) parts.unshift(...parts.splice(trimAt, 1));
  section.parts = parts;
  return parts;
}

/** Stacks the parts upwards from a bottom entry; a top entry mirrors that. Answers them from the entry on. */
export function f4Stack(section: F4RunSection, entry: CableEntry, P: F4Constants): Compartment[] {
  const base = P.body_h + P.plinth - P.first_y;
  let stacked = 0;
  const compartments = f4OrderParts(section, 'bottom', P).map((part) => {
    const y = entry === 'top' ? base - P.functional + stacked : base - stacked - part.h;
    stacked += part.h;
    return { part, y: r2(y), h: part.h };
  });
  section.comps = [...compartments].sort((a, b) => a.y - b.y);
  return compartments;
}
