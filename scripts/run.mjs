// The project's commands. Each installs what the machine lacks, then works offline.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const [command = 'start', ...words] = process.argv.slice(2);

function run(program, args, options = {}) {
  const done = spawnSync(program, args, { cwd: root, stdio: 'inherit', ...options });
  if (done.error) throw done.error;
  return done.status ?? 1;
}

const bin = (name) => join(root, 'node_modules', '.bin', name);

/** Packages of the lock file, installed once and again when it changed. */
function installPackages() {
  const mark = join(root, 'node_modules', '.installed');
  const lock = statSync(join(root, 'package-lock.json')).mtimeMs;
  if (existsSync(mark) && statSync(mark).mtimeMs >= lock) return;
  console.log('Installing packages …');
  const status = run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
  if (status !== 0) process.exit(status);
  writeFileSync(mark, '');
}

function onPath(names) {
  for (const name of names) {
    const found = spawnSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).stdout.trim();
    if (found) return found;
  }
  return '';
}

/** The browser of the tests: $CHROMIUM, one on PATH, or the system's package where we may install it. */
function findChromium() {
  const names = ['chromium', 'chromium-browser', 'google-chrome'];
  let found = process.env.CHROMIUM || onPath(names);
  if (!found && process.getuid?.() === 0 && onPath(['apt-get'])) {
    console.log('Installing Chromium from the system’s packages …');
    run(
      'sh',
      ['-c', 'apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq chromium'],
      {
        stdio: ['ignore', 'ignore', 'inherit'],
      },
    );
    found = onPath(names);
  }
  if (!found) {
    console.error(
      'The browser tests need Chromium: install it, or name its program in the variable CHROMIUM.',
    );
    process.exit(1);
  }
  return found;
}

function step(title, program, args) {
  console.log(`\n— ${title}`);
  const status = run(program, args);
  if (status !== 0) {
    console.error(`${title}: failed`);
    process.exit(status);
  }
}

const build = () => step('production build', bin('vite'), ['build', '--logLevel', 'warn']);

/** Unit tests before the build (they are quick), browser tests against what was built; both are counted. */
function test() {
  process.env.CHROMIUM = findChromium();
  step('types', bin('tsc'), ['-p', '.']);
  step('lint', bin('biome'), ['ci', '--colors=off', '.']);
  const reports = join(root, '.cache');
  mkdirSync(reports, { recursive: true });
  let passed = 0;
  let failed = 0;
  let status = 0;
  for (const project of ['unit', 'browser']) {
    if (project === 'browser') build();
    console.log(`\n— ${project} tests`);
    const report = join(reports, `${project}.json`);
    const args = [
      'run',
      '--project',
      project,
      '--reporter=default',
      '--reporter=json',
      `--outputFile.json=${report}`,
    ];
    status = run(bin('vitest'), [...args, ...words]) || status;
    const counts = JSON.parse(readFileSync(report, 'utf8'));
    passed += counts.numPassedTests;
    failed += counts.numFailedTests;
  }
  console.log(`\n${passed} passed, ${failed} failed`);
  process.exit(status || (failed > 0 ? 1 : 0));
}

installPackages();
if (command === 'start') process.exit(run(bin('vite'), ['--clearScreen', 'false', ...words]));
else if (command === 'build') build();
else if (command === 'test') test();
else if (command === 'bench') {
  process.env.CHROMIUM = findChromium();
  build();
  process.exit(run(bin('vitest'), ['run', '--config', 'bench/vitest.config.ts', ...words]));
} else {
  console.error(`Unknown command: ${command}`);
  process.exit(1);
}
