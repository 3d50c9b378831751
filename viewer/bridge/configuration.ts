// The configuration that the app sends a page at its start.
import type { InitConfig, VaroBridge } from './contract.ts';

/** Keeps the configuration for the life of the page and hands it to whoever waits for it. */
export interface Configuration {
  onInit: VaroBridge['onInit'];
  /** Takes a configuration from the app: an object or its JSON text. */
  deliver(config?: object | string | null): void;
}

/** `ask` is called for every caller that has to wait. */
export function openConfiguration(ask: () => void): Configuration {
  let config: InitConfig | null = null;
  // biome-ignore lint/suspicious/noExplicitAny: each screen reads the configuration by its own type
  let waiting: ((config: any) => void) | null = null;

  return {
    onInit(callback) {
      if (config) {
        callback(config as Parameters<typeof callback>[0]);
        return;
      }
      waiting = callback;
      ask();
    },
    deliver(delivered) {
      config = readConfiguration(delivered);
      const callback = waiting;
      waiting = null;
      callback?.(config);
    },
  };
}

/** The configuration as an object; empty when it is missing or not readable. */
export function readConfiguration(delivered: unknown): InitConfig {
  let config = delivered;
  if (typeof delivered === 'string') {
    try {
      config = JSON.parse(delivered);
    } catch {
      return {};
    }
  }
  return typeof config === 'object' && config ? config : {};
}
