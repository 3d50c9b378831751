/*
 * Draws the panel of settings beside the device and turns each input into a call on the commands
 * it is given. It keeps no state of its own: what is pressed, selected or ticked is read from the
 * shell state at every drawing, so a change shows once the caller has updated that state and drawn
 * again. The exception is opening a second window, which goes straight to the browser and passes
 * no command.
 */
import { html, nothing } from '../../viewer/kit/markup.ts';
import { roles } from '../server/people.ts';
import { type Trouble, troubles } from '../server/troubles.ts';
import type { Role } from '../server/types.ts';
import { type Choices, devices } from './choices.ts';
import type { ShellState } from './state.ts';

export interface SettingsCommands {
  /**
   * Takes only the keys that change: a press on the Arabic button sends { lang: 'ar' } and says
   * nothing of device or theme, so the receiver has to merge it into the present choices.
   */
  choose(change: Partial<Choices>): void;
  /**
   * The empty string ends the trouble; it is the value of the option "Nothing".
   */
  suffer(trouble: Trouble | ''): void;
  background(on: boolean): void;
  /** Forgets everything that the server remembers of this room. */
  startOver(): void;
  /** Asks for a document, puts it into the sample project's folder and opens it. */
  openOwnFile(): void;
}

/**
 * Key ties the values to the one choice they set, so a value of another choice does not compile.
 * The computed key in the click handler then names that same choice.
 */
function segments<Key extends keyof Choices>(
  label: string,
  key: Key,
  values: [value: Choices[Key], name: string][],
  state: ShellState,
  commands: SettingsCommands,
) {
  return html`<fieldset>
    <legend>${label}</legend>
    <div class="segments">
      ${values.map(
        ([value, name]) => html`<button aria-pressed=${state.choices[key] === value}
          @click=${() => commands.choose({ [key]: value })}>${name}</button>`,
      )}
    </div>
  </fieldset>`;
}

/**
 * Drawn only while the state's `converts` is false. That starts as true, so the notice does not
 * flash up before the server has answered.
 */
const NO_CONVERTER = html`<p class="alert wait"><span>LibreOffice is not there yet, so Word documents can be read but not edited,
  and there are no old formats and no PDFs. Unless <code>npm start</code> says that it is installing it, install
  <code>libreoffice-writer</code> and <code>libreoffice-calc</code>, or name the program in <code>SOFFICE</code>.</span></p>`;

/**
 * Object.entries gives its keys as plain strings; the cast brings back Role, which the comparisons
 * and secondWindow need.
 */
const people = Object.entries(roles) as [Role, (typeof roles)[Role]][];

/**
 * Fits only a change handler on a select, where the target is the select itself. The value comes
 * back as a plain string, and each caller casts it to what its options hold.
 */
const choose = (event: Event) => (event.target as HTMLSelectElement).value;

/** Another window of the same room, in which another person works on the same things. */
function secondWindow(role: Role) {
  // Starts from a copy of the present address, so the room and all other parameters carry over.
  // set() replaces a role that is already there: ?room=r1&role=engineer becomes
  // ?room=r1&role=technician.
  const query = new URLSearchParams(location.search);
  query.set('role', role);
  window.open(`/?${query}`, '_blank', 'width=1100,height=940');
}

/** Everything that can be set about the phone, the person who holds it and the app's server. */
export function settings(state: ShellState, commands: SettingsCommands) {
  // The present holder is left out only of the second-window buttons; the select of who holds the
  // device lists all roles.
  const others = people.filter(([role]) => role !== state.choices.role);
  return html`
    ${segments(
      'Device',
      'device',
      Object.entries(devices).map(([key, { name }]) => [key as Choices['device'], name]),
      state,
      commands,
    )}
    ${segments(
      'Language',
      'lang',
      [
        ['en', 'English'],
        ['ar', 'العربية'],
      ],
      state,
      commands,
    )}
    ${segments(
      'Colours',
      'theme',
      [
        ['light', 'Light'],
        ['dark', 'Dark'],
      ],
      state,
      commands,
    )}
    <label class="field">Who holds it
      <select @change=${(event: Event) => commands.choose({ role: choose(event) as Role })}>
        ${people.map(([role, { name, title }]) => html`<option value=${role} ?selected=${role === state.choices.role}>${title}: ${name}</option>`)}
      </select>
    </label>
    <label class="field">What goes wrong
      <select @change=${(event: Event) => commands.suffer(choose(event) as Trouble | '')}>
        <option value="">Nothing</option>
        ${Object.entries(troubles).map(([name, text]) => html`<option value=${name} ?selected=${name === state.trouble}>${text}</option>`)}
      </select>
    </label>
    ${state.trouble ? html`<p class="alert wait">${troubles[state.trouble]}</p>` : nothing}
    <label class="tick"><input type="checkbox" .checked=${state.background}
      @change=${(event: Event) => commands.background((event.target as HTMLInputElement).checked)} />
      Another app is in front</label>
    <fieldset>
      <legend>Open a second window as</legend>
      <div class="wrap">
        ${others.map(([role, { title }]) => html`<button class="key slim" @click=${() => secondWindow(role)}>${title}</button>`)}
      </div>
    </fieldset>
    <label class="tick"><input type="checkbox" .checked=${state.choices.sample === 'hostile'}
      @change=${(event: Event) => commands.choose({ sample: (event.target as HTMLInputElement).checked ? 'hostile' : 'plain' })} />
      Texts that try to break the screens</label>
    <button class="key" @click=${() => commands.startOver()}>Start over: forget marks, guides, decisions</button>
    <button class="key" @click=${() => commands.openOwnFile()}>Open a file of your own</button>
    ${state.converts ? nothing : NO_CONVERTER}
    <a class="key" href="/devapp/sheets/index.html" target="_blank">The drawing sheets of every sample panel</a>`;
}
