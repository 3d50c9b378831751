// The phone or tablet as it is drawn: screens on screens, the app's home below them, the keyboard above.
import { icon } from '../../viewer/kit/icons.ts';
import { html, nothing, repeat } from '../../viewer/kit/markup.ts';
import { devices } from './choices.ts';
import { addressOf, calculators, screens } from './pages.ts';
import type { PhoneCommands } from './phone.ts';
import type { OpenScreen, ShellState } from './state.ts';

const words = {
  en: {
    project: 'Sample project',
    others: 'Other documents, letters, live editing',
    calculators: 'Engineering calculators',
    lose: 'Leave this screen?',
    why: 'Its unsent work is lost.',
    leave: 'Leave',
    stay: 'Stay',
    bubble: 'Open the screen again',
  },
  ar: {
    project: 'مشروع تجريبي',
    others: 'مستندات أخرى وخطابات وتحرير مباشر',
    calculators: 'الحاسبات الهندسية',
    lose: 'مغادرة هذه الشاشة؟',
    why: 'سيضيع العمل الذي لم يُرسل.',
    leave: 'مغادرة',
    stay: 'البقاء',
    bubble: 'فتح الشاشة من جديد',
  },
};

/** The address that an open screen's frame shows. A change of the choices opens it anew. */
export function addressIn(state: ShellState, screen: OpenScreen): string {
  // The device stays out of the address, so trying another size keeps the open pages running.
  // Language, theme, role, room and sample are part of it.
  const { device: _, ...choices } = state.choices;
  const query = Object.entries(screen.query).map(([name, value]) => [name, String(value)]);
  // The screen's own query is spread last and wins over a choice of the same name.
  return addressOf(screen.name, { ...choices, ...Object.fromEntries(query) });
}

/**
 * Lies below the frames and is drawn on every paint, even while screens cover it. A tap hands the
 * entry's query to `open`, which puts a new screen on the stack.
 */
function home(state: ShellState, commands: PhoneCommands) {
  const { lang, theme } = state.choices;
  return html`<div class="home" lang=${lang} dir=${lang === 'ar' ? 'rtl' : 'ltr'} data-theme=${theme}>
    <header><h2>${words[lang].project}</h2></header>
    <ul class="rows">
      ${screens.map(
        ({ name, title, about, query, others }) => html`<li>
          <button @click=${() => commands.open(name, query)}>
            <span class="what"><b>${title[lang]}</b><br /><span class="small sub">${about[lang]}</span></span>
            <span aria-hidden="true">›</span>
          </button>
          ${others && html`<details><summary>${words[lang].others}</summary><div class="others">${others.map((one) => html`<button class="key slim" @click=${() => commands.open(name, one.query)}>${one.title[lang]}</button>`)}</div></details>`}
        </li>`,
      )}
      <li>
        <h3>${words[lang].calculators}</h3>
        <div class="others">${calculators.map(({ name, title }) => html`<button class="key slim" @click=${() => commands.open(name)}>${title[lang]}</button>`)}</div>
      </li>
    </ul>
  </div>`;
}

/**
 * One string per row of keys, split into single characters when drawn. The space key is added to
 * both languages there.
 */
const letters = {
  en: ['1234567890', 'qwertyuiop', 'asdfghjkl', '⇧zxcvbnm⌫'],
  ar: ['1234567890', 'ضصثقفغعهخحج', 'شسيبلاتنمك', 'ئءؤرىةوزظ⌫'],
};

/** Only its room matters: typing goes through the real keyboard. */
function keyboard({ choices: { device, lang, theme } }: ShellState) {
  // Pressing a drawn key must not take the focus from the text box, or the keyboard would be
  // lowered again; hence the prevented mousedown. The height is the one that `raiseKeyboard`
  // reports to the page, 300 px for the phone. The digits, row 0, keep their left-to-right order
  // in Arabic too.
  return html`<div class="keyboard" aria-hidden="true" data-theme=${theme} dir=${lang === 'ar' ? 'rtl' : 'ltr'}
    style="height:${devices[device].keyboard}px" @mousedown=${(event: Event) => event.preventDefault()}>
    ${[...letters[lang], '␣'].map((row, index) => html`<div class=${index ? '' : 'ltr'}>${[...row].map((letter) => html`<i>${letter === '␣' ? '' : letter}</i>`)}</div>`)}
  </div>`;
}

/**
 * Drawn while `state.leaving` is set. Staying just clears that flag. Leaving passes `undefined`,
 * which makes `leave` take the top screen, and `true`, which skips the check for unsent work that
 * would otherwise bring the question up again.
 */
function question({ choices: { lang, theme } }: ShellState, commands: PhoneCommands) {
  const w = words[lang];
  return html`<div class="ask" lang=${lang} dir=${lang === 'ar' ? 'rtl' : 'ltr'} data-theme=${theme}>
    <div class="card" role="alertdialog" aria-label=${w.lose}>
      <h2>${w.lose}</h2><p>${w.why}</p>
      <footer>
        <button class="key" @click=${() => commands.stay()}>${w.stay}</button>
        <button class="key stop" @click=${() => commands.leave(undefined, true)}>${w.leave}</button>
      </footer>
    </div>
  </div>`;
}

/** The device at its true size, shown smaller by `scale` where the window lacks room. */
export function device(state: ShellState, commands: PhoneCommands, scale: number) {
  const { width, height } = devices[state.choices.device];
  const frames = state.stack.map((screen) => ({ screen, address: addressIn(state, screen) }));
  // A CSS transform does not change the room an element takes in the layout, so the outer box is
  // given the scaled size itself. With the phone at scale 0.5 the inner box is 410 by 864 px and
  // the outer one 205 by 432. Frames are keyed by id and address: an equal key keeps the running
  // page, a changed address replaces the frame. Screens under the top one stay in the document, so
  // they keep what they hold until they are uncovered.
  return html`<div class="room" style="width:${(width + 20) * scale}px;height:${(height + 20) * scale}px">
    <div class="device" style="width:${width + 20}px;height:${height + 20}px;transform:scale(${scale})">
      ${home(state, commands)}
      ${repeat(
        frames,
        ({ screen, address }) => screen.id + address,
        ({ screen, address }, index) => html`<iframe class=${index < frames.length - 1 ? 'under' : nothing}
          data-screen=${screen.id} title=${screen.name} src=${address} allow="clipboard-write"></iframe>`,
      )}
      ${
        state.bubble
          ? html`<button class="bubble" aria-label=${words[state.choices.lang].bubble} @click=${() => commands.openBubble()}>${icon('doc')}</button>`
          : nothing
      }
      ${state.keyboard ? keyboard(state) : nothing} ${state.leaving ? question(state, commands) : nothing}
    </div>
  </div>`;
}
