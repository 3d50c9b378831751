// Which panels are drawn as a DIN plate. The pricing system types them "MCC"; only their content tells them apart.
import type { PanelModel, PanelPart } from '../../base/model.ts';
import { str } from '../../base/values.ts';
import { anyOf, word, wordEnd } from '../../model/text-patterns.ts';
import { DIN_DEFAULTS, type DinConstants } from './defaults.ts';

/** The devices that sit on a DIN rail whatever their current. */
const DIN_DEV = ['mcb', 'rcbo', 'rccb', 'spd'];

/** A larger isolator has the body of an MCCB. */
const DIN_ISOLATOR_A = 125;

/** The largest incomer of a panel of DIN devices only. */
const DIN_INCOMER_A = 250;

const FLOOR_FROM_H = 1800;

const MOTOR_TEXT = anyOf(
  'OVERLOAD',
  wordEnd('O/L'),
  'THERMAL',
  'MOTOR',
  word('OLR', 'DOL', 'STAR', 'DELTA', 'VFD', 'SOFT'),
  'STAR^DELTA',
);
const MOTOR_ROW = anyOf('OVERLOAD', 'THERMAL RELAY', word('MPCB'), 'MOTOR PROT');
const MPCB = anyOf(word('MPCB', 'MBS'), 'MOTOR PROTECTION');
const MCB = anyOf(word('MCB'));
const CONTACTOR = anyOf('CONTACTOR');
const CONTROL_CIRCUIT = anyOf('CIRCUIT', 'STARTER', 'CONTROL');
const WALL = anyOf('WALL');
const FORM_4 = /^FORM\s*(?:2\s*\/\s*)?4/;

export function isDinDevice({ device, current }: PanelPart): boolean {
  return DIN_DEV.includes(device) || (device === 'isolator' && current <= DIN_ISOLATOR_A);
}

const isDolStarter = (part: PanelPart) => part.role === 'starter' && part.device === 'dol';

/** An MCB and a contactor, without an overload relay. */
export function dinLightStarter(part: PanelPart): boolean {
  if (!isDolStarter(part) || part.sframe === 'mpcb' || part.sframe === 'mccb') return false;
  const text = [part.text, part.desc, part.btype].join(' | ');
  if (!CONTACTOR.test(text) || MOTOR_TEXT.test(text)) return false;
  return !part.mto?.rows.some((row) => MOTOR_ROW.test(str(row.desc)));
}

/** Whether a starter's breaker is a motor protection breaker. */
export function hasMpcb(part: PanelPart): boolean {
  return part.sframe === 'mpcb' || MPCB.test(`${part.text} ${part.desc}`);
}

/** A direct-on-line starter on an MCB or MPCB that is small enough for a rail. */
export function dinMotorStarter(part: PanelPart, P?: Partial<DinConstants> | null): boolean {
  if (!isDolStarter(part) || dinLightStarter(part)) return false;
  const onRail = part.sframe
    ? part.sframe === 'mcb' || part.sframe === 'mpcb'
    : hasMpcb(part) || MCB.test(`${part.text} ${part.desc}`);
  return onRail && part.kw > 0 && part.kw <= (P?.wall_starter_kw ?? DIN_DEFAULTS.wall_starter_kw);
}

/** The top-level lines that price a contactor by itself. */
export function dinPowerContactors(model: PanelModel): PanelModel['misc'] {
  return model.misc.filter(({ line, role }) => {
    const text = [line.function, line.description, line.name].map(str).join(' | ');
    return role === 'misc' && CONTACTOR.test(text) && !CONTROL_CIRCUIT.test(str(line.function));
  });
}

const isOutgoing = ({ role }: PanelPart) => role === 'feeder' || role === 'starter';

const isIncomerUpTo = (part: PanelPart, amperes: number) =>
  part.role === 'incomer' && part.device !== 'acb' && part.current <= amperes;

const isDinOutgoing = (part: PanelPart) =>
  (part.role === 'feeder' && isDinDevice(part)) || dinLightStarter(part);

/** Nothing but DIN feeders and lighting starters, under a small incomer. */
export function dinOnly({ parts }: PanelModel): boolean {
  return (
    parts.some(isOutgoing) && parts.every((part) => isIncomerUpTo(part, DIN_INCOMER_A) || isDinOutgoing(part))
  );
}

function dinWallBox({ enclosure }: PanelModel): boolean {
  if (!enclosure || enclosure.h <= 0 || enclosure.h >= FLOOR_FROM_H) return false;
  return enclosure.kind === 'wall' || WALL.test(`${str(enclosure.name)} ${enclosure.text}`);
}

/** A wall box that adds small MCCB feeders, small motor starters and power contactors to such content. */
export function dinWallOnly(model: PanelModel, given?: Partial<DinConstants> | null): boolean {
  const P = { ...DIN_DEFAULTS, ...given };
  const { parts } = model;
  if (P.wall === false || !dinWallBox(model) || !parts.length) return false;
  const isSmallMccb = ({ role, device, current }: PanelPart) =>
    role === 'feeder' && (device === 'mccb' || device === 'isolator') && current <= P.wall_feeder_a;
  const passes = (part: PanelPart) =>
    isIncomerUpTo(part, P.wall_inc_a) || isDinOutgoing(part) || isSmallMccb(part) || dinMotorStarter(part, P);
  return parts.every(passes) && (parts.some(isOutgoing) || dinPowerContactors(model).length > 0);
}

/** The profile's test. It never sees the stored rules, so they can only narrow what it takes. */
export function takesDin(model: PanelModel): boolean {
  if (!DIN_DEFAULTS.types.includes(model.type) || FORM_4.test(model.form)) return false;
  return dinOnly(model) || dinWallOnly(model);
}
