// Fills an element with a part's datasheets: the slot in its Properties, or a window of their own. Answers are kept
// for as long as the panel is, and slots that ask the same share one request.
import { html, render, type TemplateResult } from '../../../kit/markup.ts';
import { type ApiResult, type DocWindow, serverRead, unlessItThrows } from '../../base/host.ts';
import type { Placement } from '../../base/layout.ts';
import type { DatasheetAnswer, DatasheetCode } from '../../base/orvel.ts';
import { errText } from '../../base/texts.ts';
import { int, isObj, str, yes } from '../../base/values.ts';
import { vk } from '../../model/variants.ts';
import { openPanelWindow } from '../panel-window.ts';
import { type Item, plLine, plOf } from '../parts.ts';
import { type Datasheets, panelName, type ShellState } from '../state.ts';
import { codesOf, dsHtml, failureHtml, type ListHandlers, NOT_FETCHED, remark, waitOf } from './list.ts';

/** 0 answers at once with what the server knows; 1 has it ask the archive for the rest. */
type FetchMode = 0 | 1;

/** A timer set for longer would fire at once. */
const LONGEST_WAIT_MS = 2 ** 31 - 1;

/** One slot that shows one line. */
interface Filling {
  slot: HTMLElement;
  lineId: number;
  key: string;
  /** A load and a change in Orvel put a new one into the state. */
  cache: Datasheets['dsCache'];
  /** It has used its one retry for a busy archive. */
  retried: boolean;
}

/** By slot: the newest. Answers and timers of an older one do nothing. */
const fillings = new WeakMap<HTMLElement, Filling>();

/** The enclosure and the busbars are priced in lines that their placements do not name. */
export function dsLineOf({ model }: Pick<ShellState, 'model'>, pl: Partial<Placement>): number {
  if (plLine(pl)) return plLine(pl);
  if (pl.role === 'enclosure') return int(model.enclosure?.line_id);
  return str(pl.role).includes('busbar')
    ? int(model.lines.find(({ role }) => role === 'busbar')?.line_id)
    : 0;
}

const variantOf = ({ dsVariant, variant }: ShellState) => dsVariant ?? variant;

const dsKey = (S: ShellState, lineId: number) =>
  [S.orvelId(), variantOf(S), S.webProjectId, lineId].join('|');

async function request(S: ShellState, lineId: number, fetch: FetchMode): Promise<ApiResult<DatasheetAnswer>> {
  const answer = await serverRead(S.host, '/paneldraw/datasheets', {
    orvel_id: S.orvelId(),
    line_id: lineId,
    variant: variantOf(S),
    web_project_id: S.webProjectId || undefined,
    fetch,
  }).catch(() => null);
  return isObj(answer) && !answer.noAnswer ? answer : { ok: false, error: S.T(NOT_FETCHED) };
}

function dsFetch(S: ShellState, lineId: number, fetch: FetchMode): Promise<ApiResult<DatasheetAnswer>> {
  // Taken now, so that a late answer goes into the cache of the panel that it was asked for.
  const { dsCache, dsInflight } = S;
  const key = dsKey(S, lineId);
  const flight = `${key}|${fetch}`;
  dsInflight[flight] ??= request(S, lineId, fetch).then((ans) => {
    delete dsInflight[flight];
    if (ans.ok) dsCache[key] = { ans };
    return ans;
  });
  return dsInflight[flight];
}

const isShown = (filling: Filling) => fillings.get(filling.slot) === filling && filling.slot.isConnected;

/** The panel was changed since, or another list has chosen a brand. */
const isOutdated = (S: ShellState, { cache, key, lineId }: Filling) =>
  cache !== S.dsCache || key !== dsKey(S, lineId);

const isUnchecked = ({ found, reason }: DatasheetCode) => !yes(found) && !reason;
const isBusy = ({ reason }: DatasheetCode) => reason === 'busy';

function showLine({ T }: ShellState, slot: HTMLElement, line: TemplateResult): void {
  render(html`<h3>${T('Datasheets…')}</h3><p class="pdr-ds-sheet">${line}</p>`, slot);
}

function handlersOf(S: ShellState, filling: Filling): ListHandlers {
  const { host, T } = S;
  const { slot, lineId, key, cache } = filling;
  const fillAgain = (fetch: FetchMode) => {
    delete cache[key];
    if (fillings.get(slot)?.lineId === lineId && slot.isConnected) fill(S, slot, lineId, fetch);
  };
  return {
    retry: () => fillAgain(1),
    chooseBrand(material) {
      S.dsVariant = vk(material);
      fill(S, slot, lineId);
    },
    upload(code) {
      if (!unlessItThrows(() => host.dsUpload?.(code, () => fillAgain(0))))
        host.toast(T('You do not have permission to upload datasheets.'), 'err');
    },
  };
}

function retryWhenFree(S: ShellState, filling: Filling, busyCode: DatasheetCode): void {
  filling.retried = true;
  const retry = () => {
    if (!isShown(filling)) return;
    delete filling.cache[filling.key];
    void ask(S, filling, 1);
  };
  setTimeout(retry, Math.min(LONGEST_WAIT_MS, waitOf(busyCode) * 1000));
}

async function ask(S: ShellState, filling: Filling, fetch: FetchMode): Promise<void> {
  const answer = await dsFetch(S, filling.lineId, fetch);
  if (!isShown(filling)) return;
  if (isOutdated(S, filling)) return fill(S, filling.slot, filling.lineId);
  const handlers = handlersOf(S, filling);
  if (!answer.ok)
    return showLine(
      S,
      filling.slot,
      failureHtml(S.T, errText(S.host, answer, S.T(NOT_FETCHED)), handlers.retry),
    );
  render(dsHtml(S, answer, handlers), filling.slot);
  if (!fetch && codesOf(answer).some(isUnchecked)) void ask(S, filling, 1);
  const busyCode = codesOf(answer).find(isBusy);
  if (busyCode && !filling.retried) retryWhenFree(S, filling, busyCode);
}

function fill(S: ShellState, slot: HTMLElement, lineId: number, fetch: FetchMode = 0): void {
  const filling = { slot, lineId, key: dsKey(S, lineId), cache: S.dsCache, retried: false };
  fillings.set(slot, filling);
  const known = S.dsCache[filling.key]?.ans;
  if (known) {
    render(dsHtml(S, known, handlersOf(S, filling)), slot);
    if (codesOf(known).some((code) => isUnchecked(code) || isBusy(code))) void ask(S, filling, 1);
  } else {
    showLine(S, slot, remark(S.T('Loading datasheets…')));
    void ask(S, filling, fetch);
  }
}

function showNoList(slot: HTMLElement, text: string): void {
  fillings.delete(slot);
  render(html`<p class="sub">${text}</p>`, slot);
}

export function datasheets(
  S: ShellState,
  items: Item | Item[] | null | undefined,
  slot?: HTMLElement | null,
): void {
  if (!slot) return;
  const [item, ...more] = [items].flat();
  const lineId = dsLineOf(S, plOf(S, item) ?? (isObj(item) ? item : {}));
  const filling = fillings.get(slot);
  if (!item || more.length) showNoList(slot, S.T('Select one part to see its datasheets'));
  else if (!lineId) showNoList(slot, S.T('No Orvel item behind this part'));
  // The Properties are painted at every edit; the slot then goes on as it is.
  else if (filling?.lineId !== lineId || !isShown(filling) || isOutdated(S, filling)) fill(S, slot, lineId);
}

export function datasheetsWin(S: ShellState, item?: Item | null): DocWindow {
  const { win, root } = openPanelWindow(S, {
    icon: 'doc',
    title: `${S.T('Datasheets')} — ${panelName(S)}`,
    className: 'pde-ds',
    width: 360,
    height: 480,
  });
  datasheets(S, item, root);
  return win;
}
