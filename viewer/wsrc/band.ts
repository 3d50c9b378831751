// What the source strip shows.
import { type Drawn, drawn } from '../kit/markup.ts';
import { approveButton, button, chip, sign } from './controls.ts';
import { dayOf, nameOf, type SourceBlock, type Submittal } from './record.ts';
import { filled, t, value } from './texts.ts';

/** The strip's content: what the screen reads and why, then one line for each thing to know about it. */
export function band(src: SourceBlock, mayApprove: boolean): Drawn {
  // `mayApprove` matters only to the lines below the facts; the "Change…" button is drawn for
  // everyone.
  return drawn`<div class="wsrc-facts">${submittalInUse(src)}${runInUse(src)}<span class="wsrc-stay">${button(
    {
      command: 'change',
      label: 'Change…',
      icon: '✎',
      tip: 'Choose which submittal and 3D layout the workshop screens use (for everyone)',
    },
  )}</span></div>${gathered(lines(src, mayApprove))}`;
}

/** On a phone held sideways several lines are one row, which this button opens and closes; elsewhere it is hidden. */
function gathered(all: (Drawn | null)[]): Drawn | (Drawn | null)[] {
  // Lines that do not apply arrive as null and are not counted. A single line stays bare; with
  // two, such as no answer from Orvel and 3 lost marks, the section and its button are drawn.
  if (all.filter(Boolean).length < 2) return all;
  const tip = t('Show or hide these notices');
  return drawn`<section class="wsrc-lines">${all}<button type="button" class="wsrc-more" data-wsrc="more" aria-expanded="false" title="${tip}" aria-label="${tip}"></button></section>`;
}

/**
 * Leaves out an empty part together with its separator: "Rev B · 2026-10-02", but just "#7" for a
 * submittal without name and day.
 */
const nameAndDay = (submittal: Submittal): Drawn =>
  value([nameOf(submittal), dayOf(submittal.at)].filter(Boolean).join(' · '));

function submittalInUse(src: SourceBlock): Drawn {
  return drawn`${sign('📄')}<b>${t('Submittal in use')}</b>${src.sub && nameAndDay(src.sub)}${whySubmittal(src)}`;
}

function whySubmittal({ sub, why, pinned }: SourceBlock): Drawn | Drawn[] {
  if (!sub) return chip('warn', t('No submittal'));
  // A reason not listed here, an empty one included, ends in the default and is shown as not
  // approved, so a new reason needs its own case.
  switch (why) {
    case 'chosen': {
      // A manager's choice says nothing about approval, so up to two warnings follow the name.
      // `bdi` keeps a Latin name from upsetting the order of an Arabic sentence.
      const chips = [chip('muted', filled('Chosen by %n', { n: drawn`<bdi>${pinned?.by}</bdi>` }))];
      if (sub.varo !== 'approved') chips.push(chip('warn', t('Pending')));
      if (sub.varo_only) chips.push(chip('warn', t('VARO only')));
      return chips;
    }
    case 'client_approved':
      return chip('go', t('Latest approved (VARO + customer)'));
    case 'varo_approved':
      return chip(sub.varo_only ? 'warn' : 'go', t('Latest approved by VARO'));
    default:
      return chip('warn', t('Not approved yet — the newest submittal'));
  }
}

function runInUse({ scr, run }: SourceBlock): Drawn | null {
  if (!run) return null;
  // Stays false for any other reason, and then no chip is drawn after the day.
  const why =
    run.why === 'before'
      ? chip('warn', t('older than the submittal'))
      : run.why === 'after'
        ? chip('warn', t('made after a newer submittal'))
        : run.why === 'chosen' && chip('muted', t('chosen by a manager'));
  const label = scr === 'wire' ? 'Wire list' : '3D layout';
  return drawn`${sign('🧊')}<b>${t(label)}</b>${value(dayOf(run.at))}${why}`;
}

function lines({ scr, sub, run, why, newer, def, orvel, lost = 0 }: SourceBlock, mayApprove: boolean) {
  const wire = scr === 'wire';
  // `why` tells enough for the first two reasons. For a chosen submittal it does not, so the
  // maker's decision is looked at: chosen with `varo` "approved" gives no warning, chosen with an
  // empty `varo` does.
  const unapproved =
    sub && (why === 'newest' || why === 'none_approved' || (why === 'chosen' && sub.varo !== 'approved'));
  // The order here is the order on the screen. A condition that fails leaves false, undefined or 0
  // (a `varo_only` of 0, for example); the `map` at the end makes them all null, which `gathered`
  // skips when it counts. Lost wires get no button, since matching by tag is offered for Install's
  // marks only.
  return [
    newer &&
      def &&
      warning(
        filled('Newer approved: %s', { s: nameAndDay(def) }),
        button({
          command: 'latest',
          label: 'Switch to the latest',
          icon: '✓',
          tip: 'Use the latest approved submittal and its 3D layout / wire list on both workshop screens, for everyone',
          go: true,
        }),
      ),
    unapproved && warning(t('Not approved yet — check with the engineer.')),
    sub?.varo_only &&
      warning(
        drawn`<span title="${t('Approved by VARO only — the customer has not approved this submittal yet. Check with the engineer before you start.')}">${t('VARO only — check with the engineer.')}</span>`,
        approveButton(sub, mayApprove),
      ),
    !orvel && note(t('Orvel did not answer — the newest submittal and 3D layout are shown.')),
    run?.older &&
      warning(t(wire ? 'Wire list older than the submittal' : '3D layout older than the submittal')),
    lost > 0 &&
      (wire
        ? note(t('%n done wires not in this list (kept)', { n: lost }))
        : note(
            t('%n marks not in this 3D (kept)', { n: lost }),
            button({
              command: 'match',
              label: 'Match by tag',
              tip: 'Give these marks to the items with the same tag and part number in this 3D layout (only when there is exactly one)',
            }),
          )),
  ].map((line) => line || null);
}

/**
 * The control may be null because `approveButton` gives none for a submittal without an id.
 */
const warning = (text: Drawn | string, control?: Drawn | null): Drawn =>
  drawn`<div class="wsrc-line wsrc-warn">${sign('⚠')}<span class="wsrc-said">${text}</span>${control}</div>`;

const note = (text: string, control?: Drawn): Drawn =>
  drawn`<div class="wsrc-line wsrc-note"><span class="wsrc-said">${text}</span>${control}</div>`;
