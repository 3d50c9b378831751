// Puts the bridge together: calls, configuration, keyboard, log and closing.
import { openCalls } from './calls.ts';
import { openConfiguration } from './configuration.ts';
import type { VaroBridge } from './contract.ts';

/**
 * Makes the bridge of a page and defines the callbacks through which the app answers it. Without an app behind the
 * page it answers by itself, so that the page still starts.
 */
export function openBridge(win: Window): VaroBridge {
  const host = win.VaroHost;

  const bridge: VaroBridge = {
    inApp: !!host,
    log(text) {
      swallow(() => (host ? host.log(String(text)) : console.log('[varo]', text)));
    },
    onInit: (callback) => configuration.onInit(callback),
    setDirty(dirty) {
      swallow(() => host?.setDirty(!!dirty));
    },
    close() {
      swallow(() => (host ? host.close() : win.history.back()));
    },
    call: (action, data, blobs, onProgress) => calls.call(action, data, blobs, onProgress),
  };

  const calls = openCalls(host, bridge.log);
  const configuration = openConfiguration(() => {
    if (!host) {
      win.setTimeout(() => win.__varoInit({ dev: true }), 0);
      return;
    }
    try {
      host.ready();
    } catch (failure) {
      bridge.log(failure);
    }
  });

  win.__varoInit = configuration.deliver;
  win.__varoReply = calls.reply;
  win.__varoProgress = calls.progress;
  return bridge;
}

/** Sends every script error and every promise failure that nobody handled to the app's log. */
export function logErrors(win: Window, log: VaroBridge['log']): void {
  win.onerror = (message, source, line, column) => {
    log(`JS error: ${message} @${source ?? ''}:${line}:${column}`);
  };
  win.addEventListener('unhandledrejection', ({ reason }) => {
    log(`Unhandled: ${reason?.stack || reason?.message || reason}`);
  });
}

/** For hints to the app: a page works on when they fail. */
function swallow(hint: () => void): void {
  try {
    hint();
  } catch {
    // Nobody to tell: the log itself goes this way.
  }
}
