// The source strip: paints it and runs its commands.

import type { BridgeResult } from '../bridge/contract.ts';
import { timedActionsOf } from '../bridge/time-limit.ts';
import { type Failure, noVerdict } from '../kit/failure.ts';
import { drawn } from '../kit/markup.ts';
import { changedUnderFinger } from '../kit/second-taps.ts';
import { addStyles } from '../kit/styles.ts';
import { band } from './band.ts';
import { onDeed } from './controls.ts';
import { choices, chosenIn } from './picker.ts';
import {
  pinsOf,
  type SourceActions,
  type SourceAsk,
  type SourceBlock,
  type SourceChoices,
} from './record.ts';
import { ask, openSheet, type Sheet } from './sheet.ts';
import css from './strip.css?inline';
import { changeFailureText, failureText, t, texts } from './texts.ts';

export interface SourceStripOptions {
  /** The calling screen; names the same one as the block's `scr`. */
  scr: 'inst' | 'wire';
  /** True for Arabic texts. */
  ar: boolean;
  /** The user may approve for the customer. */
  client: boolean;
  /** The screen's own toast. */
  toast: (text: string, kind: 'ok' | 'err') => void;
  /** Called after a switch, a carry-over or an approval: the screen then reads its data again. */
  onChange: (answer: object) => void;
  /** Called when nobody knows whether one of these was made: the screen then looks for it, and keeps what it shows. */
  onUnsure?: () => void;
}

/** The open picker. */
interface Picker extends Sheet {
  /** Shows what can be chosen and what is in use now. */
  read(): Promise<void>;
}

/** Shows the workshop which submittal and run its screens read; published as `window.VaroSrc`. */
export interface VaroSrc {
  /** Paints the strip for a block into a page element; without a block the strip is hidden. */
  paint(
    element: HTMLElement | null | undefined,
    src: SourceBlock | null | undefined,
    options: SourceStripOptions,
  ): void;
  /** The strip's markup for a block, in the language and with the right of the latest `paint`. */
  _html(src: SourceBlock): string;
}

/** What was painted last into an element, and what its taps go by. */
interface Painted {
  key: string;
  options: SourceStripOptions;
}

const call = timedActionsOf<SourceActions>({ openEnded: [] });
const painted = new WeakMap<HTMLElement, Painted>();
/** The user may approve for the customer, by the latest `paint`. */
let mayApprove = false;

export const sourceStrip: VaroSrc = {
  paint(element, src, options) {
    if (!element) return;
    texts.speak(options.ar ? 'ar' : 'en');
    mayApprove = !!options.client;
    addStyles('wsrc-css', css);
    element.classList.add('wsrc');
    element.hidden = !src;

    const key = JSON.stringify(src ?? null) + texts.language + (mayApprove ? 'c' : '');
    const before = painted.get(element);
    if (before?.key !== key) element.innerHTML = src ? sourceStrip._html(src) : '';
    painted.set(element, { key, options });
    if (!before) onDeed(element, (...tap) => act(painted.get(element)!.options, ...tap));
  },
  _html: (src) => String(band(src, mayApprove)),
};

function act(options: SourceStripOptions, command: string, control: HTMLButtonElement, aid: number): void {
  if (command === 'more') showLines(control);
  else if (command === 'change') void openPicker(options);
  else if (command === 'latest') switchToLatest(options, control);
  else if (command === 'approve') approve(options, control, aid);
  else if (command === 'match') void save(options, control, { carry_only: 1 });
}

function showLines(control: HTMLButtonElement): void {
  const isOpen = control.parentElement!.classList.toggle('wsrc-open');
  control.setAttribute('aria-expanded', String(isOpen));
}

function switchToLatest(options: SourceStripOptions, control: HTMLButtonElement): void {
  ask(
    'Switch to the latest',
    'Switch both workshop screens to the latest approved submittal for everyone? Marks already made are kept.',
    'Use the latest approved submittal and its 3D layout / wire list on both workshop screens, for everyone',
    () => void save(options, control, { aid: 0, run3d: 0, runw: 0 }),
  );
}

function approve(
  options: SourceStripOptions,
  control: HTMLButtonElement,
  aid: number,
  picker?: Picker,
): void {
  ask(
    'Approve for the customer',
    "Record the customer's approval of this submittal in Orvel? It is saved as approved by you (VARO) for the customer, and Wire one by one, Install one by one and the VARO app use it at once.",
    "Record the customer's approval of this submittal in Orvel, in your name (VARO) for the customer",
    async () => {
      control.disabled = true;
      const answer = await call('sac', { aid });
      control.disabled = false;
      if (!answer.ok) return failed(options, answer, picker);
      finish(options, answer, t('Saved: approved by VARO and the customer.'), picker);
    },
  );
}

async function save(
  options: SourceStripOptions,
  control: HTMLButtonElement,
  choice: SourceAsk,
  picker?: Picker,
): Promise<void> {
  control.disabled = true;
  const answer = await call('source', choice);
  control.disabled = false;
  if (!answer.ok) return failed(options, answer, picker);
  const text =
    'carry_only' in choice
      ? '%c marks carried over by tag; %n are still not matched (kept).'
      : 'Switched. %c marks carried over by tag; %n marks are not in this source (kept).';
  finish(options, answer, t(text, { c: answer.carried ?? 0, n: answer.lost ?? 0 }), picker);
}

function failed({ toast, onUnsure }: SourceStripOptions, answer: Failure, picker?: Picker): void {
  toast(changeFailureText(answer, 'Could not save. Try again.'), 'err');
  if (!noVerdict(answer)) return;
  void picker?.read();
  onUnsure?.();
}

function finish(
  { toast, onChange }: SourceStripOptions,
  answer: object,
  text: string,
  picker?: Picker,
): void {
  toast(text, 'ok');
  picker?.close();
  changedUnderFinger();
  try {
    onChange(answer);
  } catch {
    // The source has changed; the screen shows it with its next reading.
  }
}

async function openPicker(options: SourceStripOptions): Promise<void> {
  let answer: BridgeResult<SourceChoices> = { ok: false };
  const sheet = openSheet({
    icon: '📄',
    title: 'Submittal and 3D layout for the workshop',
    cross: true,
    body: drawn`<p role="status">${t('Loading…')}</p>`,
    act(command, control, aid) {
      if (command === 'approve') approve(options, control, aid, picker);
      else if (command === 'default') void choose(control, { aid: 0, run3d: 0, runw: 0 });
      else if (command === 'chosen' && answer.ok) void choose(control, chosenIn(sheet.element, answer.subs));
    },
  });
  const show = (given: SourceChoices) => sheet.fill(choices(given, mayApprove));

  /** Saves a choice, which replaces the whole of the last one: not before the user has seen that one. */
  async function choose(control: HTMLButtonElement, choice: SourceAsk) {
    control.disabled = true;
    const now = await call('sources', {});
    control.disabled = false;
    if (!sheet.isOpen()) return;
    if (!now.ok) return options.toast(failureText(now, 'Could not load.'), 'err');
    if (answer.ok && pinsOf(answer) === pinsOf(now)) return save(options, control, choice, picker);
    answer = now;
    show(now);
    sheet.element.querySelector(':checked')?.scrollIntoView({ block: 'center' });
    changedUnderFinger();
    options.toast(t('The choice for everyone has changed meanwhile. Check it, then choose again.'), 'err');
  }

  const picker: Picker = {
    ...sheet,
    async read() {
      const given = await call('sources', {});
      // What is on the sheet stays in use when it cannot be read again.
      if (!sheet.isOpen() || (!given.ok && answer.ok)) return;
      answer = given;
      if (given.ok) show(given);
      else sheet.fill(drawn`<p class="wsrc-line wsrc-warn">${failureText(given, 'Could not load.')}</p>`);
    },
  };
  await picker.read();
}
