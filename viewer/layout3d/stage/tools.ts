// The column of tools, and the stage's light or dark background.
import { html, nothing, render } from '../../kit/markup.ts';
import { el } from '../base/elements.ts';
import { lsSet } from '../base/storage.ts';
import { icon, t } from '../base/texts.ts';
import { cfg, S } from '../state.ts';

/** The column of tools at the stage's upper corner. */
export function paintTools(): void {
  const share = !S.staffUi && cfg.gshare === true;
  render(
    html`
    <button data-act="fit" aria-label=${t('Fit the panel in the window')} title=${t('Fit')}>${icon('fit')}</button>
    <button data-act="find" aria-label=${t('Find a part')}>${icon('search')}</button>
    <button id="tbLayers" data-act="layers" aria-label=${t('Show / hide parts')}
      aria-pressed=${S.sheet === 'layers'}>${icon('layers')}</button>
    <button id="tbBg" data-act="bg" aria-label=${t('Light / dark background')}>${icon(S.bg === 'dark' ? 'sun' : 'moon')}</button>
    <button data-act="shot" aria-label=${t('Share a picture')}>${icon('share')}</button>
    ${
      share
        ? html`<button data-act="gshare" aria-label=${t('Share with my customer')}
          title=${t('Share a view-only link of this 3D with your customer on WhatsApp')}>${icon('send')}</button>`
        : nothing
    }`,
    el('tools'),
  );
}

/** Gives the stage its light or dark ground; the view paints the same behind the model. */
export function applyBg(): void {
  const { classList } = el('stage');
  classList.toggle('bg-dark', S.bg === 'dark');
  classList.toggle('bg-light', S.bg !== 'dark');
}

/** Turns the stage dark or light, and remembers it on this device. */
export function flipBg(): void {
  S.bg = S.bg === 'dark' ? 'light' : 'dark';
  lsSet('varo_l3d_bg', S.bg);
  applyBg();
  S.view?.setBg(S.bg);
  paintTools();
}
