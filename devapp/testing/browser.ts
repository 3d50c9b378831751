import { execFileSync } from 'node:child_process';
import { type Browser, chromium } from 'playwright-core';

const FEATURES_OFF = [
  // The address bar's popups are pages of their own: two seconds of work for every profile that a test opens.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  // The browser reads only the last such list, so what Playwright switches off has to stand here too.
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
];

// 3D is drawn without a graphics card. Forcing all drawing through that road would halve the frames of every page.
const flags = [
  '--disable-background-networking',
  // Without windows it would round the widths of letters.
  '--font-render-hinting=none',
  '--enable-unsafe-swiftshader',
  `--disable-features=${FEATURES_OFF}`,
];

function findChromium(): string {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome'];
  const search = names.map((name) => `command -v ${name}`).join(' || ');
  return execFileSync('sh', ['-c', search], { encoding: 'utf8' }).trim();
}

/** Starts the browser that the tests and measurements use. It draws 3D without a graphics card. */
export function launch(more: readonly string[] = []): Promise<Browser> {
  return chromium.launch({ executablePath: findChromium(), args: [...flags, ...more] });
}
