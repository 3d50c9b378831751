// Loads the heavy parts of the screen on first use.
import { OED } from './components.ts';
import { err } from './errors.ts';
import { t } from './texts.ts';

const loads = new Map<string, Promise<void>>();

/** What every part that does not load fails with. */
export const notLoaded = (): Error => err(t('The editor could not be loaded.'), 'net');

/** Runs a classic script, at every call anew. With `integrity` it runs only when its bytes match. */
export function addScript(src: string, integrity = ''): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src, integrity });
    function fail() {
      clearTimeout(overdue);
      script.remove();
      reject(notLoaded());
    }
    const overdue = setTimeout(fail, OED.loadMs);
    script.onload = () => {
      clearTimeout(overdue);
      resolve();
    };
    script.onerror = fail;
    document.head.append(script);
  });
}

/** Runs a classic script once and answers the global object that it makes. After a failure the next call tries again. */
export async function loadScript<Library>(address: string, global: string): Promise<Library> {
  const library = () => Reflect.get(window, global) as Library;
  if (library()) return library();
  if (!loads.has(address)) loads.set(address, addScript(address));
  try {
    await loads.get(address);
  } catch (failure) {
    loads.delete(address);
    throw failure;
  }
  return library();
}
