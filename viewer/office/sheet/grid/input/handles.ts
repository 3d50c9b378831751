// Which handles the selection shows, and the grip by which a finger sizes selected rows or columns.
import { AXIS, rangeOf } from '../../model/ranges.ts';
import { type Grid, lastRange } from '../state.ts';
import type { Handle } from '../view/selection.ts';
import { wholeIn } from './drags.ts';

function handlesOf({ typing, pointer, filling, editable, selection }: Grid): Handle[] {
  if (pointer === 'mouse') return editable && !typing && selection.ranges.length === 1 ? ['fill'] : [];
  if (typing) return typing.pointed ? ['start', 'end'] : [];
  return filling ? ['end'] : ['start', 'end'];
}

/** The line that the grip sizes: the last of the selected whole lines. */
export function grippedLine(grid: Grid): { d: 'r' | 'c'; line: number } | null {
  const d = wholeIn(grid, lastRange(grid));
  return d && grid.editable && !grid.typing && grid.pointer === 'finger'
    ? { d, line: lastRange(grid)[AXIS[d]][1] }
    : null;
}

export function connectHandles(grid: Grid): void {
  const { view, events } = grid;
  const grip = Object.assign(document.createElement('div'), { className: 'size-grip' });
  view.element.append(grip);

  function placeGrip(): void {
    const gripped = grippedLine(grid);
    grip.hidden = !gripped;
    if (!gripped) return;
    const { d, line } = gripped;
    const [box, corner] = [view.clientBoxOf(rangeOf(line, line)), view.element.getBoundingClientRect()];
    const edge = d === 'r' ? box.top + box.height - corner.top : box.left + box.width - corner.left;
    const inside =
      d === 'r'
        ? { x: corner.left + 1, y: corner.top + edge - 2 }
        : { x: corner.left + edge - 2, y: corner.top + 1 };
    const hit = view.hitAt(inside, 0);
    grip.hidden = !hit || !('line' in hit) || hit.line !== line;
    grip.className = `size-grip ${AXIS[d]}`;
    grip.style.setProperty('--edge', `${edge}px`);
  }

  function paint(): void {
    view.showHandles(handlesOf(grid));
    view.element.classList.toggle('filling', grid.filling);
    placeGrip();
  }

  for (const event of ['selected', 'modeChanged'] as const)
    events.on(event, () => {
      grid.filling = false;
      paint();
    });
  for (const event of ['typed', 'handlesChanged'] as const) events.on(event, paint);
  for (const event of ['scrolled', 'laidOut'] as const) view.events.on(event, placeGrip);
  paint();
}
