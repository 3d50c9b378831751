// Every click on a button outside the drawing: its `data-do` names the command.

import { letRepeat } from '../../kit/second-taps.ts';
import { closeColor, closeMenu, openColor, openMenu, setTop } from '../bars/screen.ts';
import { call } from '../base/app.ts';
import { dropRestChip } from '../base/messages.ts';
import { openApprove } from '../decisions/approve.ts';
import { openDecline } from '../decisions/decline.ts';
import { minimizeToBubble } from '../decisions/minimise.ts';
import { openReject } from '../decisions/reject.ts';
import { openRework } from '../decisions/rework.ts';
import { openSave } from '../decisions/save.ts';
import { doShare } from '../decisions/share.ts';
import { closeFind, F, openFind, stepHit } from '../find/find.ts';
import { undo } from '../marking/changes.ts';
import { gmFlush } from '../marking/group.ts';
import { openClear, openList } from '../marking/mark-list.ts';
import { setMarkup, setTool } from '../marking/tools.ts';
import { load } from '../pages/document.ts';
import { openGoto } from '../pages/go-to-page.ts';
import { setLinks } from '../pages/links.ts';
import { fitWidth, rotateView } from '../pages/navigation.ts';
import { bars, cfg, S } from '../state.ts';
import { wswGoPage, wswSet } from '../wired/loading.ts';
import { WS } from '../wired/state.ts';

const COMMANDS: Record<string, (button: HTMLElement) => void> = {
  close() {
    gmFlush();
    window.VaroBridge.close();
  },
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

letRepeat('data-do', 'undo', 'find-prev', 'find-next');

/** Closes what the tap went past, then does what the button says. */
export function onClick(event: MouseEvent): void {
  const target = event.target as Element;
  const button = target.closest('button');
  const command = button?.dataset.do ?? '';
  if (bars.menu && command !== 'more' && !target.closest('.menu')) closeMenu();
  if (bars.colour && command !== 'colour' && !target.closest('.pop')) closeColor();
  if (!button || button.disabled || !Object.hasOwn(COMMANDS, command)) return;
  if (target.closest('.menu')) closeMenu();
  COMMANDS[command](button);
}
