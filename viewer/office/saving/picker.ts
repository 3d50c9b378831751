// The sheet in which a project, one of its folders, a name and a type are chosen.
import { html, keyed, nothing, type TemplateResult } from '../../kit/markup.ts';
import type { FolderEntry, Project } from '../actions.ts';
import { call } from '../base/app.ts';
import { sign } from '../base/buttons.ts';
import { baseOf, extOf } from '../base/names.ts';
import { $ } from '../base/page.ts';
import { listNote, projectLabel, projectRows, projectSearch, recordsOf } from '../base/projects.ts';
import { fmtWhy } from '../base/reasons.ts';
import { closeSheet, type OpenSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { errOf, t } from '../base/texts.ts';
import { type Choice, fileFields, fileWhy, isFormat } from './file-fields.ts';

/**
 * Lets a person walk through projects and folders, and settles with the place, name and type
 * chosen, or with null when the sheet is closed. One `Picker` object holds the state while the
 * sheet is open: handlers change it and call `paint`, and the view is drawn from it again. Moving
 * to another place goes through `loadDir`, which drops the old list, asks the app and paints the
 * new one. The name and type live in the page's fields instead, and are read from there on saving.
 */
type Place = Pick<Choice, 'pid' | 'plabel' | 'dir'>;

interface Picker extends Place {
  /** The project search. */
  q: string;
  /** The number of the last request: only its answer is shown. */
  seq: number;
  /** Null while they are not loaded. */
  projects: Project[] | null;
  /**
   * Those of the current folder; null while loading and after a failure, which `listError` then
   * explains.
   */
  entries: FolderEntry[] | null;
  /** Why the list could not be had, and why the file cannot be saved as chosen. */
  listError: string;
  saveError: string;
  /**
   * Set once `openSheet` has returned, hence the `?.` wherever it is painted.
   */
  sheet?: OpenSheet;
}

const field = (name: string) => $('sheet').querySelector<HTMLInputElement>(`[data-f=${name}]`)!;

/**
 * Folders come first: `!is_dir` counts 0 for a folder and 1 for a file, and only a tie goes on to
 * the names. A missing name becomes '', so that `localeCompare` has a string to work on.
 */
function sorted(entries: FolderEntry[]): FolderEntry[] {
  return entries
    .map((entry) => ({ ...entry, name: String(entry.name ?? '') }))
    .sort((a, b) => Number(!a.is_dir) - Number(!b.is_dir) || a.name.localeCompare(b.name));
}

/** Goes to a folder, or without a project to the list of projects. */
async function loadDir(picker: Picker, place: Partial<Place> = {}): Promise<void> {
  Object.assign(picker, place, { entries: null, listError: '', saveError: '' });
  // Counts a move even when it needs no request, so that an answer still on its way for an earlier
  // folder no longer matches.
  const seq = ++picker.seq;
  picker.sheet?.paint();
  $('sheet').querySelector('.crumbs > :last-child')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  if (picker.pid) {
    const answer = await call('folder_list', { pid: picker.pid, path: picker.dir });
    // Without this a slow answer would put one folder's entries under the path of another.
    if (seq !== picker.seq) return;
    if (answer.ok) picker.entries = sorted(recordsOf(answer.entries));
    else picker.listError = errOf(answer, 'This folder could not be opened.');
  } else if (!picker.projects) {
    const answer = await call('projects', {});
    // Kept even when the person has moved on, since the projects are the same from everywhere.
    // Only the error belongs to the place that asked.
    if (answer.ok) picker.projects = recordsOf(answer.projects);
    else if (seq === picker.seq) picker.listError = errOf(answer, 'The projects could not be loaded.');
  }
  picker.sheet?.paint();
}

function top(picker: Picker): TemplateResult {
  if (!picker.pid)
    return projectSearch(picker.q, (query) => {
      picker.q = query;
      picker.sheet?.paint();
    });
  // For 'a/b' the crumbs lead to 'a' and 'a/b'. The project folder itself is '', which the filter
  // turns into no parts.
  const parts = picker.dir.split('/').filter(Boolean);
  const crumb = (dir: string, tip: string, label: TemplateResult) =>
    html`<button class="key bare" title=${t(tip)} @click=${() => loadDir(picker, { dir })}>${label}</button>`;
  return html`<div class="entry">
      ${sign('📁')}<b class="what two-lines"><bdi>${picker.plabel || `#${picker.pid}`}</bdi></b>
      <button class="key slim" title=${t('Choose another project')} @click=${() => loadDir(picker, { pid: 0, plabel: '', dir: '' })}>${t('Change project')}</button>
    </div>
    <nav class="crumbs">
      ${crumb('', 'The project folder itself', html`${sign('🗂')}${t('Project folder')}`)}
      ${parts.map((part, i) => html`›${crumb(parts.slice(0, i + 1).join('/'), 'Go to this folder', html`<bdi>${part}</bdi>`)}`)}
    </nav>`;
}

/**
 * Fills the fields from an existing file. A type that cannot be saved leaves the chosen one as it
 * is, so the new name may get another extension.
 */
function takeName({ name }: FolderEntry): void {
  const format = extOf(name);
  field('name').value = baseOf(name);
  if (isFormat(format) && !fmtWhy(format)) field('fmt').value = format;
}

function entryRow(picker: Picker, entry: FolderEntry): TemplateResult {
  const time = html`<time dir="ltr">${String(entry.modified ?? '').slice(0, 16)}</time>`;
  if (!entry.is_dir)
    return html`<button class="entry file" title=${t('Use this file name (it is replaced after a question)')} @click=${() => takeName(entry)}>
      ${sign('📄')}<span class="what"><bdi>${entry.name}</bdi></span>${time}
    </button>`;
  // The app's own path wins, with its backslashes turned, because `top` splits at '/'. Otherwise
  // 'a' and 'b' give 'a/b', and the filter keeps a leading '/' away in the project folder.
  const dir = entry.rel
    ? String(entry.rel).replaceAll('\\', '/')
    : [picker.dir, entry.name].filter(Boolean).join('/');
  return html`<button class="entry folder" title=${t('Open this folder')} @click=${() => loadDir(picker, { dir })}>
    ${sign('📁')}<b class="what"><bdi>${entry.name}</bdi></b>${time}
  </button>`;
}

function list(picker: Picker): TemplateResult {
  const { pid, projects, entries, listError } = picker;
  // Has to come first: after a failure the list is still null and would read as loading.
  if (listError) return listNote(listError, 'error');
  if (!pid && projects)
    return projectRows(projects, picker.q, 'Save into this project', (project) =>
      loadDir(picker, { pid: Number(project.id) || 0, plabel: projectLabel(project), dir: '' }),
    );
  if (!pid || !entries) return listNote(t('Loading…'), 'loading');
  return entries.length > 0
    ? html`${entries.map((entry) => entryRow(picker, entry))}`
    : listNote(t('This folder is empty.'));
}

/** Asks where and as what to save, starting from `first`. Null when the sheet is closed without saving. */
export function picker(title: string, first: Choice): Promise<Choice | null> {
  const { pid, plabel, dir } = first;
  const state: Picker = {
    pid,
    plabel,
    dir,
    q: '',
    seq: 0,
    projects: null,
    entries: null,
    listError: '',
    saveError: '',
  };
  return new Promise((resolve) => {
    function saveHere() {
      const name = field('name').value.trim();
      const fmt = field('fmt').value;
      state.saveError = state.pid ? fileWhy(name, fmt) : t('Please choose a project.');
      // The sheet stays open with the reason, and the promise stays unsettled for another try.
      if (state.saveError) return state.sheet?.paint();
      closeSheet(true);
      resolve({ pid: state.pid, plabel: state.plabel, dir: state.dir, name, fmt });
    }

    // Each place gets a list of its own, which starts at its top.
    const view = () => html`${sheetHead(title)}${top(state)}
      ${keyed(state.seq, html`<div class="sb2 lined">${list(state)}</div>`)}
      <div class="form under save">
        ${fileFields(first.name, first.fmt)}
        ${state.saveError ? html`<p class="alert stop" role="alert" data-er>⚠ <span>${state.saveError}</span></p>` : nothing}
      </div>
      <div class="dacts">
        <button class="key main" data-yes title=${t('Save the file into the folder shown above')} @click=${saveHere}>${sign('✓')}${t('Save here')}</button>
      </div>`;
    state.sheet = openSheet(view, 'full', () => resolve(null));
    // Comes after `state.sheet` is set, so that its first `paint` reaches the sheet.
    void loadDir(state);
  });
}
