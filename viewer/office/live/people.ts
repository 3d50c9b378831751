// The People sheet: who may write in a live document and who follows it. Its owner chooses them, the others only see.
import type { LiveRole, MemberChange, Person } from '../../codoc/service.ts';
import { html, nothing, repeat, type TemplateResult } from '../../kit/markup.ts';
import { sign, tip } from '../base/buttons.ts';
import { toast } from '../base/page.ts';
import { listNote, recordsOf } from '../base/projects.ts';
import { run } from '../base/run.ts';
import { closeSheet, type OpenSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { documentName, t } from '../base/texts.ts';
import { S } from '../state.ts';
import { endSharing, leave } from './parting.ts';
import { coAvatar } from './person.ts';
import { cdChange, cdRead } from './requests.ts';

/** The open `LiveDoc`, or a document that is to be shared: that has `create` in place of an id. */
export type PeopleOptions = { name: string; owner: boolean } & (
  | { id: number; create?: undefined }
  /** Shares it with the people chosen. */
  | { create(members: MemberChange[], note: string): unknown }
);

/**
 * The empty role stands for a person with whom the document is not shared; changesOf turns it into
 * 'remove' for the server.
 */
type Role = LiveRole | '';

/**
 * The state of one open sheet. Handlers change it in place and then ask the sheet to paint, which
 * runs view again on the same object.
 */
interface People {
  options: PeopleOptions;
  people: Person[];
  /** By the employee's id: as the server has them, and as chosen here. */
  roles: ReadonlyMap<number, Role>;
  chosen: Map<number, Role>;
  query: string;
  note: string;
  error: string;
  /**
   * Missing at first, because the sheet's view needs the state before openSheet can return the
   * sheet.
   */
  sheet?: OpenSheet;
}

const ROLES: readonly (readonly [Role, string])[] = [
  ['', 'Not shared'],
  ['edit', 'Can edit'],
  ['view', 'Can view'],
];

/**
 * Compares the choice with the server's roles and returns just the differences. With 7 as edit and
 * 8 as view on the server, and 7 set to not shared, 8 untouched and 9 set to edit, it gives remove
 * for 7 and edit for 9. A role changed and set back yields nothing.
 */
function changesOf({ people, roles, chosen }: People): MemberChange[] {
  return people.flatMap(({ eid }) => {
    const role = chosen.get(eid) ?? '';
    return role === (roles.get(eid) ?? '') ? [] : [{ eid, role: role || 'remove' }];
  });
}

async function save(state: People): Promise<void> {
  const { options, note } = state;
  const members = changesOf(state);
  // A new sharing needs somebody to share with, so the sheet stays open and shows the error. For a
  // document already shared, no change is fine and the sheet just closes.
  if (options.create && members.length === 0) {
    state.error = t('Choose at least one person.');
    return state.sheet?.paint();
  }
  closeSheet(true);
  // The sheet is closed by now. A new sharing is left to the caller's create; otherwise the
  // changes go out as JSON text, and a note without a changed role is not sent.
  if (options.create) options.create(members, note);
  else if (members.length > 0) {
    const body = { id: options.id, members: JSON.stringify(members), note };
    if (await run('Saving…', () => cdChange('members', body))) toast(t('The people were saved.'), 'ok');
  }
}

function choice(state: People, { eid, name }: Person): TemplateResult {
  const role = state.chosen.get(eid) ?? '';
  function onChange(event: Event) {
    // The cast holds because the select's values come from ROLES.
    state.chosen.set(eid, (event.target as HTMLSelectElement).value as Role);
    state.error = '';
    state.sheet?.paint();
  }
  return html`<label class="field ${role ? '' : 'none'}"><select aria-label=${name} @change=${onChange}>
    ${ROLES.map(([value, label]) => html`<option value=${value} ?selected=${value === role}>${t(label)}</option>`)}
  </select></label>`;
}

function personRow(state: People, person: Person): TemplateResult {
  // Reads the server's role, not the choice, since this text is for those who cannot choose.
  // coPeople leaves them just people with a role, so whatever is not "view" is shown as edit.
  const role = state.roles.get(person.eid) === 'view' ? 'Can view' : 'Can edit';
  return html`<div class="entry">
    ${coAvatar(person.eid, person.name)}<b class="what"><bdi>${person.name}</bdi></b>
    ${state.options.owner ? choice(state, person) : html`<span class="sub">${t(role)}</span>`}
  </div>`;
}

function list(state: People): TemplateResult {
  const wanted = state.query.trim().toLowerCase();
  const found = state.people.filter(({ name }) => name.toLowerCase().includes(wanted));
  // "None" means that the search matched nobody; the other text means that there was nobody to
  // search. An empty query matches every name.
  if (found.length === 0) return listNote(t(state.people.length > 0 ? 'None' : 'Nobody else is in it yet.'));
  // A row keeps its element: the browser holds what is chosen in it.
  return html`${repeat(
    found,
    ({ eid }) => eid,
    (person) => personRow(state, person),
  )}`;
}

function search(state: People): TemplateResult {
  const label = t('Search people…');
  function onInput(event: Event) {
    // The field's value is not bound in the markup: the browser keeps the typed text, and the
    // repaint narrows the list.
    state.query = (event.target as HTMLInputElement).value;
    state.sheet?.paint();
  }
  return html`<input class="search" dir="auto" placeholder=${label} aria-label=${label} enterkeyhint="search" autocomplete="off" @input=${onInput}>`;
}

const nobody = () =>
  html`<p class="alert wait">⚠ <span>${t('Nobody else can open documents yet (the security “Documents (Word / Excel)” is needed).')}</span></p>`;

function noteField(state: People): TemplateResult {
  const onInput = (event: Event) => {
    // No repaint here, as nothing on the sheet shows the note; save reads it from the state.
    state.note = (event.target as HTMLTextAreaElement).value;
  };
  return html`<label class="field">${t('A note for them (optional)')}
    <textarea rows="2" maxlength="500" dir="auto" @input=${onInput}></textarea>
  </label>`;
}

/** Ends the sharing or leaves the document. */
function wayOut(options: PeopleOptions & { id: number }): TemplateResult {
  // Both ways have the same shape, so one button serves them. The owner's can be disabled with a
  // reason, when the open document's sharing has already ended; the member's has no such case.
  const way = options.owner
    ? {
        character: '⏹',
        label: 'End sharing',
        what: 'Stop the live editing for everyone — the document becomes read only; its history stays',
        why: S.co?.ended ? 'The sharing has ended.' : '',
        go: endSharing,
      }
    : {
        character: '🚪',
        label: 'Leave',
        what: 'Leave this live document — it disappears from your list',
        go: leave,
      };
  function onTap() {
    // The sheet closes first, and then endSharing or leave asks for confirmation before anything
    // is sent.
    closeSheet(true);
    void way.go(options);
  }
  return html`<button class="key bare stop-word end" ?disabled=${!!way.why} title=${tip(way.what, way.why)} @click=${onTap}>
    ${sign(way.character)}${t(way.label)}
  </button>`;
}

function actions(state: People): TemplateResult {
  const { owner, create } = state.options;
  const close = () => closeSheet(false);
  const main = (label: string, what: string, onTap: () => unknown) =>
    html`<button class="key main" data-yes title=${t(what)} @click=${onTap}>${t(label)}</button>`;
  // Who is not the owner has nothing to save and gets a single button that closes the sheet.
  if (!owner) return main('Close', 'Close', close);
  return html`<button class="key" data-no title=${t('Cancel')} @click=${close}>${t('Cancel')}</button>
    ${
      create
        ? main('Share', 'Share the document live with the people chosen', () => save(state))
        : main('Save the people', 'Save the changes to the people', () => save(state))
    }`;
}

/**
 * Builds the sheet for three cases. An owner with nobody to choose sees the notice in place of
 * search and list; a member in the same case gets the list's own empty text. When the document is
 * yet to be shared there is an explanation on top and no way out below.
 */
function view(state: People): TemplateResult {
  const { options, people, error } = state;
  const { owner, create } = options;
  const f = documentName(options.name);
  return html`${sheetHead(create ? t('Share live — %f', { f }) : t('People — %f', { f }))}
    <div class="form">
      ${create ? html`<p class="note">${t('Each person gets a bell and can open the document at once. Who can edit writes on it with you; who can view follows it live.')}</p>` : nothing}
      ${people.length > 0 ? search(state) : owner ? nobody() : nothing}
    </div>
    <div class="sb2 lined">${people.length > 0 || !owner ? list(state) : nothing}</div>
    <div class="form under">
      ${owner ? noteField(state) : nothing}
      ${error ? html`<p class="alert stop" role="alert" data-er>⚠ <span>${error}</span></p>` : nothing}
      ${create ? nothing : wayOut(options)}
    </div>
    <div class="dacts">${actions(state)}</div>`;
}

export async function coPeople(options: PeopleOptions): Promise<void> {
  // A document that is not shared yet has no id, so the server is asked without one. If no answer
  // comes, no sheet opens.
  const answer = await run('Loading…', () =>
    cdRead('people', { id: options.create ? undefined : options.id }),
  );
  if (!answer) return;
  const roles = new Map(recordsOf(answer.members).map(({ eid, role }) => [eid, role]));
  // A missing name becomes an empty text, because the search calls toLowerCase on it. An owner
  // gets everybody who can be chosen, others just those who have a role.
  const people = recordsOf(answer.people)
    .map(({ eid, name }) => ({ eid, name: String(name ?? '') }))
    .filter(({ eid }) => options.owner || roles.has(eid));
  // The choice starts as a copy of the roles. With the same map for both, a new choice would alter
  // the roles too and changesOf would find no difference.
  const state: People = { options, people, roles, chosen: new Map(roles), query: '', note: '', error: '' };
  state.sheet = openSheet(() => view(state), 'full');
}
