// Loads the 3D library on first use.
import type { SceneLibrary } from './contract.ts';

/** The library's script in the build, beside the pages' own. */
export const LIBRARY_FILE = 'three.js';

const address = () =>
  import.meta.env.DEV
    ? '/viewer/scene/three.ts'
    : new URL(/* @vite-ignore */ LIBRARY_FILE, import.meta.url).href;

let loading: Promise<SceneLibrary> | null = null;
let failures = 0;

/** The 3D library, loaded once for everybody. After a failure the next call tries again. */
export function lib(log: (text: string) => void): Promise<SceneLibrary> {
  if (loading) return loading;
  const mine = load(failures);
  loading = mine;
  mine.catch((problem) => {
    log(`3D library: ${problem instanceof Error ? problem.message : problem}`);
    if (loading !== mine) return;
    loading = null;
    failures++;
  });
  return mine;
}

/** A browser remembers a script that failed to load, so every retry asks for a new address. */
async function load(retry: number): Promise<SceneLibrary> {
  const library: Partial<SceneLibrary> = await import(
    /* @vite-ignore */ address() + (retry ? `?r=${retry}` : '')
  );
  if (!library.WebGLRenderer || !library.GLTFLoader || !library.OrbitControls)
    throw new Error('incomplete library');
  return library as SceneLibrary;
}
