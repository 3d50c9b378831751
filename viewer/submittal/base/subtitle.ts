// The line under the document's title. The status and the group line share it: whoever wrote last is shown.
import { nothing, render, type TemplateResult } from '../../kit/markup.ts';

type Writer = 'status' | 'group';

/** The element of the line; the top bar holds it. */
export const subtitle = document.createElement('small');
subtitle.className = 'runs';
subtitle.hidden = true;

let writer: Writer | null = null;

/** Writes the line. Null takes it away if it is still the writer's own. */
export function writeSubtitle(by: Writer, line: TemplateResult | null): void {
  if (!line && writer !== by) return;
  writer = line && by;
  subtitle.hidden = !line;
  render(line ?? nothing, subtitle);
}
