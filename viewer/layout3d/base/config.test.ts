/*
 * Checks how the page's starting configuration is read: which rights it grants, what another
 * screen may ask to show, and what the address changes outside the app. The inputs are plain
 * objects and query strings, so no page is needed.
 */
import { expect, it } from 'vitest';
import type { Layout3dConfig } from '../state.ts';
import { fromAddress, readFocus, rightsOf } from './config.ts';

it('gives rights only to those whose screen has them', () => {
  const all: Layout3dConfig = { canRequest: true, wires: { view: true, mark: true, undoAll: true } };
  // Writes the four rights as digits in a fixed order: request, see wires, mark, undo all.
  const rights = ({ canRequest, wiresOn, wiresMark, wiresUndoAll }: ReturnType<typeof rightsOf>) =>
    [canRequest, wiresOn, wiresMark, wiresUndoAll].map(Number).join('');
  expect(rights(rightsOf({ ...all, mode: 'staff' }))).toBe('1111');
  expect(rights(rightsOf({ ...all, mode: 'guest' }))).toBe('0000');
  // Marking and undoing both hang on `view`, so without it neither is granted, even to staff.
  expect(rights(rightsOf({ mode: 'staff', wires: { mark: true, undoAll: true } }))).toBe('0000');
});

it('takes what another screen asks for only with an export', () => {
  const route = { exportId: 7, loc: 'MCC-1', k: '1', rows: [] };
  expect(readFocus({ exportId: '7', nodes: [4, '', 'Q1', null] })).toEqual({
    exportId: 7,
    nodes: ['4', 'Q1'],
  });
  expect(readFocus({ exportId: 7, nodes: 'Q1' })).toEqual({ exportId: 7, nodes: [] });
  // "0" passes as digits but is no export; the others fail the pattern. The route falls with the
  // focus, though it is itself complete.
  for (const exportId of [0, -3, 1.5, '7a', '', undefined]) {
    expect(rightsOf({ focus: { exportId }, route })).toMatchObject({ focus: null, routeCfg: null });
  }
  expect(rightsOf({ focus: { exportId: 7 }, route }).routeCfg).toBe(route);
});

it('starts as the address says, outside the app', () => {
  const given = { dev: true, title: 'Pump station', lang: 'en' };
  // An empty `title` leaves the given one, and `staff=1` sets the mode too, as the address names
  // none.
  expect(fromAddress(given, '?staff=1&lang=ar&title=&glb=/a.glb')).toEqual({
    config: { ...given, lang: 'ar', staff: true, mode: 'staff' },
    glb: '/a.glb',
  });
  expect(fromAddress(given, '?staff=yes&capture').config).toMatchObject({
    staff: false,
    mode: 'guest',
    capture: { kind: 'rfq', rfqId: 1, count: 0 },
  });
  // A mode in the address wins over the one that `staff` would bring.
  expect(fromAddress(given, '?staff=1&mode=guest').config.mode).toBe('guest');
});
