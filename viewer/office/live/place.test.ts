import { expect, it, vi } from 'vitest';
import type { LiveSaveRecord } from '../../codoc/service.ts';
import { C, type DocSource, freshState, type LiveDoc, S } from '../state.ts';
import { followFile } from './place.ts';

vi.mock('../base/page.ts', () => ({ $: () => ({}) }));

const lay: DocSource = { kind: 'folder', pid: 1, plabel: '', dir: 'A', name: 'C.docx', rel: 'A/C.docx' };

it.each<[how: string, src: DocSource, size: number, at: number, rel: string, ext: string]>([
  ['into its first folder', { kind: 'new', live: true }, 0, 20, 'B/D.odt', 'odt'],
  ['under a new name', lay, 4, 20, 'B/D.odt', 'odt'],
  ['where it lay', lay, 5, 20, 'A/C.docx', 'docx'],
  ['before somebody else did so again', lay, 4, 10, 'A/C.docx', 'docx'],
])('knows the file that somebody saved %s', async (_how, src, size, at, rel, ext) => {
  const doc = { src: { pid: 1, plabel: '', dir: 'B', name: 'D.odt', rel: 'B/D.odt' } };
  const call = async (action: string) => ({ ok: true, ...(action === 'stamp' ? { size } : { doc }) });
  vi.stubGlobal('window', { VaroBridge: { call } });
  vi.stubGlobal('document', {});
  Object.assign(C, { canBrowse: true });
  const co = { id: 5, seenSave: 20 } as LiveDoc;
  Object.assign(S, freshState(), { kind: 'word', ext: 'docx', name: 'C.docx', src, co });
  await followFile(co, { at, stamp: { size: 5, modified: '' } } as LiveSaveRecord);
  expect(S).toMatchObject({ src: { kind: 'folder', rel }, ext });
});
