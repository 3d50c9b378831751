import { execFile, spawnSync } from 'node:child_process';
import { promisify } from 'node:util';
import { expect, inject, it } from 'vitest';
import { calculators, screens } from './pages.ts';

const python = '/usr/bin/python3';
const installed = () =>
  spawnSync(python, ['-c', 'import PyQt6.QtWebEngineWidgets']).status === 0 &&
  spawnSync('xvfb-run', ['--help']).status === 0;

it('opens every page without a script error in Chromium 102, the oldest web view', async (test) => {
  if (!installed()) {
    test.skip(
      'the old web view is missing here: install the Debian packages python3-pyqt6.qtwebengine and xvfb',
    );
  }
  const pages = [
    ...screens.flatMap((name) =>
      ['en', 'ar'].map((lang) => `/viewer/${name}/index.html?room=old&lang=${lang}`),
    ),
    ...calculators,
  ].map((path) => inject('address') + path);
  const script = `${import.meta.dirname}/old-web-view.py`;
  const { stdout } = await promisify(execFile)('xvfb-run', ['-a', python, script, ...pages]);
  expect(JSON.parse(stdout)).toEqual(Object.fromEntries(pages.map((page) => [page, []])));
});
