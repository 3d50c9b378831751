// The sheet in which a letter's project is chosen.
import { html } from '../../kit/markup.ts';
import type { LetterProject } from '../actions.ts';
import { call } from '../base/app.ts';
import { listNote, projectRows, projectSearch, recordsOf } from '../base/projects.ts';
import { closeSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { errOf, t } from '../base/texts.ts';

/** Answers the chosen project, one with the id 0 for "No project", or null when the sheet is left. */
export function ltrProjectPick(): Promise<LetterProject | null> {
  return new Promise((resolve) => {
    let query = '';
    // A function, not a finished list: each paint calls it again and so uses the query as it is
    // then.
    let list = () => listNote(t('Loading…'), 'loading');

    // A promise keeps the first value it gets, so the project counts only if closing the sheet has
    // not answered null before.
    function choose(project: LetterProject) {
      closeSheet(true);
      resolve(project);
    }

    function onInput(typed: string) {
      query = typed;
      sheet.paint();
    }

    async function load() {
      const answer = await call('ltr_projects', {});
      // The answer is kept, so typing filters the loaded projects without another call. After a
      // failure the error takes the place of the rows, and "No project" can still be chosen.
      list = () =>
        answer.ok
          ? projectRows(
              recordsOf(answer.projects),
              query,
              'Make this the letter’s project',
              ({ id, no, name }) => choose({ id, project_no: no, name }),
            )
          : listNote(errOf(answer, 'The projects could not be loaded.'), 'error');
      sheet.paint();
    }

    const sheet = openSheet(
      () => html`${sheetHead(t('Choose a project'))}${projectSearch(query, onInput)}
        <div class="sb2 lined">${list()}</div>
        <div class="dacts"><button class="key" data-no title=${t('The letter is not for a project')} @click=${() => choose({ id: 0 })}>${t('No project')}</button></div>`,
      'full',
      () => resolve(null),
    );
    // Started once the sheet stands, which shows the loading note until the answer comes.
    void load();
  });
}
