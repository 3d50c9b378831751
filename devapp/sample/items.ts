// What the workshop installs in a panel, and on which surface. Places are those of the panel's 3D model.
import type { EdgeDistances, InstallRow, InstallSurface, SurfaceBox } from '../../viewer/install/record.ts';
import type { Box, Device, Panel } from './description.ts';
import type { SetPage } from './pages.ts';
import { type Part, partsOf } from './parts.ts';

export interface PanelItems {
  surfaces: InstallSurface[];
  /** In the order of the work, none of them installed. */
  rows: InstallRow[];
}

/** The order of the work: surface by surface, and on each by category. */
const SURFACES = ['plate', 'inside', 'roof', 'door'];
const CATEGORIES = ['duct', 'rail', 'cu_sup', 'cu_bar', 'dev_plate', 'dev_rail', 'dev_door', 'acc'];

const tenth = (mm: number) => Math.round(mm * 10) / 10;

const fromFront = ({ x, y, w, h }: Box): SurfaceBox => ({
  u0: tenth(x),
  u1: tenth(x + w),
  v0: tenth(y),
  v1: tenth(y + h),
});

/** Seen from above, the back of the panel is at the top. */
const fromAbove = (box: Box): SurfaceBox => fromFront({ ...box, y: -box.z - box.d, h: box.d });

const surface = (id: string, type: string, n: number, box: SurfaceBox, obj?: string): InstallSurface => ({
  id,
  type,
  n,
  ...box,
  w: tenth(box.u1 - box.u0),
  h: tenth(box.v1 - box.v0),
  obj,
});

function surfacesOf(panel: Panel): InstallSurface[] {
  const roofs = panel.steel.filter(({ id }) => id.startsWith('roof-'));
  return [
    ...panel.surfaces.map((one) => surface(one.id, one.type, one.n, fromFront({ ...one, d: one.t }), one.id)),
    ...roofs.map(({ id, box }, i) => surface(id, 'roof', i + 1, fromAbove(box), id)),
    surface('inside', 'inside', 1, fromFront(panel.body)),
  ].sort((a, b) => SURFACES.indexOf(a.type) - SURFACES.indexOf(b.type));
}

const distances = (box: SurfaceBox, on: SurfaceBox): EdgeDistances => ({
  l: tenth(box.u0 - on.u0),
  r: tenth(on.u1 - box.u1),
  t: tenth(on.v1 - box.v1),
  b: tenth(box.v0 - on.v0),
});

/** Null for what comes ready with the enclosure. */
function categoryOf({ source }: Part): string | null {
  switch (source.is) {
    case 'rail':
    case 'duct':
      return source.is;
    case 'bar':
      return 'cu_bar';
    case 'steel':
      return source.steel.look === 'eye' ? 'acc' : null;
    case 'surface':
      return null;
    case 'device': {
      const { look, front, rail } = source.device;
      if (look === 'holder') return 'cu_sup';
      return front ? 'dev_door' : rail ? 'dev_rail' : 'dev_plate';
    }
  }
}

/** Lifting eyes stand on a roof; a bar belongs to the plate that it lies in front of, else to the inside. */
function placeOf(part: Part, surfaces: readonly InstallSurface[]): { on: InstallSurface; box: SurfaceBox } {
  const onRoof = part.source.is === 'steel';
  const box = (onRoof ? fromAbove : fromFront)(part.box);
  const holds = (one: InstallSurface) =>
    one.type === (onRoof ? 'roof' : 'plate') && Object.values(distances(box, one)).every((mm) => mm >= 0);
  const on = surfaces.find((one) => (part.on ? one.id === part.on : holds(one) || one.type === 'inside'));
  return { on: (onRoof && surfaces.find(holds)) || on!, box };
}

const keyOf = (panel: Panel, id: string) => `${panel.loc}/${id}`;

function deviceFields(panel: Panel, device: Device, box: SurfaceBox, on: SurfaceBox): Partial<InstallRow> {
  const { hole, standoff } = device;
  const rail = panel.rails.find(({ id }) => id === device.rail);
  const [cx, cy] = [tenth((box.u0 + box.u1) / 2), tenth((box.v0 + box.v1) / 2)];
  return {
    desc: `${device.desc}, ${device.use}`,
    ...(rail ? { on: keyOf(panel, rail.id), along: tenth(device.x - rail.x) } : { so: standoff }),
    ...(hole && {
      punch: {
        ...hole,
        ...(hole.shape === 'circle' && { d: hole.w }),
        cx,
        cy,
        c: distances({ u0: cx, u1: cx, v0: cy, v1: cy }, on),
        // The handles' data sheets name no hole.
        ...(device.look === 'handle' && { src: 'size' }),
      },
    }),
    // The air outlet was drawn into the door without a part number.
    ...(device.look === 'fan' && !device.tag && { nopn: 1, pn: [] }),
  };
}

/** The panel's pages that print a tag: the wiring page that prints it most first, other drawings last. */
function pagesOf(tag: string, pages: readonly SetPage[]): number[] {
  return pages
    .map((page) => ({
      pp: page.pp,
      wiring: page.planned.sheet ? 1 : 0,
      count: page.words.filter(([text]) => text === tag).length,
    }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.wiring - a.wiring || b.wiring * (b.count - a.count))
    .map(({ pp }) => pp);
}

/** A panel's items; `pages` are those of the project's drawing set. */
export function panelItems(panel: Panel, pages: readonly SetPage[]): PanelItems {
  const surfaces = surfacesOf(panel);
  const drawings = pages.filter(({ planned }) => planned.panel === panel && planned.size.w > planned.size.h);
  const rows = partsOf(panel).flatMap((part): InstallRow[] => {
    const cat = categoryOf(part);
    if (!cat) return [];
    const { on, box } = placeOf(part, surfaces);
    const device = part.source.is === 'device' ? part.source.device : undefined;
    const tag = part.source.is === 'duct' ? part.source.duct.tag : part.tag;
    return [
      {
        k: keyOf(panel, part.id),
        sg: `${part.id} ${on.id} ${box.u0} ${box.v0}`,
        sf: on.id,
        cat,
        box,
        dist: distances(box, on),
        size: [box.u1 - box.u0, box.v1 - box.v0, on.type === 'roof' ? part.box.h : part.box.d].map(tenth),
        tag,
        dt: part.fullTag,
        pn: part.partNumbers,
        desc: part.desc,
        nodes: [part.id],
        ...(device?.tag ? { pp: pagesOf(tag, drawings) } : { mech: 1 }),
        ...(device && deviceFields(panel, device, box, on)),
      },
    ];
  });
  const rank = ({ sf, cat }: InstallRow) =>
    surfaces.findIndex(({ id }) => id === sf) * CATEGORIES.length + CATEGORIES.indexOf(cat!);
  return {
    surfaces: surfaces.filter(({ id }) => rows.some(({ sf }) => sf === id)),
    rows: rows.sort((a, b) => rank(a) - rank(b)).map((row, i) => ({ ...row, i: i + 1 })),
  };
}
