// The button over the drawing that chooses whose marks are drawn.
import { html, render } from '../../kit/markup.ts';
import { nextVisibility, type Visibility, visibility } from '../../marks/visibility.ts';
import { ui } from '../base/elements.ts';
import { hint } from '../base/messages.ts';
import { t } from '../base/texts.ts';
import { S } from '../state.ts';
import { markById } from './marks.ts';
import { paintMarked } from './paint.ts';
import { markShown } from './state.ts';

const LOOKS: Record<Visibility, [sign: string, tip: string, told: string]> = {
  all: [
    '👁',
    "Marks: all shown. Tap to hide other people's marks — this device remembers it",
    'All marks shown',
  ],
  mine: ['👤', 'Marks: only yours are shown. Tap to hide all marks', 'Only your marks shown'],
  none: ['🚫', 'Marks: all hidden. Tap to show all marks', 'All marks hidden'],
};
const NO_MARKS = 'No marks on this drawing yet';

/** Paints the button. */
export function mvBtn(): void {
  const setting = visibility();
  const any = S.marks.length > 0;
  const [sign, tip] = LOOKS[setting];
  const label = t(any ? tip : NO_MARKS);
  render(
    html`<button class="pill eye ${any && setting !== 'all' ? 'on' : ''}" aria-label=${label} title=${label}
      aria-disabled=${!any} @click=${mvStep}>${sign}</button>`,
    ui.eye,
  );
}

/** Goes on to the next setting. */
function mvStep() {
  if (S.marks.length === 0) return hint(t(NO_MARKS));
  const [, , told] = LOOKS[nextVisibility()];
  const selected = markById(S.sel);
  // Delete must never remove a mark that cannot be seen.
  if (selected && !markShown(selected)) S.sel = '';
  paintMarked();
  mvBtn();
  hint(t(told));
}
