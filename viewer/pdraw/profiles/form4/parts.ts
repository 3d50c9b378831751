// What fills a compartment: a breaker or starter of the model, or a space door.
import type { PanelPart } from '../../base/model.ts';
import { num } from '../../base/values.ts';
import { lookup } from '../parts.ts';
import type { F4Constants } from './constants.ts';
import { sectionNumber } from './lines.ts';

export type F4Function = 'Incomer' | 'Feeder' | 'Starter' | 'APFC' | 'Buscoupler' | 'Space' | 'Other';

/** A part of any other role gets no compartment. */
export const F4_FN: Partial<Record<PanelPart['role'], F4Function>> = {
  incomer: 'Incomer',
  feeder: 'Feeder',
  starter: 'Starter',
  apfc: 'APFC',
  buscoupler: 'Buscoupler',
};

export interface F4Part {
  /** None for a space door. */
  p?: PanelPart;
  key: string;
  fn: F4Function;
  role: PanelPart['role'];
  /** The compartment height that it needs. */
  h: number;
  /** That height comes from its current, not from its definition. */
  guess?: boolean;
  /** The section width that it needs; 0 for any. */
  w: number;
  acb: boolean;
  /** A bus coupler. */
  bc: boolean;
  apfc: boolean;
  space: boolean;
  current: number;
  kw: number;
  section_no: number;
  tag: string;
  /** Of a space door: its priced line, both 0 for an automatic door. */
  def_id?: number;
  line_id?: number;
  /** The space door is a priced one. */
  orvel?: boolean;
}

/** One unit of a priced space door. */
export interface SpaceSource {
  line_id: number;
  def_id: number;
  unit: number;
  w: number;
}

/** A line's width below this is that of a device, not of a section. */
export const LEAST_SECTION_W = 300;
const MOST_SECTION_W = 1500;
const LEAST_COMPARTMENT_H = 100;

/** The height of a part's compartment: its definition's, or else a guess from its current. */
export function f4Height(
  part: Pick<PanelPart, 'def_h' | 'current'>,
  P: F4Constants,
): { h: number; guess: boolean } {
  if (part.def_h >= LEAST_COMPARTMENT_H && part.def_h <= P.body_h) return { h: part.def_h, guess: false };
  return { h: lookup(P.h_by_current, num(part.current)), guess: true };
}

export function f4Part(part: PanelPart, P: F4Constants): F4Part {
  return {
    p: part,
    key: part.key,
    fn: F4_FN[part.role] ?? 'Other',
    role: part.role,
    ...f4Height(part, P),
    w: part.def_w >= LEAST_SECTION_W && part.def_w <= MOST_SECTION_W ? part.def_w : 0,
    acb: part.device === 'acb',
    bc: part.role === 'buscoupler',
    apfc: part.role === 'apfc',
    space: false,
    current: num(part.current),
    kw: num(part.kw),
    section_no: sectionNumber(part),
    tag: part.tag,
  };
}

/** A space door: a priced one, or without a source an automatic one. */
export function f4Space(h: number, section_no: number, source?: SpaceSource): F4Part {
  return {
    key: source ? `f4space:${source.line_id}:${source.unit}` : `f4space:auto:${section_no}:${h}`,
    fn: 'Space',
    role: 'space',
    h,
    w: source && source.w >= LEAST_SECTION_W ? source.w : 0,
    acb: false,
    bc: false,
    apfc: false,
    space: true,
    current: 0,
    kw: 0,
    section_no,
    tag: 'SPACE',
    def_id: source?.def_id ?? 0,
    line_id: source?.line_id ?? 0,
    orvel: Boolean(source),
  };
}

export const f4IsIncomer = (part: F4Part) => part.fn === 'Incomer';

/** Whether power leaves the panel through it. */
export const isOutgoing = (part: F4Part) => part.fn === 'Feeder' || part.fn === 'Starter';
