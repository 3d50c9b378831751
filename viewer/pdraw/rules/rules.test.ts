/*
 * Checks the way from registered profiles and stored overrides to the rules in force, and from
 * those rules to the symbol of a part. The registrations below run when the module loads and write
 * into the shared registry and `DEFAULT_RULES`, so the later tests see them. The first test adds
 * one more profile, which stays for the rest of the run. The last group ties the parts together:
 * it lays overrides over the built-in rules and looks the resulting keys up in the sample library.
 */
import { describe, expect, it } from 'vitest';
import { sampleSymbols } from '../../../devapp/sample/symbols/index.ts';
import { sha1ish } from '../base/hashes.ts';
import { normalize } from '../model/normalize.ts';
import { DEFAULT_RULES } from './defaults.ts';
import { library, type SymbolSubject, symbolFor } from './library.ts';
import { ignoredOverrides, rulesWith } from './overrides.ts';
import { profiles } from './registry.ts';

/**
 * Rows of two with a number first are what `overrides.ts` takes for a lookup table. That is why an
 * empty list in place of `gaps` is refused further down.
 */
const gaps = [
  [160, 15],
  [1e9, 30],
];
// Accepts any panel, so it is the fallback of these tests. The nested `door` is there to show that
// objects merge below the first level.
profiles.register('wall', { order: 20, when: () => true, defaults: { top: 50, gaps, door: { w: 1 } } });
profiles.alias('old', 'wall');
// The name must be F4, because the paths that are taken as stored are written out with it.
profiles.register('F4', {
  order: 10,
  // Parsing "!" throws. With order 10 this profile is asked before WALL, so a throw that was not
  // caught would stop the choice, and one counted as a yes would win it.
  when: () => JSON.parse('!'),
  defaults: { spaces: [100], defs: { a: [1] } },
});

it('asks the profiles in their order, and a test that throws says no', () => {
  expect(normalize({}).profile).toBe('WALL');
  // Has the same order as WALL, so the name decides and ALSO is asked first. It takes panels of
  // type DB and leaves the others to WALL, which is why the line before had to run without it.
  profiles.register('also', { order: 20, when: ({ type }) => type === 'DB' });
  expect(normalize({ panel: { type: 'db' } }).profile).toBe('ALSO');
  // An alias is found in any case, and a name that objects inherit finds no profile.
  expect([profiles.get('Old')?.name, profiles.get('constructor')]).toEqual(['WALL', null]);
});

describe('stored overrides', () => {
  // The values under OLD are laid beneath those under WALL: `top` is 90 from the new name, while
  // `door.w` is 2 from the old one. The text '17.5' becomes a number, and `din_h` keeps its
  // built-in 90.
  it('merge into a copy of the built-in rules, lists whole, also from a profile’s old name', () => {
    const map = [{ sym: 'X' }];
    const rules = rulesWith({
      map,
      sizes: { pole_w: '17.5' },
      profiles: { OLD: { top: 80, door: { w: 2 } }, WALL: { top: 90 } },
    });
    expect(rules).toMatchObject({
      map,
      sizes: { pole_w: 17.5, din_h: 90 },
      profiles: { WALL: { top: 90, door: { w: 2 } } },
    });
    // Writes into the merged rules, then builds new ones from a text, which counts as no
    // overrides. A margin of 10 proves that the write did not reach the built-in rules.
    rules.sheet.margin = 99;
    expect(rulesWith('nothing').sheet.margin).toBe(10);
  });

  // The path names the highest value that does not fit. With `sizes: 7` the whole branch goes, and
  // an `mccb` row without its widths and height drops the list, not just the row. A `jpg_w` of 0
  // is a number, but page sizes must be above zero.
  it.each<[object, string]>([
    [{ sheet: null }, 'sheet'],
    [{ map: {} }, 'map'],
    [{ map: [null] }, 'map'],
    [{ sizes: 7 }, 'sizes'],
    [{ sheet: { margin: null } }, 'sheet.margin'],
    [{ sheet: { w: 'wide' } }, 'sheet.w'],
    [{ sheet: { jpg_w: 0 } }, 'sheet.jpg_w'],
    [{ sizes: { mccb: [] } }, 'sizes.mccb'],
    [{ sizes: { mccb: [{ a: 100 }] } }, 'sizes.mccb'],
    [{ profiles: { WALL: { gaps: [] } } }, 'profiles.WALL.gaps'],
    [{ profiles: { WALL: { door: [] } } }, 'profiles.WALL.door'],
  ])('%j is passed over, and named', (stored, path) => {
    expect(rulesWith(stored)).toEqual(DEFAULT_RULES);
    // The same `stored` can be read twice because unfit values are deleted from a clone of it.
    expect(ignoredOverrides(stored)).toEqual([path]);
  });

  // Elsewhere null would be refused, and so would an object in place of the list `a`. These paths
  // are skipped before either check, so both arrive unchanged.
  it('lets Form 4 empty its lists', () => {
    expect(rulesWith({ profiles: { F4: { spaces: null, defs: { a: { 5: 600 } } } } }).profiles.F4).toEqual({
      spaces: null,
      defs: { a: { 5: 600 } },
    });
  });
});

describe('the library', () => {
  const geom = { prims: [] };
  // Geometry comes as JSON text or as an object. The first two rows are one symbol in a brand's
  // form and in the neutral form; '{' is no valid JSON, so TORN has no geometry.
  const stored = [
    { key: 'mcb_1p', brand: 'ABB', geom: JSON.stringify(geom), w: 0, w_mm: '50', sym_ver: 3 },
    { key: 'MCB_1P', geom },
    { key: 'GONE', geom, deleted: '1' },
    { key: 'TORN', geom: '{' },
  ];

  it('prefers the brand’s form, and leaves out what is deleted or has no geometry', () => {
    // A `w` of 0 gives way to `w_mm`, so '50' is read as 50. No height is stored, so it is 10, and
    // `sym_ver` stands in for the absent `ver`.
    expect(library(stored, 'abb').get('mcb_1p')).toMatchObject({
      brand: 'abb',
      w: 50,
      h: 10,
      ver: 3,
      kind: 'device',
    });
    expect(library(stored, 'siemens').get('MCB_1P')?.brand).toBe('');
    // The revision covers both forms whichever brand is asked for, in the order of the list. GONE
    // and TORN have no share in it, and a symbol without a version counts as 1.
    expect(library(stored).rev).toBe(sha1ish('[["MCB_1P","abb",3],["MCB_1P","",1]]'));
  });

  const full = library(sampleSymbols());
  // A 3-pole breaker of 63 A, of which each case below changes just the fields that it is about.
  const part = (fields: Partial<SymbolSubject>): SymbolSubject => ({
    role: 'feeder',
    device: 'mccb',
    poles: 3,
    current: 63,
    def_id: 1234,
    ...fields,
  });

  // The last four cases follow the order of the sources. A definition's key wins over the map,
  // unless the library lacks it. 'xt1.dwg' is looked up as XT1. In the replaced map, MISSING is
  // passed over and `MCB_{P}` with 3 poles gives MCB_3P.
  it.each<[Partial<SymbolSubject>, object, string]>([
    [{ poles: 2 }, {}, 'MCCB_3P'],
    [{ device: 'rcbo' }, {}, 'RCBO_4P'],
    [{ device: 'isolator', poles: 1 }, {}, 'ISO_2P'],
    [{ device: 'isolator', current: 160 }, {}, 'MCCB_3P'],
    [{ role: 'starter', device: 'dol', sframe: 'mpcb' }, {}, 'DOL_STARTER_MPCB'],
    [{ device: 'other' }, {}, 'GENERIC_BOX'],
    [{}, { defs: { 1234: { inside: 'spd' } } }, 'SPD'],
    [{}, { defs: { 1234: { inside: 'missing' } } }, 'MCCB_3P'],
    [{ acad_internal: 'xt1.dwg' }, { acad: { XT1: 'MPCB' } }, 'MPCB'],
    [{}, { map: [{ sym: 'MISSING' }, { sym: 'MCB_{P}' }] }, 'MCB_3P'],
  ])('chooses for %j under %j', (fields, overrides, key) => {
    expect(symbolFor(part(fields), 'inside', rulesWith(overrides), full)).toBe(key);
  });
});
