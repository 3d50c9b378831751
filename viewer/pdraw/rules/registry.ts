// The registry of layout profiles: which one draws a panel, and with which constants.
import type { LayoutResult } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Rules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { clone, num, up } from '../base/values.ts';
import { DEFAULT_RULES } from './defaults.ts';

export interface ProfileDefinition {
  /** Whether it draws the panel. The model has no `profile` and no `incomer` yet. */
  when?: ((model: PanelModel) => boolean) | null;
  /** Lower is asked first. */
  order?: number;
  layout?: (model: PanelModel, rules: Rules, lib: SymbolLibrary) => LayoutResult;
  /** Its constants, which stored rules may override under its name. */
  defaults?: object;
}

export interface ProfileEntry extends ProfileDefinition {
  name: string;
  order: number;
  defaults: object;
}

const PROFILES = new Map<string, ProfileEntry>();

/** By a profile's old name: its present one. */
export const ALIASES = new Map<string, string>();

function register(anyCase: string, definition?: ProfileDefinition | null): ProfileEntry {
  const name = up(anyCase);
  const { when, order, layout, defaults } = definition ?? {};
  const entry = { name, when: when ?? null, order: num(order, 100), layout, defaults: defaults ?? {} };
  PROFILES.set(name, entry);
  DEFAULT_RULES.profiles[name] = clone(entry.defaults);
  return entry;
}

function alias(old: string, to: string): void {
  ALIASES.set(up(old), up(to));
}

function get(name: string): ProfileEntry | null {
  return PROFILES.get(up(name)) ?? PROFILES.get(ALIASES.get(up(name)) ?? '') ?? null;
}

/** In the order in which they are asked. */
function list(): ProfileEntry[] {
  return [...PROFILES.values()].sort((a, b) => a.order - b.order || (a.name < b.name ? -1 : 1));
}

/** A test that throws counts as a no. */
export function accepts(entry: ProfileEntry, model: PanelModel): boolean {
  try {
    return Boolean(entry.when?.(model));
  } catch {
    return false;
  }
}

/** The name of the first profile that accepts the panel, or empty. */
function pick(model: PanelModel): string {
  return list().find((entry) => accepts(entry, model))?.name ?? '';
}

export const profiles = { register, alias, get, list, pick };
