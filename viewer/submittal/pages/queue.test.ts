/*
 * Checks which drawing comes next, which canvases and tiles are given up, and in what order
 * previews are ordered. Slots get their places from the real `column`; `shown` adds what is
 * already drawn, and `ask` hands them to `nextJob` and shortens its answer to a name. Sharpness
 * and pixel counts are taken from the functions and budgets themselves, so the cases follow when
 * those are tuned. Page numbers here are indexes from 0.
 */
import { describe, expect, test } from 'vitest';
import { column } from './column.ts';
import { aheadRange, BUDGET_PX, nextJob, nextPreview, type Sight, type Slot, tooMany } from './queue.ts';
import { LO_BUDGET_PX, needRs, quickRs, thumbPx, wantRs } from './sharpness.ts';

/** Ten pages of A3 on a tablet: big ones, worth a coarse drawing first. Pages 3 to 5 (from 0) are in view. */
function tablet(zoom = 1): Slot[] {
  const paper = { w1: 1190, h1: 842 };
  const { boxes } = column(Array(10).fill(paper), 1180, zoom, 0);
  const bare = { cv: null, rs: 0, quick: false, failRs: 0, failQuickRs: 0, lo: null, thumbFail: false };
  // Spreading gives each slot an object of its own, so a test can change one page without touching
  // the others.
  return boxes.map((box, idx) => ({ idx, ...paper, ...box, ...bare, tile: null, tileFail: 0, busy: false }));
}

const cv = {};

/**
 * By default the view is at rest with previews still missing; `more` replaces single values of
 * that. The rest of the answer is passed on for the tests of `pastTiles` and `thumbsDone`.
 */
function ask(pages: Slot[], more: Partial<Sight<Slot>> = {}) {
  const { job, ...rest } = nextJob({
    pages,
    visible: [3, 5],
    ahead: [2, 7],
    still: 1000,
    thumbsDone: false,
    loPx: 0,
    // The seen part lies at the top left corner of the page: a tile from 0 to 0.5 covers it, one
    // from 0.5 to 1 does not.
    seen: () => [0, 0, 100, 100],
    ...more,
  });
  // A coarse drawing of page 4 becomes "page quick 4"; null and "wait" stay as they are.
  const name =
    job === null || job === 'wait'
      ? job
      : `${job.kind}${'quick' in job && job.quick ? ' quick' : ''} ${job.page.idx}`;
  return { name, ...rest };
}

interface Shown {
  zoom?: number;
  /** Pages with a sharp or coarse canvas and with a preview. */
  sharp?: number[];
  coarse?: number[];
  lo?: number[];
  /** What is special about page 4. */
  four?: (page: Slot) => Partial<Slot>;
}

function shown({ zoom, sharp = [], coarse = [], lo = [], four }: Shown): Slot[] {
  const pages = tablet(zoom);
  for (const i of sharp) Object.assign(pages[i], { cv, rs: wantRs(pages[i]) });
  for (const i of coarse) Object.assign(pages[i], { cv, rs: quickRs(pages[i]), quick: true });
  for (const i of lo) pages[i].lo = cv;
  // Comes last, so that `four` finds the sharpness set above and can build on it, as the row with
  // `rs * 2.6` does.
  Object.assign(pages[4], four?.(pages[4]));
  return pages;
}

describe('what is drawn next', () => {
  const view = [3, 4, 5];
  const all = [...Array(10).keys()];
  // Only page 4 is in view or ahead, so that no neighbour takes the turn.
  const alone: Partial<Sight<Slot>> = { visible: [4, 4], ahead: [4, 4] };
  const moving = { still: 100 };
  const saving: Partial<Sight<Slot>> = { ahead: [3, 5], withoutPreviews: true };
  const tile = (want: number, from: number, to: number) => ({ want, fx0: from, fy0: from, fx1: to, fy1: to });

  // Each name tells what is there, then what must follow. With page 4 busy, pages 3 and 5 are
  // equally near the middle, and 3 wins.
  test.each<[string, string | null, Shown, Partial<Sight<Slot>>?]>([
    ['nothing: the middle of the view, coarsely', 'page quick 4', {}],
    ['a page is being drawn: the upper of two as near', 'page quick 3', { four: () => ({ busy: true }) }],
    ['the view coarsely: now sharply', 'page 4', { coarse: view }],
    ['the view: pages ahead', 'page quick 2', { sharp: view }],
    ['pages ahead have a preview: more previews', 'preview 4', { sharp: view, lo: [2, 6, 7] }],
    ['previews of all: sharp pages ahead', 'page 2', { sharp: view, lo: all }],
    ['everything', null, { sharp: all, lo: all }],
    ['nothing, moving: a page seen blank', 'preview 4', {}, moving],
    ['previews of the view, moving: pages near', 'preview 2', { lo: view }, moving],
    ['previews of all, moving: no more than that', 'wait', { lo: all }, moving],
    ['the view, while a save needs the memory', null, { sharp: view }, saving],
    ['nothing, moving, while a save needs the memory', 'wait', {}, { ...saving, ...moving }],
    [
      'no coarse page, it failed: the sharp one',
      'page 4',
      { four: (page) => ({ failQuickRs: quickRs(page) }) },
      alone,
    ],
    [
      'nothing, both failed: a preview',
      'preview 4',
      { four: (page) => ({ failQuickRs: quickRs(page), failRs: wantRs(page) }) },
      alone,
    ],
    [
      'far too sharp a canvas after zooming out: again',
      'page 4',
      { sharp: [4], four: ({ rs }) => ({ rs: rs * 2.6 }) },
      alone,
    ],
    ['nothing, zoomed in: coarsely', 'page quick 4', { zoom: 4 }, alone],
    ['a coarse page, zoomed in: its tile', 'tile 4', { zoom: 4, coarse: [4] }, alone],
    [
      'a tile over a coarse page: the page under it',
      'page 4',
      { zoom: 4, coarse: [4], four: (page) => ({ tile: tile(needRs(page), 0, 0.5) }) },
      alone,
    ],
    [
      'a tile that the view has left: another one',
      'tile 4',
      { zoom: 4, sharp: [4], four: (page) => ({ tile: tile(needRs(page), 0.5, 1) }) },
      alone,
    ],
  ])('drawn: %s → %s', (_name, job, what, more) => expect(ask(shown(what), more).name).toBe(job));

  test('a tile that is no longer needed goes', () => {
    const slots = shown({ sharp: all, four: () => ({ tile: tile(9, 0, 1) }) });
    expect(ask(slots).pastTiles).toEqual([slots[4]]);
  });

  test('previews end when each page has one or their memory is spent', () => {
    // The view and the pages ahead are sharp already, which leaves only previews to make.
    const slots = shown({ sharp: [2, 3, 4, 5, 6, 7] });
    const room = LO_BUDGET_PX - thumbPx(slots[0], slots.length);
    // Room for exactly one more preview still counts; one pixel less ends them, although pages
    // without a preview remain.
    expect(ask(slots, { loPx: room })).toMatchObject({ name: 'preview 4', thumbsDone: false });
    expect(ask(slots, { loPx: room + 1 })).toMatchObject({ name: null, thumbsDone: true });
    expect(ask(shown({ sharp: all, lo: all }))).toMatchObject({ name: null, thumbsDone: true });
  });
});

test.each([
  ['before any scroll', 0, [3, 5]],
  ['down', 1, [3, 6]],
  ['up', -1, [2, 5]],
] as const)('the pages ahead, %s', (_name, direction, range) => {
  const slots = tablet();
  // The view begins 5 px below the top of page 4. At rest one page on each side is added, in
  // motion two in its direction and one behind.
  const view = { left: 0, top: slots[4].top + 5, width: 1180, height: 820 };
  expect(aheadRange(slots, [4, 4], view, direction)).toEqual(range);
});

test('over the budget the farthest canvases go, but none in view or ahead', () => {
  // Six canvases fill the budget, so four of the ten are too many.
  const px = BUDGET_PX / 6;
  const drawn = tablet().map((page) => ({ page, px }));
  const gone = (ahead: [number, number]) => tooMany(drawn, [4, 4], ahead).map(({ idx }) => idx);
  // Page 9 is five away from page 4, pages 0 and 8 are four away, page 1 three.
  expect(gone([3, 6])).toEqual([9, 0, 8, 1]);
  // Pages 1 to 7 are kept here, so only three can go, even though seven canvases are still over
  // the budget.
  expect(gone([1, 7])).toEqual([9, 0, 8]);
  expect(tooMany(drawn.slice(0, 6), [4, 4], [3, 6])).toEqual([]);
});

test.each([33, 300, 1000])('%i pages: there is room for the previews of all', (count) => {
  const pages = tablet();
  // The worker stops ordering at this budget, so a larger sum would leave pages without its
  // previews.
  expect(count * thumbPx(pages[0], count)).toBeLessThanOrEqual(LO_BUDGET_PX);
});

test.each([
  ['nearest before any scroll', 0, [], 49],
  ['ahead of the reader first', 1, [49], 55],
  ['behind when scrolling up', -1, [49], 47],
  ['none when all are ordered', 1, [47, 49, 55], undefined],
] as const)("the worker's next preview: %s", (_, direction, ordered, idx) => {
  // Seen from page 50, pages 49 and 51 are equally near, but 51 has failed before and is passed
  // over. Scrolling down prefers 55 to the nearer 47.
  const missing = [47, 49, 51, 55];
  const all = Array.from({ length: 100 }, (_, idx) => ({
    idx,
    lo: missing.includes(idx) ? null : {},
    thumbFail: idx === 51,
  }));
  expect(nextPreview(all, 50, direction, new Set<number>(ordered))?.idx).toBe(idx);
});
