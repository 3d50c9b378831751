// The last script of the drawing page: starts the tool when the app's configuration has come.
import { back, download, start } from './host/page.ts';

window.__varoBack = back;
window.__pdrawDownload = download;
window.VaroBridge.onInit(start);
