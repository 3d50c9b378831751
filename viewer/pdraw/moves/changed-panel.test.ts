// Whatever a colleague does to a panel's lines, each edit stays on its part or is named as lost.
import { expect, test } from 'vitest';
import { Dice, randomPanel } from '../../../devapp/sample/offer/random-panel.ts';
import { drawPanel } from '../../../devapp/testing/drawing.ts';
import type { Layout, Placement } from '../base/layout.ts';
import type { PricedLine } from '../base/record.ts';
import { clone, int } from '../base/values.ts';
import { followFromSaved, followParts } from './changed-panel.ts';
import { emptyMoves } from './loading.ts';

const SEEDS = Number(process.env.SEEDS) || 100;

/** Other quantities, tags and sizes. */
function repriced(line: PricedLine, dice: Dice): PricedLine[] {
  if (line.enclosure || !dice.chance(0.3)) return [line];
  const qty = int(line.qty);
  return dice.pick([
    [{ ...line, qty: qty + 1 }],
    qty > 1 ? [{ ...line, qty: qty - 1 }] : [],
    [{ ...line, designation: `X${line.line_id}` }],
    [{ ...line, size: { w: 99, h: 140, source: 'dim' } }],
  ]);
}

/** A blank beside an odd feeder has a part key, but is no part. */
const isPart = ({ pk, role }: Placement) => Boolean(pk) && role !== 'space';

function partsOf({ views, notDrawn }: Layout): Map<string, Placement> {
  const undrawn = notDrawn.flatMap(({ pl }) => pl ?? []);
  const parts = [...views.inside.items, ...views.front.items, ...undrawn].filter(isPart);
  return new Map(parts.map((pl) => [pl.pid, pl]));
}

test.each(['current', 'new'] as const)('%s engine', (engine) => {
  const faults: string[] = [];
  let [kept, gone] = [0, 0];
  for (let seed = 1; seed <= SEEDS; seed++) {
    const dice = new Dice(seed);
    const record = { ...randomPanel(seed), engine };
    const { auto } = drawPanel(record);
    const after = drawPanel({ ...record, lines: record.lines!.flatMap((line) => repriced(line, dice)) }).auto;
    const parts = partsOf(after);
    const edited = [...auto.views.inside.items, ...auto.views.front.items].filter(
      (pl) => isPart(pl) && dice.chance(0.4),
    );
    const moves = emptyMoves();
    for (const [i, { skey }] of edited.entries()) moves.items[skey!] = { dx: i + 1 };
    const saved = clone({ views: auto.views });
    for (const { moves: carried, lost } of [
      followParts(auto, after, moves),
      followFromSaved(saved, after, moves, null),
    ])
      for (const [i, { pid, attrs }] of edited.entries()) {
        const part = parts.get(pid);
        const holder = Object.keys(carried.items).find((skey) => carried.items[skey].dx === i + 1);
        if (part) kept++;
        else gone++;
        if (holder !== part?.skey || (!part && !lost.includes(attrs!.TAG)))
          faults.push(`seed ${seed}: ${pid} is on ${holder}, not on ${part?.skey}; lost: ${lost}`);
      }
  }
  expect(faults).toEqual([]);
  expect([kept > 5 * SEEDS, gone > SEEDS / 10]).toEqual([true, true]);
});
