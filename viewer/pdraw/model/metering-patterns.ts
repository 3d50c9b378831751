// The word patterns of metering, which the model and several layouts read.
import { anyOf, word, wordEnd, wordStart } from './text-patterns.ts';

/** The definition of the provision for the utility's meter: a window in the door. */
export const KWH_DEF = 2180;

export const KWH_RE = anyOf(wordStart('KWH'), 'KILO~WATT~HOUR', 'ENERGY METER PROVISION', 'UTILITY METER');

/** A digital metering set; every one comes with the three phase lamps. */
export const DIGITAL_SET_RE = anyOf('DIGITAL', 'MULTI~FUNCTION', 'MICROPROCESSOR', 'POWER ANALY');

/** A digital meter on an ACB, which the front of a line-up marks with an M. */
export const F4_METER_RE = anyOf(DIGITAL_SET_RE.source, 'MULTI~METER', word('MFM'));

export const ANALOG_RE = anyOf('ANALOG', 'AMMETER', 'AMPERE', 'VOLT~METER');

export const SINGLE_AMMETER_RE = anyOf('1 PHASE ANALOG CURRENT', '1AMMETER');

export const CT_RE = anyOf(word('CTS?'), 'CURRENT TRANSFORMER');

/** A measuring set, which may well read KWHr without being the utility's meter. */
export const MEASURING_SET_RE = anyOf('MEASUR', DIGITAL_SET_RE.source, word('METERING'), 'INDICATION SET');

/** Makes an accessory a piece of the metering. */
export const METERING_WORDS_RE = anyOf('METER', 'MEASUR', 'LAMP', wordEnd('CT'));

/** Names a set of phase lamps. */
export const PHASE_LAMP_RE = anyOf(
  'PHASE (?:VOLTAGE )?INDICATION',
  word('R\\s*/\\s*[SY]\\s*/\\s*[TB]'),
  `${word('L1')}.{0,6}${word('L2')}.{0,6}${word('L3')}`,
  'INDICATION SET',
  `${wordEnd('(?:ANALOG|DIGITAL)')}.*${word('SET')}`,
  wordEnd('PHASE LAMPS?'),
);
