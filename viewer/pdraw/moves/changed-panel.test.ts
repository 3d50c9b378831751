// Whatever a colleague does to a panel's lines, each edit stays on its part or is named as lost.
import { expect, test } from 'vitest';
import { Dice, randomPanel } from '../../../devapp/sample/offer/random-panel.ts';
import { drawPanel } from '../../../devapp/testing/drawing.ts';
import type { Layout, Placement } from '../base/layout.ts';
import type { PricedLine } from '../base/record.ts';
import { clone, int } from '../base/values.ts';
import { followParts, partKeys } from './changed-panel.ts';
import { emptyMoves } from './loading.ts';

/**
 * An unset, zero or unreadable setting falls back to 100 panels.
 */
const SEEDS = Number(process.env.SEEDS) || 100;

/** A line with a name for each unit, which it keeps. Units with loads of their own are told apart, others only counted. */
interface Units {
  line: PricedLine;
  /**
   * The order is the numbering: the name at index 0 belongs to unit 1 of the line.
   */
  units: string[];
}

/**
 * Units of these lines all carry the same load, so nothing but their number can tell them apart.
 */
const hasSpares = ({ line_id }: PricedLine) => int(line_id) % 3 === 0;

const loadsFor = (line: PricedLine, units: string[]) =>
  line.loads && { loads: units.map((name) => ({ load_name: hasSpares(line) ? 'Spare' : name })) };

const unitsOf = (line: PricedLine): Units => {
  const units = Array.from({ length: Math.max(1, int(line.qty)) }, (_, unit) => `${line.line_id}.${unit}`);
  return { line: { ...line, ...loadsFor(line, units) }, units };
};

function withUnits({ line }: Units, units: string[]): Units {
  return { line: { ...line, qty: units.length, ...loadsFor(line, units) }, units };
}

/** Other quantities, tags and sizes; lines that are gone, new, or in another place. */
function repriced(panel: Units[], dice: Dice): Units[] {
  let lines = panel.flatMap((entry): Units[] => {
    const { line, units } = entry;
    if (line.enclosure || !dice.chance(0.3)) return [entry];
    const tellsUnits = line.loads && !hasSpares(line);
    // Where loads differ any unit may go, and those after it move down a number. Units that are
    // only counted can lose just the last one, since the others keep their numbers.
    const gone = tellsUnits ? dice.between(0, units.length - 1) : units.length - 1;
    // A unit with its own load may also be inserted before others: 7.more ahead of 7.0 makes that
    // one unit 2, and its edit has to follow the load. A line with a single unit disappears
    // instead of shrinking to none.
    return dice.pick([
      [withUnits(entry, units.toSpliced(tellsUnits ? gone : units.length, 0, `${line.line_id}.more`))],
      units.length > 1
        ? [
            withUnits(
              entry,
              units.filter((_, i) => i !== gone),
            ),
          ]
        : [],
      [],
      [{ line: { ...line, designation: `X${line.line_id}` }, units }],
      [{ line: { ...line, size: { w: 99, h: 140, source: 'dim' } }, units }],
    ]);
  });
  if (dice.chance(0.4)) {
    // The new line copies one from the old panel, which may itself be gone by now. An edit of the
    // lost part must not pass to this lookalike.
    const like = dice.pick(panel).line;
    const line_id = 500;
    if (!like.enclosure)
      lines.splice(dice.between(0, lines.length), 0, unitsOf({ ...like, line_id, loads: [] }));
  }
  // Each line gets its random number before the sort, so that comparisons stay consistent.
  if (dice.chance(0.2))
    lines = lines
      .map((entry) => [dice.next(), entry] as const)
      .sort(([a], [b]) => a - b)
      .map(([, entry]) => entry);
  return lines;
}

/** The unit behind each placement, by the numbers in its pid. */
function unitNames(lines: Units[]) {
  const byLine = new Map(lines.map(({ line, units }) => [line.line_id, units]));
  return ({ pid }: Pick<Placement, 'pid'>): string | undefined => {
    const numbers = /[a-z]+:(\d+):(\d+)/.exec(pid);
    const unit = numbers && byLine.get(Number(numbers[1]))?.[Number(numbers[2]) - 1];
    return unit ? pid.replace(/:\d+:\d+/, ` ${unit} `) : undefined;
  };
}

/** Parts with their labels, and the devices on a starter's door. */
const isEditable = ({ role, pid, pk, follow }: Placement) =>
  role !== 'space' && Boolean(pk || follow || pid.startsWith('fr:st:'));

function placementsOf({ views, notDrawn }: Layout): Placement[] {
  // Undrawn parts have keys as well, so their edits must be followed too.
  const undrawn = notDrawn.flatMap(({ pl }) => pl ?? []);
  return [...views.inside.items, ...views.front.items, ...undrawn].filter(isEditable);
}

test.each(['current', 'new'] as const)('%s engine', (engine) => {
  // Faults are gathered over all seeds, so one failure shows every panel that went wrong.
  const faults: string[] = [];
  let [kept, gone] = [0, 0];
  for (let seed = 1; seed <= SEEDS; seed++) {
    const dice = new Dice(seed);
    const record = randomPanel(seed);
    const lines = record.lines!.map(unitsOf);
    const later = repriced(lines, dice);
    const draw = (panel: Units[]) =>
      drawPanel({ ...record, lines: panel.map(({ line }) => line) }, { engine });
    const [before, after] = [draw(lines), draw(later)];
    // Each layout needs its own lookup, since one unit may have different numbers before and
    // after.
    const [nameOf, laterNameOf] = [unitNames(lines), unitNames(later)];
    const [old, now] = [before, after].map(({ auto }) => placementsOf(auto));
    // A panel whose parts all have other line numbers counts as numbered anew.
    if (!old.some(({ pk }) => now.some((pl) => pk && pl.pk === pk))) continue;
    const edited = old.filter((pl) => nameOf(pl) && dice.chance(0.4));
    const tags = new Map(before.model.parts.map(({ key, tag }) => [nameOf({ pid: key }), tag]));
    const moves = emptyMoves();
    // The offset doubles as a mark: i + 1 is different for each edit, so the edit can be
    // recognised under whatever key it ends.
    for (const [i, { skey }] of edited.entries()) moves.items[skey!] = { dx: i + 1 };
    const { moves: carried, lost } = followParts(clone(partKeys(before)), after, moves);
    // Placements without an edit share the undefined entry, which is not looked up.
    const holders = new Map(now.map((pl) => [carried.items[pl.skey!]?.dx, pl]));
    for (const [i, pl] of edited.entries()) {
      const name = nameOf(pl)!;
      const [, unit] = name.split(' ');
      const isLeft = later.some(({ units }) => units.includes(unit));
      const holder = holders.get(i + 1);
      // Cuts what follows the unit, so only the kind of part and the unit are compared.
      const bare = (text?: string) => text?.replace(/ (\S+) .*/, ' $1');
      if (isLeft) kept++;
      else gone++;
      // Reduces a label or door device to the name of its part, whose tag must then be among the
      // lost. For a unit that is left, an edit must sit on that unit, or its part be named; a
      // label of it may lose its edit unnamed. For a unit that is gone, no placement may hold the
      // edit and the tag must be named.
      const isNamed = lost.includes(tags.get(name.replace(/^(?:in|fr):(?:.*:)?([a-z]+ .* ).*$/, '$1'))!);
      if (
        isLeft ? (holder ? bare(laterNameOf(holder)) !== bare(name) : pl.pk && !isNamed) : holder || !isNamed
      )
        faults.push(`seed ${seed}: ${name} is on ${holder && laterNameOf(holder)}; lost: ${lost}`);
    }
  }
  expect(faults).toEqual([]);
  // Guards against an empty success: 100 seeds must yield more than 500 edits on surviving units
  // and more than 10 on lost ones.
  expect([kept > 5 * SEEDS, gone > SEEDS / 10]).toEqual([true, true]);
});
