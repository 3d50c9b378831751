// Page setup: paper, orientation and margins, and the question that changes them.
import { html } from '../../../kit/markup.ts';
import type { PageSetup } from '../../actions.ts';
import { ask } from '../../base/ask.ts';
import { setDirty } from '../../base/document.ts';
import { toast } from '../../base/page.ts';
import { liveWhy } from '../../base/reasons.ts';
import { refused } from '../../base/run.ts';
import { t } from '../../base/texts.ts';
import { S } from '../../state.ts';
import { applyPage } from './paper.ts';

/** Short and long side, in twips. */
const OED_PAPERS: Record<string, [number, number]> = {
  A4: [11906, 16838],
  A3: [16838, 23811],
  A5: [8391, 11906],
  Letter: [12240, 15840],
  Legal: [12240, 20160],
};

const CUSTOM = 'Custom';
const TWIPS_PER_MM = 56.6929;
/** A page counts as a paper when both its sides are closer than this, in twips. */
const NEAR = 60;

const MARGINS = { top: 'Top', bottom: 'Bottom', left: 'Left', right: 'Right' };
type Margin = keyof typeof MARGINS;
const SIDES = Object.keys(MARGINS) as Margin[];

/** The question's fields. Margins are in millimetres; the orientation is "p" or "l". */
export type PageForm = Record<'paper' | 'orientation' | Margin, string>;

const shortAndLong = ({ w, h }: PageSetup) => [Math.min(w, h), Math.max(w, h)];

export function pageForm(page: PageSetup): PageForm {
  const sides = shortAndLong(page);
  const fits = (name: string) => OED_PAPERS[name].every((side, i) => Math.abs(side - sides[i]) < NEAR);
  const mm = (side: Margin) => String(Math.round((page[side] / TWIPS_PER_MM) * 10) / 10);
  return {
    paper: Object.keys(OED_PAPERS).find(fits) ?? CUSTOM,
    orientation: page.w > page.h ? 'l' : 'p',
    top: mm('top'),
    bottom: mm('bottom'),
    left: mm('left'),
    right: mm('right'),
  };
}

/** The page as the form asks for it. What the form shows is rounded, so a field left as it was keeps its twips. */
export function changedPage(page: PageSetup, form: PageForm): PageSetup {
  const shown = pageForm(page);
  const [short, long] = form.paper === shown.paper ? shortAndLong(page) : OED_PAPERS[form.paper];
  const next = { ...page, ...(form.orientation === 'l' ? { w: long, h: short } : { w: short, h: long }) };
  for (const side of SIDES) {
    const mm = form[side].trim() === '' ? Number.NaN : Number(form[side]);
    if (Number.isFinite(mm) && mm >= 0 && mm !== Number(shown[side]))
      next[side] = Math.round(mm * TWIPS_PER_MM);
  }
  return next;
}

function fields(form: PageForm) {
  const option = (value: string, text: string, chosen: string) =>
    html`<option value=${value} ?selected=${value === chosen}>${text}</option>`;
  const margin = (side: Margin) =>
    html`<label class="field">${t(MARGINS[side])}<input data-f=${side} type="number" min="0" max="100" step="0.5" inputmode="decimal" dir="ltr" value=${form[side]}></label>`;
  return html`<div class="two">
      <label class="field">${t('Paper')}<select data-f="paper">
        ${Object.keys(OED_PAPERS).map((name) => option(name, name, form.paper))}
        ${form.paper === CUSTOM ? option(CUSTOM, t('Custom'), CUSTOM) : ''}
      </select></label>
      <label class="field">${t('Orientation')}<select data-f="orientation">
        ${option('p', t('Portrait'), form.orientation)}${option('l', t('Landscape'), form.orientation)}
      </select></label>
    </div>
    <b>${t('Margins (mm)')}</b>
    <div class="two">${SIDES.map(margin)}</div>`;
}

export async function pageDialog(): Promise<void> {
  if (!S.ed) return;
  const before = S.page;
  const form = await ask<PageForm>({ title: t('Page setup'), body: fields(pageForm(before)) });
  // A live document may have been locked meanwhile.
  if (!form || refused(liveWhy())) return;
  const page = changedPage(before, form);
  if ((['w', 'h', ...SIDES] as const).every((key) => page[key] === before[key])) return;
  S.page = page;
  applyPage();
  setDirty(true);
  toast(t('The page setup was changed.'), 'ok');
}
