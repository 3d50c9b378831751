// The wire list of the project, page by page, and where the drawing set shows each wire.
import type { RouteWire } from '../../viewer/scene/route-record.ts';
import type { WirePathEntry, WireRow } from '../../viewer/wires/record.ts';
import type { Panel, Project, Wire } from './description.ts';
import { type Page, Pen, type Rect } from './drawings/pen.ts';
import { drawWires, planSet } from './drawings/plan.ts';
import type { DrawnEnd, DrawnWire } from './drawings/wiring.ts';
import { type Part, partsOf } from './parts.ts';
import { routeDocument } from './routes.ts';

/** What the server knows of one wiring page: its wires as they are when the sample starts, and their lines. */
export interface WiredPage {
  /** The page in the PDF, from 1, and its label. */
  pp: number;
  pg: string;
  /** The panel it belongs to. */
  loc: string;
  rows: WireRow[];
  paths: DrawnPath[];
}

/** A path with the boxes of both ends' device tags. */
export interface DrawnPath extends WirePathEntry {
  fg?: number[];
  tg?: number[];
}

interface DrawnPage {
  page: Page;
  panel: Panel;
  parts: Part[];
  pp: number;
  pg: string;
  wires: DrawnWire[];
}

/** The wiring pages of the drawing set. Lines and boxes are those that the PDF shows. */
export function wiredPages(project: Project): WiredPage[] {
  const plan = planSet(project);
  const parts = new Map(project.panels.map((panel) => [panel, partsOf(panel)]));
  const drawn = plan.flatMap(({ panel, sheet, size, label }, i): DrawnPage[] => {
    if (!panel || !sheet) return [];
    const page: Page = { ...size, rotate: 0, marks: [], links: [] };
    return [
      {
        page,
        panel,
        parts: parts.get(panel)!,
        pp: i + 1,
        pg: label,
        wires: drawWires(new Pen(page), panel, sheet, plan),
      },
    ];
  });
  const routes = new Map(
    project.panels.flatMap((panel) => routeDocument(panel).wires ?? []).map((route) => [route.k, route]),
  );
  return drawn.map((page) => ({
    pp: page.pp,
    pg: page.pg,
    loc: page.panel.loc,
    rows: page.wires.map(({ wire }) => ({ ...rowOf(page, wire), ...routeFields(wire, routes.get(wire.k)!) })),
    paths: [...page.wires.map((wire) => pathOf(page, wire)), ...endsFromElsewhere(page, drawn)],
  }));
}

function rowOf(
  { panel, parts, pp, pg }: DrawnPage,
  { k, n, colour, size, from, to, done, cl }: Wire,
): WireRow {
  return {
    k,
    n,
    c: colour,
    s: String(size),
    ...endOf(parts, 'f', from, !n),
    ...endOf(parts, 't', to, !n),
    pg,
    pp,
    loc: panel.loc,
    sg: [panel.twin, n, from, to].join(' '),
    d: done ? 1 : 0,
    ...done,
    ...(cl ? { cl } : {}),
  };
}

/** A bridge is cut by rule, without a route; another wire without a number cannot be matched with one for certain. */
function routeFields({ n, cl }: Wire, { cutMm = 0 }: RouteWire): Partial<WireRow> {
  if (cl === 'bridge') return { cm: cutMm / 1000, rt: 0, rx: 'no_points' };
  return n ? { cm: cutMm / 1000, rt: 1 } : { cm: null, rt: 0, rx: 'no_match' };
}

/**
 * One end of a row with its parts in the 3D model. As in real lists, a busbar end of a wire without a number
 * is missing and only the CAD export names it, the terminal written twice.
 */
function endOf(all: readonly Part[], side: 'f' | 't', end: string, nameless: boolean): Partial<WireRow> {
  const at = end.indexOf(':');
  const [tag, pin] = [end.slice(0, at), end.slice(at + 1)];
  const parts = all.filter((p) => p.tag === tag);
  const bar = parts.find((p) => p.source.is === 'bar' && p.source.bar.phase === pin);
  const nodes = (bar ? [bar] : parts).map((p) => p.id);
  const listed = nameless && bar ? { [side]: '', [`${side}e`]: `${end}:${pin}` } : { [side]: end };
  return { ...listed, [`${side}n`]: nodes };
}

/** Page millimetres as ten-thousandths of the page. */
const scaler = ({ w, h }: Page) => ({
  x: (value: number) => Math.round((value / w) * 10_000),
  y: (value: number) => Math.round((value / h) * 10_000),
  box: ([x, y, wide, high]: Rect) =>
    [x / w, y / h, wide / w, high / h].map((share) => Math.round(share * 10_000)),
});

/** A wire whose other end is on another page counts as not traced: only its boxes are known. */
function pathOf({ page }: DrawnPage, { wire, points, label, from, to }: DrawnWire): DrawnPath {
  const { x, y, box } = scaler(page);
  return {
    k: wire.k,
    e: 'w',
    ...(from && to ? { ok: 1, pl: [points.flatMap(([px, py]) => [x(px), y(py)])] } : { ok: 0 }),
    ...(label ? { lab: box(label) } : {}),
    ...(from ? { f: box(from.pin), fg: box(from.tag) } : {}),
    ...(to ? { t: box(to.pin), tg: box(to.tag) } : {}),
  };
}

/** The ends that stand on this page while their wire is drawn on another. */
function endsFromElsewhere(here: DrawnPage, all: readonly DrawnPage[]): DrawnPath[] {
  const { box } = scaler(here.page);
  const find = (end: string): DrawnEnd | undefined => {
    for (const { wire, from, to } of here.wires) {
      if (from && wire.from === end) return from;
      if (to && wire.to === end) return to;
    }
    return undefined;
  };
  const others = all.filter((page) => page !== here && page.panel === here.panel);
  return others.flatMap(({ wires }) =>
    wires.flatMap(({ wire, from, to }): DrawnPath[] => {
      if (from && to) return [];
      const end = find(from ? wire.to : wire.from);
      if (!end) return [];
      const boxes = from ? { t: box(end.pin), tg: box(end.tag) } : { f: box(end.pin), fg: box(end.tag) };
      return [{ k: wire.k, e: from ? 't' : 'f', ...boxes }];
    }),
  );
}
