import { expect, it } from 'vitest';
import { drawnState, unloadedState } from '../../../devapp/testing/drawing-state.ts';
import { library } from '../rules/library.ts';
import { matchingPanels, matchingSymbols } from './pickers.ts';
import { loadQueueStatus, nextNotDrawn, noteLoaded } from './queue.ts';
import { variantFor } from './state.ts';
import { chipOf } from './status/chip.ts';

it.each([
  [
    { orvel_ids: [5, '7', 0, 'x'], orvel_id: 7 },
    { ids: [5, 7], idx: 1 },
  ],
  [
    { orvel_ids: [5, 7], orvel_id: 9 },
    { ids: [5, 7], idx: 0 },
  ],
  [
    { orvel_ids: [], orvel_id: '9', name: 'MDB' },
    { ids: [9], qnames: { 9: { name: 'MDB' } } },
  ],
  [{ orvel_id: 0 }, { ids: [], idx: 0 }],
])('makes the queue of %j', (options, queue) => {
  expect(unloadedState(options).S).toMatchObject(queue);
});

it("opens a panel in its own variant, else in everybody's", () => {
  const options = { variant: '10|41,34', variants: { 7: '2|0', 8: '' } };
  expect([7, 8, 9].map((id) => variantFor(options, id))).toEqual(['2|0', '', '9|34,41']);
});

it('takes the status of the other panels from the server, and finds the next one that is not drawn', async () => {
  const { S, server } = unloadedState({ orvel_ids: [1, 2, 3, 4, 5, 6], orvel_id: 4 });
  const items = [
    { orvel_id: '1', status: 'published', state: 'not_current', stale: 1 },
    { orvel_id: 2, state: 'constructor' },
    { orvel_id: 3, status: 'published', changed_since_publish: '1' },
    { orvel_id: 4, status: 'saved' },
    { orvel_id: 5, status: 'draft', state: 'odd', stale: '0' },
    { orvel_id: 6, state: 'none' },
    null,
  ];
  server.answers['/paneldraw/status'] = { ok: true, items };
  const asking = loadQueueStatus(S);
  S.qstat[6] = { status: 'saved' };
  await asking;
  expect(S.ids.map((id) => chipOf(S, id))).toEqual([
    'not_current',
    'none',
    'stale',
    'none',
    'draft',
    'saved',
  ]);
  expect(nextNotDrawn(S)).toBe(1);
  S.host.stateOf = () => 'published';
  expect([nextNotDrawn(S), chipOf(S, 4)]).toEqual([-1, 'none']);
});

it('asks nothing for one panel, whose status is that of the drawing in hand', async () => {
  const { S, server } = await drawnState({ answer: { drawing: { id: 1, status: 'saved' } } });
  await loadQueueStatus(S);
  S.qstat[S.orvelId()] = { state: 'none' };
  noteLoaded(S);
  expect([chipOf(S, S.orvelId()), S.qnames[S.orvelId()].name]).toEqual(['saved', 'DB-GF']);
  expect(server.asked.join()).not.toContain('status');
});

it.each([
  ['#12', [0, 1]],
  ['smdb', [1]],
  ['form 4', [0]],
  ['', [0, 1, 2]],
])('finds panels by "%s"', (search, places) => {
  const qnames = { 12: { name: 'Main', form: 'Form 4' }, 120: { type: 'SMDB' } };
  expect(matchingPanels({ ids: [12, 120, 312], qnames }, search)).toEqual(places);
});

it("offers the symbols of the view's kinds and the library's brand, 80 at most", () => {
  const symbol = (key: string, kind: string, brand = '') => ({
    key,
    kind,
    brand,
    name_ar: `رمز ${key}`,
    geom: { prims: [] },
  });
  const kinds = ['front', 'infra', 'annot', 'sld'].map((kind) => symbol(kind, kind));
  const lib = library(
    [...kinds, symbol('ours', 'device', 'abb'), symbol('theirs', 'device', 'hager')],
    'abb',
  );
  const found = (tab: string, search = '') => matchingSymbols(lib, tab, search).map(({ key }) => key);
  expect([found('front'), found('inside'), found('inside', 'رمز in')]).toEqual([
    ['FRONT', 'ANNOT', 'OURS'],
    ['INFRA', 'ANNOT', 'OURS'],
    ['INFRA'],
  ]);
  const large = library(
    Array.from({ length: 99 }, (_, n) => symbol(`S${n}`, 'device')),
    '',
  );
  expect(matchingSymbols(large, 'inside', 's')).toHaveLength(80);
});
