// The layer under the wire's boxes: done wires in green, with who did them, and the current wire's line in amber.
import './done-wires.css';
import { html, nothing, svg } from '../../kit/markup.ts';
import { doneAt } from '../../wires/names.ts';
import type { WirePathEntry, WireRow } from '../../wires/record.ts';
import type { PictureLabel } from '../../workshop/picture/stage.ts';
import { inPixels, paddedBox } from '../../workshop/picture/viewer.ts';
import { t } from '../base/texts.ts';
import { pathsOf } from '../list/ends.ts';
import { cur, inFlight, rowOf } from '../list/rows.ts';
import { C, F } from '../state.ts';
import { V } from './view.ts';

const hasLine = ({ ok, pl }: WirePathEntry) => ok === 1 && !!pl?.length;

/** A page's lines are drawn again at every step; its picture keeps its size. */
const outlines = new WeakMap<WirePathEntry, string>();

function outlineOf(entry: WirePathEntry): string {
  if (!outlines.has(entry)) {
    const size = V.size();
    const points = (line: number[]) => line.map((value, i) => ((value * size[i % 2]) / 10000).toFixed(1));
    outlines.set(entry, entry.pl!.map((line) => `M${points(line).join(' ')}`).join(''));
  }
  return outlines.get(entry)!;
}

function band(entry: WirePathEntry, look: string) {
  const width = Math.max(0.5, (6 * (entry.lw || 2) * V.size()[0]) / 10000);
  return svg`<path class=${look} d=${outlineOf(entry)} style="--band:${width.toFixed(1)}px"/>`;
}

function green(entry: WirePathEntry, row: WireRow) {
  if (hasLine(entry)) return band(entry, inFlight(row) ? 'done saving' : 'done');
  return [entry.f, entry.t, entry.lab].map((box) => {
    if (!box) return nothing;
    const [x, y, w, h] = box;
    return paddedBox(inPixels({ x, y, w, h }, ...V.size()), 4, 'done', 3);
  });
}

/** Where a wire's who label stands, in page units. */
function anchorOf(entry: WirePathEntry): number[] | null {
  const line = hasLine(entry) && !entry.lab ? entry.pl![0] : null;
  if (line) return line.slice(Math.floor(line.length / 4) * 2);
  const box = entry.lab ?? entry.f ?? entry.t;
  return box ? [box[0] + box[2], box[1] + box[3] / 2] : null;
}

function whoLabel(entry: WirePathEntry, row: WireRow): PictureLabel[] {
  const anchor = anchorOf(entry);
  if (!anchor) return [];
  const [W, H] = V.size();
  const saving = inFlight(row);
  const when = saving ? t('Saving…') : doneAt(row) && html`<bdi dir="ltr">${doneAt(row)}</bdi>`;
  const more = [when, hasLine(entry) ? '' : t('ends only')].filter(Boolean);
  return [
    {
      x: (anchor[0] * W) / 10000,
      y: (anchor[1] * H) / 10000,
      dx: 6,
      dy: -9,
      look: saving ? 'who saving' : 'who',
      content: html`✓ <bdi>${row.by || (saving && C.me) || ''}</bdi>${more.map((part) => html` · ${part}`)}`,
    },
  ];
}

export function dnPaint(): void {
  const greens: unknown[] = [];
  const ambers: unknown[] = [];
  const labels = new Map<string, PictureLabel[]>();
  for (const entry of pathsOf(F.shown)) {
    const row = rowOf(entry.k);
    if (!row) continue;
    const done = F.dn && row.d === 1;
    // Every entry keeps its place in the list, so that a step changes one shape and not all after it.
    greens.push(done ? green(entry, row) : nothing);
    if (done && F.dnlab && !labels.has(row.k)) labels.set(row.k, whoLabel(entry, row));
    if (row === cur() && hasLine(entry) && !(F.dn && inFlight(row))) ambers.push(band(entry, 'current'));
  }
  V.under([greens, ambers], [...labels.values()].flat());
}
