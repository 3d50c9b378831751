import { expect, it, vi } from 'vitest';
import type { LiveSaveRecord } from '../../codoc/service.ts';
import { C, type DocSource, freshState, type LiveDoc, S } from '../state.ts';
import { coInfo } from './notices.ts';
import { followFile } from './place.ts';

vi.mock('../base/page.ts', () => ({ $: () => ({}), toast() {} }));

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

it('asks again with the next exchange where the file lies, when nobody answered', async () => {
  const call = vi.fn(async () => ({ ok: false, code: 'network' }));
  vi.stubGlobal('window', { VaroBridge: { call } });
  vi.stubGlobal('document', {});
  const record = { at: 20, eid: 7, name: '', rev: 1, stamp: { size: 5, modified: '' } };
  const co = { id: 5, seenSave: 0, S: { role: 'edit', rev: 1, pending: () => false } } as unknown as LiveDoc;
  Object.assign(S, freshState(), { mode: 'edit', kind: 'word', ext: 'docx', name: 'C.docx', src: lay, co });
  coInfo({ saved: record });
  await vi.waitFor(() => expect(co.unplaced).toBe(true));
  expect(S.src).toBe(lay);
  const doc = { src: { pid: 1, plabel: '', dir: 'B', name: 'D.docx', rel: 'B/D.docx' } };
  call.mockImplementation(async () => ({ ok: true, size: 4, doc }) as never);
  coInfo({ saved: record });
  await vi.waitFor(() => expect(S.src).toMatchObject({ rel: 'B/D.docx' }));
});
