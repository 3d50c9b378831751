// What holds for every layout of every panel. Each check answers what it found wrong, in words.
import type { Layout, LayoutView, Placement } from '../../viewer/pdraw/base/layout.ts';
import type { PanelModel } from '../../viewer/pdraw/base/model.ts';
import { clashNote } from '../../viewer/pdraw/layout/clashes.ts';

const viewsOf = (auto: Layout): LayoutView[] => Object.values(auto.views);
const placementsOf = (auto: Layout) => viewsOf(auto).flatMap((view) => view.items);

function repeated(values: (string | undefined)[]): string[] {
  const seen = new Set<unknown>();
  return values.filter((value) => seen.has(value) || !seen.add(value)).map(String);
}

/** Numbers that are not finite, texts that show a missing value, and views without an area. */
export function brokenValues(auto: Layout): string[] {
  const faults: string[] = [];
  JSON.stringify(auto, function (key, value) {
    const broken =
      typeof value === 'number'
        ? !Number.isFinite(value)
        : /undefined|NaN/.test(typeof value === 'string' ? value : '');
    if (broken) faults.push(`${key} of ${this.pid ?? this.code ?? this.g} is ${value}`);
    return value;
  });
  for (const { name, bounds } of viewsOf(auto))
    if (!(bounds.x1 > bounds.x0 && bounds.y1 > bounds.y0)) faults.push(`The ${name} view has no area`);
  for (const { pid, w, h } of placementsOf(auto)) if (w < 0 || h < 0) faults.push(`${pid} is ${w} × ${h}`);
  return faults;
}

/** A part is drawn inside or listed as not drawn, not both; so is each unit of a door device. */
export function lostUnits(auto: Layout, model: PanelModel): string[] {
  const listed = auto.notDrawn.map(({ pid }) => pid);
  // A starter on a rail is several placements, of which some may be cut; its MCB may be priced again as a feeder.
  const inPieces = auto.mode === 'din' || auto.v3d?.family === 'mcc1box';
  const merged = new Set<string>(auto.din?.merged);
  const parts = model.parts.flatMap(({ key, tag }) => {
    const drawn = auto.views.inside.items.filter(({ pk }) => pk === key).length;
    const refused = listed.filter((pid) => pid === `in:${key}` || pid.startsWith(`in:${key}:`)).length;
    const fine = inPieces ? drawn + refused > 0 || merged.has(tag) : drawn + refused === 1;
    return fine ? [] : [`${key} is drawn ${drawn} times and listed ${refused} times`];
  });
  const pids = [...auto.views.front.items.map(({ pid }) => pid), ...listed];
  const doorDevices = model.door.flatMap(({ line_id, qty, text }) => {
    const found = pids.filter((pid) => new RegExp(`^fr:dd:\\d+:${line_id}:\\d+$`).test(pid)).length;
    return found === qty ? [] : [`${found} of ${qty} × ${text} are on the door or listed`];
  });
  return [...parts, ...doorDevices];
}

/** Ids and keys are unique, ready placements included, and a follower has its leader. */
export function brokenKeys(auto: Layout): string[] {
  const all = [...placementsOf(auto), ...auto.notDrawn.flatMap(({ pl }) => pl ?? [])];
  const pids = new Set(all.map(({ pid }) => pid));
  return [
    ...repeated(all.map(({ pid }) => pid)).map((pid) => `The pid ${pid} is used twice`),
    ...repeated(all.map(({ skey }) => skey)).map((skey) => `The key ${skey} is used twice`),
    ...all.filter(({ follow }) => follow && !pids.has(follow)).map(({ pid }) => `${pid} follows nothing`),
  ];
}

/** The stable keys of the drawn parts, which no renumbering of the lines may change. */
export function partKeys(auto: Layout): string[] {
  return placementsOf(auto).flatMap(({ pk, skey }) => (pk && skey ? [skey] : []));
}

/** Whether a layout's own rules put this part where it is without asking if there is room. */
function isPlacedBlindly(pl: Placement, auto: Layout): boolean {
  const { w, h, items } = auto.views.inside;
  const noted = (...codes: string[]) => auto.notes.some(({ code }) => codes.includes(code));
  const passesSide = pl.x < 0 || pl.x + pl.w > w;
  const passesEnd = pl.y < 0 || pl.y + pl.h > h;
  const plateTooSmall = noted('v3d_too_low', 'v3d_too_narrow');
  switch (auto.v3d?.family ?? (auto.profile === 'SMDB2' ? `SMDB2 ${auto.mode}` : auto.profile)) {
    case 'DB': {
      // The top row never wraps and runs through a centred incomer; the height leaves further rows out.
      const isOnRail = items.some(({ role, y }) => role === 'rail' && y < pl.y + pl.h);
      return isOnRail ? passesEnd && noted('tight') : true;
    }
    case 'SMDB2 drovik':
      // The field's fit test forgets the gap above the incomer, and the width. Big breakers beside the incomer have none.
      return pl.side ? passesSide || passesEnd : pl.rot === 90;
    case 'SMDB2 varo3d':
      return noted(pl.side ? 'too_narrow' : 'too_low');
    case 'MCC2':
      // A part of lane 1 may reach down into lane 2. The incomer has no fit test.
      return pl.lane ? pl.lane === 1 && pl.h > 150 : passesEnd;
    case 'mcc1box':
      // With metering, the width needed leaves out the feeders on the plate.
      return plateTooSmall || (pl.pid.endsWith(':p') && passesSide);
    case 'smdbA':
      return plateTooSmall;
    case 'smdbB':
    case 'smdbC':
      // The width needed adds up two columns of unequal width, but the gap between them is centred.
      return plateTooSmall || passesSide;
    case 'mpanel':
      return noted('v3d_mp_small');
    default:
      return false;
  }
}

/** Parts stay inside the box and apart, except those that are placed blindly. */
export function clashes(auto: Layout, model: PanelModel): string[] {
  const { inside } = auto.views;
  const items = inside.items.filter((pl) => pl.pk && !isPlacedBlindly(pl, auto));
  const clash = clashNote({ ...inside, items }, model);
  return clash ? [clash.en] : [];
}

export function incompleteNotes(auto: Layout): string[] {
  const isWhole = ({ code, en, ar }: Layout['notes'][number]) =>
    code && /[a-z]/i.test(en) && /\p{sc=Arabic}/u.test(ar);
  return auto.notes.filter((note) => !isWhole(note)).map((note) => `Incomplete: ${JSON.stringify(note)}`);
}

/** Makes any change of the value or of what it holds throw. */
export function frozen<Value>(value: Value): Value {
  if (typeof value === 'object' && value && !Object.isFrozen(value))
    Object.values(Object.freeze(value)).forEach(frozen);
  return value;
}
