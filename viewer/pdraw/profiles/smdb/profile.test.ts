/*
 * Checks which SMDB layout a panel gets and which notes explain it. The first table compares the
 * answer of `smdbMode` with the finished drawing, so the choice and its use cannot drift apart.
 * The last one goes through the tests for twin boxes, which come before the choice of mode.
 */
import { expect, it } from 'vitest';
import {
  cubicle,
  feeder,
  incomer,
  kwhProvision,
  panelRecord,
  wallBox,
} from '../../../../devapp/sample/offer/lines.ts';
import { drawPanel } from '../../../../devapp/testing/drawing.ts';
import { smdbMode } from './profile.ts';

/**
 * At 400 A the incomer is itself a big breaker, so one 250 A feeder makes two, while a 200 A
 * feeder does not.
 */
const main = incomer('MCCB', 400);
const box = wallBox(800, 1200, 300);

// Some rows meet two reasons and so fix their order: no incomer goes before the kWh provision,
// that before DIN rail feeders, and those before big breakers.
it.each([
  ['plain MCCBs', [main, feeder('MCCB', 200)], {}, {}, 'varo3d', false, ''],
  ['no incomer', [kwhProvision()], {}, {}, 'drovik', false, 'no_incomer'],
  ['a kWh provision', [main, feeder('MCB', 16), kwhProvision()], {}, {}, 'drovik', false, 'kwh'],
  ['an RCBO', [main, feeder('MCCB', 250), feeder('RCBO', 16)], {}, {}, 'drovik', false, 'din'],
  ['two big breakers', [main, feeder('MCCB', 250)], {}, {}, 'drovik', false, 'big'],
  ['a setting under the old name', [main], {}, { SMDB: { mode: 'drovik' } }, 'drovik', false, 'setting'],
  ['its own choice', [], { layout_mode: 'varo3d' }, { SMDB2: { mode: 'drovik' } }, 'varo3d', true, ''],
])('chooses the mode of a board with %s', (_, lines, fields, profiles, mode, forced, why) => {
  const { model, rules, auto } = drawPanel(panelRecord('SMDB', [box, ...lines], fields), {
    rules: { profiles },
  });
  expect(smdbMode(model, rules)).toEqual({ mode, forced, why });
  expect(auto).toMatchObject({ mode, mode_forced: forced });
  expect(auto.notes.some(({ code }) => code === 'drovik_layout')).toBe(why !== '' && why !== 'setting');
});

it('says why a metered panel is drawn as it is', () => {
  const { notes } = drawPanel(panelRecord('MPANEL', [box])).auto;
  // The order counts: the reason for the mode is pushed before the MPANEL note.
  expect(notes.map(({ en }) => en)).toEqual([
    'Drawn with the Drovik layout: no incomer.',
    'MPANEL rules come in a later phase — drawn as an SMDB Form 2.',
  ]);
});

// Each refused row breaks one condition, and the kWh provision then leads to the Drovik mode. A
// height of 1800 is already too much.
it.each([
  ['two equal lines', [box, box], true, 'twin'],
  ['one line of two', [{ ...box, qty: 2 }], true, 'twin'],
  ['the setting off', [box, box], false, 'drovik'],
  ['a third box', [box, box, cubicle(800, 2000, 600)], true, 'drovik'],
  ['unequal boxes', [box, wallBox(600, 1200, 300)], true, 'drovik'],
  ['boxes 1800 high', [wallBox(800, 1800, 300, { qty: 2 })], true, 'drovik'],
  ['low cubicles', [cubicle(800, 1200, 300, { qty: 2 })], true, 'drovik'],
])('tests for twin boxes: %s', (_, boxes, twin, mode) => {
  const record = panelRecord('SMDB', [...boxes, main, kwhProvision()]);
  expect(drawPanel(record, { rules: { profiles: { SMDB2: { twin } } } }).auto.mode).toBe(mode);
});
