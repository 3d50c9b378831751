import { execFile, spawnSync } from 'node:child_process';
import { promisify } from 'node:util';
import { expect, inject, it } from 'vitest';
import { calculators, screens } from './pages.ts';

const python = '/usr/bin/python3';

/** By screen: true in its page once the server has answered and the document is drawn. */
const DRAWN: Record<string, string | undefined> = {
  office: `document.querySelector('.dvz')?.shadowRoot.querySelector('table') || document.querySelector('#stage canvas')`,
  pdraw: `document.querySelector('.pdr-canvas [data-pid]')`,
};

const screen = (name: string, query: string) => [
  `/viewer/${name}/index.html?room=old&${query}`,
  DRAWN[name] ?? 'true',
];

/** What changes while a page starts. It asks the app again and again, and tells the time at which it did. */
const STATE = `
  performance.getEntriesByType('resource').filter(({ name }) => !name.includes('/app/')).length
  + document.readyState + document.body?.innerText.length`;

/** Each has a script that opens pages in it and prints their errors. */
const WEB_VIEWS = [
  {
    name: 'Chromium 102, the oldest web view',
    script: 'old-web-view.py',
    module: 'import PyQt6.QtWebEngineWidgets',
    packages: 'python3-pyqt6.qtwebengine and xvfb',
  },
  {
    name: 'WebKitGTK, the nearest to an iPhone',
    script: 'apple-web-view.py',
    module: 'import gi; gi.require_version("WebKit2", "4.1"); from gi.repository import WebKit2',
    packages: 'gir1.2-webkit2-4.1, python3-gi and xvfb',
  },
];

it.for(WEB_VIEWS)('opens every page without a script error in $name', async (view, test) => {
  const { status } = spawnSync('xvfb-run', ['-a', python, '-c', view.module]);
  if (status !== 0) test.skip(`it is missing here: install the Debian packages ${view.packages}`);
  const pages = [
    ...screens.map((name) => screen(name, 'lang=en')),
    ...screens.map((name) => screen(name, name === 'office' ? 'lang=ar&doc=prices-ar' : 'lang=ar')),
    ...calculators.map((path) => [path, 'true']),
  ].map(([path, drawn]) => [inject('address') + path, `(${drawn}) ? ${STATE} : ''`]);
  const script = `${import.meta.dirname}/${view.script}`;
  const { stdout } = await promisify(execFile)('xvfb-run', [
    '-a',
    python,
    script,
    JSON.stringify(Object.fromEntries(pages)),
  ]);
  expect(JSON.parse(stdout)).toEqual(Object.fromEntries(pages.map(([page]) => [page, []])));
});
