// A letter's File menu, and the commands that it shares with the head and the strip.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { toast } from '../base/page.ts';
import { refused } from '../base/run.ts';
import { menuItem, openSheet, sheetHead } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { liveEntries } from '../live/menu.ts';
import { C, type LetterState, S } from '../state.ts';
import { ltrChanged } from './changes.ts';
import { DETAILS_TIP, ltrDetails, SIGN_MEANS } from './details.ts';
import { type LetterAction, ltrOff } from './gate.ts';
import { ltrShare } from './live.ts';
import { ltrRelease } from './release.ts';
import { ltrPdf, ltrPreview, ltrSave } from './saving.ts';
import { ltrEmail, ltrWhatsApp } from './sending.ts';

/**
 * Switching on needs `signOk`, while switching off is possible without it. With both `sign` and
 * `signOk` false the letter stays unsigned, and the notice says so.
 */
function toggleSign(L: LetterState): void {
  L.sign = !L.sign && L.signOk;
  toast(
    t(
      L.sign
        ? 'Your signature goes above the signature title when you save.'
        : 'The letter is saved without a signature.',
    ),
  );
  ltrChanged();
}

/**
 * The letter and the reason against the action are both looked up when the command runs, not when
 * the table below is built. A command thus acts on the letter open at that moment, and does
 * nothing when there is none or when the action is refused.
 */
const gated = (action: LetterAction, act: (L: LetterState) => unknown) => () =>
  S.L && !refused(ltrOff(action)) && act(S.L);

/**
 * The keys must be "l" followed by the action's name, because `entry` builds its command that way:
 * "save" becomes `lsave`.
 */
export const LETTER_COMMANDS = {
  lsave: gated('save', ltrSave),
  lpreview: gated('preview', ltrPreview),
  lpdf: gated('pdf', ltrPdf),
  lemail: gated('email', ltrEmail),
  lwa: gated('wa', ltrWhatsApp),
  ldetails: gated('details', ltrDetails),
  lsign: gated('sign', toggleSign),
  lshare: gated('share', ltrShare),
  lrelease: gated('release', ltrRelease),
};

/**
 * The menu asks the same `ltrOff` as the command does, so an entry and its command agree on
 * whether the action is open.
 */
const entry = (action: LetterAction, sign: string, label: string, explanation: string) =>
  menuItem(`l${action}`, sign, label, explanation, ltrOff(action));

function signEntry({ sign }: LetterState): TemplateResult {
  return sign
    ? entry('sign', '☑', 'Sign', 'On — my signature goes above the signature title')
    : entry('sign', '☐', 'Sign', SIGN_MEANS);
}

/**
 * The sheet gets a function, so its content is built from the state at the time it is called.
 * Email and WhatsApp are left out altogether without their permission, whereas other entries stay
 * and show why they are off. Once the letter is live, the entries for sharing give way to those of
 * the live document.
 */
export function ltrMenu(L: LetterState): void {
  openSheet(
    () => html`${sheetHead(t('File'))}
      <div class="sb2">
        ${entry('save', '💾', 'Save', 'Save the letter in Orvel — the Word 97-2003 .doc in the Letters folder and the register')}
        ${entry('preview', '🔍', 'Preview', 'Preview the letter as a PDF — nothing is saved')}
        ${entry('pdf', '📄', 'PDF of the saved letter', 'Open the saved letter as a PDF — print or share it from there')}
        ${C.canMail ? entry('email', '✉', 'Email', 'Email the saved letter') : nothing}
        ${C.canWa ? entry('wa', '💬', 'WhatsApp', 'Send the saved letter’s PDF by WhatsApp') : nothing}
        <hr>
        ${entry('details', '✎', 'Letter details…', DETAILS_TIP)}
        ${L.mode === 'letter' ? signEntry(L) : nothing}
        <hr>
        ${S.co ? liveEntries(S.co) : entry('share', '👥', 'Share live', 'Share this letter live with colleagues — they write on it with you and you see their cursors')}
        <hr>
        ${entry('release', '🗑', 'Release this number', 'Release the reserved number without saving a letter')}
        <p class="path"><b>${t('Our Ref')}</b><bdi dir="ltr">${L.letter.ref}</bdi> · <bdi dir="ltr">${S.name}</bdi></p>
      </div>`,
    'menu',
  );
}
