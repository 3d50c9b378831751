/*
 * Checks what a part's card offers to staff and to customers, and how a bar's section and the tag
 * for the drawing are read from text. The tests share two page states that differ only in three
 * switches. Each builds its parts from a bare device and overrides just the fields that decide the
 * case.
 */
import { expect, it } from 'vitest';
import type { ModelPart } from '../../scene/record.ts';
import { freshState } from '../state.ts';
import { bendAble, dsAble, infoAble, pnSection, wiresAble } from './card-permissions.ts';
import { drawTag } from './wire-filter.ts';

/**
 * The cast lets fields such as `id` and `meshes` be absent, so a rule that starts to read them
 * gets undefined here.
 */
const part = (given: Partial<ModelPart>) =>
  ({ kind: 'device', group: 'devices', tag: '', dt: '', pns: [], ...given }) as ModelPart;
const cur = { ab: new ArrayBuffer(0), sha: '', exportId: 1, panel: '' };
const staff = { ...freshState(), staffUi: true, pns: true, wiresOn: true, cur };
const customer = { ...freshState(), cur };

// The enclosure has a part number and the other two have none, so the answers for staff and
// customers come out exactly opposite.
it('offers datasheets by part numbers to staff, by what a part is to customers', () => {
  const sheet = part({ kind: 'enclosure', group: 'enclosure', tag: '-A1', pns: ['FR-600'] });
  const bar = part({ kind: 'copper', group: 'copper' });
  const lamp = part({ tag: '-H1' });
  expect([sheet, bar, lamp].map((one) => dsAble(one, staff))).toEqual([true, false, false]);
  expect([sheet, bar, lamp].map((one) => dsAble(one, customer))).toEqual([false, true, true]);
  expect(infoAble(lamp, customer)).toBe(true);
});

it('offers bending for bars, not for what holds them', () => {
  const bar = (pns: string[]) => part({ kind: 'copper', group: 'copper', pns });
  expect(['CU-40X10', 'cu-clamp-40', 'SUPPORT 3P'].map((pn) => bendAble(bar([pn]), staff))).toEqual([
    true,
    false,
    false,
  ]);
  expect(bendAble(bar([]), customer)).toBe(false);
});

// For the kind `other` a filled `dt` turns the answer from false to true, while a duct stays
// without wires even with one.
it('offers wires where wires can end', () => {
  const able = (given: Partial<ModelPart>) => wiresAble(part(given), staff);
  expect(able({ kind: 'rail', group: 'rails' })).toBe(true);
  expect(able({ kind: 'other', group: 'other' })).toBe(false);
  expect(able({ kind: 'other', group: 'other', dt: '+A1-X1' })).toBe(true);
  expect(able({ kind: 'duct', group: 'rails', dt: '+A1-U1' })).toBe(false);
});

it('reads a bar’s section from its part numbers', () => {
  const section = (...pns: string[]) => pnSection(part({ pns }));
  // The first number holds no section, so the search has to go on to the second.
  expect(section('CU', 'CU-40X10-L1')).toEqual([40, 10]);
  expect(section('Bar 12.5 × 5')).toEqual([12.5, 5]);
  expect(section('MB3-160')).toBeNull();
  // The text 100X10 would read as a section, but a holder is no bar, so the answer is null.
  expect(section('HOLDER-100X10')).toBeNull();
});

// The piece starts at the last hyphen and keeps it: `=A1+CP1-2S6` gives `-2S6`. An empty `dt`
// falls back to the trimmed tag. Without a hyphen, or with nothing after it, the text stays whole.
it('finds a part on the drawing by the last piece of its tag', () => {
  const tag = (dt: string, short = '') => drawTag(part({ dt, tag: short }));
  expect([tag('=A1+CP1-2S6'), tag('', ' -Q1 '), tag('X1'), tag('A-')]).toEqual(['-2S6', '-Q1', 'X1', 'A-']);
});
