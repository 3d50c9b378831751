// The panel's sizes in words.
import { createTexts } from '../../kit/texts.ts';
import { AR } from './arabic.ts';
import { lengthsOf } from './layout.ts';
import { mm } from './primitives.ts';
import type { Measure, MeasureAnalysis, NominalSize } from './record.ts';

/** The measuring texts in "ar" for Arabic, else in English. */
export function textsIn(lang: string | undefined): (english: string) => string {
  const texts = createTexts(AR);
  texts.speak(lang === 'ar' ? 'ar' : 'en');
  return texts.t;
}

/** Keep numbers left to right inside an Arabic line: embedding and its end. */
export const LTR = '\u202a';
export const LTR_END = '\u202c';

/** The line as it is painted: embedded numbers that follow each other would change places, isolated ones don't. */
export const isolates = (line: string): string =>
  line.replaceAll(LTR, '\u2066').replaceAll(LTR_END, '\u2069');

/** The line with no-break spaces inside its sizes: "W 800 × H 1760 × D 400", "plinth 100" and "120 mm" never wrap. */
export const unbrokenSizes = (line: string): string =>
  line.replace(/([^:·]) (?=\u202a?\d|mm)/g, '$1\u00a0').replace(/ ×\s/g, '\u00a0×\u00a0');

/** The measured sizes in words, one text a line. Without an analysis only the measures are told. */
export function legendLines(
  res: MeasureAnalysis | null | undefined,
  measures: readonly Measure[] = [],
  lang?: string,
  nominal?: NominalSize | null,
): string[] {
  const t = textsIn(lang);
  const ltr = (value: string | number) => (lang === 'ar' ? LTR + value + LTR_END : String(value));
  const lines: string[] = [];
  if (res?.ok && res.total) {
    const { total, body, plinth, canopy, approx } = res;
    const sizes = [
      ['W', total.w],
      ['H', total.h],
      ['D', total.d],
    ] as const;
    const heights = [
      ['body', body],
      ['plinth', plinth],
      ['canopy', canopy],
    ] as const;
    const stack = heights.flatMap(([name, box]) => (box ? `${t(name)} ${ltr(mm(box.h))}` : []));
    lines.push(
      `${t('Measured on the 3D (mm)')}: ${sizes.map(([name, size]) => `${t(name)} ${ltr(mm(size))}`).join(' × ')}` +
        (stack.length > 1 ? ` (${stack.join(' + ')})` : '') +
        (approx ? ` — ${t('approx. — no enclosure parts in this 3D')}` : ''),
    );
  }
  if (res?.ok && res.sections.length > 1) {
    const sections = res.sections.map(({ w, h, d }, i) => ltr(`${i + 1}) ${mm(w)} × ${mm(h)} × ${mm(d)}`));
    lines.push(`${t('Sections')}: ${sections.join(' · ')}`);
  }
  if (nominal && nominal.w > 0 && nominal.h > 0) {
    const sizes = [nominal.w, nominal.h, ...(nominal.d > 0 ? [nominal.d] : [])].map(Math.round);
    lines.push(`${t('Catalogue size')}: ${ltr(`${sizes.join(' × ')} mm`)}`);
  }
  for (const [i, measure] of measures.entries()) {
    const { length, along } = lengthsOf(measure);
    lines.push(ltr(`M${i + 1} ${length} mm (${along})`));
  }
  return lines;
}
