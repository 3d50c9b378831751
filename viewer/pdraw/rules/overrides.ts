// The rules in force: the site's stored overrides laid over the built-in rules. One value of the wrong kind would stop
// every drawing of the company, so such values are passed over.
import type { Rules } from '../base/rules.ts';
import { clone, deepMerge, isObj, own } from '../base/values.ts';
import { DEFAULT_RULES } from './defaults.ts';
import { ALIASES } from './registry.ts';

type Tree = Record<string, unknown>;

/** Form 4 reads these leniently, and gives null a meaning of its own. */
const TAKEN_AS_STORED = new Set(['profiles.F4.defs', 'profiles.F4.spaces', 'profiles.F4.phase_types']);

/** The sizes of the pages: with 0 or less no file could be made. */
const ABOVE_ZERO = new Set(['sheet.w', 'sheet.h', 'sheet.jpg_w', 'sheet.jpg_h']);

/** Rows of a bound and a value, of which readers take the last when no bound is high enough. */
const isLookupTable = (list: unknown[]) =>
  list.length > 0 &&
  list.every((row) => Array.isArray(row) && row.length === 2 && typeof row[0] === 'number');

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : isObj(value) ? 'object' : 'plain');

/** Whether a stored value can stand in for the built-in one. */
function fits(builtIn: unknown, stored: unknown, path: string): boolean {
  if (stored === null || kindOf(stored) !== kindOf(builtIn)) return false;
  if (ABOVE_ZERO.has(path) && Number(stored) <= 0) return false;
  if (typeof builtIn === 'number')
    return Number.isFinite(typeof stored === 'string' && stored.trim() ? +stored : stored);
  if (!Array.isArray(builtIn) || !Array.isArray(stored)) return true;
  if (!stored.length) return path !== 'sizes.mccb' && !isLookupTable(builtIn);
  if (path === 'sizes.mccb')
    return stored.every((row) => isObj(row) && hasNumbers(row, ['a', 'w3', 'w4', 'h']));
  if (isLookupTable(builtIn)) return stored.every((row) => Array.isArray(row) && hasNumbers(row, [0, 1]));
  return !builtIn.length || stored.every((row) => row !== null && kindOf(row) === kindOf(builtIn[0]));
}

const hasNumbers = (row: object, keys: (string | number)[]) =>
  keys.every((key) => typeof (row as Tree)[key] === 'number');

/** Takes what does not fit out of `stored`, and answers the paths of it. Numbers stored as texts become numbers. */
function prune(builtIn: Tree, stored: Tree, parent = ''): string[] {
  return Object.entries(stored).flatMap(([key, value]) => {
    const path = parent + key;
    const standard = own(builtIn, key);
    if (standard == null || TAKEN_AS_STORED.has(path)) return [];
    if (!fits(standard, value, path)) {
      delete stored[key];
      return [path];
    }
    if (typeof standard === 'number') stored[key] = Number(value);
    return isObj(standard) ? prune(standard, value as Tree, `${path}.`) : [];
  });
}

/** Overrides stored under a profile's old name keep working; the new name's win. */
function followAliases(overrides: Tree): void {
  const { profiles } = overrides;
  if (!isObj(profiles)) return;
  for (const [old, name] of ALIASES) {
    const underOldName = profiles[old];
    if (isObj(underOldName)) profiles[name] = deepMerge(underOldName, profiles[name]);
  }
}

function readOverrides(stored: unknown): { overrides: Tree; ignored: string[] } {
  const overrides = isObj(stored) ? clone(stored) : {};
  followAliases(overrides);
  return { overrides, ignored: prune({ ...DEFAULT_RULES }, overrides) };
}

/** New rules from the stored overrides. Objects merge level by level; lists replace whole. */
export function rulesWith(stored?: unknown): Rules {
  return deepMerge(DEFAULT_RULES, readOverrides(stored).overrides);
}

/** The paths of the stored values that `rulesWith` passes over, such as "sheet.margin". */
export function ignoredOverrides(stored: unknown): string[] {
  return readOverrides(stored).ignored;
}
