import { expect, it } from 'vitest';
import { noRights, type Rights } from '../state.ts';
import { actsOf, menuOf } from './available-commands.ts';

const always = ['page', 'fit', 'rotl', 'rotr', 'links'];

it.each<[string, (keyof Rights)[], { decided?: boolean; marks?: boolean }, string[], string[]]>([
  ['nobody may do anything', [], {}, [], always],
  [
    'a customer',
    ['markup', 'approve', 'decline', 'share'],
    { marks: true },
    ['markup', 'decline', 'approve'],
    ['share', ...always, 'marks', 'clear'],
  ],
  [
    'a customer who decided',
    ['markup', 'approve', 'decline', 'share'],
    { decided: true },
    ['share'],
    [...always, 'marks'],
  ],
  ['staff who only share', ['share', 'whatsapp', 'open'], {}, ['whatsapp', 'share'], ['open', ...always]],
  [
    'staff who save',
    ['markup', 'save', 'rework', 'share', 'whatsapp', 'info'],
    { decided: true },
    ['markup', 'rework', 'save'],
    ['share', 'whatsapp', ...always, 'info', 'marks'],
  ],
])('offers %s what they may do', (_, rights, { decided = false, marks = false }, acts, menu) => {
  const can = { ...noRights(), ...Object.fromEntries(rights.map((right) => [right, true])) };
  const offering = { can, decided, canSave: can.save };
  expect(actsOf(offering)).toEqual(acts);
  expect(menuOf(offering, marks)).toEqual(menu);
});
