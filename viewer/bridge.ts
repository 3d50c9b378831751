// The script that every screen loads first: it publishes `window.VaroBridge`.

import { logErrors, openBridge } from './bridge/assembly.ts';
import { followKeyboard } from './bridge/keyboard.ts';
import { quietTyping } from './bridge/typing.ts';
import { guardSecondTaps } from './kit/second-taps.ts';

window.VaroBridge = openBridge(window);
logErrors(window, window.VaroBridge.log);
followKeyboard(window);
quietTyping(document);
guardSecondTaps(window);

// iPhones show that a button is pressed only where a page listens to touches.
document.addEventListener('touchstart', () => {}, { passive: true });
