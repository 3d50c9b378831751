// The sheet that tells where the 3D on the stage comes from.
import { html, nothing, render, repeat } from '../../kit/markup.ts';
import { fmtDate } from '../base/dates.ts';
import { el } from '../base/elements.ts';
import { closeFind, closeLayers } from '../base/overlays.ts';
import { icon, t } from '../base/texts.ts';
import { type Export3d, S } from '../state.ts';
import { mb } from './labels.ts';
import { curExport, exportsList, panelById } from './lookup.ts';
import { failedLine, requestButton, requestedText, waitingLine } from './request-status.ts';

/** One fact, or nothing when its value is empty. Arabic dates hold words and read their own way; numbers don't. */
const kv = (key: string, value: string, ltr = false) =>
  value ? html`<dt>${key}</dt><dd><bdi dir=${ltr ? 'ltr' : 'auto'}>${value}</bdi></dd>` : nothing;

function thisPanel() {
  const panel = panelById(S.panelId);
  if (!panel) return nothing;
  const here = S.cur?.exportId === panel.export_id ? S.cur : null;
  const parts = here && S.view ? S.view.list.filter((part) => part.meshes.length > 0).length : '';
  const size = here?.ab.byteLength || panel.size || panel.gz_size;
  return html`<h3>${t('This panel')}</h3><dl class="facts">
    ${kv(t('Panel'), panel.panel)}${kv(t('Parts'), String(parts), true)}${kv(t('3D file'), size ? mb(size) : '', true)}
  </dl>`;
}

function thisExport(chosen: Export3d) {
  return html`<h3>${t('Export')}</h3><dl class="facts">
    ${kv(t('EPLAN revision'), chosen.revision, true)}
    ${kv(t('Saved in EPLAN'), fmtDate(chosen.saved_utc, false, true))}
    ${kv(t('Exported'), fmtDate(chosen.at))}
    ${S.staffUi ? kv(t('By'), chosen.by) : nothing}
  </dl>`;
}

function exportRow(one: Export3d, chosen: Export3d | null) {
  const ready = one.panels.filter((panel) => panel.state === 'ready').length;
  return html`<li class=${one === chosen ? 'now' : nothing}><button data-task=${one.task_id}>
    <span class="what"><bdi>${fmtDate(one.at) || `#${one.task_id}`}</bdi>${one.revision ? html` · ${t('Rev')} <bdi>${one.revision}</bdi>` : nothing}</span>
    <small>${t('%n of %m panels', { n: ready, m: one.panels.length })}</small>
  </button></li>`;
}

function request() {
  const open = S.data?.open;
  if (open) return waitingLine(t('A new 3D is requested from EPLAN'), open.status_word, open.by);
  const failed = failedLine();
  if (S.requested) return html`${waitingLine(requestedText({ ...S.requested, created: true }))}${failed}`;
  const text = exportsList().length > 0 ? t('Request new 3D') : t('Request 3D from EPLAN');
  if (S.canRequest) return html`${requestButton(text)}${failed}`;
  return failed;
}

/** Brings the sheet up to date, also while it is closed. */
export function paintInfo(): void {
  const chosen = curExport();
  const exports = exportsList();
  const asked = S.staffUi ? request() : nothing;
  render(
    html`<header><div class="title"><h2>${t('3D layout')}</h2></div>
        <button class="key bare icon-only" data-act="info-close" aria-label=${t('Close')}>${icon('x')}</button></header>
      <div class="in">
        ${thisPanel()}${chosen ? thisExport(chosen) : nothing}
        ${
          S.staffUi && exports.length > 1
            ? html`<h3 id="hist">${t('History')}</h3><ul class="rows">${repeat(
                exports,
                (one) => one.task_id,
                (one) => exportRow(one, chosen),
              )}</ul>`
            : nothing
        }
        ${asked === nothing ? nothing : html`<h3>${t('Request')}</h3>${asked}`}
      </div>`,
    el('info'),
  );
}

/** Opens the sheet that tells where the 3D comes from, on request at its history. */
export function openInfo(toHistory = false): void {
  paintInfo();
  closeLayers();
  closeFind();
  const sheet = el('info');
  el('backdrop').hidden = sheet.hidden = false;
  sheet.focus({ preventScroll: true });
  const body = sheet.querySelector('.in')!;
  const history = toHistory && sheet.querySelector<HTMLElement>('#hist');
  // Scrolling it into view would move the whole page while the sheet still rises.
  body.scrollTop = history ? history.offsetTop - (body as HTMLElement).offsetTop : 0;
}

/** False when it was not open. */
export function closeInfo(): boolean {
  if (el('info').hidden) return false;
  el('backdrop').hidden = el('info').hidden = true;
  return true;
}
