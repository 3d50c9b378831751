// The commands of live editing, and its entries in the File menus.
import { html, type TemplateResult } from '../../kit/markup.ts';
import { toast } from '../base/page.ts';
import { busyWhy } from '../base/reasons.ts';
import { menuItem } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { type LiveDoc, S } from '../state.ts';
import { coLog } from './changes.ts';
import { coHistory } from './history.ts';
import { coNotKept } from './not-kept.ts';
import { coPeople } from './people.ts';
import { shareLive } from './share.ts';
import { coAuthors, liveOffers, liveState } from './strip.ts';

const withLive = (act: (co: LiveDoc) => unknown) => () => S.co && act(S.co);

export const LIVE_COMMANDS = {
  colive: shareLive,
  costate: withLive((co) => toast(t(liveState(co).tip))),
  people: withLive(coPeople),
  colog: coLog,
  cohist: coHistory,
  coauth: coAuthors,
  conk: coNotKept,
};

/** The File menu's entries for the open live document. */
export const liveEntries = (co: LiveDoc): TemplateResult =>
  html`${liveOffers(co).map(({ command, sign, word, tip }) => menuItem(command, sign, word, tip, busyWhy()))}`;
