// The controls of the marking layer: its two buttons in the tools column, its bar, and its two sheets.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { askIn } from '../../kit/question.ts';
import type { Sheet } from '../../kit/sheet.ts';
import { isolated, type Texts } from '../../kit/texts.ts';
import { COLORS } from '../../marks/colours.ts';
import { isRtlText, withLtrPieces } from '../../marks/direction.ts';
import { rnLabel } from '../../marks/renumber.ts';
import type { Visibility } from '../../marks/visibility.ts';
import type { NumberedMark } from './geometry.ts';
import type { MarkState } from './store.ts';
import type { MarkingWording } from './wording.ts';

export type MarkingTool = 'ink' | 'box' | 'pin' | 'renum' | 'erase';

/** What the controls are made with. */
export interface ControlsHost {
  t: Texts['t'];
  wording: MarkingWording;
  sheet: Pick<Sheet, 'open' | 'close' | 'now'>;
}

/** Each setting's sign, the button's tip, and the toast that announces it. */
export const VISIBILITIES: Record<Visibility, { sign: string; tip: string; toast: string }> = {
  all: {
    sign: '👁',
    tip: "Marks: all shown. Tap to hide other people's marks — this device remembers it",
    toast: 'All marks shown',
  },
  mine: {
    sign: '👤',
    tip: 'Marks: only yours are shown. Tap to hide all marks',
    toast: 'Only your marks shown',
  },
  none: { sign: '🚫', tip: 'Marks: all hidden. Tap to show all marks', toast: 'All marks hidden' },
};

export function visibilityButton({ t }: ControlsHost, setting: Visibility, anyMark: boolean): TemplateResult {
  const tip = t(anyMark ? VISIBILITIES[setting].tip : 'No marks on this drawing yet');
  return html`<button id="mkVisBtn" data-mk="vis" title=${tip} aria-label=${tip} aria-pressed=${setting !== 'all'}
    aria-disabled=${!anyMark}>${VISIBILITIES[setting].sign}</button>`;
}

/** `why`: the reason in English why marking cannot be switched on; '' when it can. */
export function markingButton({ t, wording }: ControlsHost, on: boolean, why: string): TemplateResult {
  const dimmed = !on && why !== '';
  const tip = dimmed && wording.tipsTellWhy ? `${t(wording.open)} — ${t(why)}` : t(wording.open);
  return html`<button id="mkBtn" data-mk="on" title=${tip} aria-label=${t(wording.open)} aria-pressed=${on}
    aria-disabled=${dimmed}>✏</button>`;
}

export interface BarView {
  tool: MarkingTool;
  color: string;
  /** The screen offers the Renumber tool. */
  renumbers: boolean;
  canUndo: boolean;
  state: MarkState['state'];
  /** Why the last save failed, in the user's language. */
  error: string;
}

function statusLine(
  { t, wording }: ControlsHost,
  { tool, state, error }: BarView,
): [text: string, look: string] {
  if (state === 'saving') return [t(wording.saving), ''];
  if (state === 'err') return [`${t('Not saved:')} ${error}`, 'failed'];
  if (tool === 'erase') return [t(wording.removeStatus), ''];
  if (tool === 'renum') return [t('Tap a wire, terminal or contact number on the drawing to change it.'), ''];
  if (state === 'saved') return [`✓ ${t(wording.saved)}`, 'saved'];
  return [t('Draw on the drawing; two fingers still zoom and move it.'), ''];
}

export function markingBar(host: ControlsHost, view: BarView): TemplateResult {
  const { t, wording } = host;
  const tool = (name: MarkingTool, sign: string, word: string, tip: string) =>
    html`<button data-mk="tool:${name}" title=${t(tip)} aria-pressed=${view.tool === name}><i>${sign}</i>${t(word)}</button>`;
  const undo = t('Take back the last mark you made here');
  const nothingToUndo = wording.tipsTellWhy
    ? `${undo} — ${t('Nothing to take back.')}`
    : t('Nothing to take back.');
  const colour = (code: string) =>
    html`<button data-mk="color:${code}" role="radio" aria-checked=${view.color === code} style="--c:${code}"
      title=${t('Use this colour')} aria-label=${t('Use this colour')}></button>`;
  const [status, look] = statusLine(host, view);
  return html`<div class="marking-tools">
      ${tool('ink', '✏', 'Pen', 'Draw freehand')}
      ${tool('box', '▭', 'Box', 'Draw a box around the issue')}
      ${tool('pin', '📍', 'Comment', 'Drop a comment pin and type the issue')}
      ${view.renumbers ? tool('renum', '🏷', 'Renumber', 'Renumber: tap a wire, terminal or contact number (12, L1, 13 …) to change it') : nothing}
      ${tool('erase', '🗑', 'Remove', wording.removeTool)}
      <button data-mk="undo" title=${view.canUndo ? undo : nothingToUndo} ?disabled=${!view.canUndo}><i>↶</i>${t('Undo')}</button>
      <button data-mk="done" title=${t(wording.done)}><i>✓</i>${t('Done')}</button>
    </div>
    <div class="colours" role="radiogroup" aria-label=${t('Colour')}>${COLORS.map(colour)}</div>
    <p class="marking-status ${look}" role="status">${status}</p>`;
}

/** A sheet with Cancel and one other button. True after that one. */
function confirm(
  { t, sheet }: ControlsHost,
  question: {
    kind: string;
    sign: string;
    title: string;
    body: TemplateResult;
    focus?: string;
    cancelTip: string;
  },
  yes: { sign: string; word: string; tip: string; look: string },
): Promise<boolean> {
  return askIn(sheet, (reply) => ({
    kind: question.kind,
    work: true,
    focus: question.focus,
    view: () => ({
      lead: html`<span class="marking-sign">${question.sign}</span>`,
      title: question.title,
      body: question.body,
      foot: html`<button class="key" data-pk="no" title=${t(question.cancelTip)} @click=${reply(false)}>${t('Cancel')}</button>
        <button class="key grow ${yes.look}" data-pk="yes" title=${t(yes.tip)} @click=${reply(true)}>
          ${yes.sign} <span class="word">${t(yes.word)}</span>
        </button>`,
    }),
  }));
}

/** Asks for a pin's comment, which may be empty. Null drops the pin. */
export async function mkAsk(host: ControlsHost): Promise<string | null> {
  const title = host.t('What is the issue here?');
  let text = '';
  const typed = (event: Event) => {
    text = (event.target as HTMLTextAreaElement).value;
  };
  const body = html`<label class="field"><textarea rows="3" maxlength="500" dir="auto" aria-label=${title} @input=${typed}></textarea></label>`;
  const added = await confirm(
    host,
    { kind: 'mkask', sign: '📍', title, body, focus: 'textarea', cancelTip: 'Drop this pin' },
    { sign: '✓', word: 'Add', tip: host.wording.addPin, look: 'main' },
  );
  return added ? text.trim() : null;
}

/** Asks before a mark is removed. `labelled`: a renumber is told by its change, not by its text. */
export function mkAskRemove(
  host: ControlsHost,
  { mark, number }: NumberedMark,
  labelled: boolean,
): Promise<boolean> {
  const { t } = host;
  const change = labelled && mark.kind === 'renumber' && mark.rn;
  const text = change ? rnLabel(change, t) : mark.text;
  const body = html`${mark.author ? html`<p class="sub cut">${t('By %a', { a: isolated(mark.author) })}</p>` : nothing}
    ${text ? html`<p class="marking-text" dir=${isRtlText(text) ? 'rtl' : 'ltr'}>${withLtrPieces(text)}</p>` : nothing}`;
  return confirm(
    host,
    {
      kind: 'mkrm',
      sign: '🗑',
      title: t('Remove mark %n?', { n: number }),
      body,
      cancelTip: 'Keep this mark',
    },
    { sign: '🗑', word: 'Remove', tip: host.wording.removeButton, look: 'stop' },
  );
}
