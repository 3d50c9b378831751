// How one drawn view differs from another, element by element: what the stage has to draw again after an edit.
import type { Placement } from '../../base/layout.ts';
import type { Primitive } from '../../base/primitive.ts';
import { str } from '../../base/values.ts';
import type { DrawnView } from '../../moves/document.ts';

/** Pids and shape ids. */
export interface Differences {
  changed: string[];
  gone: string[];
  /** New shapes, which are drawn after all others. */
  appended: string[];
}

type Fields = Readonly<Record<string, unknown>>;

function sameFields(one: object = {}, other: object = {}, except = ''): boolean {
  if (one === other) return true;
  const fields = Object.keys(one);
  return (
    fields.length === Object.keys(other).length &&
    fields.every((field) => field === except || (one as Fields)[field] === (other as Fields)[field])
  );
}

const samePlacement = (one: Placement, other: Placement) =>
  sameFields(one, other, 'attrs') && sameFields(one.attrs, other.attrs);

/** The shapes' primitives by id. They are compared, not the shapes, which share parts with the changing document. */
function shapesOf({ userPrims }: DrawnView): Map<string, Primitive[]> {
  const shapes = new Map<string, Primitive[]>();
  for (const prim of userPrims) if (!shapes.get(str(prim.g))?.push(prim)) shapes.set(str(prim.g), [prim]);
  return shapes;
}

function sameBackground(was: DrawnView, now: DrawnView): boolean {
  const [extraWas = [], extraNow = []] = [was.extra, now.extra];
  return (
    was.name === now.name &&
    was.palette === now.palette &&
    sameFields(was.bounds, now.bounds) &&
    extraWas.length === extraNow.length &&
    extraWas.every((prim, i) => prim === extraNow[i])
  );
}

/** Null when the views differ in more than that: in their page, their order, or by a new placement. */
export function differences(was: DrawnView, now: DrawnView): Differences | null {
  if (!sameBackground(was, now)) return null;
  const pids = new Set(now.items.map(({ pid }) => pid));
  const kept = was.items.filter(({ pid }) => pids.has(pid));
  const inPlace = (pl: Placement, i: number) => pl.pid === kept[i].pid && pl.layer === kept[i].layer;
  if (kept.length !== now.items.length || !now.items.every(inPlace)) return null;

  const [shapesWas, shapesNow] = [shapesOf(was), shapesOf(now)];
  const ids = [...shapesNow.keys()];
  const keptIds = [...shapesWas.keys()].filter((id) => shapesNow.has(id));
  if (!keptIds.every((id, i) => id === ids[i])) return null;

  return {
    changed: [
      ...now.items.filter((pl, i) => !samePlacement(pl, kept[i])).map(({ pid }) => pid),
      ...keptIds.filter((id) => JSON.stringify(shapesWas.get(id)) !== JSON.stringify(shapesNow.get(id))),
    ],
    gone: [
      ...was.items.map(({ pid }) => pid).filter((pid) => !pids.has(pid)),
      ...[...shapesWas.keys()].filter((id) => !shapesNow.has(id)),
    ],
    appended: ids.slice(keptIds.length),
  };
}

/** The view with only these placements and shapes in it. */
export function viewOfOnly(view: DrawnView, ids: ReadonlySet<string>): DrawnView {
  return {
    ...view,
    extra: [],
    items: view.items.filter(({ pid }) => ids.has(pid)),
    shapes: view.shapes.filter(({ id }) => ids.has(id)),
    userPrims: view.userPrims.filter(({ g }) => ids.has(str(g))),
  };
}
