import type { Editor } from 'hugerte';
import { expect, it } from 'vitest';
import type { OfficeConfig } from '../actions.ts';
import { C, freshState, type LiveDoc, type OfficeState, S } from '../state.ts';
import { formats } from './formats.ts';
import {
  editWhy,
  fmtWhy,
  saveWhy,
  WHY_BROWSE,
  WHY_BUSY,
  WHY_CONV,
  WHY_FOLDER,
  WHY_KEY,
  WHY_LIVE_VIEW,
  WHY_WAIT,
} from './reasons.ts';

type Case<Answer> = [what: string, state: Partial<OfficeState>, config: OfficeConfig, answer: Answer];

function given(state: Partial<OfficeState>, config: OfficeConfig) {
  const src = { kind: 'folder', pid: 1, plabel: '', dir: '', name: 'a.docx', rel: 'a.docx' };
  Object.assign(S, freshState(), { ready: true, kind: 'word', ext: 'docx', src }, state);
  Object.assign(
    C,
    { canEdit: true, canFolder: true, canBrowse: true, guest: false, mailDirect: true },
    config,
  );
}

const off = { caps: { ok: true, convert: false } };
const edited = { ed: {} as Editor, edChanged: true, dirty: true };
const book = { kind: 'sheet', ext: 'xlsx' } as const;
const live = (role: string, known: object = {}) => ({ co: { S: { role }, ...known } as LiveDoc });
const mail = { src: { kind: 'mail', pid: 0, plabel: '' } } as const;

it.each<Case<string>>([
  ['an untouched DOCX', {}, {}, 'docx'],
  ['a DOC that is shown', { ext: 'doc', docxBytes: new Uint8Array() }, {}, 'docx doc'],
  ['an edited DOCX', edited, {}, ''],
  ['a workbook', book, {}, 'xlsx csv'],
  ['an untouched XLS attachment', { ...book, ...mail, ext: 'xls' }, {}, 'xlsx xls csv'],
  ['a changed XLS attachment', { ...book, ...mail, ext: 'xls', dirty: true }, {}, 'xlsx csv'],
])('without the converter, %s has these formats', (_what, state, config, offered) => {
  given({ ...off, ...state }, config);
  expect(
    formats()
      .flatMap(([format]) => (fmtWhy(format) ? [] : format))
      .join(' '),
  ).toBe(offered);
});

it.each<Case<[edit: string, save: string]>>([
  ['still opening', { ready: false, busy: true }, {}, [WHY_WAIT, WHY_WAIT]],
  ['busy', { busy: true }, { guest: true }, [WHY_BUSY, WHY_BUSY]],
  ['unchanged', {}, {}, ['', 'No changes to save yet.']],
  ['a guest', edited, { guest: true }, [WHY_KEY, WHY_KEY]],
  ['no upload right', edited, { canFolder: false }, ['', WHY_FOLDER]],
  ['converter off', { ...off, ...edited }, {}, [WHY_CONV, WHY_CONV]],
  ['converter off, a workbook', { ...off, ...book, dirty: true }, {}, ['', '']],
  ['converter could not be asked', { caps: { ok: false, convert: false }, ...edited }, {}, ['', '']],
  ['live, unchanged here', { ...book, ...live('edit') }, { appSave: true }, ['', '']],
  ['live, to follow', live('view'), { canFolder: false }, [WHY_LIVE_VIEW, WHY_LIVE_VIEW]],
  ['live, left', live('edit', { gone: true }), {}, [WHY_LIVE_VIEW, WHY_LIVE_VIEW]],
  ['live, old app', { ...edited, ...live('edit') }, { appSave: false }, ['', WHY_FOLDER]],
  ['new, no browsing', { src: { kind: 'new' } }, { canBrowse: false }, ['', WHY_BROWSE]],
])('tells why Edit and Save cannot be used: %s', (_what, state, config, reasons) => {
  given(state, config);
  expect([editWhy(), saveWhy()]).toEqual(reasons);
});
