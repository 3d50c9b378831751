/*
 * Checks how a newly read list changes the page's state and when the list has to be read again.
 * `takeList` and `awaitsUpdate` change the state object they are given, so the tests look at that
 * object as well as at the returned value. Where one state goes through several calls, their order
 * is part of the test.
 */
import { describe, expect, it } from 'vitest';
import type { Layout3dState } from '../state.ts';
import { awaitsUpdate, takeList } from './list-update.ts';
import { normList } from './normalise.ts';

/**
 * The fields that `takeList` and `awaitsUpdate` need between them, so that one helper serves both.
 */
type State = Pick<
  Layout3dState,
  'data' | 'task' | 'panelId' | 'requested' | 'focus' | 'staffUi' | 'prepSince'
>;

/**
 * Each export gets one panel whose id is ten times its task: task 2 holds panel 20.
 */
const listOf = (tasks: number[], more: object = {}) =>
  normList(
    { exports: tasks.map((task_id) => ({ task_id, panels: [{ export_id: task_id * 10 }] })), ...more },
    {},
  );

/**
 * By default staff look at panel 10 of export 1 and wait for nothing.
 */
const page = (given: Partial<State> = {}): State => ({
  data: listOf([1]),
  task: 1,
  panelId: 10,
  requested: null,
  focus: null,
  staffUi: true,
  prepSince: 0,
  ...given,
});

/**
 * Stands in for the `viewable` argument and lets the user open every panel.
 */
const panels = ({ panels }: { panels: unknown[] }) => panels;
const own = (task_id: number) => ({ task_id, created: true });

describe('a list that was read', () => {
  it('chooses the export that was waited for', () => {
    const state = page({ data: listOf([1], { open: { task_id: 2 } }), requested: own(2) });
    expect(takeList(state, listOf([2, 1]), panels).arrived).toBe(true);
    // `panelId` falls back to 0 because panel 10 belongs to the export that was left.
    expect(state).toMatchObject({ task: 2, panelId: 0, requested: null });
  });

  it.each([
    [
      'a colleague has asked for the next one by then',
      { open: { task_id: 2 } },
      [2, 1],
      { open: { task_id: 3 } },
    ],
    ['the list before told of an older request', { open: { task_id: 4 } }, [2, 4, 1], {}],
  ])('chooses it also when %s', (_, before, tasks, more) => {
    // The own request goes before whatever the old list had open: with 4 open there, task 2 is
    // still the one awaited.
    const state = page({ data: listOf([1], before), requested: own(2) });
    expect(takeList(state, listOf(tasks, more), panels).arrived).toBe(true);
    expect(state).toMatchObject({ task: 2, panelId: 0, requested: null });
  });

  it('leaves the panel that is looked at when a colleague’s export comes, and opens that where there is none', () => {
    const asked = listOf([1], { open: { task_id: 2 } });
    // With a panel on the stage and no own request nothing is awaited, so only `data` changes.
    // With `panelId` 0 the open task 2 counts as awaited.
    const looking = page({ data: asked });
    expect(takeList(looking, listOf([2, 1]), panels).arrived).toBe(false);
    expect(looking).toMatchObject({ task: 1, panelId: 10, data: { exports: [{ task_id: 2 }, {}] } });

    const waiting = page({ data: listOf([], { open: { task_id: 2 } }), task: 0, panelId: 0 });
    expect(takeList(waiting, listOf([2]), panels).arrived).toBe(true);
    expect(waiting.task).toBe(2);
  });

  it.each([
    ['is on its way', listOf([1], { open: { task_id: 2 } }), own(2)],
    ['is not listed yet', listOf([1]), own(2)],
    ['gave way to another', listOf([1], { open: { task_id: 3 } }), null],
    ['failed', listOf([1], { last_failed: { task_id: 2, error: 'No licence' } }), null],
    ['failed earlier, under another number', listOf([1], { last_failed: { task_id: 1 } }), own(2)],
    ['became an export without panels', listOf([1], { latest: { task_id: 2 } }), null],
  ])('knows what became of the own request: it %s', (_, list, requested) => {
    const state = page({ requested: own(2) });
    // In none of these cases is there an export to open, so the page stays on panel 10.
    // `requested` is cleared only when the list shows that task 2 is over; a list that doesn't
    // mention it leaves the request standing.
    expect(takeList(state, list, panels).arrived).toBe(false);
    expect(state).toMatchObject({ task: 1, panelId: 10, requested });
  });

  it('places what another screen asks for, once', () => {
    const state = page({ focus: { exportId: 20, nodes: [] } });
    takeList(state, listOf([1, 2]), panels);
    expect(state).toMatchObject({ task: 2, panelId: 0, focus: { placed: true } });
    // Acts as a later choice of another export: once `placed` is set, the next list must not pull
    // the page back to export 2.
    state.task = 1;
    takeList(state, listOf([1, 2]), panels);
    expect(state.task).toBe(1);

    const lost = page({ focus: { exportId: 99, nodes: [] } });
    expect(takeList(lost, listOf([1, 2]), panels).focusMissing).toBe(true);
    expect(lost).toMatchObject({ task: 1, focus: null });
  });

  it('takes the latest when the chosen export is gone', () => {
    // Task 7 is in no list, which makes `takeList` fall back to `latest`.
    const state = page({ task: 7 });
    takeList(state, listOf([1, 2], { latest: { task_id: 2 } }), panels);
    expect(state.task).toBe(2);
  });
});

describe('the list is read again', () => {
  const minutes = (n: number) => n * 60_000;
  const preparing = normList(
    { exports: [{ task_id: 1, panels: [{ export_id: 10, state: 'working' }] }] },
    {},
  );

  it('while something is awaited', () => {
    expect(awaitsUpdate(page(), listOf([1]).exports[0], 1)).toBe(false);
    expect(awaitsUpdate(page({ requested: own(2) }), null, 1)).toBe(true);
    expect(awaitsUpdate(page({ data: listOf([], { open: { task_id: 2 } }) }), null, 1)).toBe(true);
    // Preparation alone keeps only staff asking.
    expect(awaitsUpdate(page({ staffUi: false }), preparing.exports[0], 1)).toBe(false);
  });

  it('for ten minutes while panels are being prepared, anew after a pause', () => {
    const state = page({ data: preparing });
    const asks = (now: number, chosen = preparing.exports[0]) => awaitsUpdate(state, chosen, now);
    // The calls share one state. The first stores minute 1 as the start, so minute 11 is exactly
    // at the limit and still counts, and one millisecond more does not.
    expect([asks(minutes(1)), asks(minutes(11)), asks(minutes(11) + 1), asks(minutes(30))]).toEqual([
      true,
      true,
      false,
      false,
    ]);
    // An export with nothing in preparation resets `prepSince` to 0, so the ten minutes start anew
    // at minute 32.
    expect(asks(minutes(31), listOf([1]).exports[0])).toBe(false);
    expect(asks(minutes(32))).toBe(true);
  });
});
