// The project's commands. Each installs what the machine lacks; after that they work without a network.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findSoffice, INSTALLING, isBeingInstalled, SOFFICE_PACKAGES } from './soffice.mjs';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
process.chdir(root);
const [command, ...words] = process.argv.slice(2);

/** Runs a program in the foreground and tells whether it went well. */
function run(program, args, stdio = 'inherit') {
  return spawnSync(program, args, { stdio }).status === 0;
}

const tool = (name, args) => run(join('node_modules', '.bin', name), args);

const packagesIn = (lock) => (existsSync(lock) ? JSON.parse(readFileSync(lock, 'utf8')).packages : {});

/** Installs the packages of the lock file, unless all of them are there. */
function installPackages() {
  // npm's own record of what it has installed; packages for other systems are not in it.
  const installed = packagesIn('node_modules/.package-lock.json');
  const missing = Object.entries(packagesIn('package-lock.json')).some(
    ([path, { version, optional }]) =>
      path && installed[path]?.version !== version && !(optional && !installed[path]),
  );
  if (!missing) return;
  console.log('Installing packages …');
  if (!run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])) process.exit(1);
}

/** Chromium without windows: it opens a page with half the work, and a test opens hundreds. Only Debian has it. */
const SHELL = 'chromium-headless-shell';

function findChromium() {
  const names = [...(command === 'test' ? [SHELL] : []), 'chromium', 'chromium-browser', 'google-chrome'];
  const search = names.map((name) => `command -v ${name}`).join(' || ');
  return process.env.CHROMIUM || spawnSync('sh', ['-c', search], { encoding: 'utf8' }).stdout.trim();
}

const lacksShell = () =>
  command === 'test' &&
  !process.env.CHROMIUM &&
  run('sh', ['-c', `grep -q '^ID=debian' /etc/os-release && ! command -v ${SHELL}`], 'ignore');

const hasOldWebView = () =>
  run('/usr/bin/python3', ['-c', 'import PyQt6.QtWebEngineWidgets'], 'ignore') &&
  run('xvfb-run', ['--help'], 'ignore');

/** The nearest that Linux has to an iPhone's web view. */
const hasAppleWebView = () =>
  run('/usr/bin/python3', ['-c', 'import gi; gi.require_version("WebKit2", "4.1")'], 'ignore');

const hasPdfPrograms = () => run('sh', ['-c', 'command -v qpdf && command -v pdftoppm'], 'ignore');

/** The drawings' PDF files are set in a font with these widths. */
const hasArial = () => run('sh', ['-c', 'fc-match Arial | grep -qE "Arial|Liberation|Arimo"'], 'ignore');

const mayInstall = () => process.getuid?.() === 0 && run('sh', ['-c', 'command -v apt-get'], 'ignore');

/** Two installations at once would fail, so one waits for the other's lock. */
const APT_INSTALL = 'DEBIAN_FRONTEND=noninteractive apt-get install -y -qq -o DPkg::Lock::Timeout=300';

/** LibreOffice converts the stand-in's documents. `npm start` does not wait for it: the server finds it when it is there. */
function installConverter() {
  if (findSoffice()) return;
  const names = SOFFICE_PACKAGES.join(' ');
  if (process.env.SOFFICE || !mayInstall()) {
    console.log(
      `Without LibreOffice no Word document is edited and no PDF made: install ${names}, or name its program in the variable SOFFICE.`,
    );
    return;
  }
  const install = `apt-get update -qq; ${APT_INSTALL} --no-install-recommends ${names}`;
  console.log(
    `Installing LibreOffice from the system's packages${command === 'start' ? ' in the background' : ''} …`,
  );
  if (command !== 'start') run('sh', ['-c', install], ['ignore', 'ignore', 'inherit']);
  else if (!isBeingInstalled()) {
    // Apart from this process, so that Ctrl+C leaves no package half installed.
    const child = spawn('sh', ['-c', `${install}; rm -f "$0"`, INSTALLING], {
      stdio: 'ignore',
      detached: true,
    });
    mkdirSync(dirname(INSTALLING), { recursive: true });
    writeFileSync(INSTALLING, String(child.pid));
    child.unref();
  }
}

/** Names Chromium in the environment. It and the other programs come from the system's packages where we may. */
function installPrograms() {
  const missing = [
    ...(findChromium() ? [] : ['chromium']),
    ...(lacksShell() ? [SHELL] : []),
    // The oldest web view that the app's phones have; its test says so when it is missing.
    ...(command === 'test' && !hasOldWebView() ? ['python3-pyqt6.qtwebengine', 'xvfb', 'xauth'] : []),
    ...(command === 'test' && !hasAppleWebView() ? ['gir1.2-webkit2-4.1', 'python3-gi'] : []),
    // Readers of other makers, which judge the PDF files; those tests too say when they are missing.
    ...(command === 'test' && !hasPdfPrograms() ? ['qpdf', 'poppler-utils'] : []),
    ...(command === 'test' && !hasArial() ? ['fonts-liberation'] : []),
  ];
  if (missing.length > 0 && mayInstall()) {
    console.log(`Installing ${missing.join(' and ')} from the system's packages …`);
    run('apt-get', ['update', '-qq'], ['ignore', 'ignore', 'inherit']);
    for (const name of missing) run('sh', ['-c', `${APT_INSTALL} ${name}`], ['ignore', 'ignore', 'inherit']);
  }
  process.env.CHROMIUM = findChromium();
  if (process.env.CHROMIUM) return;
  console.error('This needs Chromium: install it, or name its program in the variable CHROMIUM.');
  process.exit(1);
}

const build = () => tool('vite', ['build', '--logLevel', 'warn']);

/** Runs the tests of one project of vitest.config.ts and counts them. */
function runTests(project) {
  const report = `.cache/${project}-tests.json`;
  mkdirSync('.cache', { recursive: true });
  rmSync(report, { force: true });
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  const well = tool('vitest', ['run', '--project', project, '--passWithNoTests', ...reporters, ...words]);
  const counts = existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')) : {};
  const failed = counts.numFailedTests ?? 0;
  // A file that cannot even be loaded has no tests to count.
  return { passed: counts.numPassedTests ?? 0, failed: failed || (well ? 0 : 1) };
}

/** Every check, each counted; the browser tests see what was built. */
function test() {
  const single = (well) => ({ passed: well ? 1 : 0, failed: well ? 0 : 1 });
  const checks = {
    types: () => single(tool('tsc', ['-p', '.'])),
    lint: () => single(tool('biome', ['ci', '--colors=off', '.'])),
    'unit tests': () => runTests('unit'),
    'production build': () => single(build()),
    'browser tests': () => runTests('browser'),
  };
  let passed = 0;
  let failed = 0;
  for (const [title, check] of Object.entries(checks)) {
    console.log(`\n— ${title}`);
    const counts = check();
    passed += counts.passed;
    failed += counts.failed;
    // Without a build the browser would see an older one, or nothing.
    if (title === 'production build' && counts.failed) break;
  }
  console.log(`\n${passed} passed, ${failed} failed`);
  return failed === 0;
}

/** Builds the pages, and answers what a TypeScript module exports that works on them. */
async function onBuild(path) {
  if (!build()) process.exit(1);
  const { runnerImport } = await import('vite');
  return (await runnerImport(path)).module;
}

async function bench() {
  await (await onBuild('./bench/run.ts')).bench(words);
  return true;
}

async function pictures() {
  await (await onBuild('./scripts/pictures.ts')).takePictures();
  return true;
}

installPackages();
if (['test', 'bench', 'pictures'].includes(command)) installPrograms();
if (command === 'test' || command === 'start') installConverter();
const commands = {
  start: () => tool('vite', ['--clearScreen', 'false', ...words]),
  build,
  test,
  bench,
  pictures,
};
process.exit((await commands[command]()) ? 0 : 1);
