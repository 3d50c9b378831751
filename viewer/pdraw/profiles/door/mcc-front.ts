// The front of a motor control centre: a hinged door with the usual items and, for every starter, a column of its own
// selector, buttons and lamps over a plate with the load's name.
import type { LayoutNote, LayoutView, NotDrawnEntry, Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rect } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { clone, cut, r2 } from '../../base/values.ts';
import { bySeq, mkPl } from '../../layout/placement.ts';
import { viewOnPlinth } from '../frame.ts';
import {
  completeDoor,
  DOOR_DEFAULTS,
  type DoorConstants,
  type DoorProfile,
  doorDefaults,
  type SomeDoorConstants,
} from './defaults.ts';
import { bareFront, doorLeaves } from './furniture.ts';
import { doorFullNote, doorItems } from './items.ts';
import { type StarterDevice, starterDoor } from './starter-door.ts';
import { doorSym } from './symbols.ts';

/** The constants of the starters' columns, in millimetres. */
export const MCC_DOOR = {
  col_pitch: 50,
  /** Where older drawings had the first column's centre, from the leaf's left edge. */
  first_col_x: 95,
  selector_d: 46.6,
  /** A push button or lamp. */
  item_d: 28.5,
  item_gap: 25,
  selector_gap: 34,
  load_name: { w: 46, h: 12 },
  /** Kept with the rules; the front does not read it. */
  meter_band: { w: 96, gap: 20 },
  /** The least step between rows of columns. */
  row_step: 400,
};

export type MccDoor = typeof MCC_DOOR;

/** What the front reads of its profile's constants. */
export interface MccDoorProfile extends DoorProfile {
  door?: SomeDoorConstants & { mcc?: Partial<MccDoor> };
}

export interface MccFront {
  view: LayoutView;
  notes: LayoutNote[];
  notDrawn: NotDrawnEntry[];
}

/** A profile's own copy of the door constants, with those of the columns. */
export const mccDoorDefaults = () => doorDefaults({ mcc: clone(MCC_DOOR) });

interface ColumnDevice {
  id: StarterDevice;
  role: string;
  /** The device by which the rules' front map is asked, and the symbol when it names none. */
  asked: string;
  sym: string;
  attrs: Record<string, string>;
}

/** From the top of a column down. */
const COLUMN: ColumnDevice[] = [
  { id: 'sel', role: 'selector', asked: '', sym: 'SELECTOR', attrs: { NAME: 'H-O-A' } },
  { id: 'start', role: 'pb', asked: 'pb_g', sym: 'PUSHBUTTON', attrs: { NAME: 'START', COLOUR: 'G' } },
  { id: 'stop', role: 'pb', asked: 'pb_r', sym: 'PUSHBUTTON', attrs: { NAME: 'STOP', COLOUR: 'R' } },
  { id: 'run', role: 'lamp', asked: 'lamp_g', sym: 'LAMP_G', attrs: { NAME: 'RUN', COLOUR: 'G' } },
  { id: 'ol', role: 'lamp', asked: 'lamp_r', sym: 'LAMP_R', attrs: { NAME: 'O/L', COLOUR: 'R' } },
];

/** A device's row in a block of columns: `dy` below their top, `d` square. */
interface DeviceRow {
  device: ColumnDevice;
  dy: number;
  d: number;
}

interface Column {
  starter: PanelPart;
  /** Its centre line and top. */
  cx: number;
  y: number;
  rows: DeviceRow[];
  /** The name plate's top below the column's. */
  nameDy: number;
  fits: boolean;
  /** From where older drawings had it. */
  shift: { dx: number; dy: number };
}

const pidStart = (starter: PanelPart) => `fr:st:${starter.key}:`;

/** The columns of one leaf's starters, as a block centred on it. A row that any of them needs is kept in all. */
function planBlock(
  starters: PanelPart[],
  leaf: Rect,
  top: number,
  door: DoorConstants,
  M: MccDoor,
): Column[] {
  const sets = starters.map(starterDoor);
  const rows: DeviceRow[] = [];
  let nameDy = 0;
  for (const device of COLUMN.filter(({ id }) => sets.some((set) => set[id]))) {
    const [d, gap] = device.id === 'sel' ? [M.selector_d, M.selector_gap] : [M.item_d, M.item_gap];
    rows.push({ device, dy: nameDy, d });
    nameDy += d + gap;
  }
  const height = nameDy + M.load_name.h;
  const step = Math.max(M.row_step, height + 30);

  const pitch = M.col_pitch;
  const columnsIn = (width: number) => Math.max(1, Math.floor(width / pitch) || 1);
  const perRow = columnsIn(leaf.w - 2 * door.side_clear);
  const left = leaf.x + (leaf.w - Math.min(starters.length, perRow) * pitch) / 2;
  const oldPerRow = columnsIn(leaf.w - M.first_col_x + pitch / 2 - door.side_clear);
  const oldLeft = leaf.x + M.first_col_x - pitch / 2;

  return starters.map((starter, k) => {
    const x = left + (k % perRow) * pitch;
    const row = Math.floor(k / perRow);
    const y = top + row * step;
    return {
      starter,
      cx: x + pitch / 2,
      y,
      rows: rows.filter(({ device }) => sets[k][device.id]),
      nameDy,
      fits: y + height <= leaf.y + leaf.h - door.bottom_clear + 1e-6,
      shift: {
        dx: r2(x - (oldLeft + (k % oldPerRow) * pitch)),
        dy: r2((row - Math.floor(k / oldPerRow)) * step),
      },
    };
  });
}

/** The left leaf takes the first half of the starters. On the leaf with the metering they start at `meterBottom`. */
function planColumns(
  model: PanelModel,
  leaves: Rect[],
  meterBottom: number,
  door: DoorConstants,
  M: MccDoor,
) {
  const starters = model.parts.filter(({ role }) => role === 'starter').sort(bySeq);
  const perLeaf = Math.ceil(starters.length / leaves.length);
  const meterLeaf = leaves[door.leaf_of_meter === 'right' ? leaves.length - 1 : 0];
  return leaves.flatMap((leaf, i) => {
    const clear = leaf.y + door.top_clear;
    const top = leaf === meterLeaf ? Math.max(meterBottom, clear) : clear + 40;
    return planBlock(starters.slice(i * perLeaf, (i + 1) * perLeaf), leaf, top, door, M);
  });
}

function loadName({ load, tag, device, kw }: PanelPart): string {
  return load || tag + (device === 'yd' ? ' Y-D' : '') + (kw ? ` ${r2(kw)}KW` : '');
}

function columnPls(column: Column, rules: Rules, lib: SymbolLibrary, M: MccDoor): Placement[] {
  const { starter, cx, y } = column;
  const { line_id, tag } = starter;
  const devices = column.rows.map(({ device: { id, role, asked, sym, attrs }, dy, d }) => {
    const chosen = doorSym(rules, lib, `door_${role}`, asked) || sym;
    const fields = { role, line_id, attrs: { TAG: tag, ...attrs } };
    return mkPl(pidStart(starter) + id, chosen, cx - d / 2, y + dy, d, d, fields);
  });
  const { w, h } = M.load_name;
  const NAME = loadName(starter);
  const plate = lib.get('LABEL_PLATE') ? 'LABEL_PLATE' : 'NAMEPLATE';
  const fields = { role: 'nameplate', line_id, attrs: { NAME, LOAD: cut(NAME, 17) } };
  return [...devices, mkPl(`${pidStart(starter)}name`, plate, cx - w / 2, y + column.nameDy, w, h, fields)];
}

function refusal({ starter }: Column): NotDrawnEntry {
  return { pid: `${pidStart(starter)}sel`, tag: starter.tag, text: starter.text || starter.tag, why: 'door' };
}

/** The front of a box `w` by `h` that stands on a plinth of the given height. */
export function mccFront(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  w: number,
  h: number,
  profile?: MccDoorProfile | null,
  plinth = 0,
): MccFront {
  const D = profile?.door ?? DOOR_DEFAULTS;
  const M = { ...MCC_DOOR, ...profile?.door?.mcc };
  const leaves = doorLeaves(w, h, D, profile);
  const usual = doorItems(model, rules, lib, { D, leaves });
  const columns = planColumns(model, leaves, usual.bottom, completeDoor(D), M);
  const drawn = columns.filter(({ fits }) => fits);
  const refused = columns.filter(({ fits }) => !fits).map(refusal);

  const items = [
    ...bareFront(w, h, leaves),
    ...usual.items,
    ...drawn.flatMap((column) => columnPls(column, rules, lib, M)),
  ];
  const st_was = Object.fromEntries(drawn.map(({ starter, shift }) => [pidStart(starter), shift]));
  return {
    view: { ...viewOnPlinth('front', { w, h }, plinth, items), st_was },
    notes: refused.length && !usual.notDrawn.length ? [...usual.notes, doorFullNote()] : usual.notes,
    notDrawn: [...usual.notDrawn, ...refused],
  };
}
