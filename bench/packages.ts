// The libraries of bench/package.json, which only measurements need.
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';

/**
 * A folder without a package.json yields an empty object, so a missing library has an undefined
 * version and counts as not installed.
 */
const packageAt = (folder: string) =>
  existsSync(`${folder}/package.json`) ? JSON.parse(readFileSync(`${folder}/package.json`, 'utf8')) : {};

/** Installs them unless all are there. */
export function installBenchPackages(): void {
  const wanted = Object.entries(packageAt('bench').dependencies);
  // Compared as plain strings: 1.2.0 matches 1.2.0, but a range such as ^1.2.0 would match
  // nothing.
  if (wanted.every(([name, version]) => packageAt(`bench/node_modules/${name}`).version === version)) return;
  console.error('Installing the libraries to compare with …');
  const quietly = ['--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
  execFileSync('npm', ['ci', ...quietly], { cwd: 'bench', stdio: ['ignore', 'ignore', 'inherit'] });
}
