// From the app's configuration to the open document.
import { applyLanguageAndTheme } from '../../kit/start.ts';
import { recall } from '../../kit/storage.ts';
import type { OfficeConfig } from '../actions.ts';
import { fetchBytes } from '../base/app.ts';
import { OED } from '../base/components.ts';
import { caps } from '../base/converter.ts';
import { err, messageOf } from '../base/errors.ts';
import { fail, say } from '../base/message.ts';
import { extOf } from '../base/names.ts';
import { $, toast } from '../base/page.ts';
import { editWhy, mayEdit } from '../base/reasons.ts';
import { t, texts } from '../base/texts.ts';
import { paint } from '../events.ts';
import { ltrJoinLive } from '../letters/live.ts';
import { ltrStart } from '../letters/opening.ts';
import { liveJoin } from '../live/join.ts';
import { startNew } from '../saving/new-document.ts';
import { takeStamp } from '../saving/stamps.ts';
import { relOf } from '../saving/writes.ts';
import { sheetOpen } from '../sheet/host.ts';
import { C, type DocSource, type OfficeState, S } from '../state.ts';
import { wordView } from '../word/view/view.ts';
import { setMode } from './mode.ts';

const WARNING_MS = 900;

const text = (value: unknown) => (typeof value === 'string' ? value : '');

function sourceOf(config: OfficeConfig, name: string): DocSource {
  const project = { pid: Number(config.projectId) || 0, plabel: text(config.projectLabel) };
  if (config.src === 'folder' && project.pid > 0) {
    const place = { pid: project.pid, dir: text(config.dir), name };
    return { kind: 'folder', ...project, ...place, rel: text(config.rel) || relOf(place) };
  }
  if (config.src === 'mail') return { kind: 'mail', ...project };
  if (config.src === 'letter') return { kind: 'letter', ref: '' };
  if (config.src === 'live') return { kind: 'local', live: true };
  return { kind: config.src === 'new' ? 'new' : 'local' };
}

function kindOf(config: OfficeConfig, ext: string): OfficeState['kind'] {
  if (config.src === 'letter') return 'word';
  if (config.kind === 'word' || config.kind === 'sheet') return config.kind;
  if (OED.word.includes(ext)) return 'word';
  if (OED.sheet.includes(ext)) return 'sheet';
  // The server will say what a live document is.
  return config.src === 'live' ? 'word' : '';
}

/** Takes the configuration into the state. */
export function configure(config: OfficeConfig): void {
  Object.assign(C, config);
  const { language } = applyLanguageAndTheme(C);
  texts.speak(language);
  S.name = text(C.name) || 'document';
  S.ext = text(C.ext).toLowerCase() || extOf(S.name);
  S.kind = kindOf(C, S.ext);
  S.src = sourceOf(C, S.name);
  if (language === 'ar') Object.assign(S, { dir: 'rtl', lang: 'ar' });
  S.wv = recall('oed_wv') === 'read' ? 'read' : 'pages';
  if (text(C.warn)) {
    S.warn.push(text(C.warn));
    setTimeout(toast, WARNING_MS, C.warn, 'warn');
  }
  document.title = S.name;
  $('app').classList.add(`k-${S.kind || 'word'}`);
}

/** Settles when the document is shown and can be used. */
async function open(): Promise<void> {
  if (C.src === 'live') return liveJoin(ltrJoinLive);
  if (S.src.kind === 'letter') return ltrStart();
  if (S.src.kind === 'new') return startNew();
  S.orig = await fetchBytes(C.url);
  if (S.orig.length === 0) throw err(t('The file is empty.'));
  await (S.kind === 'word' ? wordView() : sheetOpen());
}

export async function start(): Promise<void> {
  if (!S.kind) return fail(t('This file type cannot be opened here.'));
  say(S.kind === 'sheet' ? 'Opening the workbook…' : 'Opening the document…');
  if (mayEdit()) void caps();
  takeStamp(C.stamp);
  try {
    await open();
  } catch (failure) {
    S.ready = false;
    fail(messageOf(failure, 'This file could not be opened here.'), failure);
  }
  paint();
  if (C.mode === 'edit' && !editWhy()) await setMode('edit');
}
