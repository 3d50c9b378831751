// The searchable list of projects that the folder picker and the letter's project choice show.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import type { Project } from '../actions.ts';
import { sign } from './buttons.ts';
import { t } from './texts.ts';

const MOST_ROWS = 60;

/** The records of a list that came from the app; anything else in its place counts as an empty list. */
export const recordsOf = <Entry>(list: Entry[] | undefined): Entry[] =>
  Array.isArray(list) ? list.filter((entry) => typeof entry === 'object' && entry !== null) : [];

export const projectLabel = ({ id, no, name }: Project): string =>
  `${no || `#${id}`}${name ? ` — ${name}` : ''}`;

/** What stands in place of a list: it is loading, is empty or could not be had. The text is in the screen's language. */
export const listNote = (text: string, look: '' | 'loading' | 'error' = ''): TemplateResult =>
  html`<p class="list-note ${look}" role=${look === 'error' ? 'alert' : 'status'}>${look === 'loading' ? html`<i class="ring"></i>` : nothing}${text}</p>`;

export function projectSearch(query: string, onInput: (query: string) => void): TemplateResult {
  const label = t('Search the projects by number, name or client…');
  return html`<div class="form"><input class="search" data-q dir="auto" value=${query} placeholder=${label} aria-label=${label} autocomplete="off"
    @input=${(event: Event) => onInput((event.target as HTMLInputElement).value)}></div>`;
}

/** The first projects that hold the query, as buttons with an English tip. */
export function projectRows(
  projects: readonly Project[],
  query: string,
  tip: string,
  onPick: (project: Project) => void,
): TemplateResult {
  const wanted = query.trim().toLowerCase();
  const found = projects.filter(({ no, name, client, id }) =>
    [no, name, client, id].join(' ').toLowerCase().includes(wanted),
  );
  if (found.length === 0) return listNote(t('No project matches.'));
  return html`${found.slice(0, MOST_ROWS).map(
    (project) => html`<button class="entry folder" title=${t(tip)} @click=${() => onPick(project)}>
      ${sign('📁')}<span class="what"><b><bdi>${projectLabel(project)}</bdi></b>${project.client ? html`<small><bdi>${project.client}</bdi></small>` : nothing}</span>
    </button>`,
  )}`;
}
