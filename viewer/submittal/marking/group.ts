// The group's marks on this screen: what the shared set does to it, and the line that tells how it stands.

import type { BridgeResult } from '../../bridge/contract.ts';
import { localSecond } from '../../kit/local-time.ts';
import { html } from '../../kit/markup.ts';
import { createPoll } from '../../kit/poll.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { createGroup } from '../../marks/group/group.ts';
import { call } from '../base/app.ts';
import { toast } from '../base/messages.ts';
import { sheet } from '../base/sheet.ts';
import { writeSubtitle } from '../base/subtitle.ts';
import { t, texts } from '../base/texts.ts';
import { emit } from '../events.ts';
import { input, pointerDown } from '../gestures/state.ts';
import { fetchNewest, openInPlace } from '../pages/document.ts';
import { cfg, S } from '../state.ts';
import { backupLocal, gmStored } from './draft.ts';
import { isEmptyText, markById } from './marks.ts';
import { paintMarked } from './paint.ts';
import { GM, gmCanSave, outdated } from './state.ts';
import { setTool } from './tools.ts';
import { besideOthers } from './undo-steps.ts';

/** How often work that must not disturb the user checks whether they are done. */
const IDLE_CHECK_MS = 500;

const inMarkSheet = () => sheet.now?.kind === 'mark';

/** A decision waits for the newest marks before it takes them. */
let settling = false;

/** The user is not working on the drawing, and a document is there to compare the marks with. */
const free = () => S.numPages > 0 && (!S.busy || settling) && !pointerDown() && !inMarkSheet();

/**
 * The mark being dragged, or written in its sheet: half of it would get into a file that a colleague saves. Who leaves
 * the page may not come back soon, so then the words so far have to do.
 */
function working(): string {
  if (input.G?.kind === 'drag') return input.G.mid;
  const mark = inMarkSheet() && markById(S.sel);
  return mark && (!document.hidden || isEmptyText(mark)) ? mark.id : '';
}

const group = createGroup(
  GM,
  {
    call,
    marks: () => S.marks,
    pageCount: () => S.numPages,
    free,
    working,
    synced: gmStored,
    took(marks, foreign) {
      S.marks = [...marks];
      if (foreign.size > 0) S.undo = besideOthers(S.undo, marks, foreign);
      if (!markById(S.sel)) S.sel = '';
      backupLocal();
      window.VaroBridge.setDirty(S.marks.length > 0);
      paintMarked();
      emit('countsChanged');
    },
    refused: () => toast(t('Some changes to marks of other people were refused.'), 'err'),
    told: onGroupChange,
  },
  { change: 700, wholeRead: 50, again: 300, offline: 5000, cleared: 400, hand: IDLE_CHECK_MS },
);

const poll = createPoll({ every: 5000, ask: group.poll });

/** Reads the group's marks, after every document that was opened. */
export function gmStart(): void {
  if (!cfg.shared || GM.started === 'off') return;
  if (GM.started === 'no') {
    poll.start();
    document.addEventListener('visibilitychange', () => document.hidden && gmFlush());
  }
  const { eid, lead } = cfg.shared;
  group.start({ eid: Number(eid) || 0, name: cfg.author ?? '', lead: !!lead });
}

/** Sends what changed to the group, 700 ms after the last change. */
export const gmSchedule = (): void => group.schedule();

/** The user leaves the screen: what waits is sent at once. */
export const gmFlush = (): void => group.flush();

/** A decision took the marks away from this screen; the group's are read again. */
export const gmClear = (): void => group.clear();

/** How long Save waits for the group. The bridge itself would wait for ever. */
const SETTLE_MS = 30_000;

/** In place of a round: the document was opened while the group did not answer, so any round may be a later one. */
const UNKNOWN_ROUND = '?';

/** The group answered only some time after the document was opened. */
let answeredLate = false;

/**
 * Brings this screen and the group together before the marks are saved into the file; not `ok` without a fresh answer.
 * When somebody else has saved meanwhile, or may have, the open document is outdated afterwards.
 */
export async function gmSettle(): Promise<BridgeResult<object>> {
  if (!cfg.shared || GM.started === 'off') return { ok: true };
  if (!GM.on || answeredLate) GM.docRound = UNKNOWN_ROUND;
  settling = true;
  const settled = await group.settle(SETTLE_MS);
  settling = false;
  return settled;
}

/** The document is opened anew: what is fetched from now on belongs to the round that is known now. */
export function followRound(): void {
  GM.docRound = GM.set.round;
  answeredLate = false;
}

let fetching = false;

/**
 * Somebody else has saved. The old drawing stays until their file has come and the user is idle; a file that does not
 * come, or is itself overtaken, is fetched again after the next read.
 */
async function followNewest(): Promise<void> {
  if (fetching) return;
  fetching = true;
  const { round } = GM.set;
  const newest = await fetchNewest();
  while (newest && (S.busy || !free())) await new Promise((later) => setTimeout(later, IDLE_CHECK_MS));
  fetching = false;
  if (newest && outdated() && round === GM.set.round) await openInPlace(newest);
}

let offered = '';

function onGroupChange(): void {
  GM.docRound ||= GM.set.round;
  answeredLate ||= !GM.on && GM.offline;
  if (outdated()) void followNewest();
  if (GM.started === 'off') poll.stop();
  if (!GM.on && S.tool === 'renum') setTool('pin', true);
  paintGm();
  const offers = `${GM.on} ${gmCanSave()}`;
  if (offers === offered) return;
  offered = offers;
  emit('rightsChanged');
}

/** "Layla Haddad, Omar Nasser +2"; '' when nobody is known. */
function authors(): string {
  const names = [...new Set(S.marks.map((mark) => mark.author).filter(Boolean))];
  const more = names.length > 4 ? ` +${names.length - 4}` : '';
  return texts.listed(names.slice(0, 4).map(isolated)) + more;
}

/** Writes the group's line under the title. */
function paintGm() {
  if (!GM.on) return writeSubtitle('group', null);
  const line = [
    GM.offline
      ? `⚠ ${t('Offline — your marks are shared when you are back online')}`
      : `👥 ${t('Shared with the group')}`,
    authors(),
    GM.lead ? t('You are the group leader') : cfg.can.save ? t('The group leader saves') : '',
    `↻ ${t('Last refreshed %t', { t: ltr(localSecond(new Date(GM.at))) })}`,
  ];
  writeSubtitle('group', html`${line.filter(Boolean).join(' · ')}`);
}
