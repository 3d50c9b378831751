/*
 * Checks the sample project both as data and through what is derived from it: drawings, wiring
 * pages and routes. Most tests collect offenders into a list and expect it empty, so a failure
 * names them all. The helpers at the end cut drawn lines into stretches, compare two of them and
 * group terminals by potential.
 */
import { expect, test } from 'vitest';
import type { XY } from './drawings/pen.ts';
import { drawPage, planSet } from './drawings/plan.ts';
import { project } from './project.ts';
import { routeDocument } from './routes.ts';
import { wiredPages } from './wire-list.ts';

test('every wire ends on a terminal that its device has', () => {
  const missing = project.panels.flatMap((panel) => {
    // Built for each panel separately, so a wire cannot pass by matching a tag in another panel.
    // Busbars offer their phase as terminal.
    const ends = new Set([
      ...panel.devices.flatMap(({ tag, pins }) => pins.map((pin) => `${tag}:${pin.name}`)),
      ...panel.bars.map(({ tag, phase }) => `${tag}:${phase}`),
    ]);
    const wires = panel.sheets.flatMap((sheet) => sheet.wires);
    return wires.flatMap(({ from, to }) => [from, to].filter((end) => !ends.has(end)));
  });
  expect(missing).toEqual([]);
});

test('a device that is moved in the description moves on the drawing', () => {
  // The project is shared by all tests, so the move is made on a deep copy.
  const changed = structuredClone(project);
  changed.panels[0]!.devices.find((d) => d.tag === '-Q1')!.x += 50;
  const [before, after] = [project, changed].map((state) => {
    const plan = planSet(state);
    const { marks } = drawPage(
      state,
      plan,
      plan.findIndex((page) => page.title === 'Inside view'),
    );
    return marks.find((mark) => mark.is === 'text' && mark.text === '-Q1') as { x: number };
  });
  // The drawing's scale is 1:10.
  expect(after!.x - before!.x).toBeCloseTo(5);
});

test('lines of different potentials cross but never run into each other', () => {
  const clashes = wiredPages(project).flatMap(({ pg, rows, paths }) => {
    // Potentials are joined from this page's wires alone; `fe` and `te` stand in where `f` or `t`
    // is empty.
    const root = potentials(rows.map(({ f, fe, t, te }) => [f || fe!, t || te!]));
    const parts = paths.flatMap(({ k, pl }) => {
      const row = rows.find((r) => r.k === k);
      return row && pl ? stretches(pl[0]!).map((s) => ({ s, k, net: root(row.f || row.fe!) })) : [];
    });
    // Compares each pair once. Lines of one potential may overlap.
    return parts.flatMap((a, i) =>
      parts
        .slice(i + 1)
        .filter((b) => a.net !== b.net && together(a.s, b.s))
        .map((b) => `${pg}: ${a.k} and ${b.k}`),
    );
  });
  expect(clashes).toEqual([]);
});

test('wires run inside the panel, from terminal to terminal', () => {
  for (const panel of project.panels) {
    const { x, y, z, w, h, d } = panel.body;
    const { wires = [] } = routeDocument(panel);
    expect(wires.length).toBe(panel.sheets.flatMap((sheet) => sheet.wires).length);
    for (const wire of wires) {
      // Routes are in the axes of the 3D export: z up, y to the back.
      for (const [px, back, py] of wire.points) {
        // A point [60, -200, 2030] is x 60, y 2030, z 200 in the panel.
        const pz = -back;
        const inside = px >= x && px <= x + w && py >= y && py <= y + h && pz >= z && pz <= z + d;
        expect(inside, `${panel.loc} ${wire.wireKey}`).toBe(true);
      }
    }
  }
});

type Stretch = readonly [from: XY, to: XY];

const stretches = (flat: number[]): Stretch[] => {
  const points = Array.from({ length: flat.length / 2 }, (_, i): XY => [flat[2 * i]!, flat[2 * i + 1]!]);
  return points.slice(1).map((to, i) => [points[i]!, to]);
};

/** Two stretches on one line that share more than a point. */
function together(a: Stretch, b: Stretch): boolean {
  // Tries a shared y and a shared x, with 3 units of tolerance. From x 0 to 50 and from 40 to 90
  // at one height overlap by 10 and clash; starting at 48 they share only 2 and pass.
  return [0, 1].some((axis) => {
    const line = a[0][axis];
    if ([a[1], b[0], b[1]].some((p) => Math.abs(p[axis]! - line!) > 3)) return false;
    // Sorted because a stretch may run either way.
    const [low, high] = [a, b].map(([p, q]) => [p[1 - axis]!, q[1 - axis]!].sort((m, n) => m - n)) as [
      number[],
      number[],
    ];
    return Math.min(low[1]!, high[1]!) - Math.max(low[0]!, high[0]!) > 3;
  });
}

/** Names the potential of a terminal: whatever wires join has one. */
function potentials(wires: readonly (readonly [string, string])[]): (end: string) => string {
  const above = new Map<string, string>();
  const root = (end: string): string => (above.has(end) ? root(above.get(end)!) : end);
  // Linking only different roots keeps the chain free of loops, on which `root` would never end.
  // After A-B and B-C, A and B both lead to C.
  for (const [from, to] of wires) if (root(from) !== root(to)) above.set(root(from), root(to));
  return root;
}
