// The script that every screen loads first: it publishes `window.VaroBridge`.

import { logErrors, openBridge } from './bridge/assembly.ts';
import { followKeyboard } from './bridge/keyboard.ts';
import { quietTyping } from './bridge/typing.ts';

window.VaroBridge = openBridge(window);
logErrors(window, window.VaroBridge.log);
followKeyboard(window);
quietTyping(document);

// iPhones show that a button is pressed only where a page listens to touches.
document.addEventListener('touchstart', () => {}, { passive: true });
