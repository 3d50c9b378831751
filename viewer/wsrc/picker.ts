// The form in which the workshop's submittal and runs are chosen.
import { type Drawn, drawn } from '../kit/markup.ts';
import { ltr } from '../kit/texts.ts';
import { approveButton, button, chip, sign } from './controls.ts';
import {
  type Decision,
  dayOf,
  nameOf,
  type SourceChoices,
  type SourceRun,
  type SubmittalChoice,
} from './record.ts';
import { t, value } from './texts.ts';

/**
 * Kept as the English key, since `button` and `tipOf` translate what they are given; passing them
 * a translated text would look it up twice.
 */
const NOT_YOURS =
  'Only a workshop manager (the Workshop security) can choose another submittal for everyone.';

/** The content of the "Change…" sheet: what the workshop can read, and what everyone reads now. */
export function choices(answer: SourceChoices, mayApprove: boolean): Drawn {
  const { can_pin, pinned, use, subs = [], others_count = 0, runs3d = [], runsw = [] } = answer;
  // `||` rather than `??`, because a pinned `aid` of 0 means that no submittal is pinned: `{ aid:
  // 0, r3: 8 }` with 41 in use marks 41.
  const chosen = pinned?.aid || use?.aid || 0;
  // Whoever may not pin still sees the whole form, with its fields and "Use the chosen" disabled.
  // The button for the default carries no refusal and stays open.
  return drawn`<p>${t('Install one by one and Wire one by one use this for everyone. By default: the latest submittal approved by VARO and the customer, and the 3D layout and wire list made for it.')}</p>${
    !can_pin && info(t(NOT_YOURS))
  }${
    subs.length > 0
      ? drawn`<div class="wsrc-list" role="radiogroup">${subs.map((sub) => row(sub, sub.archiver_id === chosen, !!can_pin, mayApprove))}</div>`
      : drawn`<p>${t('This project has no submittal yet.')}</p>`
  }${
    others_count > 0 &&
    info(
      t('%n other submittals are not approved or were declined by the customer; they cannot be used.', {
        n: others_count,
      }),
    )
  }${runSelect('run3d', '3D layout', runs3d, pinned?.r3, subs, !!can_pin)}${runSelect('runw', 'Wire list', runsw, pinned?.rw, subs, !!can_pin)}<div class="wsrc-keys">${button(
    {
      command: 'default',
      label: 'Use the latest approved (default)',
      tip: 'Go back to the default: the latest approved submittal and the 3D layout / wire list made for it',
    },
  )}${button({
    command: 'chosen',
    label: 'Use the chosen',
    icon: '✓',
    tip: 'Use the submittal, 3D layout and wire list chosen above on both workshop screens, for everyone',
    go: true,
    refusal: can_pin ? '' : NOT_YOURS,
  })}</div>`;
}

const info = (text: string): Drawn => drawn`<p class="wsrc-info">${sign('ⓘ')} <span>${text}</span></p>`;

/**
 * Gives attributes, not content, so it belongs inside an opening tag.
 */
const tipOf = (text: string): Drawn => drawn`title="${t(text)}" aria-label="${t(text)}"`;

function row(sub: SubmittalChoice, chosen: boolean, canPin: boolean, mayApprove: boolean): Drawn {
  const { archiver_id: aid, varo, client, varo_only } = sub;
  // Ties the label to its radio button. The button's `aria-label` takes precedence over the
  // label's text, so `aria-describedby` points back to the label to have name, day and decisions
  // read out as well.
  const id = `wsrc-sub-${aid}`;
  // A submittal that the maker approved and the customer has not decided on gets an approve
  // button. One marked `varo_only` gets it in any case, and `approveButton` then disables it with
  // the reason if need be.
  const undecided = varo === 'approved' && client !== 'approved' && client !== 'declined';
  return drawn`<div class="wsrc-row"><input type="radio" name="wsrc-sub" id="${id}" value="${aid}" aria-describedby="${id}-what" ${tipOf(canPin ? 'Choose this submittal' : NOT_YOURS)}${
    chosen && drawn` checked`
  }${!canPin && drawn` disabled`}><span class="wsrc-lit"></span><label for="${id}" id="${id}-what" title="${t(canPin ? 'Choose this submittal' : NOT_YOURS)}"><span class="wsrc-facts-of"><b>${value(nameOf(sub))}</b> ${value(dayOf(sub.at))}${
    sub.def && chip('go', t('Default'))
  }${sub.inuse && chip('note', t('In use'))}${!!varo_only && chip('warn', t('VARO only'))}</span><small>${t('VARO')}: ${stateOf(varo)} · ${t('Customer')}: ${
    client ? stateOf(client) : '—'
  } · ${value(`#${aid}`)}</small></label>${mayApprove && (varo_only || undecided) && approveButton(sub, mayApprove)}</div>`;
}

function stateOf(decision: Decision | undefined): string {
  // An absent or unknown decision reads as "Pending". For the customer, `row` shows a dash instead
  // when there is none.
  return t(decision === 'approved' ? 'Approved' : decision === 'declined' ? 'Declined' : 'Pending');
}

/**
 * When no run matches the pinned one, no option is marked and the browser shows the first, "Follow
 * the submittal", whose value is 0.
 */
function runSelect(
  name: 'run3d' | 'runw',
  label: string,
  runs: SourceRun[],
  pinned: number | undefined,
  subs: SubmittalChoice[],
  canPin: boolean,
): Drawn {
  const option = (run: SourceRun) => {
    // The run may belong to a submittal that is not in the list; the option then shows only its
    // day and, for 3D, its panels.
    const made = subs.find((sub) => sub.archiver_id === run.sub);
    const madeFor = made ? ` — ${t('for submittal %s', { s: ltr(nameOf(made)) })}` : '';
    // Only 3D runs show a panel count, with 0 where the run has no panels.
    const panels = name === 'run3d' ? ` (${t('%n panels', { n: run.panels?.length ?? 0 })})` : '';
    return drawn`<option value="${run.task_id}"${run.task_id === pinned && drawn` selected`}>${ltr(dayOf(run.at))}${madeFor}${panels}</option>`;
  };
  return drawn`<label class="wsrc-field"><span>${t(label)}</span><select name="${name}"${
    !canPin && drawn` disabled ${tipOf(NOT_YOURS)}`
  }><option value="0">${t('Follow the submittal (default)')}</option>${runs.map(option)}</select></label>`;
}

/** What the user has chosen in the sheet. The default submittal goes as 0, so that a later approval moves on. */
export function chosenIn(sheet: HTMLElement, subs: SubmittalChoice[] = []) {
  // With no radio button checked this is null, no submittal is found and `aid` becomes 0, the same
  // as for the default.
  const picked = sheet.querySelector<HTMLInputElement>('[name="wsrc-sub"]:checked');
  // A radio button's value is text, so the id is compared as text. `subs` should be the list that
  // the sheet was drawn from, or a picked submittal could be missed and sent as 0.
  const sub = subs.find(({ archiver_id }) => String(archiver_id) === picked?.value);
  // Both selects must be in the sheet, even when disabled.
  const run = (name: string) => Number(sheet.querySelector<HTMLSelectElement>(`[name="${name}"]`)!.value);
  // With 42 picked, which is not the default, 3D run 8 and no wire list selected, the result is `{
  // aid: 42, run3d: 8, runw: 0 }`.
  return { aid: sub && !sub.def ? sub.archiver_id : 0, run3d: run('run3d'), runw: run('runw') };
}
