// The name and type under which the document is saved, as the person types and chooses them.
import { html, type TemplateResult } from '../../kit/markup.ts';
import { formats } from '../base/formats.ts';
import { extOf, safeName } from '../base/names.ts';
import { fmtWhy } from '../base/reasons.ts';
import { t } from '../base/texts.ts';

/** A place that was chosen; `name` is as typed. */
export interface Choice {
  pid: number;
  plabel: string;
  dir: string;
  name: string;
  fmt: string;
}

export const isFormat = (ext: string): boolean => formats().some(([format]) => format === ext);

/** The file's name for a typed one. Only a format's extension is replaced: "Offer rev 1.2" keeps its ".2". */
export function fileName(typed: string, format: string): string {
  const name = safeName(typed);
  return safeName(isFormat(extOf(name)) ? name : `${name}.${format}`, format);
}

const fmtOptions = (selected: string) =>
  formats().map(([format, label]) => {
    const off = fmtWhy(format) !== '';
    return html`<option value=${format} ?selected=${format === selected} ?disabled=${off}>${t(label)}${off ? ` — ${t('needs the converter')}` : ''}</option>`;
  });

/** The fields `name` and `fmt`, with what they hold at first. */
export const fileFields = (name: string, format: string): TemplateResult =>
  html`<label class="field">${t('File name')}<input data-f="name" value=${name} maxlength="180" dir="auto" autocomplete="off"></label>
    <label class="field">${t('Save as type')}<select data-f="fmt">${fmtOptions(format)}</select></label>`;

/** Why no file can be saved under this name and type, in the screen's language; '' when one can. */
export const fileWhy = (name: string, format: string): string =>
  t(name.trim() ? fmtWhy(format) : 'Please type a file name.');
