import { execFile, spawnSync } from 'node:child_process';
import { promisify } from 'node:util';
import { expect, inject, it } from 'vitest';
import { calculators, screens } from './pages.ts';

const python = '/usr/bin/python3';
const installed = () =>
  spawnSync(python, ['-c', 'import PyQt6.QtWebEngineWidgets']).status === 0 &&
  spawnSync('xvfb-run', ['--help']).status === 0;

/** By screen: true in its page once the server has answered and the document is drawn. */
const DRAWN: Record<string, string | undefined> = {
  office: `document.querySelector('.dvz')?.shadowRoot.querySelector('table') || document.querySelector('#stage canvas')`,
  pdraw: `document.querySelector('.pdr-canvas [data-pid]')`,
};

const screen = (name: string, query: string) => [
  `/viewer/${name}/index.html?room=old&${query}`,
  DRAWN[name] ?? 'true',
];

it('opens every page without a script error in Chromium 102, the oldest web view', async (test) => {
  if (!installed()) {
    test.skip(
      'the old web view is missing here: install the Debian packages python3-pyqt6.qtwebengine and xvfb',
    );
  }
  const pages = [
    ...screens.map((name) => screen(name, 'lang=en')),
    ...screens.map((name) => screen(name, name === 'office' ? 'lang=ar&doc=prices-ar' : 'lang=ar')),
    ...calculators.map((path) => [path, 'true']),
  ].map(([path, drawn]) => [inject('address') + path, drawn]);
  const script = `${import.meta.dirname}/old-web-view.py`;
  const { stdout } = await promisify(execFile)('xvfb-run', [
    '-a',
    python,
    script,
    JSON.stringify(Object.fromEntries(pages)),
  ]);
  expect(JSON.parse(stdout)).toEqual(Object.fromEntries(pages.map(([page]) => [page, []])));
});
