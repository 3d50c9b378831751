// The source strip's chips and buttons.
import { type Drawn, drawn } from '../kit/markup.ts';
import type { Submittal } from './record.ts';
import { t } from './texts.ts';

export type Tone = 'go' | 'warn' | 'muted' | 'note';

/** A state in a few words. */
export const chip = (tone: Tone, text: Drawn | string): Drawn =>
  drawn`<span class="wsrc-chip wsrc-chip-${tone}">${text}</span>`;

/** A sign beside a text that says the same to those who cannot see it. */
export const sign = (character: string): Drawn => drawn`<span aria-hidden="true">${character}</span>`;

export interface Control {
  /** What a tap on it does: a name that the owner of the markup knows. */
  command: string;
  label: string;
  icon?: string;
  tip: string;
  go?: boolean;
  /** Why it cannot be used now; takes the place of the tip. */
  refusal?: string;
  /** The submittal it is about. */
  aid?: number;
}

export function button({ command, label, icon, tip, go, refusal, aid }: Control): Drawn {
  const told = t(refusal || tip);
  return drawn`<button type="button" class="wsrc-key${go && ' wsrc-go'}" data-wsrc="${command}"${
    aid !== undefined && drawn` data-aid="${aid}"`
  } title="${told}" aria-label="${told}"${refusal && drawn` disabled`}>${icon && sign(icon)} <span>${t(label)}</span></button>`;
}

/** Approves a submittal in the customer's name, or says why that cannot be done. */
export function approveButton(submittal: Submittal, mayApprove: boolean): Drawn | null {
  if (!submittal.archiver_id) return null;
  return button({
    command: 'approve',
    label: 'Approve for the customer',
    icon: '✓',
    tip: "Record the customer's approval of this submittal in Orvel, in your name (VARO) for the customer",
    go: true,
    refusal: refusalOf(submittal, mayApprove),
    aid: submittal.archiver_id,
  });
}

function refusalOf({ varo, client }: Submittal, mayApprove: boolean): string {
  if (!mayApprove) return 'Only holders of the Approve for the customer security can do this.';
  if (varo !== 'approved') return 'VARO has not approved this submittal yet — approve it first.';
  if (client === 'approved' || client === 'declined')
    return 'The customer has already decided on this submittal.';
  return '';
}

/** Calls back with the action of each control that is tapped inside an element. */
export function onDeed(
  element: HTMLElement,
  act: (command: string, control: HTMLButtonElement, aid: number) => void,
): void {
  element.addEventListener('click', (event) => {
    const control = (event.target as Element).closest<HTMLButtonElement>('[data-wsrc]');
    if (control && !control.disabled) act(control.dataset.wsrc!, control, Number(control.dataset.aid));
  });
}
