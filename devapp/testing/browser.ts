import { execFileSync } from 'node:child_process';
import { type Browser, chromium } from 'playwright-core';

// 3D is drawn without a graphics card. Forcing all drawing through that road would halve the frames of every page.
const flags = ['--disable-background-networking', '--enable-unsafe-swiftshader'];

function findChromium(): string {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const search = 'command -v chromium || command -v chromium-browser || command -v google-chrome';
  return execFileSync('sh', ['-c', search], { encoding: 'utf8' }).trim();
}

/** Starts the browser that the tests and measurements use. It draws 3D without a graphics card. */
export function launch(): Promise<Browser> {
  return chromium.launch({ executablePath: findChromium(), args: flags });
}
