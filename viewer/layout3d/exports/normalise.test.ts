/*
 * Feeds `normList` partial and malformed answers and checks that a complete list comes out, then
 * that panels whose models were opened here override the state the server lists for them.
 */
import { expect, it } from 'vitest';
import { normList } from './normalise.ts';

it('makes whole what a server may leave out or send odd', () => {
  const list = normList(
    {
      exports: [
        { task_id: '7', revision: 3, panels: [{ export_id: 0 }, null, { export_id: '71', size: 'x' }] },
        { task_id: 8, panels: 'none' },
        null,
      ],
      latest: { task_id: 9 },
      open: 'yes',
      last_failed: { task_id: 4 },
    },
    {},
  );
  // Task 9 is known only as `latest`, so it is put in front. Of task 7's three panels one stays:
  // `null` is no record, and id 0 fails the `> 0` filter.
  expect(list.exports.map((one) => [one.task_id, one.revision, one.panels.length])).toEqual([
    [9, '', 0],
    [7, '3', 1],
    [8, '', 0],
  ]);
  expect(list.exports[1].panels[0]).toMatchObject({ export_id: 71, panel: '', state: 'ready', size: 0 });
  expect(list.latest).toBe(list.exports[0]);
  expect(list.open).toBeNull();
  expect(list.last_failed).toEqual({ task_id: 4, error: '', at: '' });
  expect(normList({}, {})).toEqual({ exports: [], latest: null, open: null, last_failed: null });
});

it('counts a panel as ready once its model was opened here', () => {
  const panels = ['working', 'pending', 'failed'].map((state, i) => ({ export_id: i + 1, state }));
  const states = (opened: Record<number, 1>) =>
    normList({ latest: { panels } }, opened).exports[0].panels.map(({ state }) => state);
  expect(states({})).toEqual(['working', 'pending', 'failed']);
  // Only `pending` and `working` give way to an opened model; a failure stays one.
  expect(states({ 1: 1, 2: 1, 3: 1 })).toEqual(['ready', 'ready', 'failed']);
});
