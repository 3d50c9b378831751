// The lighting control items of a panel: timers, control MCBs, photocell relays and relays, each once and tagged.
import type { PanelModel, PartAccessory } from '../../base/model.ts';
import type { MaterialRow } from '../../base/record.ts';
import { clamp, int, num, str } from '../../base/values.ts';
import { materialRows } from '../../model/classify.ts';
import { anyOf, firstMatch, word } from '../../model/text-patterns.ts';
import { dinLightStarter } from './content.ts';

/** In their order on the rail. */
const CONTROL_KINDS = ['timer', 'control_mcb', 'photocell', 'relay'] as const;
export type ControlKind = (typeof CONTROL_KINDS)[number];

export interface DinControlItem {
  kind: ControlKind;
  /** The source's key, the unit from 1, and the kind's index in the source: "m12:1:0". */
  key: string;
  text: string;
  /** Of a control MCB: "6A". */
  rating: string;
  /** "lighting" when it comes with a lighting starter. */
  group: '' | 'lighting';
  tag: string;
}

/** A line that may hold control items. */
interface Source extends Pick<DinControlItem, 'key' | 'text' | 'group'> {
  rows: readonly MaterialRow[];
  count: number;
}

const PHOTOCELL = anyOf('PHOTO~CELL');
const TIMER = anyOf('TIMER');
const RELAY = anyOf('RELAY');
const PHASE = anyOf('PHASE');
const LIGHTING_CONTROL = anyOf(PHOTOCELL.source, TIMER.source, 'LIGHTING CONTROL');
const AMPERES = /(\d+(?:\.\d+)?)\s*A\b/i;

const ROW_KINDS: [RegExp, ControlKind][] = [
  [PHOTOCELL, 'photocell'],
  [TIMER, 'timer'],
  [RELAY, 'relay'],
  [anyOf(word('MCB'), '1~POLE', '2CDS'), 'control_mcb'],
];

const TEXT_KINDS: [RegExp, ControlKind][] = [
  [PHOTOCELL, 'photocell'],
  [TIMER, 'timer'],
  [anyOf(word('MCB')), 'control_mcb'],
];

const TAGS: Record<ControlKind, (count: number) => string> = {
  timer: (count) => `T${count}`,
  control_mcb: (count) => `F${count}`,
  photocell: (count) => (count > 1 ? `K0.${count}` : 'K0'),
  relay: (count) => `KA${count}`,
};

function kindsOf({ rows, text }: Source): ControlKind[] {
  const listed = rows.flatMap((row) => {
    const kind = firstMatch(`${str(row.desc)} ${str(row.code)}`, ROW_KINDS);
    return kind ? Array.from({ length: clamp(Math.round(num(row.qty)), 1, 6) }, () => kind) : [];
  });
  if (listed.length) return listed;
  const named = TEXT_KINDS.filter(([pattern]) => pattern.test(text)).map(([, kind]) => kind);
  if (named.length) return named;
  return RELAY.test(text) && !PHASE.test(text) ? ['relay'] : [];
}

/** A control circuit whose text names its lamp is filed as metering. */
const isControlCircuit = ({ role, text }: PartAccessory) =>
  role === 'misc' || (role === 'metering' && LIGHTING_CONTROL.test(text));

function sourcesOf(model: PanelModel): Source[] {
  const topLevel = model.misc
    .filter(({ role }) => role === 'misc')
    .map(
      ({ line }): Source => ({
        key: `m${int(line.line_id)}`,
        text: str(line.function),
        rows: materialRows(line) ?? [],
        count: clamp(int(line.qty, 1), 1, 12),
        group: '',
      }),
    );
  // Every unit of a definition carries the same accessory line, which is priced once.
  const circuits = new Map<number, Source>();
  for (const starter of model.parts.filter(dinLightStarter))
    for (const { line_id, text, mto } of starter.acc.filter(isControlCircuit))
      if (!circuits.has(line_id))
        circuits.set(line_id, {
          key: `a${line_id}`,
          text,
          rows: mto?.rows ?? [],
          count: 1,
          group: 'lighting',
        });
  return [...topLevel, ...circuits.values()];
}

function itemsOf(source: Source): Omit<DinControlItem, 'tag'>[] {
  const { key, text, group, count } = source;
  const kinds = kindsOf(source);
  const amperes = AMPERES.exec(text)?.[1];
  return Array.from({ length: count }, (_, unit) =>
    kinds.map((kind, index) => {
      const rating = kind === 'control_mcb' && amperes ? `${amperes}A` : '';
      return { kind, key: `${key}:${unit + 1}:${index}`, text, rating, group };
    }),
  ).flat();
}

export function dinControls(model: PanelModel): DinControlItem[] {
  const items = sourcesOf(model).flatMap(itemsOf);
  return CONTROL_KINDS.flatMap((kind) =>
    items.filter((item) => item.kind === kind).map((item, i) => ({ ...item, tag: TAGS[kind](i + 1) })),
  );
}
