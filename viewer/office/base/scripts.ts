// Loads the heavy parts of the screen on first use.
import { err } from './errors.ts';
import { t } from './texts.ts';

const loads = new Map<string, Promise<void>>();

/** What every part that does not load fails with. */
export const notLoaded = (): Error => err(t('The editor could not be loaded.'), 'net');

function addScript(src: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src });
    script.onload = () => resolve();
    script.onerror = () => {
      loads.delete(src);
      script.remove();
      reject(notLoaded());
    };
    document.head.append(script);
  });
}

/** Runs a classic script once and answers the global object that it makes. After a failure the next call tries again. */
export async function loadScript<Library>(address: string, global: string): Promise<Library> {
  const library = () => Reflect.get(window, global) as Library;
  if (library()) return library();
  if (!loads.has(address)) loads.set(address, addScript(address));
  await loads.get(address);
  return library();
}
