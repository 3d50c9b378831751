// The inner page in which the rich-text editor runs.
import type { HugeRTE } from 'hugerte';
import { esc } from '../../../kit/markup.ts';
import { OED } from '../../base/components.ts';
import { err } from '../../base/errors.ts';
import { $ } from '../../base/page.ts';
import { notLoaded } from '../../base/scripts.ts';
import { S } from '../../state.ts';
import skin from './skin.css?inline';

/**
 * `hugerte` is there only once the editor's script has run. frameLoaded does not check that;
 * without it, `create` in editor.ts rejects.
 */
export type EditorWindow = Window & typeof globalThis & { hugerte: HugeRTE };

const POLL_MS = 120;

export const isArabic = (): boolean => document.documentElement.lang === 'ar';

export const isDark = (): boolean => document.documentElement.dataset.theme === 'dark';

/**
 * Builds the whole page as text for `srcdoc`. Its base is the folder of the current page, so a
 * page at /app/index.html gives /app/, and relative addresses resolve from there.
 */
export function tinyFrameHtml(): string {
  // They bring the theme's colours and fonts.
  const styles = [...document.head.querySelectorAll('link[rel="stylesheet"], style')];
  // The order counts: plain script tags run one after another, the editor's own first.
  const scripts = [`${OED.tiny}hugerte.min.js`, ...(isArabic() ? [OED.tinyAr] : [])];
  return `<!doctype html>
<html ${isArabic() ? 'lang="ar" dir="rtl"' : 'lang="en"'} data-theme="${isDark() ? 'dark' : 'light'}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
<meta http-equiv="Content-Security-Policy" content="form-action 'none'">
<base href="${esc(new URL('.', location.href))}">
${styles.map((style) => style.outerHTML).join('')}
<style>${skin}</style>
${scripts.map((address) => `<script src="${address}"></script>`).join('')}
</head>
<body><textarea id="ed"></textarea></body>
</html>`;
}

/** The page has loaded, with or without the editor's script. */
export const frameLoaded = ({ document }: Window): boolean =>
  document.readyState !== 'loading' && document.getElementById('ed') !== null;

/** Adds an invisible frame with this page to the stage, and answers it once `ready` holds for its window. */
export function frame(
  html: string,
  ready: (win: Window) => boolean,
): Promise<{ frame: HTMLIFrameElement; win: Window }> {
  const element = Object.assign(document.createElement('iframe'), {
    className: 'oframe',
    title: S.name,
    srcdoc: html,
  });
  // Hidden by visibility, so the frame keeps its size while the editor sets itself up; tinyStart
  // shows it once it is filled.
  element.style.visibility = 'hidden';
  $('stage').append(element);
  const giveUpAt = performance.now() + OED.loadMs;
  return new Promise((resolve, reject) => {
    function look() {
      const win = element.contentWindow;
      // Looked at first, so that polling ends as soon as something else has taken the frame off
      // the page.
      if (!element.isConnected) reject(err(undefined, 'gone'));
      else if (win && ready(win)) resolve({ frame: element, win });
      else if (performance.now() < giveUpAt) setTimeout(look, POLL_MS);
      else {
        // The caller gets the frame only on success, so `discard` could not remove this one.
        element.remove();
        reject(notLoaded());
      }
    }
    setTimeout(look, POLL_MS);
  });
}
