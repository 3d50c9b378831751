import { expect, it } from 'vitest';
import { noRights } from '../state.ts';
import { normCfg, startPageOf } from './config.ts';

it('grants what the app grants, whatever form it comes in', () => {
  const given = { docUrl: '/doc/7', can: { markup: 1, save: 'yes', share: 0, admin: true } as object };
  expect(normCfg(given, '?doc=other.pdf')).toEqual({
    docUrl: '/doc/7',
    can: { ...noRights(), markup: true, save: true },
  });
  expect(normCfg({ can: null }, '').can).toEqual(noRights());
});

it('takes its configuration from the address when no app is there', () => {
  const dev = (search: string) => normCfg({ dev: true }, search);
  const rights = (search: string) =>
    Object.entries(dev(search).can).flatMap(([right, on]) => (on ? [right] : []));
  expect(dev('?doc=/files/MDB.pdf%3Fv=2&wpid=12&lang=ar')).toMatchObject({
    lang: 'ar',
    docUrl: '/files/MDB.pdf?v=2',
    docKey: '/files/MDB.pdf?v=2',
    name: 'MDB.pdf',
    wired: { project_id: '12', archiver_id: 0, canOpen: true },
  });
  expect(dev('')).toMatchObject({ mode: 'staff', name: 'document.pdf', author: 'Developer', wired: null });
  expect(dev('?mode=guest&wpid=12').wired).toBeNull();
  expect(rights('?kind=asbuilt&mode=guest')).toEqual(['share']);
  expect(rights('?mode=guest')).toEqual(['markup', 'approve', 'decline', 'share']);
  expect(rights('')).toEqual(['markup', 'save', 'rework', 'share']);
});

it.each([
  [undefined, 0],
  [-3, 0],
  ['x', 0],
  ['12', 12],
  [4.9, 4],
])('opens at page %s as %i', (startPage, page) => {
  expect(startPageOf({ startPage })).toBe(page);
});
