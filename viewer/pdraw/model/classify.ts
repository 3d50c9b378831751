// What a priced line is, by its words: its role in the panel, its device, and whether it sits on the door.
// In every table the first row that matches wins.
import type { DeviceCode, DoorKind, LineRole, StarterCode, StarterFrame } from '../base/model.ts';
import type { MaterialRow, PricedLine } from '../base/record.ts';
import { int, isObj, str, up } from '../base/values.ts';
import { CT_RE, DIGITAL_SET_RE, PHASE_LAMP_RE } from './metering-patterns.ts';
import { anyOf, firstMatch, word, wordEnd, wordStart } from './text-patterns.ts';

const ROLES: [RegExp, LineRole][] = [
  [/ENCLOSURE|CUBICLE/, 'enclosure'],
  [/^INCOMER/, 'incomer'],
  [/^FEEDER|OUTGOING/, 'feeder'],
  [/^STARTER/, 'starter'],
  [/BUS\s*COUPLER/, 'buscoupler'],
  [/^APFC/, 'apfc'],
  [/METERING|MEASUR/, 'metering'],
  [/BUSBAR/, 'busbar'],
  [/POWER CONNECTION/, 'power_conn'],
];

export function roleOf(line: PricedLine): LineRole {
  const name = up(line.name);
  // Side panels and plinths carry the enclosure flag, but are no sections.
  if (name.startsWith('FREE STANDING PANEL ACCESSOR')) return 'misc';
  if (line.enclosure === true || line.enclosure === 1) return 'enclosure';
  return firstMatch(name, ROLES) ?? 'misc';
}

const STARTERS: [RegExp, StarterCode][] = [
  [anyOf('SOFT'), 'ss'],
  [anyOf('VFD', 'VARIABLE', 'DRIVE'), 'vfd'],
  [anyOf('(?:2|TWO)^SPEED', 'DAHLANDER'), '2spd'],
  [anyOf(word('Y-?D', 'Y\\s*/\\s*D', 'STAR', 'DELTA'), 'STAR^DELTA'), 'yd'],
  [anyOf('ATST', 'AUTO~TRANSFORMER'), 'atst'],
];

const CONTROL_DEVICES: [RegExp, DeviceCode][] = [
  [anyOf('PHASE~FAIL', 'PHASE (?:MONITOR|SEQUENCE)\\w* RELAY'), 'pfr'],
  [anyOf('THERMOSTAT'), 'thermostat'],
  [anyOf('HEATER', 'ANTI^CONDENSATION'), 'heater'],
];

const POWER_DEVICES: [RegExp, DeviceCode][] = [
  [anyOf(word('MPCB'), 'MOTOR PROTECTION (?:CIRCUIT )?BREAKER', 'MOTOR CIRCUIT BREAKER'), 'mpcb'],
  [anyOf(word('RCBO')), 'rcbo'],
  [anyOf(word('RCCB', 'RCD', 'ELCB')), 'rccb'],
  // A larger breaker has its earth leakage relay beside it.
  [/^(?!.*\b(?:ACB|AIR CIRCUIT|MCCB)\b).*(?:EARTH LEAKAGE|RESIDUAL)/is, 'rccb'],
  [anyOf('SWITCH^DISCONNECT', wordStart('ISOLAT'), 'LOAD~BREAK', 'CHANGE~OVER SWITCH'), 'isolator'],
  [anyOf(word('ACB'), 'AIR CIRCUIT'), 'acb'],
  [anyOf(word('MCCB')), 'mccb'],
  [anyOf(word('MCB')), 'mcb'],
  [anyOf(wordStart('FUSE')), 'fuse'],
  [anyOf('SURGE', word('SPD')), 'spd'],
  [anyOf('CONTACTOR'), 'contactor'],
  [anyOf(wordEnd('\\d\\s*X\\s*CT'), CT_RE.source), 'ct'],
  [anyOf('METER', 'MEASUR'), 'meter'],
  [anyOf('LAMP', 'INDICAT'), 'lamp'],
];

const ANY_DEVICES = [...CONTROL_DEVICES, ...POWER_DEVICES];

/** A feeder that is described as a water heater's supply stays a breaker. */
const POWER_ROLES = new Set(['incomer', 'feeder', 'buscoupler', 'apfc']);

/** Most specific first. */
const textsOf = (line: PricedLine) => [line.function, line.description, line.btype].map(str);

export function deviceOf(line: PricedLine, role: string): DeviceCode {
  if (role === 'starter') return firstMatch(textsOf(line).join(' | '), STARTERS) ?? 'dol';
  const devices = POWER_ROLES.has(role) ? POWER_DEVICES : ANY_DEVICES;
  for (const text of textsOf(line)) {
    const device = firstMatch(text, devices);
    if (device) return device;
  }
  return 'other';
}

const STARTER_FRAMES: [RegExp, StarterFrame][] = [
  [anyOf(word('MBS', 'MPCB'), 'MOTOR PROTECTION'), 'mpcb'],
  [anyOf(word('MCCB')), 'mccb'],
  [anyOf(word('MCB')), 'mcb'],
];

export function starterFrame(line: PricedLine): StarterFrame {
  return firstMatch(textsOf(line).join(' | '), STARTER_FRAMES) ?? '';
}

const COLOURS: [RegExp, string][] = [
  [anyOf(word('RED')), 'R'],
  [anyOf(word('GREEN')), 'G'],
  [anyOf(word('YELLOW', 'AMBER')), 'Y'],
  [anyOf(word('BLUE')), 'B'],
  [anyOf(word('WHITE')), 'W'],
  [anyOf(word('BLACK')), 'K'],
];

const HOA = word('H-?O-?A');
const EMERGENCY_STOP = anyOf('EMERGENCY~STOP', word('E-?STOP'), 'MUSHROOM');
const PUSH_BUTTON = anyOf('PUSH^BUTTON', word('P\\.?B'));
const SELECTOR = anyOf('SELECTOR', 'KEY~SWITCH', 'CHANGE^OVER SWITCH', HOA);
const OF_A_METER = anyOf('AMMETER', 'VOLTMETER', 'AMPERE', 'VOLT ');
const HAND_OFF_AUTO = anyOf(HOA, 'HAND^OFF^AUTO');
const PILOT_LAMP = anyOf(
  '(?:PILOT|INDICAT\\w*|SIGNAL)\\s+LAMP',
  `${word('LAMPS?')}.*${wordStart('INDICAT')}`,
);

/** The door device that a function text names, or null. */
export function doorKindOf(functionText: unknown): DoorKind | null {
  const text = str(functionText);
  const colour = firstMatch(text, COLOURS) ?? 'G';
  if (EMERGENCY_STOP.test(text)) return { kind: 'estop', sym: 'PUSHBUTTON', colour: 'R' };
  if (PUSH_BUTTON.test(text)) return { kind: 'pb', sym: 'PUSHBUTTON', colour };
  if (SELECTOR.test(text) && !OF_A_METER.test(text))
    return { kind: 'selector', sym: 'SELECTOR', colour: '', hoa: HAND_OFF_AUTO.test(text) };
  if (PILOT_LAMP.test(text))
    return { kind: 'lamp', sym: `LAMP_${'RYB'.includes(colour) ? colour : 'G'}`, colour };
  return null;
}

/** The rows of a line's material list; null when it has no list. */
export function materialRows(line: PricedLine): MaterialRow[] | null {
  return Array.isArray(line.mto?.rows) ? line.mto.rows.filter(isObj) : null;
}

const LAMP_ROW = anyOf(word('LED', 'LAMPS?'), 'PILOT', 'INDICATOR LIGHT');
const PHASE_COLOUR = anyOf(word('RED', 'YELLOW', 'AMBER', 'BLUE'));

/** Whether a metering line carries the R Y B lamps. Its material list decides where it has one, else its text. */
export function phaseLampsOf(line: PricedLine, text: string): boolean {
  const rows = materialRows(line);
  if (!rows?.length) return PHASE_LAMP_RE.test(text) || DIGITAL_SET_RE.test(text);
  const lamps = rows.filter(({ desc }) => LAMP_ROW.test(str(desc)) && PHASE_COLOUR.test(str(desc)));
  return lamps.reduce((sum, row) => sum + Math.max(1, int(row.qty, 1)), 0) >= 3;
}
