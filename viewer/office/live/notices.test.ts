/*
 * Feeds coInfo with server answers on a hand-made state and checks what it makes of saves.
 */
import { expect, it, vi } from 'vitest';
import { toast } from '../base/page.ts';
import { freshState, type LiveDoc, S } from '../state.ts';
import { coInfo } from './notices.ts';

vi.mock('../base/page.ts', () => ({ $: () => ({}), toast: vi.fn() }));

it('takes the newest save for the last one, however late the answers come', () => {
  Object.assign(S, freshState(), {
    mode: 'edit',
    src: { kind: 'folder' },
    co: { S: { role: 'edit', rev: 9, pending: () => false }, seenSave: 0 } as Partial<LiveDoc>,
  });
  // 20 is taken silently, as no save was seen before; 10 is older and passed over; 30 is taken and
  // announced, which leaves one toast.
  for (const at of [20, 10, 30])
    coInfo({ saved: { at, eid: 7, name: `by ${at}`, rev: at, stamp: { size: at, modified: '' } } });
  expect(S).toMatchObject({ stamp: { size: 30 }, co: { seenSave: 30, savedRev: 30, savedByOther: true } });
  expect(vi.mocked(toast).mock.calls.map(([text]) => text)).toEqual([expect.stringContaining('by 30')]);
});

it('all is saved when the sharing ends right after a save', () => {
  Object.assign(S, freshState(), {
    ...{ mode: 'view', dirty: true },
    co: { S: { role: 'edit', rev: 9, pending: () => false }, seenSave: 10 } as Partial<LiveDoc>,
  });
  vi.stubGlobal('window', { VaroBridge: { call: async () => ({ ok: false }), setDirty() {} } });
  // The end and the save come in one answer, and coInfo notes the end first. The letter must end
  // up clean although revision 8 is below the session's 9.
  coInfo({ status: 'ended', saved: { at: 20, eid: 7, name: 'Lina', rev: 8 } });
  expect(S.dirty).toBe(false);
});
