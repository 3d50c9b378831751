// When one unit leaves a panel and the user keeps the layout, every other part stays where it was drawn.
import { expect, test } from 'vitest';
import { Dice, randomPanel } from '../../../devapp/sample/offer/random-panel.ts';
import { drawPanel } from '../../../devapp/testing/drawing.ts';
import { setRot } from '../base/frames.ts';
import type { Layout } from '../base/layout.ts';
import type { PanelRecord } from '../base/record.ts';
import { int } from '../base/values.ts';
import { applyMovesV2 } from './apply-moves.ts';
import type { MovesDocument } from './document.ts';
import { geomOfPl, type PlacementGeom } from './item-edits.ts';
import { emptyMoves } from './loading.ts';
import { setItemGeom } from './operations.ts';
import { automaticIndex } from './placed-parts.ts';
import { type PartRef, partRef, rekeyMoves } from './rekey.ts';

const SEEDS = Number(process.env.SEEDS) || 150;

/** A part that was left out is placed, and a few parts are turned and moved. */
function editedByHand(auto: Layout, dice: Dice): MovesDocument {
  const moves = emptyMoves();
  const undrawn = auto.notDrawn.find(({ pl }) => pl)?.pl;
  if (undrawn) moves.placed = { [undrawn.skey!]: { view: 'inside', x: 10, y: 20, rot: 90 } };
  const index = automaticIndex(auto, moves);
  for (const pl of Object.values(index.inside!).filter(({ pk }) => pk && dice.chance(0.2))) {
    const turned = setRot(pl, dice.pick([0, 50, 90, 180]));
    setItemGeom(moves, index, 'inside', pl, { ...turned, x: turned.x + dice.between(-50, 50), mx: 1 });
  }
  return moves;
}

function withoutUnit(record: PanelRecord, { line_id, unit }: PartRef): PanelRecord {
  const lines = record.lines!.flatMap((line) => {
    if (line.line_id !== line_id) return [line];
    const loads = line.loads?.filter((_, i) => i + 1 !== unit);
    return int(line.qty) > 1 ? [{ ...line, qty: int(line.qty) - 1, loads }] : [];
  });
  return { ...record, lines };
}

/** Where each part is drawn, by its view and by the pid that it has once `gone` is removed. */
function drawnParts(auto: Layout, moves: MovesDocument, gone?: PartRef): Map<string, PlacementGeom> {
  const parts = new Map<string, PlacementGeom>();
  // A blank beside an odd feeder has a part key, but is no part: it comes and goes with the layout.
  for (const view of Object.values(applyMovesV2(auto, moves).views))
    for (const pl of view.items.filter(({ pk, role }) => pk && role !== 'space')) {
      const { line_id, unit } = partRef(pl);
      const behind = line_id === gone?.line_id ? unit - gone.unit : -1;
      const pid = behind > 0 ? pl.pid.replace(`:${line_id}:${unit}`, `:${line_id}:${unit - 1}`) : pl.pid;
      if (behind !== 0) parts.set(`${view.name} ${pid}`, geomOfPl(pl));
    }
  return parts;
}

test.each([
  { engine: 'current', layout_mode: 'drovik' },
  { engine: 'current', layout_mode: 'varo3d', dead_front: true },
  { engine: 'new' },
])('%j', (choices) => {
  const faults: string[] = [];
  let compared = 0;
  for (let seed = 1; seed <= SEEDS; seed++) {
    const dice = new Dice(seed);
    const record = { ...randomPanel(seed), ...choices };
    const { model, auto } = drawPanel(record);
    const gone = dice.pick(model.parts);
    const after = drawPanel(withoutUnit(record, gone)).auto;
    const moves = editedByHand(auto, dice);
    const carried = rekeyMoves(auto, after, moves, { removed: [gone], pinAll: true }).moves;

    // Only the inside view takes placed parts: a Form 4 part that the new layout leaves out loses its door.
    const doorsOfUndrawn = after.notDrawn.map(({ pid }) => pid.replace(/^in:/, 'front fr:'));
    const now = drawnParts(after, carried);
    for (const [name, was] of drawnParts(auto, moves, gone)) {
      if (doorsOfUndrawn.includes(name)) continue;
      compared++;
      const [before, later] = [was, now.get(name)].map((geometry) => JSON.stringify(geometry));
      if (before !== later)
        faults.push(`seed ${seed} without ${gone.key}: ${name} was ${before}, is ${later}`);
    }
  }
  expect(faults).toEqual([]);
  expect(compared).toBeGreaterThan(5 * SEEDS);
});
