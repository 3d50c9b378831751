import { type CardWire, S } from '../../state.ts';

/** The mark is the user's own, or the user may undo everybody's. */
export const mayUndo = ({ mine }: CardWire): boolean => Boolean(mine) || S.wiresUndoAll;

/** Why somebody else's mark stays. */
export const ONLY_OWNER =
  'Only the person who marked this wire, or someone who may undo every mark, can undo it.';
