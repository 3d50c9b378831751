// The layers that a guide puts over the page.
import { texts } from './texts.ts';

/** Colours of everything the runner shows; "device" follows the device's own choice. */
export type GuideTheme = 'dark' | 'light' | 'device';

/** An element over the whole page, or a message over that, in the runner's colours and reading direction. */
export function addLayer(className: string, theme: GuideTheme): HTMLElement {
  const layer = document.createElement('div');
  layer.className = `vg ${className}`;
  layer.dataset.vgTheme = theme;
  layer.lang = texts.language;
  layer.dir = texts.language === 'ar' ? 'rtl' : 'ltr';
  document.body.append(layer);
  return layer;
}

/** Shows a message for a while. Several may show at once. */
export function showToast(text: string): void {
  const toast = addLayer('vg-toast', 'device');
  toast.setAttribute('role', 'status');
  toast.textContent = text;
  setTimeout(() => toast.remove(), 3500);
}
