// Parts that are asked for, by another screen or in the search: they are shown whatever hid them.
import type { ModelPart } from '../../scene/record.ts';
import { closeFind } from '../shell/over-stage.ts';
import { t } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { S } from '../state.ts';
import { hideCard } from './card/hide.ts';
import { partById } from './current.ts';
import { highlight, pickObj, reveal } from './select.ts';

/** The new model is seen first, ms. */
const LATER = 60;

/** Highlights, once, the parts that another screen asked to show, when their panel is the first on the stage. */
export function applyFocus(): void {
  const { focus } = S;
  if (!focus || focus.exportId !== S.cur?.exportId) return;
  setTimeout(() => {
    if (S.focus !== focus) return;
    S.focus = null;
    if (S.cur?.exportId !== focus.exportId || !focus.nodes.length) return;
    const found = [...new Set(focus.nodes)].map(partById);
    const parts = found.filter((part) => part !== null && part.meshes.length > 0) as ModelPart[];
    if (!parts.length) toast(t('These parts are not in this 3D.'), 'err');
    else if (parts.length === 1) {
      reveal(parts[0]);
      pickObj(parts[0], true);
    } else {
      hideCard();
      highlight(parts);
    }
  }, LATER);
}

/** Goes to a part that the search has found, and makes sure that it can be seen. */
export function pickFound(id: string): void {
  closeFind();
  const part = partById(id);
  if (!part) return;
  reveal(part);
  pickObj(part, true);
}
