import { followKeyboard } from './bridge/keyboard.ts';
import { logErrors, openBridge } from './bridge/open.ts';
import { quietTyping } from './bridge/typing.ts';

window.VaroBridge = openBridge(window);
logErrors(window, window.VaroBridge.log);
followKeyboard(window);
quietTyping(document);
