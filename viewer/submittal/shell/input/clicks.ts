// Every tap on a button outside the drawing: `data-do` names the deed.

import { openApprove } from '../../decisions/approve.ts';
import { openDecline } from '../../decisions/decline.ts';
import { minimizeToBubble } from '../../decisions/minimise.ts';
import { openReject } from '../../decisions/reject.ts';
import { openRework } from '../../decisions/rework.ts';
import { openSave } from '../../decisions/save.ts';
import { doShare } from '../../decisions/share.ts';
import { call } from '../../decisions/work.ts';
import { closeFind, openFind } from '../../find/actions.ts';
import { stepHit } from '../../find/show.ts';
import { F } from '../../find/state.ts';
import { undo } from '../../marking/changes.ts';
import { openGoto } from '../../marking/sheets/goto.ts';
import { openClear, openList } from '../../marking/sheets/list.ts';
import { setMarkup, setTool } from '../../marking/tools.ts';
import { load } from '../../pages/document.ts';
import { setLinks } from '../../pages/links.ts';
import { fitWidth, rotateView } from '../../pages/moves.ts';
import { cfg, S } from '../../state.ts';
import { wswGoPage, wswSet } from '../../wired/reading.ts';
import { WS } from '../../wired/state.ts';
import { dropRestChip } from '../feedback.ts';
import { closeColor, closeMenu, openColor, openMenu, setTop } from '../popups.ts';
import { bars } from '../state.ts';

/**
 * The keys are the values of `data-do`. Each deed is called with its button, so a function listed
 * by name gets that as its first argument.
 */
const DEEDS: Record<string, (button: HTMLElement) => void> = {
  close: () => window.VaroBridge.close(),
  'top-hide'() {
    if (F.open) closeFind();
    setTop(false);
  },
  'top-show': () => setTop(true),
  find: () => (F.open ? closeFind() : openFind()),
  'find-prev': () => stepHit(-1),
  'find-next': () => stepHit(1),
  'find-close': closeFind,
  wired: () => wswSet(!WS.on),
  'wired-page': ({ dataset }) => wswGoPage(Number(dataset.page)),
  more: openMenu,
  // `S.url` is '' in a fresh state; the configured address then stands in for it.
  retry: () => load(S.url || cfg.docUrl || '', 0),
  colour: openColor,
  tool: ({ dataset }) => setTool(dataset.tool ?? ''),
  undo,
  marks: openList,
  clear: openClear,
  page: openGoto,

  markup: () => setMarkup(!S.markup),
  approve: openApprove,
  decline: openDecline,
  save: openSave,
  rework: openRework,
  reject: openReject,
  // Wrapped, or the button would arrive as the argument that names the way of sharing.
  share: () => doShare(),
  whatsapp: () => doShare('whatsapp'),
  open: () => doShare('open'),
  min: minimizeToBubble,
  info: () => void call('info', {}),

  fit: fitWidth,
  rotl: () => rotateView(-1),
  rotr: () => rotateView(1),
  links: () => setLinks(!S.links, false),

  'restored-close': dropRestChip,
  'restored-clear'() {
    dropRestChip();
    openClear();
  },
};

/** Closes what the tap went past, then does what the button says. */
export function onClick(event: MouseEvent): void {
  // The tap may land on something inside the button, such as an icon, so the button is looked for
  // upwards.
  const target = event.target as Element;
  const button = target.closest('button');
  const deed = button?.dataset.do ?? '';
  // `more` is left out because `openMenu` toggles: with the menu open, closing it here would set
  // `bars.menu` to false, and the deed would then open it again. The colour button is left out
  // below for the same reason.
  if (bars.menu && deed !== 'more' && !target.closest('.menu')) closeMenu();
  if (bars.colour && deed !== 'colour' && !target.closest('.pop')) closeColor();
  // Only the table's own names count; a `data-do` of "toString" would otherwise find an inherited
  // function. This comes after the closing above, so a tap beside every button still closes what
  // is open.
  if (!button || button.disabled || !Object.hasOwn(DEEDS, deed)) return;
  // A tap inside the menu was passed over above. The menu closes only now that a deed is certain,
  // and before that deed opens anything.
  if (target.closest('.menu')) closeMenu();
  DEEDS[deed](button);
}
