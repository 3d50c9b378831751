import { render } from '../../kit/markup.ts';
import { panelById } from '../exports/lookup.ts';
import { cfg, S } from '../state.ts';
import { icon, t } from './texts.ts';

const part = (id: string) => document.getElementById(id)!;

/** Gives the bar its icons, and the page and the stage their names in the user's language. */
export function dressHeader(): void {
  document.title = t('3D layout');
  for (const [id, sign, label] of [
    ['btnClose', 'back', t('Close')],
    ['btnInfo', 'info', t('Where this 3D comes from')],
  ] as const) {
    render(icon(sign), part(id));
    part(id).ariaLabel = label;
  }
  S.canvas!.ariaLabel = t('3D view — drag to turn, two fingers to move, pinch to zoom');
}

function write(id: string, text: string): void {
  part(id).textContent = text;
  part(id).hidden = !text;
}

/** The project's title over the chosen panel's name; the info button once there is something to tell. */
export function paintHeader(): void {
  const panel = panelById(S.panelId)?.panel ?? '';
  write('title', cfg.title || t('3D layout'));
  write('sub', panel || (cfg.title ? t('3D layout') : ''));
  part('btnInfo').hidden = S.data === null;
}
