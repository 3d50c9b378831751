// Loads the sibling scripts that a page forgot, or that did not arrive.
import { partUrl } from '../base/scripts.ts';
import { PD } from '../namespace.ts';
import { profiles } from '../rules/registry.ts';

const IS_LOADED: Record<string, () => boolean> = {
  'paneldraw-profiles': () => profiles.list().length > 0,
  'paneldraw-edit': () => Boolean(PD.edit),
};

/** In the order of loading. */
export const FILES = Object.keys(IS_LOADED);

let loading: Promise<void> | null = null;
let failures = 0;

function loadScript(file: string): Promise<unknown> {
  const url = partUrl(file);
  if (!url) return Promise.resolve();
  return new Promise((resolve) => {
    // Without a new fragment an old web view never asks again for a module that once failed.
    const src = `${url}#${failures}`;
    document.head.append(
      Object.assign(document.createElement('script'), {
        type: 'module',
        src,
        onload: resolve,
        onerror: resolve,
      }),
    );
  });
}

async function loadMissing(): Promise<void> {
  for (const file of FILES) if (!IS_LOADED[file]()) await loadScript(file);
}

/** Settles when the missing scripts have loaded or failed. After a failure the next call tries again. */
export function ensureParts(): Promise<void> {
  if (typeof document === 'undefined') return Promise.resolve();
  loading ??= loadMissing().then(() => {
    if (FILES.every((file) => IS_LOADED[file]())) return;
    failures++;
    loading = null;
  });
  return loading;
}
