// Shows one guide, step by step.
import { takeBack } from '../bridge/back.ts';
import { latest } from '../kit/latest.ts';
import type { GuideTheme } from './layer.ts';
import { openOverlay } from './overlay.ts';
import { type Question, questionCard } from './question.ts';
import type { GuideRecord, GuideResult } from './record.ts';
import { canBeSeen, findTarget, sheetIsOpen } from './target.ts';
import { t } from './texts.ts';

/** One guide to show. */
export interface Job {
  guide: GuideRecord;
  /** Asked for by the user: closed without a question, and a result only when watched to its end. */
  replay: boolean;
  /** How long the guide's first element may take to appear, in ms. */
  firstWait: number;
}

/** "covered": the screen opened a sheet meanwhile, and the guide is to be shown again after it. */
type Ending = GuideResult | 'covered';

/** How long an element may take to appear once a step of the guide has been shown, in ms. */
const NEXT_WAIT = 1500;
const SEARCH_EVERY = 150;
/** Time for a smooth scroll to come to rest. */
const SCROLL_MS = 380;

const sleep = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Leads through one guide and tells how it ended. Steps whose element does not appear are left out. */
export function showGuide(
  { guide: { id, steps }, replay, firstWait }: Job,
  theme: GuideTheme,
  log: (text: string) => void,
): Promise<Ending> {
  /** The step on show and its element; none before the first is found. */
  let at: number | null = null;
  let element: Element | null = null;
  let asking = false;
  const waits = latest();
  let settle: (result: Ending) => void;

  const overlay = openOverlay(theme, { skip, back, next });
  const releaseBack = takeBack(() => (asking ? ask(false) : skip()));
  window.addEventListener('resize', follow);
  const watch = setInterval(() => sheetIsOpen() && end('covered'), SEARCH_EVERY);

  /** Shows step n, or the nearest one in that direction whose element appears in time. */
  async function go(n: number, direction: 1 | -1): Promise<void> {
    if (n >= steps.length) return end(at === null ? '' : 'done');
    const current = waits.begin();
    const { target } = steps[n]!;
    const found = await appear(target, at === null ? firstWait : NEXT_WAIT, current);
    if (!current()) return;
    if (!found) {
      log(`step ${n + 1} of ${id}: ${target} not shown`);
      return direction === -1 && n === 0 ? go(at ?? 0, 1) : go(n + direction, direction);
    }
    if (!inSight(found)) {
      found.scrollIntoView({ behavior: 'smooth', block: 'center', inline: 'center' });
      await sleep(SCROLL_MS);
      if (!current()) return;
    }
    at = n;
    element = found;
    paint();
    overlay.circle(found, true);
  }

  function next(): void {
    if (at === steps.length - 1) end('done');
    else if (at !== null) void go(at + 1, 1);
  }

  function back(): void {
    if (at) void go(at - 1, -1);
  }

  function skip(): void {
    if (replay) end(null);
    else ask(true);
  }

  function ask(open: boolean): void {
    asking = open;
    paint();
  }

  function paint(): void {
    overlay.paint({
      step: at === null ? null : steps[at]!,
      index: at ?? 0,
      count: steps.length,
      replay,
      question: asking
        ? questionCard(
            skipQuestion(
              () => ask(false),
              () => end('skipped'),
            ),
          )
        : null,
    });
  }

  /** The page lays itself out anew for the new size, and may have made the element again. */
  function follow(): void {
    if (at === null || !element) return;
    if (!canBeSeen(element)) element = findTarget(steps[at]!.target) ?? element;
    overlay.circle(element, false);
  }

  function end(result: Ending): void {
    clearInterval(watch);
    waits.drop();
    window.removeEventListener('resize', follow);
    releaseBack();
    overlay.close();
    settle(result);
  }

  return new Promise((resolve) => {
    settle = resolve;
    void go(0, 1);
  });
}

/** Waits until an element that matches can be seen; null when the time is over or nobody waits any more. */
async function appear(selector: string, ms: number, wanted: () => boolean): Promise<Element | null> {
  const over = performance.now() + ms;
  while (wanted()) {
    const found = findTarget(selector);
    if (found) return found;
    if (performance.now() >= over) return null;
    await sleep(SEARCH_EVERY);
  }
  return null;
}

function inSight(element: Element): boolean {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight;
}

function skipQuestion(keep: () => void, skip: () => void): Question {
  return {
    title: t('Skip this guide?'),
    text: t(
      'This feature has not been explained to you yet. Skip it anyway? You can watch it later from the ❓ button.',
    ),
    answers: [
      { label: t('Skip anyway'), tip: t('Skip anyway'), look: 'danger', choose: skip },
      { label: t('Keep watching'), tip: t('Keep watching'), look: 'primary', choose: keep },
    ],
  };
}
