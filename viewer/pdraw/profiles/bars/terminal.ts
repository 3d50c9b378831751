// A numbered terminal on a terminal rail.
import type { Placement } from '../../base/layout.ts';
import type { Rect } from '../../base/primitive.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { symbolOrBox } from '../../rules/library.ts';
import { boxPl } from '../frame.ts';

/**
 * The number becomes part of the placement id, so it must be unique among the terminals of one
 * drawing: 3 gives `in:term3`, with NO and TAG both "3".
 */
export function terminalPl(number: number, box: Rect, lib: SymbolLibrary): Placement {
  return boxPl(`in:term${number}`, symbolOrBox(lib, 'TERMINAL_4MM'), box, {
    role: 'terminal',
    movable: false,
    attrs: { NO: String(number), TAG: String(number) },
  });
}
