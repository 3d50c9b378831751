// Drives what a screen changes through everything that can go wrong between page and server. What the screen says has to
// be true whether the server acted or not, and doing it again doubles nothing that the screen could have known.
//
//   const CHANGES: Changes<Layout3dActions, Question> = {
//     l3d_remove: { act: (page, n) => removeUnlessGone(page, TAGS[n]), stored: … },
//   };
//   testLostAnswers('layout3d', CHANGES);
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { CHECK_FIRST } from '../../viewer/kit/failure.ts';
import { packet } from '../packet.ts';
import type { Trouble } from '../server/troubles.ts';
import { type OpenOptions, type OpenScreen, openScreen } from './open.ts';

export interface ScreenOnLine extends OpenScreen {
  /** Asks the server from a manager's phone, which has no trouble. */
  ask(action: string, ask: object): Promise<Record<string, unknown>>;
}

export interface Change {
  /** Who holds the phone, and what the page's address asks for. */
  open?: OpenOptions;
  /** Every trouble meets a fresh page and a fresh server: the thing can be done only once. */
  anew?: boolean;
  /** Settles when the screen can be used. */
  ready(screen: ScreenOnLine): Promise<unknown>;
  /** Does the nth thing, as a person would who believes the screen: nothing where it shows that it is done. */
  act(page: Page, n: number): Promise<unknown>;
  /** What the screen says while nobody knows; '' where it finds out, or repeats the action, by itself. */
  unsure?: string;
  /** What it says of a refusal; the server's own reason unless given. */
  refused?: string;
  /** What it says without network, where the app keeps the action for later. */
  offline?: string;
  /** The app waits for the person, so there is no time limit. */
  openEnded?: boolean;
  /** How often the server has the nth thing. Left out where nothing could tell the screen that it was done. */
  stored?(screen: ScreenOnLine, n: number): Promise<number>;
}

/** One for each action that changes something: all of a screen's list but those that only ask or open something. */
export type Changes<List, Question extends keyof List> = Record<Exclude<keyof List, Question>, Change>;

/** Nobody knows whether the server acted. The first is the usual one. */
const DOUBTS = ['network', 'lost', 'html', 'empty', 'status', 'silent'] as const satisfies Trouble[];

/** In the page: lets one action, or one path behind a carrier such as `api`, suffer, and makes the time pass that nobody wants to wait for. */
interface Line {
  action: string;
  trouble: Trouble | '';
  /** Calls without an answer, and the answers to the action that has been dealt with. */
  open: number;
  answers: number;
  /** Runs now what would come later: the screen gives up on a call that is on its way, or its notices go. */
  hurry(what: 'calls' | 'notices'): void;
}
declare const line: Line;

function putLine() {
  const timers = new Map<number, { run: () => void; ms: number }>();
  const { setTimeout: start, clearTimeout: stop } = window;
  const end = (id: number) => {
    timers.delete(id);
    stop(id);
  };
  const set = (given: TimerHandler, ms = 0, ...rest: unknown[]) => {
    const run = () => {
      end(id);
      if (typeof given === 'function') given(...rest);
    };
    const id = start(run, ms);
    timers.set(id, { run, ms });
    return id;
  };
  Object.assign(window, { setTimeout: set, clearTimeout: end });

  const host = window.VaroHost!;
  const { call } = host;
  const { __varoReply: reply } = window;
  const actions = new Map<string, string>();
  /** The call that is being handed to the app and gets no answer. */
  let silent = '';
  const line: Line = {
    action: '',
    trouble: '',
    open: 0,
    answers: 0,
    hurry(what) {
      const [least, most] = what === 'calls' ? [90_000, Number.POSITIVE_INFINITY] : [2000, 10_000];
      for (const { run, ms } of [...timers.values()]) if (ms >= least && ms < most) run();
    },
  };
  const settled = (id: string) => {
    const action = actions.get(id);
    if (!actions.delete(id)) return;
    line.open--;
    if (action === line.action) line.answers++;
  };
  host.call = (id, action, data, slots) => {
    const name = JSON.parse(data).path?.split('?')[0] ?? action;
    actions.set(id, name);
    line.open++;
    const suffers = name === line.action && line.trouble;
    window.phone!.trouble = suffers || '';
    if (suffers === 'silent') silent = id;
    call.call(host, id, action, data, slots);
    silent = '';
  };
  // The server has acted when its answer ends, though there is nothing in it. Then the screen may give up.
  const { fetch } = window;
  window.fetch = async (...request) => {
    const id = silent;
    const answer = await fetch(...request);
    if (id)
      void answer
        .clone()
        .text()
        .then(() => {
          line.hurry('calls');
          settled(id);
        });
    return answer;
  };
  window.__varoReply = (id, result) => {
    reply(id, result);
    start(settled, 0, id);
  };
  Object.assign(window, { line });
}

/** Settles when no call is on its way. */
export const untilAnswered = (page: Page) =>
  page.waitForFunction(() => line.open === 0, null, { polling: 50 });

/** Makes a tap without network, which the app keeps, and then goes on with the trouble that is tested. */
export async function keepOffline(page: Page, action: string, tap: () => Promise<unknown>): Promise<void> {
  const before = await page.evaluate((kept) => {
    const { action, trouble } = line;
    Object.assign(line, { action: kept, trouble: 'offline' });
    return { action, trouble };
  }, action);
  await tap();
  await page.waitForFunction(() => line.answers > 0, null, { polling: 50 });
  await page.evaluate((tested) => Object.assign(line, tested, { answers: 0 }), before);
}

async function openOnLine(name: string, { open, ready }: Change): Promise<ScreenOnLine> {
  const opened = await openScreen(name, open);
  const { page, room } = opened;
  const ask: ScreenOnLine['ask'] = async (action, what) => {
    const query = new URLSearchParams({ room, screen: name, role: 'manager', colleague: 'off', action });
    const answer = await page.request.post(`/app/call?${query}`, {
      data: Buffer.from(await packet(what).arrayBuffer()),
    });
    const last = (await answer.text()).trim().split('\n').at(-1)!;
    return JSON.parse(last).reply;
  };
  const screen = { ...opened, ask };
  await ready(screen);
  await page.evaluate(putLine);
  return screen;
}

/** What the screen has to say after a trouble, '' for nothing in particular. */
function textFor({ unsure, refused, offline }: Change, trouble: Trouble): string {
  if (trouble === 'twice') return '';
  if (trouble === 'fail') return refused ?? 'The server could not do this.';
  if (trouble === 'offline') return offline ?? refused ?? 'No connection.';
  return unsure ?? CHECK_FIRST;
}

/** Tests every change of a screen. */
export function testLostAnswers(name: string, changes: Record<string, Change>): void {
  it.each(Object.entries(changes))('%s: nobody is misled when its answer is lost', async (action, change) => {
    const { act, stored, openEnded, anew } = change;
    let screen = await openOnLine(name, change);
    const doubts = DOUBTS.filter((trouble) => trouble !== 'silent' || !openEnded);
    for (const [n, trouble] of ([...doubts, 'fail', 'offline', 'twice'] satisfies Trouble[]).entries()) {
      if (anew && n > 0) screen = await openOnLine(name, change);
      const { page } = screen;
      const nth = anew ? 0 : n;
      const says = textFor(change, trouble);
      // The toasts of the round before go.
      await page.evaluate(
        ([action, trouble]) => {
          line.hurry('notices');
          Object.assign(line, { action, trouble, answers: 0 });
        },
        [action, trouble] as const,
      );
      await act(page, nth);
      await page.waitForFunction(() => line.answers > 0, null, { polling: 50 });
      if (says) await page.getByText(says).first().waitFor();
      await page.evaluate(() => Object.assign(line, { trouble: '' }));
      // What the screen reads at once has come. It may change the key just when it is pressed again.
      await untilAnswered(page);
      if (!stored) continue;
      await act(page, nth);
      await expect.poll(() => stored(screen, nth), { message: trouble }).toBe(1);
    }
    expect(screen.errors).toEqual([]);
  });
}
