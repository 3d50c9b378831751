// Markup mode and its tools.

import { ui } from '../base/elements.ts';
import { hint } from '../base/messages.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { setTouchBlock } from '../gestures/pointers.ts';
import { bars, cfg, S, type Tool } from '../state.ts';
import { paintMarked } from './paint.ts';

const HINTS: Record<Tool, string> = {
  none: 'Tap a mark to select it; drag a selected mark to move it.',
  pin: 'Tap the drawing to place a comment.',
  box: 'Drag on the drawing to draw a box.',
  ink: 'Draw with one finger. Two fingers move and zoom.',
  text: 'Tap the drawing where the text goes.',
  renum: 'Tap a terminal or contact number on the drawing to renumber it.',
  eraser: 'Tap a mark to remove it.',
};

/** Chooses a tool and tells how it works, unless `quiet`. An unknown one counts as "Select and move". */
export function setTool(tool: string, quiet = false): void {
  S.tool = Object.hasOwn(HINTS, tool) ? (tool as Tool) : 'none';
  ui.viewer.dataset.tool = S.markup ? S.tool : 'none';
  if (S.markup && !quiet) hint(t(HINTS[S.tool]));
  emit('countsChanged');
}

/** Turns marking on, with the Comment tool, or off. On needs the right to mark. */
export function setMarkup(on: boolean): void {
  if (on && !cfg.can.markup) return;
  S.markup = on;
  setTouchBlock(on);
  if (!on) {
    bars.colour = false;
    hint('');
  }
  setTool(on ? 'pin' : 'none', !on);
  paintMarked();
}
