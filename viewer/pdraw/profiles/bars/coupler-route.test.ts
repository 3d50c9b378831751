/*
 * Tests the pieces of a busbar's way through a coupler, each flattened to one line of text. The
 * default coupler spans 1200 to 1600 across and 900 to 1300 down, so its four poles are 100 apart.
 */
import { describe, expect, it } from 'vitest';
import { mkPl } from '../../layout/placement.ts';
import { bcRoute, type CouplerRoute } from './coupler-route.ts';

function route(changes: Partial<CouplerRoute> = {}) {
  const pieces = bcRoute({
    pre: 'bc',
    bus: { pid: 'bus', sym: 'H', role: 'busbar', x: 1000, y: 130, w: 800, h: 40 },
    xL: 1040,
    xEnd: 1800,
    br: { x: 1200, y: 900, w: 400, h: 400 },
    phs: ['R', 'Y', 'B', ''],
    pw: 30,
    drop: 60,
    yMax: 1760,
    vsym: 'V',
    nY: 1790,
    mk: (pid, sym, x, y, w, h, ph, role) => mkPl(pid, sym, x, y, w, h, { ph, role }),
    ...changes,
  });
  // A missing phase still leaves its space, hence the two before the first busbar.
  return pieces.map(({ pid, sym, x, y, w, h, ph, role }) =>
    [pid, sym, x, y, w, h, ph, role].join(' ').trim(),
  );
}

describe('the route through a bus coupler', () => {
  it('runs under the three live poles and lets the neutral cross', () => {
    // The first pole's bar starts at 1200 + 50 - 15 = 1235. The run lies at 1300 + 60 = 1360 and
    // ends with the last live pole, at 1465.
    expect(route()).toEqual([
      'bus H 1000 130 80 40  busbar',
      'bc:l V 1040 130 40 1270',
      'bc:x H 1040 1360 425 40',
      'bc:t H 1235 130 585 40 R busbar',
      'bc:pb:r V 1235 1300 30 60 R',
      'bc:pt:r V 1235 170 30 730 R',
      'bc:pb:y V 1335 1300 30 60 Y',
      'bc:pt:y V 1335 170 30 730 Y',
      'bc:pb:b V 1435 1300 30 60 B',
      'bc:pt:b V 1435 170 30 730 B',
      'bc:pn V 1535 1300 30 490 N',
    ]);
  });

  it('raises a run that would lie too low, and leaves out bars of no length', () => {
    // The run would lie at 1760, but its bottom may reach only 1760, so it moves up to 1720. Above
    // the coupler a gap of 1 remains, too short for a bar.
    const pieces = route({ br: { x: 1200, y: 171, w: 300, h: 1529 }, phs: ['R', 'Y', 'B'] });
    expect(pieces[2]).toBe('bc:x H 1040 1720 425 40');
    expect(pieces.slice(4).map((piece) => piece.split(' ')[0])).toEqual(['bc:pb:r', 'bc:pb:y', 'bc:pb:b']);
  });
});
