// The live strip under the head: the state of the sharing, who is here, and what can be done with a live document.
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { type Button, button } from '../base/buttons.ts';
import { $ } from '../base/page.ts';
import { liveWhy } from '../base/reasons.ts';
import { t } from '../base/texts.ts';
import { type LiveDoc, S } from '../state.ts';
import { coAvatar, coMe, coTime } from './person.ts';

/** All texts are English. */
interface LiveState {
  look: '' | 'on' | 'offline';
  word: string;
  /** What it means. */
  tip: string;
}

export function liveState({ S: session, ended, gone }: LiveDoc): LiveState {
  if (gone) return { look: '', word: 'Ended', tip: 'You are no longer in this live document.' };
  if (ended) return { look: '', word: 'Ended', tip: 'The sharing has ended — read only' };
  if (session.status === 'offline')
    return {
      look: 'offline',
      word: 'Offline',
      tip: 'Offline — your changes are kept here and sent when the connection is back',
    };
  if (session.role !== 'edit')
    return { look: '', word: 'Read only', tip: 'Read only — you can follow this document' };
  return { look: 'on', word: 'Live', tip: 'Shared live — everyone here sees your changes as you type.' };
}

/** What the strip and the File menus offer for it. A text that is filled is in the screen's language. */
export function liveOffers({
  owner,
  S: session,
}: LiveDoc): Required<Pick<Button, 'command' | 'sign' | 'word' | 'tip'>>[] {
  const peopleTip = owner
    ? 'Who this document is shared with — add, change or remove people'
    : 'Who this document is shared with';
  const offers = [
    { command: 'people', sign: '👥', word: 'People', tip: peopleTip },
    { command: 'colog', sign: '🕘', word: 'Changes', tip: 'Who changed what — the full change log' },
    {
      command: 'cohist',
      sign: '🗂',
      word: 'History',
      tip: 'Versions of this document — view, compare or restore',
    },
    {
      command: 'coauth',
      sign: '🎨',
      word: 'Who wrote what',
      tip: 'Colour each paragraph / cell by the person who last changed it',
    },
  ];
  const lost = session.notKept.length;
  if (lost > 0)
    offers.push({
      command: 'conk',
      sign: '⚠',
      word: t('Not kept (%n)', { n: lost }),
      tip: 'Your changes that could not be kept (someone else was writing there) — copy them back',
    });
  return offers;
}

/** This person first. The others once each, but this person's other windows one by one. */
function people({ S: session }: LiveDoc): TemplateResult[] {
  const me = coMe();
  const shown = new Set([me.eid]);
  const badges = [coAvatar(me.eid, me.name, t('you'))];
  for (const { eid, name } of session.others()) {
    if (eid === me.eid) badges.push(coAvatar(eid, name, t('%n (another window)', { n: isolated(name) })));
    else if (!shown.has(eid)) badges.push(coAvatar(eid, name));
    shown.add(eid);
  }
  return badges;
}

function lastSave({ info }: LiveDoc): TemplateResult | typeof nothing {
  if (!info.saved?.at) return nothing;
  const { name, at } = info.saved;
  const text = S.L ? 'Saved by %n %t' : 'Saved to the folder by %n %t';
  return html`<p class="last cut">${t(text, { n: isolated(name), t: ltr(coTime(at)) })}</p>`;
}

function strip(co: LiveDoc): TemplateResult {
  const { look, word, tip } = liveState(co);
  return html`${button({ command: 'costate', word, tip, look: `key bare live ${look}` })}
    <div class="people">${people(co)}</div>
    ${liveOffers(co).map((offer) =>
      button({
        ...offer,
        look: offer.command === 'conk' ? 'key kept' : 'key bare',
        pressed: offer.command === 'coauth' ? co.authors : undefined,
      }),
    )}
    ${lastSave(co)}`;
}

export function coPaint(): void {
  $('co').hidden = !S.co;
  render(S.co ? strip(S.co) : nothing, $('co'));
}

/** What the head says of a document: its look, sign and text. */
type HeadState = [look: string, sign: string, text: string];

/** The app asks before it closes a screen with unread texts in Not kept: the head says what that is about. */
export const unreadState = (): HeadState | null =>
  S.co?.unread ? ['changed', '⚠', t('Not kept (%n)', { n: S.co.S.notKept.length })] : null;

/** The head's state of a live document. Null: nothing to tell. */
export function coHeadState(): HeadState | null {
  const unread = unreadState();
  if (unread) return unread;
  if (S.coPend && !liveWhy()) return ['changed', '⇅', t('Sending…')];
  return S.savedAt ? ['saved', '✓', t('Saved %t', { t: S.savedAt })] : null;
}

/** Who wrote what, on or off. */
export function coAuthors(): void {
  const { co } = S;
  if (!co) return;
  co.authors = !co.authors;
  try {
    co.A.setAuthors(co.authors, co.S);
  } catch {
    // Colours only; the document itself is as it was.
  }
  coPaint();
}
