// What the view tells the page.
import { html } from '../../kit/markup.ts';
import type { ViewHooks } from '../../scene/contract.ts';
import { emit } from '../events.ts';
import { log } from '../shell/app.ts';
import { msgShow } from '../shell/message.ts';
import { icon, t } from '../shell/texts.ts';
import { S } from '../state.ts';

/** The camera has left the standard view: a finger moved it, or the page flew it to a part. */
export function onUserMove(): void {
  if (!S.viewName) return;
  S.viewName = '';
  emit('moved');
}

function onLost(): void {
  // A load on its way would paint into the dead context.
  S.loadSeq++;
  msgShow(
    'lost',
    html`<button class="key bare large" data-act="relaunch">${icon('refresh')}<span class="word">${t(
      'The 3D view was reset — tap to reload',
    )}</span></button>`,
  );
}

export const viewHooks: ViewHooks = {
  frame: () => emit('drawn'),
  move: onUserMove,
  lost: onLost,
  log,
  restored() {
    if (S.msgKind === 'lost') emit('restored');
  },
};
