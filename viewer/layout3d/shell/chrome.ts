import { emit } from '../events.ts';
import { S } from '../state.ts';
import { el } from './elements.ts';
import { closeFind, closeLayers } from './over-stage.ts';

/** Brings everything that lies over the stage in step with the model and with the message that may cover it. */
export function syncChrome(): void {
  const onStage = S.cur !== null && S.view !== null && !S.view.lost;
  const clear = onStage && S.msgKind === null;
  const { classList } = el('app');
  classList.toggle('busy', onStage && !clear);
  classList.toggle('l3-nomeas', !clear);
  // Browsers draw a broken picture in place of lost graphics.
  classList.toggle('no-graphics', S.view?.lost === true);
  // The capture bar takes the place of both.
  el('tools').hidden = el('views').hidden = !clear || S.cap !== null;
  el('labels').hidden = !clear || !S.tags;
  el('amps').hidden = !clear || el('amps').childElementCount === 0;
  if (!clear) {
    el('card').hidden = true;
    S.card = null;
    closeLayers();
    closeFind();
    S.meas?.closeMenu();
  }
  emit('chrome', clear);
}
