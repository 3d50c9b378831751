// Changes in Orvel against the stand-in's server, in a window without a page.
import { describe, expect, it } from 'vitest';
import { breakerDefinition } from '../../../../devapp/sample/offer/lines.ts';
import { hostInRoom } from '../../../../devapp/testing/drawing-host.ts';
import { drawnState } from '../../../../devapp/testing/drawing-state.ts';
import { openRoom } from '../../../../devapp/testing/room.ts';
import type { Placement } from '../../base/layout.ts';
import { openDrawing } from '../../drawing/compute.ts';
import { fetchPanel } from '../../drawing/fetch.ts';
import { boxHit } from '../../moves/free-spots.ts';
import { apply } from '../redraw.ts';
import { freshLoad, type ShellState } from '../state.ts';
import { setEngine } from '../variants/choices.ts';
import { groupByLine, orvelRemove, removalOf } from './removal.ts';
import { orvelDiscard, orvelRetrySave, orvelWrite, owesAfterStep, repeatAfterStep } from './write.ts';

// The first room loads the services, which must not count as a test's time.
await openRoom();

/** SMDB-1 with its three equal feeders placed by hand. `orvel` is the stand-in's switch. */
async function openPanel(orvel = '') {
  const room = await hostInRoom({ orvel, role: 'manager' });
  // Both lists fill up during a test: what the user was shown, and the ids of panels reported as
  // changed.
  const toasts: string[] = [];
  const told: number[] = [];
  const { S } = await drawnState({
    panel: 'SMDB-1',
    host: {
      ...room.host,
      toast: (text) => toasts.push(text),
      onPanelOrvelChanged: (id) => told.push(id),
      canOrvelEdit: () => true,
    },
  });
  /** The user does this while the path's next answer is held back. The first reading of the panel is before the write. */
  const meanwhile = (path: string, action: () => Promise<void>) =>
    void room.hold(path, path === 'panel' ? 1 : 0).then((release) => action().finally(release));
  S.els = {} as ShellState['els'];
  // `S.current` tells whether this load is still the open one; a later `begin()` makes the answer
  // false for work started before.
  S.current = S.loads.begin();
  // The offsets are 40, 80 and 120, all different, so a test can tell from the places which feeder
  // is left and whether it took over another one's move.
  for (const [i, pl] of feeders(S).entries()) move(S, pl, 40 * (i + 1));
  return {
    S,
    toasts,
    told,
    meanwhile,
    answerNext: room.answerNext,
    loseNext: room.loseNext,
    sent: room.sent,
  };
}

/**
 * Read from the view at each call, because a re-layout replaces the placements. Sorting by `pk`
 * gives a stable order, in which index 0 is unit 1.
 */
const feeders = (S: ShellState) =>
  S.view!.views.inside.items.filter(
    ({ pk, def_id }) => pk && def_id === breakerDefinition('MCCB', 63, 3),
  ).sort((a, b) => a.pk!.localeCompare(b.pk!));

const places = (S: ShellState) => feeders(S).map(({ x, y }) => [x, y]);

/**
 * Replaces the part's whole edit instead of adding to it: 333 on the third feeder takes the place
 * of its 120. Without `apply` the view would still show the old place.
 */
function move(S: ShellState, pl: Placement, dy: number): void {
  S.moves.items[pl.skey!] = { dy };
  apply(S);
}

/**
 * Goes straight to `orvelWrite`, past the question and the checks of `orvelRemove`. `unit` counts
 * from 1, so the default of 2 is the middle feeder.
 */
function remove(S: ShellState, unit = 2, keep = true) {
  const { item, removed, summary } = removalOf(S, groupByLine(S, [feeders(S)[unit - 1]])[0], false);
  return orvelWrite(
    S,
    'remove',
    { orvel_id: S.orvelId(), items: [item], drawing_id: 0 },
    { removed, keep, summary },
  );
}

async function openAnother(S: ShellState, id: number): Promise<void> {
  // The fresh state and the new `current` come first, so that a write still running for the former
  // panel finds itself outdated while this one loads.
  Object.assign(S, freshLoad(), { ids: [id], current: S.loads.begin() });
  await fetchPanel(S);
  openDrawing(S);
}

const NO_ANSWER = 'No clear answer from Orvel — the panel is read again.';

describe('removing the middle one of three equal feeders', () => {
  // `left` holds the indexes of the feeders still drawn, at their old places. "lost" and
  // "no_answer" show the same toast, but only in the first was the unit removed; reading the panel
  // again tells them apart. Neither sets `orvelChg`, which needs a certain answer. With
  // "line_gone" it is the last feeder that is missing, not the one asked for.
  it.each([
    { orvel: '', left: [0, 2], toast: [], told: 1, changed: true },
    { orvel: 'unsaved', left: [0, 2], toast: ['Orvel could not save the panel.'], told: 1, changed: true },
    { orvel: 'lost', left: [0, 2], toast: [NO_ANSWER], told: 1, changed: false },
    { orvel: 'no_answer', left: [0, 1, 2], toast: [NO_ANSWER], told: 1, changed: false },
    { orvel: 'refused', left: [0, 1, 2], toast: ['Orvel refused the change.'], told: 0, changed: false },
    { orvel: 'busy', left: [0, 1, 2], toast: ['Orvel is busy with another panel.'], told: 0, changed: false },
    {
      orvel: 'line_gone',
      left: [0, 1],
      toast: ['This item is no longer in the panel.'],
      told: 0,
      changed: false,
    },
    { orvel: 'partial', left: [0, 1, 2], toast: [], told: 1, changed: false },
  ])('leaves the others where they were, when Orvel says "$orvel"', async ({ orvel, left, ...expected }) => {
    const { S, toasts, told } = await openPanel(orvel);
    const before = places(S);
    await remove(S);
    expect(places(S)).toEqual(left.map((unit) => before[unit]));
    expect({ toast: toasts, told: told.length, changed: S.orvelChg !== null }).toEqual(expected);
    // However the write ends, nothing may stay blocked: no progress text, no running write, no
    // step still owed, and the check of Orvel that follows has come back fine.
    expect([S.busy, S.orvelWriting, owesAfterStep(S), (await S.orvelc?.p)?.ok]).toEqual([
      '',
      false,
      false,
      true,
    ]);
  });

  it.each(['lost', 'network', 'html', 'empty', 'status'] as const)(
    'follows Orvel when its answer is lost as "%s", and removes no second one',
    async (trouble) => {
      const { S, loseNext, answerNext, sent, toasts } = await openPanel();
      const before = places(S);
      loseNext('orvel-remove', trouble);
      // The 1 lets the reading before the write through, so the one after it fails. The removal is
      // then made in Orvel but not yet drawn.
      answerNext('panel', { ok: false, code: 'network', noAnswer: true }, 1);
      await remove(S);
      // The drawing still shows three. Another try, and a save, read the panel first.
      expect([places(S), toasts[0], orvelRemove(S, feeders(S)[1])]).toEqual([before, NO_ANSWER, false]);
      // The refused second try has itself started the reading that was owed. It is not awaited
      // there, hence the poll.
      await expect.poll(() => S.orvelWriting).toBe(false);
      // One request in total: a second one would have removed another of the equal feeders.
      expect([places(S), sent('orvel-remove').length]).toEqual([[before[0], before[2]], 1]);
    },
  );

  it('without "Keep my layout" carries only the hand edits over', async () => {
    const { S } = await openPanel();
    await remove(S, 2, false);
    // With `keep` off, `rekeyMoves` does not pin the other parts, so just the hand edits remain.
    // The former third feeder is now at index 1 and still has its 120, not the 80 of the removed
    // one.
    expect(S.moves.items).toEqual({ [feeders(S)[0].skey!]: { dy: 40 }, [feeders(S)[1].skey!]: { dy: 120 } });
    // No quantity in brackets, because one of three units is not the whole line.
    expect(S.orvelChg?.summary).toMatch(/^−Q4 \(line \d+\)$/);
  });

  it.each([
    ['the write', 'orvel-remove', false],
    ['the reading after it', 'panel', false],
    ['the write, on the other engine', 'orvel-remove', true],
  ])('keeps an edit made during %s, and starts no second write', async (_when, path, otherEngine) => {
    const { S, meanwhile, toasts } = await openPanel();
    let seen: number[][] = [];
    meanwhile(path, async () => {
      // With another engine the snapshot from before the write no longer fits, and `baseOfMoves`
      // takes the layout on screen as the base of the moves.
      if (otherEngine) setEngine(S, 'current');
      move(S, feeders(S)[2], 333);
      // Taken after the edit: the places to be kept are those the user saw last, not those from
      // when the write began.
      seen = places(S);
      // This one meets the running write and ends in the toast expected below.
      await remove(S, 1);
    });
    await remove(S);
    expect(places(S)).toEqual([seen[0], seen[2]]);
    expect(toasts).toEqual(['Another change to this panel is running — try again in a minute.']);
  });

  it.each([
    ['', 'orvel-remove', []],
    ['', 'panel', []],
    [
      'partial',
      'orvel-remove',
      ['SMDB-1: Orvel is half-changed and NOT saved (save: Orvel could not save the panel.)'],
    ],
  ])('changes nothing in a panel opened meanwhile ("%s", %s)', async (orvel, path, toast) => {
    const { S, meanwhile, toasts, told } = await openPanel(orvel);
    const first = S.orvelId();
    // As text, so that a change deep inside the view or the moves shows up as well.
    const drawn = () => JSON.stringify([S.view, S.moves, S.dirty, S.orvelChg, S.orvelPartial, S.pre, S.busy]);
    let opened = '';
    meanwhile(path, async () => {
      await openAnother(S, first + 1);
      opened = drawn();
    });
    await remove(S);
    // The host is still told of the first panel, since that one did change in Orvel. An error
    // carries that panel's name, because another one is open by now.
    expect([drawn() === opened, told, toasts, S.orvelWriting]).toEqual([true, [first], toast, false]);
  });

  it.each([
    ['', 'before'],
    ['', 'after'],
    ['partial', 'before'],
    ['partial', 'after'],
  ])(
    'reaches the same panel, opened again with its old lines ("%s", drawn %s the answer)',
    async (orvel, drawn) => {
      const { S, meanwhile } = await openPanel(orvel);
      // The old view and moves are held on to, to be put back as a panel that was loaded before
      // the write took effect.
      const [before, { view, moves }] = [places(S), S];
      const show = () => {
        Object.assign(S, { view, moves });
        // The event stands for the end of loading; the step that is still owed to this panel can
        // then run on the drawing.
        S.events.emit('loaded');
      };
      meanwhile('orvel-remove', async () => {
        Object.assign(S, freshLoad(), { current: S.loads.begin() });
        // "before" shows the old lines while the answer is held back, "after" once the write is
        // through. Both must end with the middle feeder gone.
        if (drawn === 'before') show();
      });
      await remove(S);
      if (drawn === 'after') show();
      // A half-done removal is drawn by the step after the save, so it needs this call to reach
      // the same end.
      if (S.orvelPartial) await orvelRetrySave(S);
      await expect.poll(() => S.orvelWriting).toBe(false);
      expect([places(S), S.dirty, S.orvelChg !== null]).toEqual([[before[0], before[2]], true, true]);
    },
  );

  it('keeps the drawing when the panel cannot be read, and carries the moves over at the next reading', async () => {
    const { S, answerNext, toasts } = await openPanel();
    const before = places(S);
    // The write has its answer here and just the reading after it fails, so the toast is the
    // reading's own error.
    answerNext('panel', { ok: false, error: 'Offline' }, 1);
    await remove(S);
    // The step stays owed, with the places untouched. Its repetition below still knows which unit
    // went, and the third feeder keeps its own move.
    expect([places(S), toasts, owesAfterStep(S)]).toEqual([before, ['Offline'], true]);
    await repeatAfterStep(S);
    expect([places(S), owesAfterStep(S)]).toEqual([[before[0], before[2]], false]);
  });
});

describe('a half-done removal', () => {
  it.each([
    ['saved', orvelRetrySave, [0, 2]],
    ['discarded', orvelDiscard, [0, 1, 2]],
  ])('is %s, with the edits made since', async (how, leave, left) => {
    const { S } = await openPanel('partial');
    await remove(S);
    expect(S.orvelPartial).toEqual({ step: 'save', error: 'Orvel could not save the panel.' });
    // An edit between the two steps. It must survive both ways out, as the moves are carried over
    // from the state at that time.
    move(S, feeders(S)[2], 333);
    const seen = places(S);
    await leave(S);
    expect([places(S), S.orvelPartial, S.orvelChg !== null]).toEqual([
      left.map((unit) => seen[unit]),
      null,
      how === 'saved',
    ]);
  });

  it.each([
    ['Retry save', orvelRetrySave, '/panels/save', [0, 2], '−Q4'],
    ['Discard Orvel changes', orvelDiscard, '/panels/open', [0, 1, 2], ''],
  ])('stays after "%s" without an answer until Orvel has answered', async (_, leave, path, left, told) => {
    // `loseNext` loses the answer, not the request: after a save two feeders are left, after a
    // discard three, although the window was told nothing.
    const { S, loseNext, toasts } = await openPanel('partial');
    const before = places(S);
    await remove(S);
    // Twice, since the first try without an answer must not use up the half-done state that the
    // second one needs.
    for (const trouble of ['network', 'empty'] as const) {
      loseNext(path, trouble);
      await leave(S);
      expect([places(S), S.orvelPartial?.step]).toEqual([left.map((unit) => before[unit]), 'save']);
    }
    expect(toasts).toEqual([NO_ANSWER, NO_ANSWER]);
    // This one is answered and settles it. After a discard that took effect the lines are those
    // from before the removal, so no change is recorded and the summary stays empty.
    await orvelRetrySave(S);
    expect([places(S), S.orvelPartial]).toEqual([left.map((unit) => before[unit]), null]);
    expect(S.orvelChg?.summary.slice(0, 3) ?? '').toBe(told);
  });

  it.each([
    ['Retry save', orvelRetrySave, '/panels/save'],
    ['Discard Orvel changes', orvelDiscard, '/panels/open'],
  ])('is drawn, and saved later, when "%s" did not reach Orvel', async (_, leave, path) => {
    const { S, answerNext } = await openPanel('partial');
    const before = places(S);
    await remove(S);
    // Here the request itself does not arrive, so Orvel still holds the half-done removal after
    // either way out, and the drawing shows two feeders.
    answerNext(path, { ok: false, code: 'network', noAnswer: true });
    await leave(S);
    const drawn = places(S);
    await orvelRetrySave(S);
    // Drawn right after the failed attempt, and the same again after the save: the middle feeder
    // is not removed a second time.
    expect([drawn, places(S)]).toEqual(Array(2).fill([before[0], before[2]]));
    expect([S.orvelPartial, S.orvelChg?.summary]).toEqual([null, expect.stringContaining('−Q4')]);
  });

  it('stays when neither way out works', async () => {
    const { S, toasts } = await openPanel('partial,stuck');
    await remove(S);
    await orvelRetrySave(S);
    await orvelDiscard(S);
    // Three feeders and the same step: a failed way out neither draws the removal nor forgets it,
    // and each of the two attempts has its toast.
    expect([feeders(S).length, S.orvelPartial?.step, toasts.length]).toEqual([3, 'save', 2]);
  });

  it('is to be saved or dropped before the next one: the drawing still shows the part', async () => {
    const { S, sent, toasts } = await openPanel('partial');
    await remove(S);
    expect([orvelRemove(S, feeders(S)[1]), toasts]).toEqual([
      false,
      ['Orvel is half-changed and NOT saved (save: Orvel could not save the panel.)'],
    ]);
    await orvelRetrySave(S);
    // The save alone completes the removal, so the refused call must not have sent a request of
    // its own.
    expect([feeders(S).length, sent('orvel-remove').length]).toEqual([2, 1]);
  });

  it('is not forgotten when another removal follows it', async () => {
    const { S } = await openPanel('partial');
    const before = places(S);
    await remove(S, 1);
    // The drawing still shows three feeders after the first removal, so unit 2 is again the
    // original middle one. The save then has to draw both removals, which leaves the third.
    await remove(S, 2);
    await orvelRetrySave(S);
    expect(places(S)).toEqual([before[2]]);
  });
});

describe('adding', () => {
  const add = (S: ShellState, qty: number, at?: { x: number; y: number }) => {
    const ids = { orvel_id: S.orvelId(), section_id: 1, parent_id: 0, knx_new_mcb: 0, drawing_id: 0 };
    const body = { ...ids, function_id: breakerDefinition('MCCB', 63, 3), qty };
    return orvelWrite(S, 'add', body, {
      removed: [],
      keep: true,
      at: at && { view: 'inside', ...at },
      summary: '+',
    });
  };

  it('puts the new parts at the pressed point, clear of each other', async () => {
    const { S } = await openPanel();
    const before = places(S);
    await add(S, 2, { x: 150, y: 1000 });
    // The new feeders sort behind the three old ones, so they start at index 3.
    const [one, two] = feeders(S).slice(3);
    expect(places(S).slice(0, 3)).toEqual(before);
    // The distance is measured between centres: both parts cannot lie on the point itself, but
    // they must be near it.
    for (const { x, y, w, h } of [one, two])
      expect(Math.hypot(x + w / 2 - 150, y + h / 2 - 1000)).toBeLessThan(200);
    // Slightly less than the 3 mm that placement keeps, which leaves room for rounded offsets. The
    // empty notes say that both parts found a place.
    expect([boxHit(one, two, 2.9), S.orvelNotes]).toEqual([false, []]);
  });

  it('without an answer is drawn once, and not sent again', async () => {
    const { S, loseNext, sent, toasts } = await openPanel();
    loseNext('orvel-add', 'network');
    await add(S, 1);
    // Four feeders and one request: the new part is found by reading the panel, not by sending the
    // addition again.
    expect([feeders(S).length, sent('orvel-add').length, toasts[0]]).toEqual([4, 1, NO_ANSWER]);
  });

  it('places what the layout left out, names what has no room, and tells of another box', async () => {
    const { S } = await openPanel('other_box');
    setEngine(S, 'current');
    // Enough parts to overfill the drawing, so that some are placed by the moves and others stay
    // without room.
    await add(S, 90);
    // The note about room is added before the one about the box, and both go behind the layout's
    // own notes, so they are the last two.
    const [noRoom, box] = S.auto.notes.slice(-2);
    expect(Object.keys(S.moves.placed ?? {}).length).toBeGreaterThan(0);
    for (const { tag } of S.view!.notDrawn) expect(noRoom.en).toContain(tag);
    // The height differs by 200 mm, far beyond the 1 mm within which a box counts as the same;
    // width and depth are equal.
    expect([noRoom.code, box.en]).toEqual([
      'orvel_added_no_room',
      'Automatic mode chose another enclosure (800×1200×300 → 800×1400×300) — check the layout or Re-layout.',
    ]);
  });
});
