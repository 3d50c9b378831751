import { expect, it } from 'vitest';
import { drawnState } from '../../../devapp/testing/drawing-state.ts';
import { stateItems } from '../window/status/items.ts';

it('edits made while two wall boxes were drawn as one are set aside, and the details say so', async () => {
  const items = { 'in:q0:1': { dx: 40, dy: 0 } };
  const opened = async (mode: string) => {
    const drawing = { id: 7, moves: { v: 2, engine: 'new', items }, facts: { mode } };
    const { S } = await drawnState({ panel: 'SMDB-4', answer: { drawing } });
    const notes =
      stateItems(S)
        .find(({ k }) => k === 'notes')
        ?.lines.map(({ text }) => text) ?? [];
    return { S, told: notes.some((text) => text.includes('as one box')) };
  };
  const { S, told } = await opened('');
  expect(S.auto).toMatchObject({ mode: 'twin', size: { w: 1600 } });
  expect([S.engine, S.moves.items, S.moves.alt?.new?.items, told]).toEqual(['current', {}, items, true]);

  const later = await opened('twin');
  expect([later.S.engine, later.S.moves.items, later.told]).toEqual(['new', items, false]);
});
