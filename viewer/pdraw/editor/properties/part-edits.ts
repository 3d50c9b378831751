// What a field or a reset button in a placement's Properties writes into the moves document.
import { boundsAround, centreOf, isSideways, plCorners, plOwnSize, setRot } from '../../base/frames.ts';
import type { Placement } from '../../base/layout.ts';
import type { Size } from '../../base/primitive.ts';
import { num, own, str } from '../../base/values.ts';
import type { PlacementGeom } from '../../moves/item-edits.ts';
import { setAttr, setItemGeom } from '../../moves/operations.ts';
import { entryOf, mm } from '../../moves/stored-values.ts';
import { editView } from '../commands/elements.ts';
import { cornerFor } from '../commands/transform.ts';
import { curView, lockedNote } from '../selection.ts';
import type { Editor } from '../state.ts';
import type { FieldValue } from './fields.ts';
import { sizeUsed } from './size-info.ts';

/**
 * Holds just the values that a change touches: mirroring, for one, gives `mx` or `my` alone.
 */
type Geometry = Partial<PlacementGeom>;

/**
 * Keeps the centre in place, so the corner moves with the size: an unturned part from 0 to 100
 * that becomes 60 wide runs from 20 to 80.
 */
const resized = (it: Placement, { w, h }: Size): Geometry => ({ ...cornerFor({ w, h }, centreOf(it)), w, h });

/** To a size that is given upright. */
function resizedUpright(it: Placement, size: Size | null | undefined): Geometry | null {
  if (!size) return null;
  // A placement's `w` and `h` are those on the drawing, so a part lying on its side takes them
  // swapped: 45 × 90 upright becomes 90 wide and 45 high.
  return resized(it, isSideways(it.rot) ? { w: size.h, h: size.w } : size);
}

/** Null when a reset has nothing to go back to. */
function wantedGeometry(editor: Editor, it: Placement, key: string, value?: FieldValue): Geometry | null {
  const { S, x } = editor;
  // The placement as the automatic layout has it, which the resets go back to. An added one has no
  // such entry.
  const auto = it.added ? undefined : entryOf(own(x.idx, S.tab), str(it.skey));
  const { x0, y1 } = boundsAround(plCorners(it));
  switch (key) {
    case 'x':
      // The field shows the left edge of the turned outline, not `it.x`, so the typed value is
      // applied as a shift. With `it.x` 10 and `x0` 5, typing 25 gives 30: both move by 20.
      return { x: it.x + mm(value) - x0 };
    case 'y':
      // The field counts upwards from the bottom while `y` grows downwards. At a height of 600 and
      // a lower edge of 500 it shows 100; typing 150 takes 50 off `it.y`.
      return { y: it.y + (curView(editor)?.h ?? 0) - mm(value) - y1 };
    case 'rot':
      return setRot(it, num(value));
    case 'w':
    case 'h':
      // The other side keeps its length. The limit of 1 is enforced here, as the field's `min`
      // only guides the input.
      return resized(it, { w: it.w, h: it.h, [key]: Math.max(1, mm(value, it[key])) });
    case 'mx':
    case 'my':
      return { [key]: value ? 1 : 0 };
    case 'reset-size-used':
      return resizedUpright(it, sizeUsed(editor, it));
    case 'reset-size':
      return resizedUpright(it, it.added ? S.lib.get(it.sym) : auto && plOwnSize(auto));
    case 'reset-pos':
      // Puts the centre back where the layout had it and keeps the present size.
      return auto ? cornerFor(it, centreOf(auto)) : null;
    case 'reset-rot':
      return setRot(it, auto?.rot ?? 0);
    default:
      return null;
  }
}

/** `key` is a field's key or a reset action. The lock guards all but the attribute texts. */
export function setItemField(editor: Editor, it: Placement, key: string, value?: FieldValue): void {
  const { S, x } = editor;
  // 'attr:TAG' gives 'TAG'. It is read before the lock is checked, because texts stay editable on
  // a locked part.
  const attribute = /^attr:(.+)/.exec(key)?.[1];
  if (it.lock && !attribute) return void lockedNote(editor, 1);
  editView(editor, 'props', (moves) => {
    if (attribute) return setAttr(moves, x.idx, S.tab, it, attribute, value);
    const wanted = wantedGeometry(editor, it, key, value);
    return !!wanted && setItemGeom(moves, x.idx, S.tab, it, wanted);
  });
}
