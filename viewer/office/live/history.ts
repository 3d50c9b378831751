// The History sheet: the kept versions of the open live document, to be looked at, compared with now and restored.
import type { VersionEntry } from '../../codoc/service.ts';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { ask, confirmBox } from '../base/ask.ts';
import { sign, tip } from '../base/buttons.ts';
import { toast } from '../base/page.ts';
import { listNote, recordsOf } from '../base/projects.ts';
import { liveWhy } from '../base/reasons.ts';
import { run } from '../base/run.ts';
import { closeSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { documentName, t } from '../base/texts.ts';
import { type LiveDoc, S } from '../state.ts';
import { coCompare } from './compare.ts';
import { coTime } from './person.ts';
import { cdChange, cdRead } from './requests.ts';
import { coVersionView } from './version.ts';

/** Why a version was kept, and the look of that reason's chip. */
export const CO_WHY: ReadonlyMap<string, readonly [label: string, look: string]> = new Map([
  ['start', ['Shared (start)', 'start']],
  ['auto', ['Automatic (every 10 minutes)', '']],
  ['save', ['Saved to the folder', 'go']],
  ['restore', ['Before a restore', 'stop']],
  ['named', ['Named', 'named']],
]);

const LONGEST_NAME = 190;

async function saveVersion({ id }: LiveDoc): Promise<void> {
  const answer = await ask<{ label: string }>({
    title: t('Save a version now'),
    body: html`<label class="field">${t('Version name')}<input data-f="label" dir="auto" maxlength=${LONGEST_NAME}></label>`,
    yes: 'Save',
  });
  if (!answer || !(await run('Saving…', () => cdChange('version-save', { id, label: answer.label })))) return;
  toast(t('The version was saved.'), 'ok');
  await coHistory();
}

async function restore({ id }: LiveDoc, version: VersionEntry): Promise<void> {
  const question = t(
    "Restore the version of %t? Everyone's editor reloads it; the current text is kept as a version first, so this can be undone.",
    { t: ltr(coTime(version.at)) },
  );
  if (!(await confirmBox(t('Restore'), question, 'Restore', true))) return;
  if (await run('Saving…', () => cdChange('restore', { id, vid: version.id })))
    toast(t('The version was restored.'), 'ok');
}

async function view({ id, A: adapter, C: { Sheet, Word } }: LiveDoc, version: VersionEntry): Promise<void> {
  await run('Loading…', async () => {
    const { state } = await cdRead('version', { id, vid: version.id });
    coVersionView(version, state ?? (adapter.kind === 'sheet' ? Sheet : Word).empty());
  });
}

async function compare({ id }: LiveDoc, version: VersionEntry): Promise<void> {
  await run('Loading…', async () => {
    const [then, now] = await Promise.all([
      cdRead('version', { id, vid: version.id }),
      cdRead('open', { id }),
    ]);
    coCompare(version, then.state, now.state);
  });
}

type Act = (co: LiveDoc, version: VersionEntry) => unknown;

function versionRow(co: LiveDoc, version: VersionEntry, whyNot: string): TemplateResult {
  const { why, at, name, label } = version;
  const [reason, look] = CO_WHY.get(why) ?? [why, ''];
  function button(character: string, word: string, what: string, act: Act, off = '') {
    function onTap() {
      closeSheet(true);
      void act(co, version);
    }
    return html`<button class="key slim" ?disabled=${off !== ''} title=${tip(what, off)} @click=${onTap}>${sign(character)}${t(word)}</button>`;
  }
  return html`<div class="entry version">
    <p class="what"><span class="chip ${look}">${t(reason)}</span>${label ? html` <b><bdi>${label}</bdi></b>` : nothing}
      <small><bdi dir="ltr">${coTime(at)}</bdi> · <bdi>${name}</bdi></small></p>
    ${button('👁', 'View', 'See this version as it was', view)}
    ${button('⇆', 'Compare', 'What changed from this version to now', compare)}
    ${button('↺', 'Restore', 'Bring this version back for everyone (the current text is kept as a version first)', restore, whyNot && 'Only people who can edit may restore.')}
  </div>`;
}

export async function coHistory(): Promise<void> {
  const { co } = S;
  if (!co) return;
  const answer = await run('Loading…', () => cdRead('versions', { id: co.id }));
  if (!answer) return;
  const versions = recordsOf(answer.versions);
  const why = liveWhy();

  function saveNow() {
    closeSheet(true);
    void saveVersion(co!);
  }

  openSheet(
    () => html`${sheetHead(t('History — %f', { f: documentName(co.name) }))}
      <div class="form">
        <button class="key main" ?disabled=${why !== ''} title=${tip('Keep the document as it is now under a name — you can come back to it', why)} @click=${saveNow}>${sign('✓')}${t('Save a version now')}</button>
        <p class="note">${t('A version is kept automatically every 10 minutes, when it is saved to the folder and before a restore.')}</p>
      </div>
      <div class="sb2 lined">
        ${versions.length > 0 ? versions.map((version) => versionRow(co, version, why)) : listNote(t('No version yet.'))}
      </div>`,
    'full',
  );
}
