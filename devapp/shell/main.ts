// The start page: plays the native app around the screens, for people who try and build them.
import '../../viewer/kit/theme.css';
import './shell.css';
import { icon } from '../../viewer/kit/icons.ts';
import { html, render } from '../../viewer/kit/markup.ts';
import { OED } from '../../viewer/office/base/components.ts';
import { basics } from '../host/phone.ts';
import type { CallRecord } from '../server/rooms.ts';
import { callList, withCall } from './calls.ts';
import { devices, keepChoices } from './choices.ts';
import { addressIn, device } from './device.ts';
import { foldersOf } from './folders.ts';
import { createPhone } from './phone.ts';
import { type SettingsCommands, settings } from './settings.ts';
import { freshState } from './state.ts';

/**
 * The one state object, shared with the phone's commands. Both sides change its fields in place
 * and then call `paint`, so the object itself must not be replaced.
 */
const state = freshState(location.search);
const unfolded = new Set<number>();

/** How much smaller the device is drawn to fit beside the panels. */
function scaleOf(): number {
  const { width, height } = devices[state.choices.device];
  const desk = document.querySelector('.stage');
  // On the first paint there is no stage to measure yet, so the device is drawn at full size.
  if (!desk) return 1;
  // Leaves 32 px around the device and counts the same 20 px of casing that `device` adds. A stage
  // of 442 by 464 px gives the phone min(1, 410/410, 432/864) = 0.5. It is never enlarged.
  return Math.min(1, (desk.clientWidth - 32) / (width + 20), (desk.clientHeight - 32) / (height + 20));
}

function paint() {
  const top = state.stack.at(-1);
  const query = Object.fromEntries(
    Object.entries(top?.query ?? {}).map(([name, value]) => [name, String(value)]),
  );
  // Replacing the entry keeps repaints out of the browser's history. `keepChoices` also stores the
  // choices, so each paint remembers them.
  history.replaceState(null, '', keepChoices(state.choices, top?.name ?? '', query));
  document.documentElement.dataset.theme = state.choices.theme;
  render(
    html`<main>
      <section class="settings" aria-label="Settings">
        <h1>Try the screens</h1>
        <p class="sub">This page plays the app that shows them. Nothing here is real but the screens.</p>
        ${settings(state, settingsCommands)}
      </section>
      <section class="desk-side" aria-label="Device">
        <div class="stage">${device(state, phone, scaleOf())}</div>
        <div class="keys">
          <button class="key" ?disabled=${!top} @click=${phone.back}>${icon('back')}Back</button>
          <button class="key" ?disabled=${!top} aria-pressed=${state.keyboard} @click=${() => phone.raiseKeyboard(!state.keyboard)}>Keyboard</button>
          <a class="key" ?hidden=${!top} href=${top ? addressIn(state, top) : ''} target="_blank">${icon('external')}In a window of its own</a>
        </div>
      </section>
      <section class="log" aria-label="Calls">
        <header>
          <h2>What the screens ask the app</h2>
          <button class="key slim" ?disabled=${state.calls.length === 0} @click=${clearCalls}>Clear</button>
        </header>
        ${callList(state.choices.room, state.calls, unfolded, unfold)}
      </section>
    </main>`,
    document.body,
  );
}

function unfold(n: number) {
  // `delete` tells whether the number was in the set; if it was not, the row was folded and now
  // opens.
  if (!unfolded.delete(n)) unfolded.add(n);
  paint();
}

function clearCalls() {
  state.calls = [];
  paint();
}

/**
 * Has to come before `settingsCommands`, which reads `phone.background` as it is built. `paint`
 * uses both constants, so its first call waits until the end of the module.
 */
const phone = createPhone(state, paint);

const settingsCommands: SettingsCommands = {
  choose(change) {
    Object.assign(state.choices, change);
    // The hostile project has a room of its own: a room keeps the project it began with.
    if (change.sample) state.choices.room = change.sample === 'hostile' ? 'hostile' : 'start';
    state.keyboard = false;
    paint();
    // The room that the device gets is known only once the page is laid out.
    paint();
  },
  suffer(trouble) {
    state.trouble = trouble;
    paint();
  },
  background: phone.background,
  async startOver() {
    // Reloading waits for the server's response, so the page does not start again while the
    // request is still under way.
    await fetch(`/app/forget?room=${encodeURIComponent(state.choices.room)}`, { method: 'POST' });
    location.reload();
  },
  async openOwnFile() {
    const file = await basics.pickFile({
      accept: [...OED.word, ...OED.sheet].map((ext) => `.${ext}`).join(),
    });
    if (!file) return;
    const { room, sample } = state.choices;
    const path = `From the computer/${file.name}`;
    // The file must be in the room's folder before the screen opens with its path. A refused write
    // throws, and then no screen opens. The empty origin makes the requests relative to this page.
    await foldersOf('', { room, sample }).write(path, new Uint8Array(await file.arrayBuffer()));
    phone.open('office', { file: path });
  },
};

/** Asks until the converter is there: it may be on its way. */
async function watchConverter() {
  state.converts = await (await fetch('/app/converter')).json();
  paint();
  if (!state.converts) setTimeout(watchConverter, 5000);
}

/** The calls that this page's screens made before the server could report them. */
async function catchUp() {
  const answer = await fetch(`/app/calls?room=${encodeURIComponent(state.choices.room)}`);
  // The room may hold calls from before this page was loaded; those are left out by comparing with
  // the time the page began.
  const calls = ((await answer.json()) as CallRecord[]).filter((call) => call.at >= performance.timeOrigin);
  // Builds the list anew from nothing, so catching up again after a reconnect does not count calls
  // twice.
  state.calls = calls.reduce(withCall, []);
  paint();
}

import.meta.hot?.on('vite:ws:connect', catchUp);
import.meta.hot?.on('devapp:call', ({ room, call }: { room: string; call: CallRecord }) => {
  // Reports from other rooms, such as those of another window, do not belong in this list.
  if (room !== state.choices.room) return;
  state.calls = withCall(state.calls, call);
  paint();
});

paint();
void watchConverter();
// The stage exists only after the first paint. Observing it also triggers a first callback, which
// repaints the device at its measured scale.
new ResizeObserver(paint).observe(document.querySelector('.stage')!);
