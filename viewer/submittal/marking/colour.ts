import { emit } from '../events.ts';
import { bars } from '../shell/state.ts';
import { S } from '../state.ts';
import { changed, replace, snapUndo } from './changes.ts';
import { markById } from './marks.ts';
import { canEditMark } from './state.ts';
import { setTool } from './tools.ts';

/** A colour of the tool strip: for the selected mark, and for those to come. */
export function pickColor(color: string): void {
  S.color = color;
  bars.colour = false;
  const mark = markById(S.sel);
  if (mark && !S.busy && mark.color !== color && mark.kind !== 'renumber' && canEditMark(mark)) {
    snapUndo();
    replace({ ...mark, color });
    changed(true);
  } else if (S.markup && (S.tool === 'none' || S.tool === 'eraser')) setTool('pin');
  else emit('countsChanged');
}
