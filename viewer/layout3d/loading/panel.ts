// Opens one panel's model on the stage. Loads are numbered: whatever belongs to an older one stops without a trace.

import type { BridgeResult } from '../../bridge/contract.ts';
import { fetchAb } from '../../kit/model-bytes.ts';
import { cacheGet, cachePut } from '../../scene/cache.ts';
import { lib } from '../../scene/library.ts';
import type { Layout3dActions } from '../actions.ts';
import { call, log } from '../base/app.ts';
import { closeFind, closeLayers, msgHide, progress, showError } from '../base/overlays.ts';
import { errText, t, texts } from '../base/texts.ts';
import { emit } from '../events.ts';
import { paintHeader, paintPanels } from '../exports/header.ts';
import { paintInfo } from '../exports/info-sheet.ts';
import { chipPanels, curExport, firstPick, panelById } from '../exports/lookup.ts';
import { emptyState } from '../exports/request-status.ts';
import { type Panel, S } from '../state.ts';
import { ensureView, NoGraphics } from './view.ts';

/** Settles once what was just put on the page can be seen. A hidden page gets no frames, so nothing is waited for. */
const afterPaint = (): Promise<void> =>
  new Promise((settle) => {
    if (document.hidden) settle();
    else requestAnimationFrame(() => setTimeout(settle));
  });

const messageOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure));

/** Opens a panel of the chosen export: from memory when it was shown before, else by way of the app. */
export async function showPanel(id: number): Promise<void> {
  const panel = panelById(id);
  if (!panel) return;
  const seq = ++S.loadSeq;
  S.panelId = id;
  paintPanels();
  paintHeader();
  closeFind();
  closeLayers();
  emit('opening');
  const kept = cacheGet(panel.sha);
  if (kept) await build(seq, kept, panel, panel.sha);
  else if (S.devGlb) await openDevelopment(seq, panel);
  else await askApp(seq, panel);
}

/** Opens the first panel of the chosen export. Without one the stage is emptied and says so. */
export function showFirst(): void {
  S.panelId = 0;
  paintPanels();
  paintHeader();
  paintInfo();
  const first = firstPick(curExport());
  if (first) void showPanel(first);
  else {
    // Whatever is still being loaded belongs to another panel.
    S.loadSeq++;
    emit('opening');
    S.cur = null;
    S.view?.clear();
    emptyState();
  }
}

/** Tries a panel again. One that has lost its chip meanwhile gives way: there may be no other chip to leave it by. */
function tryAgain(id: number): void {
  if (chipPanels(curExport()).some((panel) => panel.export_id === id)) void showPanel(id);
  else showFirst();
}

async function openDevelopment(seq: number, panel: Panel): Promise<void> {
  progress(t('Downloading the 3D…'));
  try {
    const bytes = await fetchAb(S.devGlb, S.devGlb);
    if (seq === S.loadSeq) await build(seq, bytes, panel, '');
  } catch (failure) {
    if (seq !== S.loadSeq) return;
    showError(
      t('The 3D file could not be downloaded.'),
      () => showPanel(panel.export_id),
      messageOf(failure),
    );
  }
}

async function askApp(seq: number, panel: Panel): Promise<void> {
  const id = panel.export_id;
  const again = () => tryAgain(id);
  const current = () => seq === S.loadSeq;
  progress(t('Loading the 3D…'));
  // Again, in case it failed at the start: it loads while the app works.
  lib(log).catch(() => {});
  const answer = await call('l3d_glb', { export_id: id }, null, (_text, percent) => {
    if (!current()) return;
    const done = String(percent ?? '').trim() === '' ? Number.NaN : Number(percent);
    if (Number.isFinite(done)) progress(t('Downloading the 3D…'), done);
    else progress(t('Preparing the 3D of this panel — the first time takes a little while…'));
  });
  if (!current()) return;
  if (!answer.ok || !answer.url) return glbError(answer, again);
  progress(t('Building the scene…'));
  const sha = answer.sha || panel.sha;
  let bytes: ArrayBuffer;
  try {
    bytes = await fetchAb(answer.url, S.devGlb);
  } catch (failure) {
    if (!current()) return;
    log(`GLB fetch failed: ${messageOf(failure)}`);
    return showError(t('The 3D file could not be downloaded.'), again);
  }
  if (!current()) return;
  await build(seq, bytes, panel, sha);
}

/** Puts a model's bytes on the stage for the load of that number, and tells everybody that a new model stands there. */
export async function build(seq: number, bytes: ArrayBuffer, panel: Panel, sha: string): Promise<void> {
  const again = () => tryAgain(panel.export_id);
  const current = () => seq === S.loadSeq;
  progress(t('Building the scene…'));
  try {
    await afterPaint();
    await ensureView();
  } catch (failure) {
    if (!current()) return;
    if (failure instanceof NoGraphics) showError(t('This device cannot show 3D (WebGL is off).'));
    else showError(t('The 3D viewer could not be started.'), again);
    return;
  }
  if (!current()) return;
  const view = S.view!;
  const problem = await new Promise<{ stale: true } | Error | null>((done) => view.load(bytes, done));
  if (!current() || (problem && 'stale' in problem)) return;
  if (problem) {
    log(`GLB parse: ${problem.message}`);
    S.cur = null;
    // The panel before would stand there undimmed, under this one's name.
    view.clear();
    return showError(t('The 3D file could not be read.'), again);
  }
  // Only now: bytes that were damaged on their way must be fetched anew.
  cachePut(sha, bytes);
  S.cur = { ab: bytes, sha, exportId: panel.export_id, panel: panel.panel };
  // The list may have been read again since the panel was chosen.
  const listed = panelById(panel.export_id);
  if (listed && listed.state !== 'ready') {
    S.opened[panel.export_id] = 1;
    listed.state = 'ready';
    paintPanels();
  }
  // The load painted with the hidden parts of the panel before.
  view.paint();
  S.viewName = 'iso';
  msgHide();
  paintInfo();
  emit('built');
}

const SLOW = ['converting', 'timeout'];
const GONE = ['not_in_project', 'no_3d'];

/** Tells why the app gave no model; where the panel is gone, the list is read again. */
function glbError(answer: BridgeResult<Layout3dActions['l3d_glb']['answer']>, retry: () => void): void {
  const { code = '', error_ar } = answer.ok ? {} : answer;
  const ownWords = SLOW.includes(code) && !(texts.language === 'ar' && error_ar);
  const text = ownWords
    ? t('The 3D is taking too long to prepare — try again later.')
    : errText(answer, 'The 3D of this panel could not be opened.');
  showError(text, retry, S.staffUi ? answer.detail : '');
  if (GONE.includes(code)) emit('panelGone');
}
