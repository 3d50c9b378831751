// From the server's record of a panel to the model that every layout reads. It throws on no record.
import type { LayoutNote } from '../base/layout.ts';
import type { LineRole, Metering, ModelLine, PanelModel, VariantInfo } from '../base/model.ts';
import type { PanelRecord, PricedLine, RecordVariant } from '../base/record.ts';
import { clone, int, isObj, num, str, up, yes } from '../base/values.ts';
import { profiles } from '../rules/registry.ts';
import { doorKindOf, phaseLampsOf, roleOf } from './classify.ts';
import { enclosuresOf, parseEnclosure } from './enclosures.ts';
import {
  ANALOG_RE,
  CT_RE,
  DIGITAL_SET_RE,
  KWH_DEF,
  KWH_RE,
  MEASURING_SET_RE,
  METERING_WORDS_RE,
  SINGLE_AMMETER_RE,
} from './metering-patterns.ts';
import { attachAccessories, partsOfLine, quantityOf, tagParts } from './parts.ts';
import { brandOf, DF_TRF_IDS, normIds } from './variants.ts';

/** Of one line of push buttons, selectors or lamps. */
const MOST_DOOR_DEVICES = 12;

/** Of a whole panel. Mistyped quantities of millions would freeze the page. */
export const MOST_UNITS = 1000;

/**
 * Each entry is a function, so every model that needs a note gets an object of its own rather than
 * one shared between panels.
 */
const NOTES = {
  asDb: (): LayoutNote => ({
    code: 'profile_guess',
    en: 'This panel type has no drawing rules yet — drawn with the DB rules.',
    ar: 'لا توجد قواعد رسم لهذا النوع من اللوحات بعد — رُسمت بقواعد لوحة التوزيع DB.',
  }),
  asSmdb: (type: string): LayoutNote => ({
    code: 'profile_guess',
    en: `The ${type} rules come in a later phase — drawn with the SMDB Form 2 rules for now.`,
    ar: `قواعد ${type} في مرحلة لاحقة — رُسمت الآن بقواعد SMDB Form 2.`,
  }),
  noEnclosure: (): LayoutNote => ({
    code: 'no_enclosure',
    en: 'The panel has no enclosure line — its size is estimated.',
    ar: 'لا يوجد بند خزانة في اللوحة — قُدّر حجمها.',
  }),
};

const tooManyUnits = ({ line_id, qty }: Countable, taken: number): LayoutNote => ({
  code: 'too_many_units',
  sev: 'warn',
  en: `Line ${line_id} has the quantity ${qty} — only ${taken} of them are taken into the drawing.`,
  ar: `كمية البند ${line_id} هي ${qty} — أُدرج منها في الرسم ${taken} فقط.`,
});

type Countable = Pick<ModelLine, 'line_id' | 'qty'>;

/** How many units of a line are drawn beside those that there are already. When some are left out, a note says so. */
export function unitsTaken(line: Countable, before: number, notes?: LayoutNote[]): number {
  // With 990 units there and a quantity of 25, ten are taken and a note is added. Once 1000 are
  // reached the result is 0. A quantity below 1 counts as one unit.
  const taken = Math.min(Math.max(1, line.qty), Math.max(0, MOST_UNITS - before));
  if (taken < line.qty) notes?.push(tooManyUnits(line, taken));
  return taken;
}

/**
 * Two passes. The loop sorts each line into the model's lists, and the steps after it need those
 * lists complete. `lines` and `model.lines` run in parallel, so one index finds the priced line
 * and its normalized reading; filtering or sorting only one of them would break that.
 */
export function normalize(record?: PanelRecord | null): PanelModel {
  const variant: RecordVariant = isObj(record?.variant) ? record.variant : {};
  const lines = linesOf(record);
  const model = startModel(record ?? {}, variant, lines);
  lines.forEach((line, order) => {
    readDoor(model, line, model.lines[order]);
    classify(model, line, model.lines[order], order);
  });
  // This waits for the loop, since an accessory may be listed before its breaker and has to reach
  // each matching unit.
  attachAccessories(model.parts, model.acc);
  // Feeders are numbered by falling current, so all parts must exist first. With one untagged
  // incomer and untagged feeders of 100 A and 250 A, the incomer becomes Q0, the 250 A feeder Q1
  // and the other Q2.
  tagParts(model.parts);
  if (model.metering.any) model.meter_tag = 'M1';
  // `startModel` leaves `enclosure` null, so the missing-enclosure check below has meaning only
  // after this merge.
  Object.assign(model, enclosuresOf(model.enclosures, variant));
  model.profile = profiles.pick(model) || guessProfile(model);
  if (!model.enclosure) model.notes.push(NOTES.noEnclosure());
  // The incomer with the highest current wins, and the first one on a tie: of 400, 630 and 630 A
  // the second is kept. Without an incomer part it stays null.
  for (const part of model.parts)
    if (part.role === 'incomer' && (!model.incomer || part.current > model.incomer.current))
      model.incomer = part;
  return model;
}

/**
 * Entries that are not objects are dropped here, before anything is indexed. A missing list gives
 * an empty one.
 */
const linesOf = (record?: PanelRecord | null): PricedLine[] =>
  Array.isArray(record?.lines) ? record.lines.filter(isObj) : [];

/** The model with all that does not come from reading the lines one by one. */
function startModel(record: PanelRecord, variant: RecordVariant, lines: PricedLine[]): PanelModel {
  const panel = isObj(record.panel) ? record.panel : {};
  const info = variantInfo(variant);
  // A variant with a key brings its own ids; otherwise the panel's transformation text counts.
  // From "47, 12, 35, 47" `normIds` makes 12, 35, 47, and the dead-front filter leaves 35 and 47.
  const df_ids = normIds(info.key ? info.ids : panel.transformation).filter((id) => DF_TRF_IDS.includes(id));
  const spec_df = up(record.spec?.dead_front);
  // An explicit `dead_front` in the record beats the specification, but only a literal true turns
  // it on. Null or absent leaves it to `spec_df`, which must be exactly YES. The brand of a known
  // material likewise beats the variant's brand text.
  return {
    panel,
    type: up(panel.type).replace(/[^A-Z0-9]/g, ''),
    form: up(panel.form),
    entry: up(panel.cable_entry).includes('TOP') ? 'top' : 'bottom',
    parts: [],
    acc: [],
    enclosure: null,
    enclosures: [],
    metering: { any: false, digital: false, analog: false, lamps: false, ct: false, texts: [] },
    misc: [],
    notes: [],
    door: [],
    kwh: false,
    variant: info,
    brand: brandOf(info.material) || str(variant.brand).toLowerCase(),
    ...(record.layout_mode && { layout_mode: str(record.layout_mode) }),
    ...(record.engine && { engine: str(record.engine) }),
    df_ids,
    df_trf: df_ids.length > 0,
    spec_df,
    dead_front: record.dead_front == null ? spec_df === 'YES' : record.dead_front === true,
    lines: modelLines(lines),
    profile: '',
    incomer: null,
  };
}

function variantInfo(variant: RecordVariant): VariantInfo {
  // Ids that read as 0 are dropped, and sizes count as complete unless the flag is literally
  // false. The `notes` array is the record's own, not a copy, so it should not be changed through
  // the model.
  return {
    key: str(variant.key),
    material: int(variant.material),
    material_name: str(variant.material_name),
    ids: (Array.isArray(variant.ids) ? variant.ids : []).map((id) => int(id)).filter(Boolean),
    source: str(variant.source) || 'base',
    sizes_complete: variant.sizes_complete !== false,
    enclosure: isObj(variant.enclosure) ? clone(variant.enclosure) : null,
    notes: Array.isArray(variant.notes) ? variant.notes : [],
  };
}

function modelLines(lines: PricedLine[]): ModelLine[] {
  // One entry for each line, in the same order, as `normalize` pairs them by index. `quantityOf`
  // keeps `qty` at 1 or more.
  return lines.map((line) => ({
    line_id: int(line.line_id),
    def_id: int(line.def_id),
    qty: quantityOf(line),
    section: int(line.section, 1),
    parent: int(line.parent),
    role: roleOf(line),
    auto: yes(line.auto),
    name: str(line.name),
    fn: str(line.function),
    desc: str(line.description),
    w: num(line.width),
    h: num(line.height),
    d: num(line.depth),
  }));
}

const textOf = ({ fn, desc }: ModelLine) => `${fn} ${desc}`;

/**
 * Metering words count only on a line with a parent. A top-level line needs the metering role
 * itself.
 */
const isMetering = (read: ModelLine) =>
  read.role === 'metering' || (read.parent !== 0 && METERING_WORDS_RE.test(textOf(read)));

/** Lines that are neither a box, a breaker nor metering. */
const isOther = (role: LineRole) => role === 'misc' || role === 'busbar' || role === 'power_conn';

function isKwhProvision({ def_id, role, fn, desc }: ModelLine): boolean {
  // The definition decides alone, even for a line whose role is metering. Other lines must pass
  // the tests of wording below.
  if (def_id === KWH_DEF) return true;
  return KWH_RE.test(fn) && role !== 'metering' && !MEASURING_SET_RE.test(fn) && !MEASURING_SET_RE.test(desc);
}

/** What a line puts on the door, whatever else it is. */
function readDoor(model: PanelModel, line: PricedLine, read: ModelLine): void {
  if (isKwhProvision(read)) {
    model.kwh = true;
    model.kwh_line = read.line_id;
    // No door device is added for this line, but `classify` still files it afterwards.
    return;
  }
  const kind = isOther(read.role) && !isMetering(read) && doorKindOf(line.function);
  if (!kind) return;
  const { fn: text, line_id, def_id, qty } = read;
  // The cap applies to each line and adds no note: a quantity of 40 goes on the door as 12.
  model.door.push({
    ...kind,
    hoa: kind.hoa ?? false,
    text,
    line_id,
    def_id,
    qty: Math.min(MOST_DOOR_DEVICES, qty),
  });
}

/**
 * The first branch that fits takes the line, so their order matters. An enclosure stays one even
 * with a parent, and metering is tested before the general case of child lines, which would
 * otherwise keep their own role.
 */
function classify(model: PanelModel, line: PricedLine, read: ModelLine, order: number): void {
  const { role, parent, line_id, def_id, qty, section, name } = read;
  if (role === 'enclosure') {
    model.enclosures.push({ ...parseEnclosure(line), line_id, def_id, qty, section, name });
  } else if (role === 'metering' || isMetering(read)) {
    // A control lamp leaves the metering flags alone, yet is still filed as an accessory of its
    // parent.
    if (!isControlLamp(line, read)) readMetering(model.metering, line, read);
    model.acc.push({ line, parent, role: 'metering' });
  } else if (parent !== 0) {
    // Even a line with a breaker role ends here when it has a parent, so it adds no units to
    // `parts`.
    model.acc.push({ line, parent, role });
  } else if (isOther(role)) {
    model.misc.push({ line, role });
    if (role === 'misc' && /LOGO/i.test(read.fn)) model.customer_logo = true;
  } else {
    // Counting the parts so far makes the limit one for the whole panel. At 0, `partsOfLine`
    // returns an empty list.
    const count = unitsTaken(read, model.parts.length, model.notes);
    model.parts.push(...partsOfLine(line, role, order, count));
  }
}

/** A control circuit's own lamp, which is no metering of the panel. */
function isControlLamp(line: PricedLine, read: ModelLine): boolean {
  const text = textOf(read);
  const measures = /METER|MEASUR/i.test(text) || CT_RE.test(text);
  return read.role !== 'metering' && /LAMP/i.test(text) && !measures && !phaseLampsOf(line, text);
}

/**
 * Called once for each metering line. The flags are only ever raised, so the order of lines does
 * not affect them, but `ct_text` keeps the text of the last matching line.
 */
function readMetering(metering: Metering, line: PricedLine, read: ModelLine): void {
  const text = textOf(read);
  metering.any = true;
  metering.texts.push(read.fn);
  metering.digital ||= DIGITAL_SET_RE.test(text);
  // The word DIGITAL keeps this test from setting the flag, though the single-ammeter test below
  // can still set it.
  metering.analog ||= ANALOG_RE.test(text) && !/DIGITAL/i.test(text);
  metering.lamps ||= phaseLampsOf(line, text);
  if (CT_RE.test(text)) Object.assign(metering, { ct: true, ct_text: read.fn });
  if (SINGLE_AMMETER_RE.test(text)) Object.assign(metering, { analog: true, single: true });
}

/** The profile for a panel that none accepts, with a note that says so. */
function guessProfile(model: PanelModel): string {
  // A panel without parts does not count as a DB and goes on to the SMDB choice.
  if (model.parts.length && !model.parts.some(({ device }) => device === 'mccb' || device === 'acb')) {
    model.notes.push(NOTES.asDb());
    return 'DB';
  }
  // A panel already typed SMDB gets no note, and an empty type is shown as "?".
  if (model.type !== 'SMDB') model.notes.push(NOTES.asSmdb(model.type || '?'));
  return profiles.get('SMDB2') ? 'SMDB2' : 'SMDB';
}
