// What a press takes on the sample panels as they open, where many parts are smaller than a finger.
import { expect, test } from 'vitest';
import { samplePanels } from '../../../../devapp/sample/offer/panels.ts';
import { editorAsOpened } from '../../../../devapp/testing/drawing-editor.ts';
import { centreOf, isWithin, plCorners, plFrame } from '../../base/frames.ts';
import type { Placement } from '../../base/layout.ts';
import { distance } from '../../moves/dimensions.ts';
import { dragCancel } from '../editing.ts';
import { canMove, curView, select } from '../selection.ts';
import { handlesOf } from '../stage/handles.ts';
import { m2s } from '../stage/viewport.ts';
import type { Editor } from '../state.ts';
import { elementAt, selectDown } from './select-tool.ts';

/** As the phone layer makes them. */
const GRIP_RADIUS = 22;
const NEIGHBOURS = 6;

const middleOf = (editor: Editor, part: Placement) => m2s(editor, centreOf(part));

/** What a press in the middle of `part` drags while `selected` has its handles; null when it drags no part by itself. */
function draggedFrom(editor: Editor, selected: Placement, part: Placement): string | null {
  const { x } = editor;
  const q = middleOf(editor, part);
  select(editor, [selected.pid]);
  const onGrip = handlesOf(editor).some((handle) => distance(handle.q, q) <= GRIP_RADIUS);
  selectDown(editor, { pointerId: 1, pointerType: 'touch' }, q, onGrip);
  const dragged = x.drag?.kind === 'move' ? x.drag.ids.join() : null;
  dragCancel(editor);
  return dragged;
}

const stages = { phone: [390, 578], 'small phone': [360, 374], tablet: [1180, 550] } as const;
const panels = samplePanels.flatMap(({ name }) => [[name, 'inside'] as const, [name, 'front'] as const]);

test.each(panels)('%s, %s: the middle of a part takes it, also beside the selected one', (name, tab) => {
  for (const [device, size] of Object.entries(stages)) {
    const { editor } = editorAsOpened(name, tab, size);
    const { items } = curView(editor)!;
    const parts = items.filter(({ pid }) => canMove(editor, pid));
    const taken = new Map(parts.map((part) => [part, elementAt(editor, middleOf(editor, part))]));
    // Another part may lie over the middle, but none beside it is taken.
    const beside = parts.filter((part) => {
      const other = items.find(({ pid }) => pid === taken.get(part));
      return !other || !isWithin(plFrame(other), centreOf(part));
    });
    expect([device, beside.map(({ pid }) => pid)]).toEqual([device, []]);

    const open = parts.filter((part) => taken.get(part) === part.pid);
    const stretched = open.slice(0, 60).flatMap((selected) => {
      const away = (part: Placement) => distance(centreOf(part), centreOf(selected));
      const neighbours = open
        .filter((part) => !plCorners(selected).every((corner) => isWithin(plFrame(part), corner)))
        .sort((a, b) => away(a) - away(b))
        .slice(0, NEIGHBOURS);
      return [selected, ...neighbours]
        .filter((part) => draggedFrom(editor, selected, part) !== part.pid)
        .map((part) => `${selected.pid} by ${part.pid}`);
    });
    expect([device, stretched]).toEqual([device, []]);
  }
});
